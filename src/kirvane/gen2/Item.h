#pragma once
#include "base/Record.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

// An entry of the dataset's items, as the pack and the shops read it. One that the dataset lacks can only be got rid
// of.
class Item : public Record {
 public:
  using Record::Record;
  static constexpr std::string_view NO_USE = "ITEMMENU_NOUSE", ON_PARTY = "ITEMMENU_PARTY";
  static Item of(const Data& data, const std::string& id) { return Item(data.items().get(Value(id))); }

  int price() const { return std::max(0, get("price"_n).integer()); }
  std::string description() const { return get("description"_n).text(); }
  bool canToss() const { return !get("canToss"_n).isFalse(); }  // nor is it sold, or given to hold
  bool canSelect() const { return get("canSelect"_n).truthy(); }
  std::string fieldMenu() const { return get("fieldMenu"_n).text(NO_USE); }
  std::string battleMenu() const { return get("battleMenu"_n).text(NO_USE); }
  std::optional<std::string> teaches() const { return optionalText("teaches"_n); }
  std::string tmLabel() const { return get("tmLabel"_n).text(); }
};

}  // namespace kirvane::gen2
