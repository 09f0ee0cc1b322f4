#pragma once
#include "base/Value.h"

namespace kirvane {

// Lets mods draw the party icon of a monster that they only know a little of.
struct KirvaneIcon {
  // (game, {species, hp, maxHp}, x, y, {selected, counter}) gives true, or false with a code and a message.
  static Values draw(const Values& given);
  static Table face();
};

}  // namespace kirvane
