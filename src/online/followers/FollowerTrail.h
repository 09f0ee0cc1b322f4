#pragma once
#include <deque>

#include "online/wire/Forms.h"

namespace kirvane::online {

struct TrailStep {
  Tick startTick = 0, endTick = 0;
  double fromX = 0, fromY = 0, toX = 0, toY = 0;
};

// Who is followed, as either generation's snapshot has them.
struct FollowerOwner {
  PlayerId playerId = 0;
  double x = 0, y = 0;
  Direction facing = Direction::down;
  std::optional<TrailStep> movement;
};

// Where a follower walks: each step of its owner, while the owner takes the next one.
class FollowerTrail {
 public:
  static constexpr size_t MAX_TRAIL_SEGMENTS = 6;

  explicit FollowerTrail(const FollowerOwner& owner);  // comes out behind them
  void update(const FollowerOwner& owner, double renderTick);

  struct Place {
    double x, y;
  };
  Place position() const { return position_; }
  Place cell() const { return cell_; }  // that it leaves, while it steps
  Direction facing() const { return facing_; }
  bool stepFlip() const { return stepFlip_; }
  const std::optional<TrailStep>& active() const { return active_; }
  double progress() const { return progress_; }

 private:
  void reset(Place place, Direction facing);
  void append(const TrailStep& step);
  bool startNext();
  void advance(double renderTick);

  std::deque<TrailStep> path_;
  std::optional<TrailStep> active_;
  std::optional<Tick> lastSegment_;
  Place position_{}, cell_{}, leader_{};
  Direction facing_ = Direction::down;
  double progress_ = 0;
  bool stepFlip_ = false;
};

}  // namespace kirvane::online
