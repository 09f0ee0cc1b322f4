/*
 * Builds a sound at its first request and keeps it by key; a failed build stays as a clip without
 * a source, which lookups answer with null and visits skip.
 */
#include "audio/ClipCache.h"

namespace kirvane {

const Clip* ClipCache::obtain(const std::string& key, const std::function<Result<Clip>()>& build,
                              const std::function<void(const std::string& why)>& report) {
  auto found = clips_.find(key);
  if (found == clips_.end()) {
    const Result<Clip> built = build();
    found = clips_.emplace(key, built.valueOr({})).first;
    if (!built) report(built.message());
  }
  return found->second.source ? &found->second : nullptr;
}

SoundSource* ClipCache::find(const std::string& key) const {
  const auto found = clips_.find(key);
  return found == clips_.end() ? nullptr : found->second.source.get();
}

void ClipCache::each(const std::function<void(const std::string& key, SoundSource&)>& visit) const {
  for (const auto& [key, clip] : clips_)
    if (clip.source) visit(key, *clip.source);
}

void ClipCache::drop(const std::string& label) {
  std::erase_if(clips_, [&](const auto& entry) {
    const auto& [key, clip] = entry;
    // The label "hit" takes "hit" and "hit@2" with it, but not "hitter".
    const bool meant = key == label || key.starts_with(label + "@");
    if (meant && clip.source) clip.source->stop();
    return meant;
  });
}

void ClipCache::clear() {
  // Others may share a source, so emptying the map alone would not silence it.
  each([](const std::string&, SoundSource& source) { source.stop(); });
  clips_.clear();
}

}  // namespace kirvane
