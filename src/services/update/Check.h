#pragma once
#include <memory>

#include "core/Version.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane {

// Looks whether a newer release of the game has been published. It only tells: nothing is downloaded or run, and the
// player gets the release from its page. Main thread only.
class Check {
 public:
  enum class Status { idle, checking, needsFull, error };
  struct State {
    Status status;
    std::string latest = {};  // the version of a newer release
  };
  struct Offer {
    std::string label, url;
  };

  static std::unique_ptr<Check> ofGame();  // none while no repository is set for our releases
  explicit Check(std::string repository, std::string running = Version::ENGINE)
      : repository_(std::move(repository)), running_(std::move(running)) {}

  void start(bool force = false);  // unforced, an answer of the last hours will do
  State state();                   // asked once a frame, which is what brings a check to its end
  const std::optional<ReleaseRecord>& newer() const { return newer_; }
  std::optional<Offer> fullUpdateAction() const;
  std::string releaseUrl() const;  // the page of all releases

 private:
  std::string repository_, running_;
  std::optional<ReleaseFetch> fetch_;
  std::optional<ReleaseRecord> newer_;
  bool failed_ = false;
};

}  // namespace kirvane
