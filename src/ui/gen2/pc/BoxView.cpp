/*
 * Draws one screen of monster storage: the backdrop first, then framed windows with their contents
 * on top. The caller passes everything to show on each draw, and only the last pictured monster
 * and its picture are kept in between. The monster in view is passed apart from the list, so the
 * caller has to keep the two in step.
 */
#include "ui/gen2/pc/BoxView.h"

#include "base/text/Format.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Roles.h"
#include "ui/gen2/TileSheet.h"
#include "ui/gen2/dex/Catalogue.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Backdrop.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

constexpr int MAIL_MARK = 0x5C, ITEM_MARK = 0x5D, RIGHT_MARK = 0x5E, LEFT_MARK = 0x5F;

void drawStorageMark(const Table& data, int mark, double tx, double ty) {
  const Table art = data.table("gen2MenuGfx"_n).table("tavishsPc"_n);
  const Chrome::Colors colors(Chrome::palette(art.get("orangePalette"_n)));
  TileSheet(art.get("icons"_n), art.get("firstTile"_n).integer()).draw(mark, tx, ty);
}

}  // namespace

void BoxView::drawMonster(const Table& data, const Monster& monster) {
  Backdrop::drawWindow({2, 3, 58, 118});
  if (monster.absent()) return;
  // The picture is built again only when another monster comes into view. The assignment inside
  // the call stores the key for the next comparison.
  if (!pictured_.is(monster)) picture_ = MonPicture::of(data, pictured_ = monster, "summary");
  picture_.draw(picture_.standingIn({3, 10}), monster.species() != roles::LETTER_SPECIES);
  // An egg shows its picture alone, so that number, level, gender and item stay hidden.
  if (monster.isEgg() || monster.species().empty()) return;
  // A species without a number prints as No.000, and number 7 as No.007.
  Chrome::print(formatText("No.%03d", Catalogue::numberOf(monster.speciesIn(data)).value_or(0)), 0.875, 9.5);
  Marks::drawLevel(monster.level(), 0.875, 11);
  Chrome::print(Marks::gender(monster), 5.875, 11);
  if (monster.item()) drawStorageMark(data, Mail::monHoldsMail(monster) ? MAIL_MARK : ITEM_MARK, 0.875, 12.75);
}

void BoxView::draw(const Table& data, const Shown& shown, const ScrollList& list) {
  std::vector<ListRow> rows;
  for (const Monster& monster : shown.monsters) rows.push_back({Marks::name(monster)});
  Backdrop::draw(Backdrop::PC);
  drawMonster(data, shown.inView);

  Backdrop::drawWindow({64, 3, 94, 14});
  // Windows are placed in pixels and text in tiles of 8: the middle of this window is 64 + 94 / 2
  // = 111 pixels, or 13.875 tiles.
  Chrome::printCentered(cutToColumns(shown.title, 8), 13.875, 0.75);
  if (shown.leafs) {
    drawStorageMark(data, LEFT_MARK, 8.25, 0.75);
    drawStorageMark(data, RIGHT_MARK, 18.5, 0.75);
  }
  Backdrop::drawWindow({64, 21, 94, 100});
  list.draw(rows, {8.25, 3.875, 11.25, shown.focused, 1.875});
  Backdrop::drawWindow({2, 125, 156, 16});
  Chrome::print(shown.prompt, 0.875, 16.125);
  Chrome::printRight(formatText("%d/%d", shown.monsters.length(), shown.capacity), 19.25, 16.125);
}

}  // namespace kirvane::gen2
