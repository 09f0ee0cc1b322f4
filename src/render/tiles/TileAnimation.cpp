/*
 * Keeps the clock and the gates that animated tiles share, and builds the default declarations for
 * them. `tick` turns elapsed seconds into whole frames, which `animFrame` gives to everything that
 * steps, so tiles of the same period change together. Gates are named functions that say whether a
 * switched tile shows its other picture. The state is one static object, made on first use;
 * `endSession` resets its gates and the spinning flag but lets the frame count run on.
 */
#include "render/tiles/TileAnimation.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Logger.h"
#include "core/Assets.h"

namespace kirvane {
namespace {

constexpr double STEPS_A_SECOND = 60;
constexpr double MOST_STEPS_AT_ONCE = 15;  // after a stall the water goes on where it was
constexpr int BLUR_STEPS = 8;
constexpr int FLOWER_TILE = 0x03;

// The arrows of a tileset's floor, in the order in which the strip of blurred ones has them.
struct SpinnerArrows {
  std::string_view tileset;
  std::array<int, 4> tiles;
};
constexpr std::array<SpinnerArrows, 2> SPINNER_ARROW_TILES{
    {{"GYM", {0x4C, 0x3C, 0x4D, 0x3D}}, {"FACILITY", {0x20, 0x21, 0x30, 0x31}}}};

using Gates = std::map<std::string, std::function<bool()>>;

Gates builtInGates() {
  return {{"spinning", TileAnimation::spinBlurActive}};
}

struct AnimationState {
  // Registered once, when the state is made, so that releasing the caches also drops gates that
  // were added.
  AnimationState() { Assets::registerCache({.release = TileAnimation::endSession}); }
  int64_t frame = 0;
  double unspent = 0;  // of a step
  bool spinning = false;
  Gates gates = builtInGates();
};

AnimationState& animationState() {
  static AnimationState all;
  return all;
}

Table flowers() {
  return Table::make(
      {{"tile"_n, FLOWER_TILE},
       {"kind"_n, "frames"},
       {"period"_n, TileAnimation::ANIM_PERIOD},
       {"images"_n, Table::list({"assets/generated/tilesets/flower1.png", "assets/generated/tilesets/flower2.png",
                                 "assets/generated/tilesets/flower3.png"})},
       {"sequence"_n, Table::list({1, 2, 3, 1, 1, 2, 3, 1})}});
}

Table spinners(const SpinnerArrows& arrows) {
  Table tiles = Table::make(), stripOffsets = Table::make();
  for (const int tile : arrows.tiles) {
    // The length is read before the tile is appended, so places count from 0: for "GYM", 0x4C gets
    // 0 and 0x3D gets 3.
    stripOffsets.set(tile, tiles.length());
    tiles.append(tile);
  }
  return Table::make({{"tiles"_n, tiles},
                      {"kind"_n, "toggle"},
                      {"image"_n, "assets/generated/tilesets/spinners.png"},
                      {"stripOffsets"_n, stripOffsets},
                      {"gate"_n, "spinning"}});
}

}  // namespace

void TileAnimation::tick(double seconds) {
  // Written this way round, the test also turns away NaN, which would otherwise spoil the clock
  // for good.
  if (!(seconds > 0)) return;
  AnimationState& clock = animationState();
  // At 60 steps a second, 0.025 seconds is 1.5 steps: one is taken and half is left, so the next
  // such call takes two. A full second gives 15 steps, and the rest is dropped.
  const double due = std::min(clock.unspent + seconds * STEPS_A_SECOND, MOST_STEPS_AT_ONCE);
  const double steps = std::floor(due + 1e-9);  // fractions that make a step count as one, however they round
  clock.frame += static_cast<int>(steps);
  clock.unspent = due - steps;
}

int64_t TileAnimation::animFrame() {
  return animationState().frame;
}

void TileAnimation::setSpinning(bool active) {
  animationState().spinning = active;
}

bool TileAnimation::spinBlurActive() {
  // While spinning, frames 0 to 7 show the blur, 8 to 15 do not, and so on.
  return animationState().spinning && animFrame() / BLUR_STEPS % 2 == 0;
}

void TileAnimation::registerGate(const std::string& name, std::function<bool()> open) {
  animationState().gates[name] = std::move(open);
}

bool TileAnimation::gateOpen(const std::string& name) {
  const auto found = animationState().gates.find(name);
  // A gate that nobody registered, or one with an empty function, counts as open.
  if (found == animationState().gates.end() || !found->second) return true;
  try {
    return std::function(found->second)();  // a copy, since it may replace itself
  } catch (const std::exception& error) {
    Logger::error("tile gate %s failed: %s", name, error.what());
    // A failing gate is replaced before it is asked again, so the error does not return with every
    // call. A name that is not built in gets an empty function here, which the next call takes as
    // open and so ends the recursion.
    registerGate(name, builtInGates()[name]);
    return gateOpen(name);
  }
}

void TileAnimation::endSession() {
  animationState().gates = builtInGates();
  animationState().spinning = false;
}

// Offsets are pixels to the right, and 7 on a tile of 8 looks like one to the left: the water
// swings three pixels one way and one the other.
Table TileAnimation::water() {
  return Table::make({{"tile"_n, WATER_TILE},
                      {"kind"_n, "hshift"},
                      {"period"_n, ANIM_PERIOD},
                      {"offsets"_n, Table::list({1, 2, 3, 2, 1, 0, 7, 0})}});
}

// A tileset can get several declarations, as its animation and its id are looked at separately;
// one that fits neither gets an empty list.
Table TileAnimation::defaultAnimatedTiles(const Table& tileset) {
  const std::string animation = tileset.get("animation"_n).text();
  const bool hasFlowers = animation == "TILEANIM_WATER_FLOWER";
  Table declarations = Table::make();
  if (hasFlowers || animation == "TILEANIM_WATER") declarations.append(water());
  if (hasFlowers) declarations.append(flowers());
  for (const SpinnerArrows& arrows : SPINNER_ARROW_TILES)
    if (arrows.tileset == tileset.get("id"_n).text()) declarations.append(spinners(arrows));
  return declarations;
}

}  // namespace kirvane
