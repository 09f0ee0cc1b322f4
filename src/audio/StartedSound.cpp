/*
 * Asks a started sound whether it plays and stops it, where a sound without a source counts as
 * silent. For scripts, face wraps a copy in a SoundFace with the same two methods, and the static
 * isPlaying calls such a face.
 */
#include "audio/StartedSound.h"

#include "base/HostObject.h"
#include "base/Logger.h"
#include "base/Method.h"
#include "host/sound/Sound.h"

namespace kirvane {
namespace {

class SoundFace : public HostObject {
 public:
  explicit SoundFace(StartedSound sound) : HostObject(type()), sound_(std::move(sound)) {}
  bool isPlaying() const { return sound_.isPlaying(); }
  void stop() const { sound_.stop(); }

 private:
  // The method table is built once for each thread, at its first face.
  static const ObjectClass& type() {
    static thread_local const ObjectClass methods{{"isPlaying"_n, method(&SoundFace::isPlaying)},
                                                  {"stop"_n, method(&SoundFace::stop)}};
    return methods;
  }
  StartedSound sound_;
};

}  // namespace

bool StartedSound::isPlaying() const {
  return source_ && source_->playing();
}

void StartedSound::stop() const {
  if (source_) source_->stop();
}

Value StartedSound::face() const {
  return source_ ? Held<SoundFace>::make(*this).face() : Value();
}

// Whatever the call raises is logged and counts as not playing.
bool StartedSound::isPlaying(const Value& face) try {
  return Table(face).call("isPlaying"_n, {})[0].truthy();
} catch (const Error& raised) {
  Logger::warn("a sound could not tell whether it is playing: %s", raised.what());
  return false;
}

}  // namespace kirvane
