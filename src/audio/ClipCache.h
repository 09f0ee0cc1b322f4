#pragma once
#include <functional>
#include <map>

#include "audio/Clips.h"

namespace kirvane {

// Sounds that have been built, by key. One that failed is remembered too, so that it is tried and reported only once.
// The variants of a label have keys that begin with the label and "@".
class ClipCache {
 public:
  // Null when it fails, now or earlier.
  const Clip* obtain(const std::string& key, const std::function<Result<Clip>()>& build,
                     const std::function<void(const std::string& why)>& report);
  SoundSource* find(const std::string& key) const;
  void each(const std::function<void(const std::string& key, SoundSource&)>& visit) const;

  // Both stop what they drop.
  void drop(const std::string& label);
  void clear();

 private:
  std::map<std::string, Clip> clips_;  // without a source where it failed
};

}  // namespace kirvane
