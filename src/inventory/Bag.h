#pragma once
#include "base/Record.h"

namespace kirvane {

// The rules of the player's bag over a save's `inventory` and `bagOrder`, for both generations. The dataset tells each
// item's pocket; in the first generation all lie in "ITEM". Badges share the inventory, but take no room and no row.
class Bag {
 public:
  static constexpr int STACK = 99;
  static constexpr const char* MAIN_POCKET = "ITEM";

  Bag(Table save, Table data) : save_(std::move(save)), data_(std::move(data)) {}
  static bool isBadge(std::string_view id) { return id.find("BADGE") != id.npos; }

  int count(const std::string& id) const { return inventory().get(id).integer(); }
  bool has(const std::string& id) const { return inventory().get(id).truthy(); }
  bool isKeyItem(const std::string& id) const;  // never sold or tossed; the machines of field moves count too
  std::string pocketOf(const std::string& id) const;
  int capacity(std::string_view pocket = MAIN_POCKET) const;  // in kinds of items
  int slots(std::string_view pocket = "") const;              // the kinds held in one pocket, or in all

  // The ids as the bag shows them: the save's own list, brought in step with the inventory.
  ListOf<Value> order();
  // To a row of its pocket, counted from 1; false when it is not there or stays where it is.
  bool move(const std::string& id, std::string_view pocket, int toIndex);
  // All or nothing: false when the pocket has no room for another kind, or the stack none for so many.
  bool add(const std::string& id, int quantity = 1);
  void remove(const std::string& id, int quantity = 1);  // no more than there is

 private:
  Table inventory() const { return save_.table("inventory"_n); }
  Table item(const std::string& id) const;
  std::vector<std::string> heldIds() const;
  Table save_, data_;
};

}  // namespace kirvane
