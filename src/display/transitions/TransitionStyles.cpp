/*
 * Supplies the records of fades and wipes and finds one by its id. A record in the dataset hides
 * the built-in one whole: the two aren't merged here, so a field that it lacks falls to the
 * reader's own default. Failures in a style's callbacks are logged and also reported to the owner
 * that the dataset names.
 */
#include "display/transitions/TransitionStyles.h"

#include "base/Logger.h"
#include "core/Timing.h"
#include "display/transitions/Transition.h"
#include "display/transitions/WipeOrder.h"
#include "hooks/ModTag.h"
#include "hooks/Runtime.h"

namespace kirvane {
namespace {

// The cartridge shows the inward spiral so many tiles at a time, each time for so many steps.
constexpr int SPIRAL_IN_TILES_PER_STEP = 7, SPIRAL_IN_STEP_FRAMES = 3;

Table wipe(int frames) {
  return Table::make({{"kind"_n, "wipe"}, {"frames"_n, frames}});
}

Table flashingWipe(int frames) {
  Table style = wipe(frames);
  style.set("flash"_n, true);
  return style;
}

}  // namespace

Table TransitionStyles::builtIn() {
  // Rounds up, so that the last few tiles get a turn of their own. On a grid of 20 by 18 the walk
  // lists 359 cells: 365 / 7 = 52 turns, or 156 frames.
  const int transfers = (WipeOrder::inwardWalkLength() + SPIRAL_IN_TILES_PER_STEP - 1) / SPIRAL_IN_TILES_PER_STEP;
  return Table::make({
      {"warp_fade"_n,
       Table::make({{"kind"_n, "fade"}, {"frames"_n, Timing::WARP_FADE_OUT}, {"framesIn"_n, Timing::WARP_FADE_IN}})},
      {"white_flash"_n, Table::make({{"kind"_n, "fade"}, {"frames"_n, Transition::FLASH_FRAMES}})},
      {"doublecircle"_n, flashingWipe(30)},
      {"spiralin"_n, wipe(transfers * SPIRAL_IN_STEP_FRAMES)},
      {"circle"_n, flashingWipe(60)},
      {"spiralout"_n, wipe(120)},
      {"hstripes"_n, wipe(60)},
      {"shrink"_n, wipe(54)},
      {"vstripes"_n, wipe(54)},
      {"split"_n, wipe(54)},
  });
}

Table TransitionStyles::find(const Table& data, const Value& id) {
  // The "_owners" table sits among the styles but isn't one. An id from a hook may be no text at
  // all.
  if (id.kind() != Kind::text || id.text() == "_owners") return {};
  const Table merged = data.table("transitions"_n).table(id);
  return merged.absent() ? builtIn().table(id) : merged;
}

void TransitionStyles::reportFailure(const Table& data, const std::string& id, const std::string& message) {
  Logger::error("%stransition %s failed: %s", ModTag::record(id), id, message);
  Runtime::reportError(data.table("transitions"_n).table("_owners"_n).get(Value(id)), "transition failed: " + message);
}

}  // namespace kirvane
