#pragma once
#include "map/Entity.h"
#include "render/SpriteRenderer.h"

namespace kirvane {

// How someone is drawn in this frame, which for the player the field animations have a say in.
struct Appearance {
  std::string spriteId;
  Pose pose;
  Point lift;  // from where they stand
  bool gone = false;
  bool offTheGround() const { return lift.x != 0 || lift.y != 0; }

  static Appearance of(const Entity& entity);
  static Appearance ofPlayer(const Table& data, const Table& overworld);
};

// A piece of a picture that an animation lays on the map.
struct EffectPiece {
  const char* path;
  Rect part;
  Point at;  // in pixels of the map
  bool mirrored = false;
  std::optional<int> tile;  // of the map, whose colours it has in place of a sprite's
};

// The lower half of the player who fishes, and the rod, in the player's own colours.
std::vector<EffectPiece> anglerPieces(const Table& overworld);
// A tree that falls apart, and the dust behind a boulder.
std::vector<EffectPiece> groundPieces(const Table& overworld);

}  // namespace kirvane
