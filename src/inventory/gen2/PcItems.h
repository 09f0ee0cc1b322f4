#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The items that the player keeps in the PC. A count takes a place for every 99 of it, begun or full.
class PcItems {
 public:
  static constexpr int PC_ITEM_CAPACITY = 50;  // places, unless the dataset says otherwise

  PcItems(Save save, Table data) : save_(std::move(save)), data_(std::move(data)) {}
  int count(const std::string& item) const { return save_.pcItems().get(item).integer(); }
  std::vector<std::string> order() const;  // what there is, as the dataset numbers it

  bool add(const std::string& item, int quantity = 1);  // all or nothing
  void remove(const std::string& item, int quantity);
  // From the pack and into it; false, and nothing moves, where there is no room.
  bool deposit(const std::string& item, int quantity);
  bool withdraw(const std::string& item, int quantity);

 private:
  Save save_;
  Table data_;
};

}  // namespace kirvane::gen2
