#pragma once
#include "battle/gen2/anim/AnimObjects.h"
#include "battle/gen2/anim/BgEffects.h"

namespace kirvane::gen2 {

// What an animation has put in a monster's place.
struct PicOverride {
  enum Kind { none, transform, substitute, minimize, itself, beatup } kind = none;
  int slot = 0;  // of the party, for `beatup`
};

// Plays one battle animation, a frame with each step: the script up to its next wait, then the background effects,
// then the objects. It draws nothing and sounds only through its hooks.
class AnimRunner {
 public:
  static constexpr int NUM_TILEDICT_ENTRIES = 5, MAX_ANIM_TILES = 128 - 7 * 7;
  struct Hooks {
    std::function<void(const std::string& name, int panning, int duration, int number)> sound{};
    std::function<void(Camp side, int pitch, int length)> cry{};  // to be added to its own
    std::function<int()> voskballWobble{};
  };
  struct Options {
    Table data{}, constants{};  // `gen2BattleAnims` and `gen2Constants`
    Table sfxOrder{};
    AnimEnv env{};
    int param = 0;
    Hooks hooks{};
  };
  // A later one covers the tiles of an earlier one.
  struct Load {
    std::string gfx;
    int tile, tiles;
    std::optional<Camp> battler{};  // its tiles are so many rows of that monster's picture, column by column
    int rows = 0;
  };

  explicit AnimRunner(Options options);
  AnimRunner(const AnimRunner&) = delete;
  static Value scriptForMove(const Table& data, const std::string& moveId);  // absent for none

  AnimRunner& start(const Value& scriptKey);
  bool step();  // false from the frame on which it ends. Raises for a broken frameset
  bool done() const { return state_.stopped; }
  int frames() const { return state_.frames; }
  const std::vector<AnimSprite>& oam() const { return objects.oam; }
  const std::vector<Load>& loaded() const { return state_.loaded; }
  const PerCamp<PicOverride>& picOverride() const { return state_.picOverride; }

  const AnimEnv env;
  AnimObjects objects;
  BgEffects bg;
  uint8_t param;

 private:
  struct Address {
    Value key{};
    int index = 1;
  };
  struct State {
    Address address{}, parent{};
    uint8_t var = 0, loops = 0;
    int delay = 0, frames = 0;
    bool inSubroutine = false, inLoop = false, stopped = false, keepSprites = false;
    std::array<std::optional<Load>, NUM_TILEDICT_ENTRIES> tileDict{};
    std::vector<Load> loaded{};
    PerCamp<PicOverride> picOverride{};
  };
  class Commands;

  void runScript();
  void spawn(const Value& object, int x, int y, int objectParam);

  Table data_, gfxOrder_, sfxOrder_;
  Hooks hooks_;
  State state_;
};

}  // namespace kirvane::gen2
