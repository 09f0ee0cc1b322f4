#pragma once
#include "kirvane/ItemEffects.h"

namespace kirvane {

class BagMenu;

// All that the player sees once an item, its target and its move are chosen: texts and jingles, the item leaving the
// bag, the menus closing, and the hand-over to battle, map or evolution. Mods wrap it with "item.use".
struct ItemDispatch {
  // What it does where the player stands, with the sound that goes with it.
  static ItemResult effectOf(ItemUse use);
  // The picker is the party menu in which the target was chosen.
  static void use(BagMenu& bag, const std::string& item, const Monster& target = {}, std::optional<int> moveIndex = {},
                  const Table& picker = {});
};

}  // namespace kirvane
