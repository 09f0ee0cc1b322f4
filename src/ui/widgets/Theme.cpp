/*
 * Keeps the look that widgets share and lets a dataset's record replace it value by value. load()
 * falls back on the constants here, not on the values in force, so a theme loaded earlier leaves
 * no glyph code or box size behind.
 */
#include "ui/widgets/Theme.h"

#include <algorithm>

#include "core/Data.h"
#include "render/font/Font.h"

namespace kirvane {

namespace {

constexpr int CURSOR = 0xED, CURSOR_HOLLOW = 0xEC, MORE_ARROW = 0xEE;
// Both stand on the dialogue box; the trainer's offer keeps clear of the player's HP bar.
constexpr TwoOptionBoxGeometry CHOICE_BOX{{14, 7, 6, 5}}, TRAINER_SWITCH_BOX{{0, 7, 6, 5}};

}  // namespace

int Theme::cursor = CURSOR, Theme::cursorHollow = CURSOR_HOLLOW, Theme::moreArrow = MORE_ARROW;
TextBoxGeometry Theme::textBox;
TwoOptionBoxGeometry Theme::choiceBox = CHOICE_BOX, Theme::trainerSwitchBox = TRAINER_SWITCH_BOX;

// A record with just ty = 9 turns the box {14, 7, 6, 5} into {14, 9, 6, 5} and keeps `firstItem`.
TwoOptionBoxGeometry TwoOptionBoxGeometry::changedBy(const Table& record) const {
  return {box.changedBy(record), record.get("firstItem"_n).integer(firstItem)};
}

Table TwoOptionBoxGeometry::record() const {
  Table made = Table::make({{"firstItem"_n, firstItem}});
  box.writeTo(made);
  return made;
}

void Theme::load(const Table& data) {
  const Table theme = Data(data).field().table("theme"_n);
  cursor = theme.get("cursor"_n).integer(CURSOR);
  cursorHollow = theme.get("cursorHollow"_n).integer(CURSOR_HOLLOW);
  moreArrow = theme.get("moreArrow"_n).integer(MORE_ARROW);

  const TextBoxGeometry plain;
  const Table text = theme.table("textBox"_n);
  // At least one column, whatever the record says: 0 or -5 becomes 1, as lines are broken to this
  // width.
  textBox = {plain.box.changedBy(text), std::max(1, text.get("maxCols"_n).integer(plain.maxCols))};
  choiceBox = CHOICE_BOX.changedBy(theme.table("choiceBox"_n));
  trainerSwitchBox = TRAINER_SWITCH_BOX.changedBy(theme.table("trainerSwitchBox"_n));
  Font::restyleBorder(theme.table("border"_n));
}

}  // namespace kirvane
