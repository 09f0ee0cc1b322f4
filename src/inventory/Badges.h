#pragma once
#include "base/Record.h"

namespace kirvane {

// The badges that can be won, in the order of the trainer card. Those that were won lie in the save's inventory.
struct Badges {
  // Records with an `id`, and maybe `name`, `icon` and `item`: the dataset's, or else the eight built-in ones.
  static ListOf<Table> list(const Table& data = {});
  static std::string itemFor(const Table& badge);  // its key in the inventory
  static bool held(const Table& save, const Table& badge);
  static int count(const Table& data, const Table& save);
};

}  // namespace kirvane
