/*
 * Shows one list of items, as a shop's shelf or as what the PC keeps. An update steers the list,
 * copies the cursor to the face, and reports a chosen row or a closing through the callbacks. A
 * draw turns the entries into rows and describes the item under the cursor. Both read the entries
 * from the options anew, so a change between two frames shows without a reload.
 */
#include "ui/gen2/pack/ItemCounter.h"

#include "core/Strings.h"
#include "ui/gen2/talk/Backdrop.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

ItemCounter::Entry ItemCounter::Entry::counted(const std::string& item, int count) {
  return Entry(Table::make({{"item"_n, item}, {"count"_n, count}}));
}

ItemCounter::Entry ItemCounter::Entry::priced(const std::string& item, int price, bool soldOut) {
  return Entry(Table::make({{"item"_n, item}, {"price"_n, price}, {"soldOut"_n, soldOut}}));
}

ListRow ItemCounter::Entry::row(const Data& data) const {
  // The presence of a price picks the form, so a price of 0 still shows as a price.
  const auto price = optionalInteger("price"_n);
  ListRow row =
      price ? ItemList::priced(data, item(), *price) : ItemList::counted(data, item(), get("count"_n).integer());
  if (get("soldOut"_n).truthy()) row.detail = Strings::get("SOLD OUT");
  return row;
}

void ItemCounter::update(double) {
  const ScrollList::Press press = list_.steer(game().input(), entries().length());
  set("index"_n, list_.index());
  if (press == ScrollList::Press::none) return;
  beep();
  press == ScrollList::Press::row ? tell("onChoose"_n, {list_.index()}) : tell("onClose"_n);
}

void ItemCounter::draw() {
  const bool shop = is("shop"_n);
  std::vector<ListRow> rows;
  for (const Entry& entry : entries()) rows.push_back(entry.row(data()));

  Backdrop::draw(shop ? Backdrop::SHOP : Backdrop::PC);
  Backdrop::drawWindow({3, 2, 154, 11});
  Chrome::print(labelText(get("title"_n)), 1, 0.5);
  if (shop) Chrome::printRight(moneyText(save().player().money()), 19.375, 0.5);
  Backdrop::drawWindow({3, 17, 154, 76});
  list_.draw(rows, {0.625, 3.125, 18.75, isOnTop(), 1.5});
  ItemList::describe(data(), entries().at(list_.index()).item());
}

}  // namespace kirvane::gen2
