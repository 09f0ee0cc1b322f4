#pragma once
#include "base/Record.h"

namespace kirvane {

// The items that the player keeps in the PC, over a save's `pcItems`: their counts by id.
class PcItems {
 public:
  static constexpr int CAPACITY = 50;  // in kinds of items, unless the dataset says otherwise

  PcItems(Table save, Table data) : save_(std::move(save)), data_(std::move(data)) {}
  int count(const std::string& id) const { return stored().get(id).integer(); }
  std::vector<std::string> order() const;  // the ids, sorted

  void remove(const std::string& id, int quantity) { add(id, -1.0 * quantity); }
  // From the bag and into it; false, and nothing moves, where there is no room.
  bool deposit(const std::string& id, int quantity);
  bool withdraw(const std::string& id, int quantity);

 private:
  Table stored() const { return save_.table("pcItems"_n); }
  void add(const std::string& id, double quantity);
  Table save_, data_;
};

}  // namespace kirvane
