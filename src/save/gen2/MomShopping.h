#pragma once
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What the mother buys of the player's savings. She climbs a ladder of purchases once, each rung when the savings have
// reached it. Besides, savings that land exactly on a multiple of MOM_MONEY earn a trifle, each multiple once.
struct MomShopping {
  static constexpr int MOM_MONEY = 2300;

  struct Row {
    int trigger, cost;
    const char* item;  // null for a doll
    int doll = 0;      // see Decorations
  };
  static const std::array<Row, 5> ITEMS_1;   // the trifles
  static const std::array<Row, 10> ITEMS_2;  // the ladder

  struct Purchase {
    Row row;
    bool ofTheLadder;
    int saved = 0;  // what is left
  };

  static Save::Mother state(const Save& save);  // with what an older save lacks; absent when it has no mother
  // An item goes to the PC and a doll to the bedroom. She buys only where she can ring to confess it, and nothing while
  // the PC is full.
  static std::optional<Purchase> tryBuy(const Save& save, const Table& data, bool phoneService, const Dice& dice = {});
  // What she says on the phone. Not translated yet: the script's rows do that.
  static std::array<const char*, 4> pages(const Purchase& purchase);
};

}  // namespace kirvane::gen2
