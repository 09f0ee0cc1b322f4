/*
 * Keeps pairs of revision and shortened digest in a set ordered by revision, and turns them into
 * text and back; whatever adds pairs ends by dropping the oldest revisions beyond LONGEST.
 */
#include "sync/SyncLineage.h"

#include <algorithm>
#include <sstream>

#include "base/Value.h"

namespace kirvane {

SyncLineage::SyncLineage(const std::string& text) {
  std::istringstream words(text);
  double rev = 0;
  char colon = 0;
  for (std::string digest; words >> rev >> colon >> digest;) saves_.emplace(rev, brief(digest));
  shorten();
}

std::string SyncLineage::text() const {
  std::string text;
  for (const auto& [rev, digest] : saves_) text += Value(rev).shown() + ":" + digest + " ";
  return text;
}

void SyncLineage::add(double rev, const std::string& digest) {
  saves_.emplace(rev, brief(digest));
  shorten();
}

void SyncLineage::join(const SyncLineage& other) {
  if (saves_.empty()) return;
  // Revisions below our oldest stay out: if ours is 5, the other's 3 is left behind and its 7
  // comes in.
  saves_.insert(other.saves_.lower_bound({saves_.begin()->first, ""}), other.saves_.end());
  shorten();
}

bool SyncLineage::misses(double rev, const std::string& digest) const {
  return !saves_.empty() && saves_.begin()->first <= rev &&
         std::ranges::none_of(saves_, [&](const auto& save) { return save.second == brief(digest); });
}

// One revision may have been given twice, by a service that came back from an old copy.
void SyncLineage::shorten() {
  // The oldest revision goes whole, or misses() would report its dropped digest as missed.
  while (saves_.size() > LONGEST)
    std::erase_if(saves_, [oldest = saves_.begin()->first](const auto& save) { return save.first == oldest; });
}

}  // namespace kirvane
