#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// Items on their way between the pack and a monster's hands. Where the pack has no room, nothing moves. A letter is
// for Mail to write and to clear.
struct Holding {
  static bool give(const Save& save, const Table& data, Monster monster, const std::string& item);  // for what it held
  static bool take(const Save& save, const Table& data, Monster monster);
};

}  // namespace kirvane::gen2
