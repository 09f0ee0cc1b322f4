#pragma once
#include <memory>

#include "base/Value.h"

namespace kirvane {

class SoundSource;

// What playing an effect or a cry gives back, for whoever waits for its end. One that did not start is never playing.
class StartedSound {
 public:
  StartedSound() = default;
  explicit StartedSound(std::shared_ptr<SoundSource> source) : source_(std::move(source)) {}

  explicit operator bool() const { return source_ != nullptr; }
  bool isPlaying() const;
  void stop() const;
  const std::shared_ptr<SoundSource>& source() const { return source_; }

  // As mods and option records hold it, with the methods isPlaying and stop; absent when it did not start.
  Value face() const;
  // Asks such a face, or whatever a mod gave in its place. Without an isPlaying that answers, it has ended.
  static bool isPlaying(const Value& face);

 private:
  std::shared_ptr<SoundSource> source_;
};

}  // namespace kirvane
