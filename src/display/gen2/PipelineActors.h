#pragma once
#include "base/Value.h"

namespace kirvane::gen2 {

// Who stands in the world, as a mod's pipeline gets it: poses that lead back to nothing live.
class Gen2PipelineActors {
 public:
  static constexpr int CONTRACT_VERSION = 1;
  // The groups are {player, hideActors, players (by id), follower, legendary, static, moving, field}. Each of them has
  // px, py, cellX, cellY, facing and the face of its SpriteRenderer as `sprite`. Absent when one of them cannot be
  // shown like this: the world then draws them all itself.
  static Table collect(const Table& groups);
};

}  // namespace kirvane::gen2
