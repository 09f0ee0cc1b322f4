#pragma once
#include "map/Entity.h"
#include "online/client/movement/Paths.h"

namespace kirvane::online {

// A player as the server has them, told to the record that the overworld draws. The feet keep their own time from path
// to path, so that nobody changes step where one ends.
//
// Of the record it writes `cellX`, `cellY`, `px`, `py`, `facing`, `targetX`, `targetY`, `authorityVisualMoving`,
// `animClock`, `stepFlip`, `spinning`, `hopFrames` and `hopTotal`, and who this is: `onlineName`, `onlinePlayerId`,
// `onlineMode` and `onlineEncounterId`. `moving` stays off, or the overworld would walk them as well.
class Avatar {
 public:
  explicit Avatar(Entity entity = {}) : entity_(std::move(entity)) {}
  const Entity& entity() const { return entity_; }

  void syncAvatar(const PlayerState& player, double renderTick, int64_t routeEpoch, const std::string& shard);
  // The same for another player, in two halves: what a snapshot brings, and where its path has led by now.
  void take(const PlayerState& player, int64_t routeEpoch, const std::string& shard);
  void present(const PlayerState& player, double renderTick);
  void countHop();  // once a logic step

  // For the local player, whose steps are drawn before the server has approved them.
  struct Stride {
    Cell from, to;
    Direction facing;
    double progress;
    int clock;
  };
  void draw(const Stride& stride);
  int nextClock() const { return next_; }  // at which the next path begins
  // The path under way goes on from the clock that was drawn ahead of it.
  void bindAnimation(const PlayerMovement& movement, int base, int frames);

 private:
  void placeAt(double x, double y);
  void showClock(int clock);
  void finishMovementAnimation();
  void runAnimation(const PlayerMovement& movement, double progress);
  void armHop(const std::optional<PlayerMovement>& movement);

  Entity entity_;
  std::string shard_;
  int64_t routeEpoch_ = 0;  // with the shard, the lease within which a start tick names one path
  std::optional<Tick> running_, hopped_;
  int base_ = 0, frames_ = 0, next_ = 0;
  int hopFrames_ = 0;
};

}  // namespace kirvane::online
