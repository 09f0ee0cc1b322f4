#pragma once
#include "online/client/SentInput.h"
#include "online/client/movement/Avatar.h"
#include "online/protocol/Outbound.h"

namespace kirvane::online {

constexpr double WALK_PREDICTION_SECONDS = 4 / SERVER_TICKS_PER_SECOND;
constexpr double BIKE_PREDICTION_SECONDS = 2 / SERVER_TICKS_PER_SECOND;

// The visual lead of the local player: the avatar sets out when a direction is pressed, not when the server answers,
// and a held direction goes on without a pause between two cells. It is never more than one cell beyond what the server
// has approved, changes nothing but the picture, and is dropped as soon as the server disagrees.
class LocalPrediction {
 public:
  // Whether a step from this cell may be drawn before the server has approved it: `canPredictVisualStep`, and no
  // mutation pending.
  using MayStep = std::function<bool(Cell from, Direction direction)>;

  bool exists() const { return lead_.has_value(); }
  void drop() { lead_.reset(); }
  void elapse(double seconds);

  // After an input that changed the wanted direction or the brake.
  void start(const Snapshot& snapshot, const PlayerState& local, const SentInput& sent, const MayStep& mayStep);
  // Once per step, after the inputs: true when another cell has begun.
  bool continueLocalPrediction(const PlayerState& local, const std::optional<Direction>& wanted, bool brake,
                               int64_t lastSentSeq, const MayStep& mayStep);

  void reconcilePrediction(const Snapshot& snapshot, const PlayerState& local);
  // Without a lead, the approved path in the held direction becomes one.
  void adoptHeldAuthorityMovement(const Snapshot& snapshot, const PlayerState& local, const SentInput& sent,
                                  double renderTick);
  void applyLocalPrediction(Avatar& avatar, const PlayerState& local, double renderTick);

  // The step that the player sees begin, though the server knows nothing of it yet.
  std::optional<outbound::PresentedStep> presentedStep() const;
  void presentedWith(int64_t seq);  // the answer to that input decides it
  // The direction of such a step when it goes on from where a completed one has just ended.
  std::optional<Direction> continuesFrom(Cell cell, const std::string& zone, const std::string& shard) const;

 private:
  struct Segment {
    Cell from, to;
    std::optional<Tick> startTick;
  };
  struct PredictionRecord {
    int64_t seq = 0;  // whose acknowledgement decides the segment
    Direction direction = Direction::down;
    Cell from;
    double elapsed = 0, duration = WALK_PREDICTION_SECONDS;
    int animationFrames = 1;
    bool confirmed = false;
    std::optional<Tick> authorityStartTick;
    std::string zone, shard;
    int64_t routeEpoch = 0;
    std::optional<Segment> predecessor;  // of one that was continued here
    std::optional<int> animationBase;    // the clock at its start, from the first time that it is drawn
    int animationOffset = 0;
    double visualProgress = 0;

    Cell target() const { return from.toward(direction); }
    double progress() const;
    void pace(double seconds);
    void advancePredictionSegment(double elapsedIn, bool isConfirmed);
    void confirm(const PlayerMovement& movement);
  };
  static const PlayerMovement* matchingPredictedMovement(const PredictionRecord& lead, const PlayerState& local);
  static bool isRetained(PredictionRecord& lead, const Snapshot& snapshot, const PlayerState& local);

  std::optional<PredictionRecord> lead_;
};

}  // namespace kirvane::online
