/*
 * Moves the local player's picture ahead of the server's answer. A lead is opened by a pressed
 * direction, or adopted from an approved path; time ages it, each snapshot confirms, advances or
 * drops it, and drawing turns its age into a place and a foot. All of this works on one optional
 * record, and an existing lead bars a new one. A lead begins unconfirmed or adopted as confirmed,
 * and only a confirmed one that has run its time may be continued into the next cell, which makes
 * it unconfirmed again.
 */
#include "online/client/movement/LocalPrediction.h"

namespace kirvane::online {

namespace {

double paceOf(const PlayerState& player) {
  return player.onBike ? BIKE_PREDICTION_SECONDS : WALK_PREDICTION_SECONDS;
}

double secondsOf(const PlayerMovement& movement) {
  return static_cast<double>(movement.endTick - movement.startTick) / SERVER_TICKS_PER_SECOND;
}

// Retaining and adopting both ask this, so a forced path ends a lead as well as barring a new one.
bool walksFreely(const PlayerState& player) {
  return player.mode == PlayerState::Mode::world && !(player.movement && player.movement->forcedKind);
}

}  // namespace

// While the lead waits at the end of a cell, elapsed grows past duration; the clamp holds the
// picture at the target.
double LocalPrediction::PredictionRecord::progress() const {
  return std::clamp(elapsed / duration, 0.0, 1.0);
}

// A walk of 0.2 s makes 12 frames of 1/60 s, and a bike's 0.1 s makes 6. Rounding keeps a quotient
// just below a whole number from losing a frame.
void LocalPrediction::PredictionRecord::pace(double seconds) {
  duration = seconds;
  animationFrames = std::max(1, static_cast<int>(std::lround(seconds / PRESENTATION_STEP_SECONDS)));
}

// The next segment begins at the target, on the foot on which this one ended.
void LocalPrediction::PredictionRecord::advancePredictionSegment(double elapsedIn, bool isConfirmed) {
  (animationBase ? *animationBase : animationOffset) += animationFrames;
  // The target is reckoned from the direction, so a caller who turns must set the new direction
  // after this.
  from = target();
  elapsed = std::max(0.0, elapsedIn);
  visualProgress = 0;
  confirmed = isConfirmed;
}

// The server's ticks replace the guessed pace: a path of 5 ticks lasts 0.25 s and has 15 frames.
// What has elapsed stays, and visualProgress keeps the longer duration from pulling the picture
// back.
void LocalPrediction::PredictionRecord::confirm(const PlayerMovement& movement) {
  confirmed = true;
  duration = secondsOf(movement);
  animationFrames = movementAnimationFrames(movement);
  authorityStartTick = movement.startTick;
  predecessor.reset();
}

void LocalPrediction::elapse(double seconds) {
  if (lead_) lead_->elapsed += seconds;
}

void LocalPrediction::start(const Snapshot& snapshot, const PlayerState& local, const SentInput& sent,
                            const MayStep& mayStep) {
  const auto from = cellOf(local);
  // With a path under way no lead starts here; adoptHeldAuthorityMovement takes that case.
  if (lead_ || !sent.direction || local.mode != PlayerState::Mode::world || local.movement || !from) return;
  if (!mayStep(*from, *sent.direction)) return;
  lead_ = {.seq = sent.seq,
           .direction = *sent.direction,
           .from = *from,
           .zone = snapshot.zone,
           .shard = snapshot.shard,
           .routeEpoch = snapshot.routeEpoch};
  lead_->pace(paceOf(local));
}

bool LocalPrediction::continueLocalPrediction(const PlayerState& local, const std::optional<Direction>& wanted,
                                              bool brake, int64_t lastSentSeq, const MayStep& mayStep) {
  // Waiting for the confirmation is what keeps the lead from getting two cells ahead.
  if (!lead_ || !lead_->confirmed || brake || !wanted || lead_->elapsed < lead_->duration) return false;
  if (!mayStep(lead_->target(), *wanted)) return false;
  // Taken before the advance, which moves both ends of the segment.
  const Segment finished{lead_->from, lead_->target(), lead_->authorityStartTick};
  // A wait at the end of a cell isn't made up for by a leap.
  const double overflow = std::min(PRESENTATION_STEP_SECONDS, lead_->elapsed - lead_->duration);
  // With 0.21 s elapsed of 0.2, the next cell begins 0.01 s in; with 0.5 elapsed, only 1/60 s in.
  // This has to come before pace, since it adds the finished cell's frames to the clock.
  lead_->advancePredictionSegment(overflow, false);
  // The last input may have been acknowledged long before this cell, in which case isRetained
  // falls back on the predecessor.
  lead_->seq = lastSentSeq;
  lead_->direction = *wanted;
  lead_->pace(paceOf(local));
  lead_->authorityStartTick.reset();
  lead_->predecessor = finished;
  return true;
}

const PlayerMovement* LocalPrediction::matchingPredictedMovement(const PredictionRecord& lead,
                                                                 const PlayerState& local) {
  return local.movement && movementLeads(*local.movement, lead.from, lead.target()) ? &*local.movement : nullptr;
}

bool LocalPrediction::isRetained(PredictionRecord& lead, const Snapshot& snapshot, const PlayerState& local) {
  if (snapshot.zone != lead.zone || snapshot.shard != lead.shard || snapshot.routeEpoch != lead.routeEpoch ||
      !walksFreely(local))
    return false;
  // Before the acknowledgement a snapshot can't refuse the step, so the lead stays wherever the
  // server has the player. A missing acknowledgement counts as 0.
  if (local.ackSeq.value_or(0) < lead.seq) return true;
  const auto& movement = local.movement;
  if (standsOn(local, lead.target())) {
    // With a direction held, the server ends one cell and begins the next on the same tick.
    const Cell next = lead.target().toward(lead.direction);
    // Having arrived with no path onward in the same direction, the lead has done its work.
    if (!movement || !movementLeads(*movement, lead.target(), next)) return false;
    // The advance counts the old segment's frames, which confirm then overwrites, so the two can't
    // change places.
    lead.advancePredictionSegment(0, true);
    lead.confirm(*movement);
    return true;
  }
  if (const PlayerMovement* approved = matchingPredictedMovement(lead, local)) {
    // The wait for the answer is no part of the way into the next cell.
    if (!lead.confirmed) lead.elapsed = std::min(lead.elapsed, lead.duration);
    lead.confirm(*approved);
    return true;
  }
  // One input stands for many cells, so its acknowledgement says nothing while the cell before is still being crossed.
  const auto& before = lead.predecessor;
  // The start tick tells the predecessor's path from a later one between the same cells. A
  // predecessor without a tick is matched by its cells alone.
  return !lead.confirmed && before && movement && movementLeads(*movement, before->from, before->to) &&
         before->startTick.value_or(movement->startTick) == movement->startTick;
}

void LocalPrediction::reconcilePrediction(const Snapshot& snapshot, const PlayerState& local) {
  if (lead_ && !isRetained(*lead_, snapshot, local)) lead_.reset();
}

void LocalPrediction::adoptHeldAuthorityMovement(const Snapshot& snapshot, const PlayerState& local,
                                                 const SentInput& sent, double renderTick) {
  const auto& movement = local.movement;
  if (lead_ || !sent.direction || sent.brake || !movement || !walksFreely(local)) return;
  // A path seen before the input is acknowledged may still answer an earlier one.
  if (local.ackSeq.value_or(0) < sent.seq || movementDirection(*movement) != sent.direction) return;
  // The cast cuts off fractions, so a path from 3.5 gives 3 and fails the exact comparison below.
  const Cell from{static_cast<int>(movement->fromX), static_cast<int>(movement->fromY)};
  if (!movementLeads(*movement, from, from.toward(*sent.direction))) return;
  // Elapsed is taken from the render tick, so that a path of 0.2 s that is half done is joined at
  // 0.1 s and not at its start.
  lead_ = {.seq = local.ackSeq.value_or(0),
           .direction = *sent.direction,
           .from = from,
           .elapsed = movementProgress(*movement, renderTick) * secondsOf(*movement),
           .zone = snapshot.zone,
           .shard = snapshot.shard,
           .routeEpoch = snapshot.routeEpoch};
  lead_->confirm(*movement);
}

void LocalPrediction::applyLocalPrediction(Avatar& avatar, const PlayerState& local, double renderTick) {
  if (!lead_) return;
  PredictionRecord& lead = *lead_;
  const PlayerMovement* approved = lead.confirmed ? matchingPredictedMovement(lead, local) : nullptr;
  double progress = lead.progress();
  if (approved) progress = std::max(progress, movementProgress(*approved, renderTick));
  // Within a cell nobody is drawn further back than they were.
  lead.visualProgress = progress = std::max(lead.visualProgress, progress);
  // A segment can be advanced before it was ever drawn. Its frames then wait in animationOffset
  // and are added once, when the base is first taken.
  if (!lead.animationBase) lead.animationBase = avatar.nextClock() + std::exchange(lead.animationOffset, 0);
  avatar.draw({.from = lead.from,
               .to = lead.target(),
               .facing = lead.direction,
               .progress = progress,
               .clock = *lead.animationBase + framesAt(progress, lead.animationFrames)});
  if (approved) avatar.bindAnimation(*approved, *lead.animationBase, lead.animationFrames);
}

std::optional<outbound::PresentedStep> LocalPrediction::presentedStep() const {
  // A first segment comes from an input already sent; only a continued one has a predecessor.
  if (!lead_ || lead_->confirmed || !lead_->predecessor) return std::nullopt;
  if (std::max(lead_->visualProgress, lead_->progress()) <= 0) return std::nullopt;
  return outbound::PresentedStep{lead_->from, lead_->direction};
}

void LocalPrediction::presentedWith(int64_t seq) {
  // With the newer number, isRetained waits for that answer instead of relying on the predecessor.
  if (lead_) lead_->seq = seq;
}

std::optional<Direction> LocalPrediction::continuesFrom(Cell cell, const std::string& zone,
                                                        const std::string& shard) const {
  const bool does = lead_ && !lead_->confirmed && lead_->predecessor && lead_->predecessor->to == cell &&
                    lead_->from == cell && lead_->zone == zone && lead_->shard == shard;
  return does ? std::optional(lead_->direction) : std::nullopt;
}

}  // namespace kirvane::online
