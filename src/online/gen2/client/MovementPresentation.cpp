/*
 * Turns the server's steps of the local player into a pose, and runs one step ahead of them while
 * the direction is held. A call of update leaves out views older than the last one, adds the
 * frame's time, lets next match the shown segment with the server's step, may turn a finished
 * segment into one that is ahead, and ends in show. The anchor from hint and the number given to
 * sent belong together: that number decides how long an unconfirmed step may stay.
 */
#include "online/gen2/client/MovementPresentation.h"

namespace kirvane::gen2::wire {

namespace {

// The animation runs two counts a tick, which is why a new segment starts from twice its start
// tick. A long stall adds only 1/15 s, four ticks, to the elapsed time.
constexpr double TICKS_PER_SECOND = 60, ANIMATION_PER_SECOND = 120, LONGEST_FRAME = 1.0 / 15;

bool isOnFoot(const MovementPresentation::View& view) {
  const auto& [snapshot, player, renderTick, held] = view;
  return player.mode == Player::Mode::world && player.zoneId == snapshot.zone && !snapshot.field.forcedMovement &&
         player.travelMode != TravelMode::surf;
}

std::string contextOf(const MovementPresentation::View& view) {
  const std::string cut(1, '\x1F');
  return view.snapshot.zone + cut + view.snapshot.shard + cut + view.snapshot.field.epoch + cut +
         std::to_string(static_cast<int>(view.player.travelMode));
}

}  // namespace

double MovementPresentation::Step::seconds() const {
  return static_cast<double>(endTick - startTick) / TICKS_PER_SECOND;
}

// Takes only a step to the neighbouring cell within the zone. The end must lie after the start,
// because show divides by the duration.
std::optional<MovementPresentation::Step> MovementPresentation::stepOf(const View& view) {
  const auto& movement = view.player.movement;
  const std::string& zone = view.snapshot.zone;
  if (!movement || movement->transition != PlayerMovement::Transition::step || movement->fromZoneId != zone ||
      movement->toZoneId != zone || movement->endTick <= movement->startTick ||
      movement->from.toward(movement->facing) != movement->to)
    return std::nullopt;
  return Step{movement->from, movement->to, movement->facing, movement->startTick, movement->endTick};
}

PresentedStep MovementPresentation::anchorOf(const Step& step, const View& view) {
  return {.mapId = view.snapshot.zone,
          .direction = step.direction,
          .fieldEpoch = view.snapshot.field.epoch,
          .from = step.to,
          .predecessorStartTick = step.startTick,
          .predecessorEndTick = step.endTick,
          .snapshotTick = view.snapshot.serverTick,
          .ackSeq = view.player.ackSeq,
          .fieldRevision = view.snapshot.field.revision};
}

// What the server's view makes of the step that is shown.
std::optional<MovementPresentation::Segment> MovementPresentation::next(const View& view) const {
  const auto step = stepOf(view);
  const auto sinceStart = [&] { return (view.renderTick - static_cast<double>(step->startTick)) / TICKS_PER_SECOND; };
  if (segment_ && step) {
    Segment shown = *segment_;
    if (shown.isAhead && shown.confirmed == *step) {  // not there yet
      // The server still reports the step before this one, so only the anchor is renewed, for hint
      // to name the latest tick and revision.
      shown.anchor = anchorOf(*step, view);
      return shown;
    }
    const bool isSameStep = shown.from == step->from && shown.to() == step->to;
    if (isSameStep && (shown.isAhead || shown.confirmed.startTick == step->startTick)) {
      shown.isAhead = false;
      shown.confirmed = *step;
      shown.duration = step->seconds();
      // The later of the two times wins, so that the confirmation doesn't pull the picture back.
      // For a step from tick 100 seen at tick 103 the server's time is 0.05 s; a picture already
      // at 0.08 s stays there.
      shown.elapsed = std::max(shown.elapsed, sinceStart());
      shown.anchor = anchorOf(*step, view);
      return shown;
    }
  }
  if (step)
    return Segment{.from = step->from,
                   .direction = step->direction,
                   .duration = step->seconds(),
                   .elapsed = std::max(0.0, sinceStart()),
                   .animationBase = static_cast<double>(step->startTick) * 2,
                   .confirmed = *step,
                   .anchor = anchorOf(*step, view)};
  // The server has yet to hear of it.
  const bool isAwaited = segment_ && segment_->isAhead && !view.player.movement && view.player.cell == segment_->from &&
                         releaseSeq_ && view.player.ackSeq < *releaseSeq_;
  // Without a movement in the view, the step ahead stays only until the input that told of it is
  // acknowledged. After that the server has had its say and the segment is dropped.
  return isAwaited ? segment_ : std::nullopt;
}

void MovementPresentation::update(const View& view, double seconds, const CanStep& canStep) {
  if (!isOnFoot(view)) return reset();
  if (std::string context = contextOf(view); context != context_) {
    reset();
    context_ = std::move(context);
  }
  const Seen now{view.snapshot.serverTick, view.snapshot.field.revision, view.player.ackSeq};
  if (seen_ && (now.tick < seen_->tick || now.fieldRevision < seen_->fieldRevision || now.ackSeq < seen_->ackSeq))
    return;
  const bool isFresh = seen_ != now;
  seen_ = now;

  if (segment_) segment_->elapsed += std::clamp(seconds, 0.0, LONGEST_FRAME);
  segment_ = next(view);
  // Asked again only for a view that brought something new, as the answer may have changed with
  // it.
  if (segment_ && segment_->isAhead && isFresh && !canStep(segment_->from, segment_->direction)) segment_.reset();
  if (!segment_ || !segment_->isAhead) releaseSeq_.reset();

  if (segment_ && !segment_->isAhead && segment_->elapsed >= segment_->duration && view.held == segment_->direction &&
      canStep(segment_->to(), segment_->direction)) {
    segment_->animationBase += segment_->duration * ANIMATION_PER_SECOND;
    // The overshoot is carried over, but one tick of it at most. Duration, confirmed step and
    // anchor stay those of the step before.
    segment_->elapsed = std::min(1 / TICKS_PER_SECOND, segment_->elapsed - segment_->duration);
    segment_->from = segment_->to();
    // Has to go back to zero here, since show never lets the progress of a segment shrink.
    segment_->progress = 0;
    segment_->isAhead = true;
  }
  show();
}

void MovementPresentation::show() {
  pose_.reset();
  if (!segment_) return;
  Segment& shown = *segment_;
  shown.progress = std::max(shown.progress, std::clamp(shown.elapsed / shown.duration, 0.0, 1.0));
  const Cell to = shown.to();
  pose_ = Pose{shown.from.x + (to.x - shown.from.x) * shown.progress,
               shown.from.y + (to.y - shown.from.y) * shown.progress, shown.direction, shown.progress < 1,
               static_cast<int>(shown.animationBase + shown.progress * shown.duration * ANIMATION_PER_SECOND)};
}

std::optional<PresentedStep> MovementPresentation::hint() const {
  const bool isBegun = segment_ && segment_->isAhead && segment_->progress > 0;
  return isBegun ? std::optional(segment_->anchor) : std::nullopt;
}

void MovementPresentation::sent(int64_t seq, bool withHint) {
  if (withHint && segment_ && segment_->isAhead) releaseSeq_ = seq;
}

}  // namespace kirvane::gen2::wire
