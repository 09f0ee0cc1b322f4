#pragma once
#include "host/Geometry.h"
#include "map/Entity.h"
#include "map/gen2/MapDef.h"

namespace kirvane::gen2 {

// Someone or something on a second-generation map. The player is one too, without a definition.
class Npc : public Entity {
 public:
  static constexpr int STEP_FRAMES = 16;
  // Object ids, as rows have them. Any other is a definition's `index` + 1.
  static constexpr int PLAYER = 0, TALKED_TO = 1, LAST_TALKED = 0xFE;

  using Entity::Entity;
  static Npc make(const std::string& mapId, const ObjectDef& object);
  static Npc makePlayer(Cell cell, Direction facing);
  static Table methods();  // what every one inherits, for mods

  ObjectDef def() const { return ObjectDef(get("def"_n)); }
  int objectId() const { return def().absent() ? PLAYER : def().index() + 1; }
  int movement() const { return def().movement(); }  // one of MOVEMENT_TYPES
  bool isStrengthBoulder() const { return !def().absent() && movement() == movementType("BOULDER"); }
  bool isSmashRock() const { return !def().absent() && movement() == movementType("ROCK"); }
  bool big() const { return get("bigSymmetric"_n).truthy(); }  // 2 by 2 cells, right of and below its own
  bool covers(Cell cell) const;
  bool blocks(Cell cell) const { return (covers(cell) || target() == cell) && !passable(); }
  // What a script has said of an object, for as long as its map stays loaded or in sight.
  std::optional<bool> shown() const { return optionalFlag("shown"_n); }
  void shown(std::optional<bool> on) { put("shown"_n, on); }
  int timer() const { return get("timer"_n).integer(); }  // frames until it next moves of its own accord
  void timer(int frames) { set("timer"_n, frames); }
  int turnTimer() const { return get("turnTimer"_n).integer(); }  // frames that the player's turn still takes
  void turnTimer(int frames) { set("turnTimer"_n, frames); }
  void pace(int framesForACell) { set("stepFramesCur"_n, framesForACell); }  // of the step that has just begun
  void bumping(bool on) { mark("bumping"_n, on); }

  bool frozen() const { return get("frozen"_n).truthy(); }  // it does nothing of its own accord
  void frozen(bool on) { mark("frozen"_n, on); }
  bool fixedFacing() const { return get("fixedFacing"_n).truthy(); }
  void fixedFacing(bool on) { mark("fixedFacing"_n, on); }
  void facePlayer(const Entity& player);  // not one whose facing is fixed, or that has one picture only

  // What its picture needs.
  Table spriteDef() const { return table("spriteDef"_n); }  // absent for one that is not drawn
  void dress(const Table& spriteDef);
  Point offset() const { return {get("ox"_n).number(), get("oy"_n).number()}; }  // of a ghost: where its map lies
  void offset(Point corner) {
    set("ox"_n, corner.x);
    set("oy"_n, corner.y);
  }
  int walkPhase() const { return !sliding() && (midStride() || turnTimer() > 0); }  // 1 while a foot is forward
  int paletteId() const;                                                            // 0 to 7
  void paletteId(std::optional<int> id) { put("paletteId"_n, id); }
  bool hidden() const { return get("hidden"_n).truthy(); }
  void hidden(bool on) { mark("hidden"_n, on); }
  int spriteYOffset() const { return get("spriteYOffset"_n).integer(); }  // above the ground is below 0
  void spriteYOffset(int pixels) { put("spriteYOffset"_n, pixels ? std::optional(pixels) : std::nullopt); }
  std::optional<int> spinTimer() const { return optionalInteger("spinTimer"_n); }  // frames for which it has spun
  void spinTimer(std::optional<int> frames) {
    put("spinTimer"_n, frames);
    mark("spinFrames"_n, frames.has_value());
  }
  std::optional<int> shakeTimer() const { return optionalInteger("shakeTimer"_n); }
  void shakeTimer(std::optional<int> frames) { put("shakeTimer"_n, frames); }
  bool sliding() const { return get("sliding"_n).truthy(); }  // its feet keep still
  void sliding(bool on) { mark("sliding"_n, on); }
};

}  // namespace kirvane::gen2
