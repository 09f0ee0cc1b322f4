/*
 * One scrolling list serves both the quiz words and the prizes; `mode` decides the layout and how
 * the chosen row is counted.
 */
#include "ui/gen2/services/MarivelPassword.h"

#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

std::vector<ListRow> MarivelPassword::rows() const {
  std::vector<ListRow> all;
  for (const Value& word : ListOf<Value>(get("words"_n))) all.push_back({labelText(word)});
  for (const Table& prize : ListOf<Table>(get("prizes"_n)))
    all.push_back({labelText(prize.get("name"_n)), labelText(prize.get("cost"_n))});
  return all;
}

void MarivelPassword::update(double) {
  const ScrollList::Press press = list_.steer(game().input(), rows().size());
  if (press == ScrollList::Press::none) return;
  beep();
  // The list counts from 1, and the negated flag takes 1 off for words only: its first row is
  // reported as 0 for a word and as 1 for a prize.
  tell("onDone"_n, {press == ScrollList::Press::row ? list_.index() - !offersPrizes() : Value()});
}

void MarivelPassword::draw() {
  const std::vector<ListRow> shown = rows();
  if (offersPrizes()) {
    Chrome::box(0, 0, 20, 12);
    Chrome::print(Strings::get("YOUR POINTS"), 2, 1.125);
    Chrome::printRight(std::to_string(get("balance"_n).integer()), 18.5, 1.125);
    Chrome::fill({8, 19, 144, 1}, Chrome::DEFAULT_BOX_PALETTE, 2);
    return list_.draw(shown, {1, 3.5, 17.5, true, 1.5});
  }
  // The box grows leftwards with the longest word, its right edge fixed at column 20: width 6
  // starts at column 11 and is 9 wide, width 17 starts at 0 and is 20 wide.
  int width = std::clamp(get("width"_n).integer(), 6, 17);
  for (const ListRow& row : shown) width = std::clamp<int>(Font::split(row.label).size(), width, 17);
  Chrome::box(17 - width, 2, width + 3, 10);
  list_.draw(shown, {18.0 - width, 3.5, width + 1.0});
}

}  // namespace kirvane::gen2
