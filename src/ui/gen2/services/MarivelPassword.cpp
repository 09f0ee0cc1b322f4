#include "ui/gen2/services/MarivelPassword.h"

#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

std::vector<ListRow> MarivelPassword::rows() const {
  std::vector<ListRow> all;
  for (const Value& word : ListOf<Value>(get("words"_n))) all.push_back({labelText(word)});
  for (const Table& prize : ListOf<Table>(get("prizes"_n)))
    all.push_back({labelText(prize.get("name"_n)), Strings::get("%d PT", prize.get("cost"_n).integer())});
  return all;
}

void MarivelPassword::update(double) {
  const ScrollList::Press press = list_.steer(game().input(), rows().size());
  if (press == ScrollList::Press::none) return;
  beep();
  tell("onDone"_n, {press == ScrollList::Press::row ? list_.index() - !offersPrizes() : Value()});
}

void MarivelPassword::draw() {
  const std::vector<ListRow> shown = rows();
  if (offersPrizes()) {
    Chrome::box(4, 2, 16, 11);
    list_.draw(shown, {5, 4, 14});
    Chrome::box(0, 0, 12, 3);
    Chrome::print(Strings::get("POINTS"), 1, 1);
    return Chrome::printRight(std::to_string(get("balance"_n).integer()), 11, 1);
  }
  int width = std::clamp(get("width"_n).integer(), 6, 17);
  for (const ListRow& row : shown) width = std::clamp<int>(Font::split(row.label).size(), width, 17);
  Chrome::box(17 - width, 2, width + 3, 10);
  list_.draw(shown, {18 - width, 4, width + 1});
}

}  // namespace kirvane::gen2
