#pragma once
#include <string>

#include "base/Name.h"

namespace kirvane {

class OverworldController;

// What counts the player's steps: the follower, the day care, the safari park's clock, poison and repel. Making one
// counts a step.
class StepCounters {
 public:
  explicit StepCounters(OverworldController& world);

  const std::string& notices() const { return notices_; }  // for the player to read, a page each
  // Once they are read. True when the player is taken away: out of the park, or to the last healing house.
  bool takePlayerAway() const;

 private:
  void countDayCare();
  void countSafari();
  void countPoison();
  void countRepel();
  void notice(const std::string& text) { notices_ += (notices_.empty() ? "" : "\f") + text; }
  int constant(const Name& key) const;

  OverworldController& world_;
  std::string notices_;
  bool safariOver_ = false, blackedOut_ = false;
};

}  // namespace kirvane
