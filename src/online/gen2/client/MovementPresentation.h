#pragma once
#include "online/gen2/protocol/Protocol.h"

namespace kirvane::gen2::wire {

// The local player's own walk. When a step of the server's ends and its direction is still held, the next one is shown
// before the server has confirmed it: never more than that one, and dropped as soon as the server disagrees. It is only
// a picture; the server hears of it with the next change of the buttons.
class MovementPresentation {
 public:
  struct Pose {
    double x = 0, y = 0;  // in cells
    Direction facing = Direction::down;
    bool moving = false;
    int animClock = 0;
  };
  struct View {
    const Snapshot& snapshot;
    const Player& player;
    double renderTick = 0;
    std::optional<Direction> held;
  };
  // Whether a step out of that cell may be shown before it is confirmed.
  using CanStep = std::function<bool(Cell from, Direction direction)>;

  void update(const View& view, double seconds, const CanStep& canStep);
  void reset() { *this = {}; }

  const std::optional<Pose>& position() const { return pose_; }  // none while the player is drawn like everybody else
  std::optional<PresentedStep> hint() const;
  void sent(int64_t seq, bool withHint);

 private:
  struct Step {  // of the server's
    Cell from, to;
    Direction direction = Direction::down;
    Tick startTick = 0, endTick = 0;
    bool operator==(const Step&) const = default;
    double seconds() const;
  };
  struct Segment {
    Cell from;
    Direction direction = Direction::down;
    double duration = 0, elapsed = 0, progress = 0, animationBase = 0;
    Step confirmed;        // itself, or the one that it follows
    bool isAhead = false;  // of the server
    PresentedStep anchor;
    Cell to() const { return from.toward(direction); }
  };
  struct Seen {
    Tick tick = 0;
    int64_t fieldRevision = 0, ackSeq = 0;
    bool operator==(const Seen&) const = default;
  };
  static std::optional<Step> stepOf(const View& view);
  static PresentedStep anchorOf(const Step& step, const View& view);
  std::optional<Segment> next(const View& view) const;
  void show();

  std::string context_;  // the map and the way of travelling
  std::optional<Seen> seen_;
  std::optional<Segment> segment_;
  std::optional<Pose> pose_;
  std::optional<int64_t> releaseSeq_;  // of the input that has told of the step
};

}  // namespace kirvane::gen2::wire
