/*
 * Gathers its lines once, when it is made, so later changes to the save do not show. `update`
 * waits for a button and `draw` sets each line on every second row.
 */
#include "ui/field/SaveCard.h"

#include "base/text/DateTime.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "inventory/Badges.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "save/SlotSummary.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

SaveCard::SaveCard(Game& game, const Table& save, const TileBox& box, const Value& onAccept) : Widget(game), box_(box) {
  set("onAccept"_n, onAccept);
  const SlotSummary summary = SlotSummary::of(save);
  lines_ = {{Strings::get("NAME"), summary.name.value_or("")},
            {Strings::get("BADGES"), std::to_string(Badges::count(game.data(), save))},
            {Strings::get("VOSKDEX"), std::to_string(summary.dexCount)},
            {Strings::get("TIME"), summary.timeText}};
  const Value savedAt = Save(save).stamp().get("savedAt"_n);
  // Four lines take rows 1, 3, 5 and 7, which fills a height of 9; the date needs row 9 and so a
  // height of 11.
  if (box.th >= DATED_HEIGHT && !savedAt.absent()) lines_.push_back(dateLine(savedAt));
}

SaveCard::Line SaveCard::dateLine(const Value& savedAt) const {
  Line line{DateTime::date(game().options(), savedAt), DateTime::time(game().options(), savedAt)};
  const auto fits = [&] { return Font::width(line.left + " " + line.right) <= (box_.tw - 2) * TileBox::SIDE; };
  // The time gives way, never the date: first it loses its spaces, then it goes altogether.
  if (!fits()) std::erase(line.right, ' ');
  if (!fits()) line.right.clear();
  return line;
}

void SaveCard::update(double) {
  if (!pressedAOrB()) return;
  beep();
  // Leaves before `onAccept` is called, so that whatever opens there does not find the card on
  // top.
  leave();
  if (pressed(Button::a)) call(get("onAccept"_n));
}

void SaveCard::draw() {
  box_.draw();
  int row = 1;
  for (const Line& line : lines_) {
    Font::draw(line.left, box_.x(1), box_.y(row));
    drawEndingAt(line.right, box_.x(box_.tw - 1), box_.y(row));
    row += 2;
  }
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
