#pragma once
#include <optional>

#include "host/Geometry.h"
#include "kirvane/Monster.h"

namespace kirvane {

// The small pictures of 16 by 16 pixels that stand for monsters in lists. Species share them by class ("BUG", "BIRD");
// mods may give one a picture of its own, which has no class.
struct PartyIcons {
  static constexpr int SIDE = 16;

  // Whether it shows its other frame at this count of steps: the healthier it is, the livelier.
  static bool stirs(const Monster& monster, double counter);
  // In the colour that is set. Of the monster it needs only `species`. False when there is nothing to draw.
  static bool draw(const Table& data, const Monster& monster, Point at, bool alternate = false);

  static Table frames();  // {rest, alt} by class; mods may add rows
  static int frameFor(const Value& name, bool alternate, int sheetHeight);
  static bool mirrors(const Value& name);  // only the left half is drawn, and its mirror image
};

}  // namespace kirvane
