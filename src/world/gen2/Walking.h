#pragma once
#include "map/Collision.h"
#include "world/gen2/Place.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The player's own steps: on foot, on the bicycle and on the water, and those that the ground takes for them.
class Walking {
 public:
  static constexpr int TURN_FRAMES = 4;
  static constexpr const char *PLAYER_SPRITE = "SPRITE_TOVAL", *BIKE = "bike", *SURF = "surf";
  explicit Walking(World& world) : world_(world) {}

  static std::string spriteFor(std::string_view state, bool female);  // of a player, by how they travel
  static bool environmentAllows(const std::string& environment);      // the bicycle
  static constexpr int stepFramesFor(int walkingFrames) { return walkingFrames / 2; }  // on it

  void pollInput(const Input& input);
  void update();
  bool standing() const;  // and about to stay so, as far as the ground is concerned

  void setState(std::string_view state, bool withSong = true);  // one of Save::PLAYER_STATES
  void updatePlayerSprite();
  void arrive(const Place& place, bool overSeam);
  void suitState();  // to the map and the cell

  Collision::Verdict canStep(Direction direction) const;
  bool isWalledIn() const;               // on ground that carries nobody, and no step or hop leads off it
  bool movePlayer(Direction direction);  // a step, a hop or a warp; false when nothing came of it
  bool tryLedgeJump(Direction direction);
  bool tryPushBoulder(Direction direction);

 private:
  int underfoot() const;
  bool mayHop(Direction direction) const;
  std::optional<Direction> forcedDirection() const;
  void takeButtons();
  void beginStep(Direction direction, int cells);
  void finishStep();
  void bump(bool on);

  World& world_;
  std::optional<Direction> held_;
  std::optional<Direction> onward_;  // of the step that has just ended
  bool ownStep_ = false, braking_ = false;
  bool onTheMove_ = false;  // the player may be on another cell than when the ground last let them stand
  int bumpFrames_ = 0;
  Npc pushed_;
};

}  // namespace kirvane::gen2
