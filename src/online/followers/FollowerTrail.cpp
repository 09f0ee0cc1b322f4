/*
 * Lets a follower repeat its owner's steps, one step late. Each new step is queued, and the oldest
 * is released only when a newer one has come, to be walked during the newer one's ticks. The
 * newest therefore stays queued while the owner stands still, and the follower rests where that
 * step began.
 */
#include "online/followers/FollowerTrail.h"

#include "core/Cell.h"

namespace kirvane::online {

namespace {

using Place = FollowerTrail::Place;

bool isSame(Place a, Place b) {
  return a.x == b.x && a.y == b.y;
}

Place startOf(const TrailStep& step) {
  return {step.fromX, step.fromY};
}

Place endOf(const TrailStep& step) {
  return {step.toX, step.toY};
}

Place behind(const FollowerOwner& owner) {
  const Cell back = Cell{}.toward(owner.facing, -1);
  return {owner.x + back.x, owner.y + back.y};
}

// A diagonal counts as sideways, so 1 across and 1 down gives right. Without any movement the
// former facing stays.
Direction wayOf(const TrailStep& step, Direction otherwise) {
  const double across = step.toX - step.fromX, down = step.toY - step.fromY;
  if (across != 0 && std::abs(across) >= std::abs(down)) return across > 0 ? Direction::right : Direction::left;
  return down > 0 ? Direction::down : down < 0 ? Direction::up : otherwise;
}

}  // namespace

FollowerTrail::FollowerTrail(const FollowerOwner& owner) : leader_{owner.x, owner.y} {
  reset(owner.movement ? startOf(*owner.movement) : behind(owner), owner.facing);
}

void FollowerTrail::reset(Place place, Direction facing) {
  position_ = cell_ = place;
  facing_ = facing;
  path_.clear();
  active_.reset();
  lastSegment_.reset();
}

void FollowerTrail::update(const FollowerOwner& owner, double renderTick) {
  const Place leader{owner.x, owner.y};
  // An owner who has just finished a step also shows a new place without movement; the end of the
  // last queued step tells that from a jump.
  if (owner.movement)
    append(*owner.movement);
  else if (!isSame(leader, leader_) && (path_.empty() || !isSame(endOf(path_.back()), leader)))
    reset(behind(owner), owner.facing);  // moved without a step, as by a warp
  leader_ = leader;
  advance(renderTick);
}

void FollowerTrail::append(const TrailStep& step) {
  // The same movement can come with many updates, and its start tick lets it in once.
  if (step.startTick == lastSegment_) return;
  const bool goesOn =
      path_.empty() ? active_ || isSame(position_, startOf(step)) : isSame(endOf(path_.back()), startOf(step));
  // A gap in the path or a full queue gives up the backlog and begins again at this step.
  if (!goesOn || path_.size() == MAX_TRAIL_SEGMENTS) reset(startOf(step), wayOf(step, facing_));
  path_.push_back(step);
  // Set after the reset above, which clears it.
  lastSegment_ = step.startTick;
}

bool FollowerTrail::startNext() {
  if (path_.size() < 2) return false;
  const TrailStep first = path_[0], next = path_[1];
  // Steps that overlap in time or don't join can't be walked in turn, so the older is dropped and
  // the newer waits for a successor.
  if (next.startTick < first.endTick || !isSame(endOf(first), startOf(next))) {
    reset(startOf(next), wayOf(next, facing_));
    path_.push_back(next);
    lastSegment_ = next.startTick;
    return false;
  }
  path_.pop_front();
  active_ = first;
  // A first step of ticks 100 to 104, followed by one of 104 to 108, is walked from 104 to 108.
  active_->startTick = next.startTick;
  active_->endTick = next.endTick;
  facing_ = wayOf(first, facing_);
  return true;
}

void FollowerTrail::advance(double renderTick) {
  // A late update may finish several steps at once, each of which changes the foot; the bound
  // limits the catching up.
  for (size_t steps = 0; steps < MAX_TRAIL_SEGMENTS && (active_ || startNext()); steps++) {
    const double length = static_cast<double>(active_->endTick - active_->startTick);
    progress_ = length > 0 ? std::clamp((renderTick - active_->startTick) / length, 0.0, 1.0) : 1;
    position_ = {std::lerp(active_->fromX, active_->toX, progress_),
                 std::lerp(active_->fromY, active_->toY, progress_)};
    cell_ = startOf(*active_);
    if (progress_ < 1) return;
    position_ = cell_ = endOf(*active_);
    active_.reset();
    stepFlip_ = !stepFlip_;
  }
}

}  // namespace kirvane::online
