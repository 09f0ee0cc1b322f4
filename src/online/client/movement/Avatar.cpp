/*
 * Writes a player's state onto an overworld entity. take sets the facts and present the position
 * and stride between two cells, while draw does the latter from a stride handed in; they share the
 * same entity fields, so the last call wins. A movement is known by its start tick, and the
 * animation clock runs on from one movement to the next.
 */
#include "online/client/movement/Avatar.h"

#include "online/wire/PlainText.h"

namespace kirvane::online {

void Avatar::syncAvatar(const PlayerState& player, double renderTick, int64_t routeEpoch, const std::string& shard) {
  take(player, routeEpoch, shard);
  present(player, renderTick);
}

void Avatar::take(const PlayerState& player, int64_t routeEpoch, const std::string& shard) {
  // In another epoch or shard an equal start tick must still count as a new movement, so all
  // memory of the old ones goes.
  if (routeEpoch_ != routeEpoch || shard_ != shard) {
    routeEpoch_ = routeEpoch;
    shard_ = shard;
    running_ = hopped_ = {};
    base_ = frames_ = next_ = 0;
  }
  const auto& movement = player.movement;
  entity_.set("cellX"_n, player.x);
  entity_.set("cellY"_n, player.y);
  entity_.face(player.facing);
  // Stays false even in mid-step; authorityVisualMoving tells of the motion instead.
  entity_.set("moving"_n, false);
  entity_.set("targetX"_n, movement ? Value(movement->toX) : Value());
  entity_.set("targetY"_n, movement ? Value(movement->toY) : Value());
  entity_.set("bumpFrames"_n, {});
  entity_.set("spinning"_n, movement && movement->forcedKind == PlayerMovement::Forced::spinner);
  armHop(movement);
  entity_.set("onlineName"_n, player.playerName ? Value(boxText(*player.playerName)) : Value());
  entity_.set("onlinePlayerId"_n, player.playerId);
  entity_.set("onlineMode"_n, player.mode == PlayerState::Mode::world ? "world" : "encounter");
  entity_.set("onlineEncounterId"_n, player.encounterId ? Value(*player.encounterId) : Value());
}

void Avatar::present(const PlayerState& player, double renderTick) {
  const auto& movement = player.movement;
  const double progress = movement ? movementProgress(*movement, renderTick) : 1;
  entity_.set("authorityVisualMoving"_n, progress < 1);
  if (!movement) {
    placeAt(player.x, player.y);
    return finishMovementAnimation();
  }
  placeAt(std::lerp(movement->fromX, movement->toX, progress), std::lerp(movement->fromY, movement->toY, progress));
  runAnimation(*movement, progress);
}

void Avatar::placeAt(double x, double y) {
  entity_.set("px"_n, x * Cell::PIXELS);
  entity_.set("py"_n, y * Cell::PIXELS);
}

void Avatar::showClock(int clock) {
  entity_.set("animClock"_n, clock);
  // The foot changes every STRIDE_FRAMES frames, by whole division: flipped from STRIDE_FRAMES up
  // to one short of twice that.
  entity_.set("stepFlip"_n, clock / Entity::STRIDE_FRAMES % 2 == 1);
}

void Avatar::finishMovementAnimation() {
  // Does nothing unless a movement was running. With base 16 and 16 frames the clock ends on 32,
  // even if the movement was cut short, and the next starts there.
  if (!std::exchange(running_, {})) return;
  next_ = std::exchange(base_, 0) + std::exchange(frames_, 0);
  showClock(next_);
}

void Avatar::runAnimation(const PlayerMovement& movement, double progress) {
  if (running_ != movement.startTick) {
    finishMovementAnimation();
    running_ = movement.startTick;
    base_ = next_;
    frames_ = movementAnimationFrames(movement);
  }
  showClock(base_ + framesAt(progress, frames_));
}

void Avatar::armHop(const std::optional<PlayerMovement>& movement) {
  if (!movement || movement->forcedKind != PlayerMovement::Forced::ledge) {
    // Only allows the next ledge to arm; frames still left of this hop run out in countHop.
    hopped_ = {};
  } else if (hopped_ != movement->startTick) {
    // Armed once for each start tick, or every sync would begin the hop again.
    hopped_ = movement->startTick;
    hopFrames_ = movementAnimationFrames(*movement);
    entity_.set("hopFrames"_n, hopFrames_);
    entity_.set("hopTotal"_n, hopFrames_);
  }
}

void Avatar::countHop() {
  if (hopFrames_ > 0) entity_.set("hopFrames"_n, --hopFrames_);
}

void Avatar::draw(const Stride& stride) {
  placeAt(std::lerp(stride.from.x, stride.to.x, stride.progress),
          std::lerp(stride.from.y, stride.to.y, stride.progress));
  entity_.face(stride.facing);
  entity_.set("moving"_n, false);
  entity_.set("authorityVisualMoving"_n, stride.progress < 1);
  entity_.set("targetX"_n, stride.to.x);
  entity_.set("targetY"_n, stride.to.y);
  showClock(stride.clock);
}

void Avatar::bindAnimation(const PlayerMovement& movement, int base, int frames) {
  // Ignored unless this movement is the one running. The next stride's start follows from the new
  // values, as finishMovementAnimation adds the two.
  if (running_ != movement.startTick) return;
  base_ = base;
  frames_ = frames;
}

}  // namespace kirvane::online
