/*
 * Turns items into list rows and writes the description of one into the dialogue box. Both row
 * makers start from the same name and then add a count or a price as the detail.
 */
#include "ui/gen2/pack/ItemList.h"

#include "base/text/Format.h"
#include "kirvane/gen2/Item.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

ListRow rowOfItem(const Data& data, const std::string& id) {
  const Item item = Item::of(data, id);
  const auto move = item.teaches();
  const std::string label = item.tmLabel();
  // A machine shows its move's name and a short number: the label "TM05" gives "05", and "HM03"
  // gives "H3". Labels of another length fall back to the item's name.
  if (!move || label.size() != 4) return {data.itemName(id)};
  return {data.moveName(*move), "", label.starts_with('H') ? "H" + label.substr(3) : label.substr(2)};
}

}  // namespace

ListRow ItemList::counted(const Data& data, const std::string& item, int count) {
  ListRow row = rowOfItem(data, item);
  if (Item::of(data, item).canToss()) row.detail = formatText("×%2d", count);
  return row;
}

ListRow ItemList::priced(const Data& data, const std::string& item, int price) {
  ListRow row = rowOfItem(data, item);
  row.detail = moneyText(price);
  return row;
}

void ItemList::describe(const Data& data, const std::string& id) {
  const Item item = Item::of(data, id);
  const std::string ofMove = data.moves().table(Value(item.teaches().value_or(""))).get("description"_n).text();
  Chrome::box(Chrome::DIALOGUE);
  Chrome::printWrapped(ofMove.empty() ? item.description() : ofMove, 1, Chrome::DIALOGUE.ty + 2, 18, 2, 2);
}

}  // namespace kirvane::gen2
