#pragma once
#include "base/Record.h"

namespace kirvane {

// An entry of the dataset's items, which may lack one that a save has.
class Item : public Record {
 public:
  // What a machine teaches.
  struct Machine : Record {
    using Record::Record;
    std::string move() const { return get("move"_n).text(); }
    bool isHidden() const { return get("kind"_n).is("HM"); }  // such a one is never used up
  };
  using Record::Record;
  static Item of(const Table& data, const std::string& id) { return Item(data.table("items"_n).get(Value(id))); }
  int price() const { return get("price"_n).integer(); }
  Machine machine() const { return Machine(get("machine"_n)); }
  Value effect() const { return get("effect"_n); }  // a key of the dataset's `item_effects`
};

}  // namespace kirvane
