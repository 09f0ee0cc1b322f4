/*
 * Turns plain labels and C++ callbacks into the widgets of the online menus. A choice list is a
 * row list whose callback closes it.
 */
#include "online/menus/RowList.h"

#include "base/ModCode.h"
#include "base/Tables.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {

Table rowList(Game& game, const std::string& title, const Labels& labels, const RowChosen& choose,
              const Table& options) {
  Table rows = Table::make();
  // The length before the append is the row's number: three labels get 0, 1 and 2.
  for (const std::string& label : labels) rows.append(ListMenuItem::make(label, {}, rows.length()));
  const Function onChoose = ModCode::ours([choose](const Values& given) {
    // The widget hands over the chosen item and then itself; without a `ListMenu` there, the
    // choice is dropped.
    if (ListMenu* list = objectOf<ListMenu>(given[1])) choose(*list, ListMenuItem(given[0]).value().integer());
    return Values{};
  });
  return Held<ListMenu>::make(game, title, rows, with(options, {{"noSound"_n, true}, {"onChoose"_n, onChoose}})).face();
}

Table choiceList(Game& game, const std::string& title, const Labels& labels, const Value& onCancel,
                 const std::function<void(int row)>& choose) {
  const auto closing = [choose](ListMenu& list, int row) {
    // Closed first, so `choose` runs with this list already gone.
    list.close();
    choose(row);
  };
  return rowList(game, title, labels, closing, Table::make({{"onCancel"_n, onCancel}}));
}

void tell(Game& game, const std::string& text, const Value& next) {
  TextBox::show(game, scrolledByHand(text), next);
}

}  // namespace kirvane::online
