#pragma once
#include "world/gen2/Place.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The ways from one map to another that are no seam.
class Warps {
 public:
  explicit Warps(World& world) : world_(world) {}

  // Each is none where it would lead to no map.
  std::optional<Place> ofWarp(const std::string& mapId, int warp) const;
  std::optional<Place> spawn(const std::string& id) const;
  std::optional<Place> healPoint() const;  // where a whiteout ends
  std::optional<Place> wayBack() const;    // where the player came in from outside, or into a lift

  // The world's `backupWarp`, a record {map, warp}.
  std::string backupMap() const;
  void setBackupWarp(const std::string& mapId, int warp);
  void setBlackoutMap(const std::string& mapId);

  bool takeUnderfoot();  // false when no warp lies there
  void armWarpCheck() { armed_ = true; }
  bool takeArmed() { return std::exchange(armed_, false) && takeUnderfoot(); }
  std::optional<Place> takeArmedPlace();  // for whoever goes there in a way of their own

  void jump(const Place& place, EntryMethod method);                    // at once; the picture then fades in
  void travel(Sequence& then, const Place& place, EntryMethod method);  // with fades, and a spin or a fall
  void warpToSpawn();
  // Tells the player, heals, halves the money and goes to the spawn. In the contest it ends that instead.
  void whiteout(Sequence& then);

 private:
  std::optional<Place> passUnderfoot();
  void travel(Sequence& then, const Place& place, EntryMethod method, bool spinsDown);
  void drop(Sequence& then);

  World& world_;
  bool armed_ = false;
};

void healParty(const Save& save);

}  // namespace kirvane::gen2
