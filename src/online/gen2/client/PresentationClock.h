#pragma once
#include "online/wire/Forms.h"

namespace kirvane::gen2::wire {

// The server's tick, with its fraction, that is on the screen: a little behind the newest snapshot, so that there is
// always a next one to move towards. It never goes back, and never runs far ahead of what the server has told.
class PresentationClock {
 public:
  double time() const { return time_; }  // seconds of the session
  double renderTick() const { return renderTick_.value_or(0); }
  bool isFresh() const { return latestTick_ && snapshotAge_ <= 0.5; }  // the last snapshot is

  void elapse(double seconds);         // as an update begins
  void take(online::Tick serverTick);  // of each snapshot
  void advance(double seconds);        // once all messages have been read

 private:
  struct Anchor {
    online::Tick tick;
    double time;
  };
  double time_ = 0, snapshotAge_ = 0, tickRate_ = 60;
  std::optional<online::Tick> latestTick_;
  std::optional<Anchor> anchor_;  // from which the rate is being measured
  std::optional<double> renderTick_;
};

}  // namespace kirvane::gen2::wire
