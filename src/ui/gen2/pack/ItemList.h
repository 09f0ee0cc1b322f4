#pragma once
#include "core/gen2/Data.h"
#include "ui/gen2/talk/ScrollList.h"

namespace kirvane::gen2 {

// How the pack, the shops and the PC show an item.
struct ItemList {
  static constexpr int VISIBLE = 5;
  // A machine goes by its number and its move. What can't be tossed has no count.
  static ListRow counted(const Data& data, const std::string& item, int count);
  static ListRow priced(const Data& data, const std::string& item, int price);
  static void describe(const Data& data, const std::string& item);  // in the dialogue box; "" leaves that empty
};

}  // namespace kirvane::gen2
