#pragma once
#include <optional>
#include <span>
#include <vector>

#include "battle/gen2/anim/AnimEnv.h"

namespace kirvane::gen2 {

// What the background effects have made of the picture. The view reads it after each step.
struct BgState {
  static constexpr int SCREEN_ROWS = 0x90;
  static constexpr uint8_t NORMAL_PAL = 0xE4;  // two bits for each colour, the darkest first: the shade that it shows
  enum class Register { none, SCX, SCY, BGP };
  struct Rows {
    int first, count;  // in tiles
    bool operator==(const Rows&) const = default;
  };

  uint8_t scx = 0, scy = 0;
  // From `lyStart` to `lyEnd` each line has a value of its own for this register. Rows from 144 on are blank.
  Register lcdc = Register::none;
  uint8_t lyStart = 0, lyEnd = 0;
  std::array<uint8_t, SCREEN_ROWS + 1> lyBackup{};
  uint8_t bgp = NORMAL_PAL, obp0 = NORMAL_PAL, obp1 = NORMAL_PAL;

  PerCamp<uint8_t> monShade{NORMAL_PAL, NORMAL_PAL};
  PerCamp<bool> hidden{};
  PerCamp<std::optional<Rows>> liftedRows{};  // an object carries them now
  PerCamp<std::optional<int>> picSize{};      // see `tilesOfSize`
  PerCamp<int> slide{};

  static constexpr int tilesOfSize(int size) { return std::array{6, 4, 2, 7, 5, 3}[size]; }
};

class BgEffects;
struct BgEffect {
  std::string func{};  // empty for a free slot
  uint8_t jt = 0;      // its phase, or a countdown
  uint8_t turn = 0;    // at whom it aims: 0 the target, 1 the user, more the player. Some use it as a number
  uint8_t param = 0;
  Camp firstAim = Camp::enemy;  // by `turn` as it was queued
  void (*run)(BgEffects& pool, BgEffect& it) = nullptr;

  void end() { *this = {}; }
};

// The five effects that an animation may have running on the background, and the routines that they share.
class BgEffects : public BgState {
 public:
  static constexpr int NUM_EFFECTS = 5, SURF_WAVE_LENGTH = 0x40;
  static constexpr uint8_t BLANK_LINE = 0x90;  // as a vertical scroll
  static constexpr uint8_t LIST_END = 0xFF, LIST_AGAIN = 0xFE;
  using PaletteList = std::span<const uint8_t>;
  struct Spawn {
    std::string object;
    int x, y, param;
  };

  BgEffects(const Table& constants, const AnimEnv& shared);
  void reset();
  BgEffect* queue(const Value& effectId, int jumptableIndex, int turn, int param);  // null when all five run
  BgEffect* incEffect(const Value& effectId);
  void playFrame();
  std::vector<Spawn> takeSpawns() { return std::exchange(spawns, {}); }
  int activeCount() const;

  Camp sideKey(const BgEffect& it) const { return (env.battleTurn & 1) ^ it.turn ? Camp::player : Camp::enemy; }
  bool playerSide(const BgEffect& it) const { return sideKey(it) == Camp::player; }
  bool flyDig(const BgEffect& it) const { return env.flying[sideKey(it)]; }

  // The lines. Those outside the buffer are never written, and read as 0.
  uint8_t row(int line) const { return line >= 0 && line <= SCREEN_ROWS ? lyBackup[line] : 0; }
  void row(int line, int value);
  uint8_t span() const { return u8(lyEnd - lyStart); }
  void clearLYOverrides(uint8_t value = 0) { lyBackup.fill(value); }
  void setWindow(Register overridden, int first, int last) { lcdc = overridden, lyStart = first, lyEnd = last; }
  void setLCDStatCustoms1(Register overridden, const BgEffect& it);  // around the monster that it aims at
  void resetLCDStatCustom(BgEffect& it);                             // and ends it
  void resetVideoHRAM();
  void fillLY(int value);      // up to the line before the window's last
  void displaceLY(int depth);  // the top lines vanish, and the rest sinks
  void deformScreen(int amplitude, int offset);
  void wavyScreenFX();  // the wave travels up a line
  void initSurfWaves(int amplitude, int offset);
  void rotateSurfWave();
  void deformWater(int count, int amplitude, int offset, int progress);

  // They walk a list by `param`, and give nothing at its end. The second holds each entry for `turn` more frames.
  static std::optional<uint8_t> nextPal(BgEffect& it, PaletteList list);
  static std::optional<uint8_t> nthPal(BgEffect& it, PaletteList list);

  const AnimEnv& env;
  std::array<BgEffect, NUM_EFFECTS> effects{};
  std::optional<std::array<uint8_t, SURF_WAVE_LENGTH>> surfWave{};
  std::vector<Spawn> spawns{};
  std::optional<uint8_t> rolloutYOffset{};  // the runner gives it to the first object

 private:
  BgEffect* slotOf(const std::string& id);
  void closeWindow();
  Table order_;
};

namespace bgEffects {
struct Row {
  std::string_view id;  // without "BATTLE_BG_EFFECT_"
  void (*run)(BgEffects& pool, BgEffect& it);
};
std::span<const Row> ofShades();    // flashes and fades
std::span<const Row> ofLines();     // shakes, and all that scrolls line by line
std::span<const Row> ofPictures();  // a monster comes, goes or is lifted
}  // namespace bgEffects

}  // namespace kirvane::gen2
