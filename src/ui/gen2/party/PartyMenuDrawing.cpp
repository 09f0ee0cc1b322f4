/*
 * Paints the party list from what the face holds and changes none of it. `draw` goes from back to
 * front: row tints, members, cursors, and then either the submenu or the prompt box. Which rows
 * are tinted, which cursor is hollow and what fills the bottom all follow from `switchFrom`,
 * `index` and `submenu`.
 */
#include "ui/gen2/party/PartyMenu.h"

#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/hud/HpBar.h"
#include "ui/gen2/party/Marks.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

constexpr TileBox PROMPT_BOX{0, 15, 20, 3};
constexpr ShadePalette ROW_TINTS{{{255, 255, 255}, {230, 240, 252}, {255, 236, 189}, {0, 0, 0}}};
constexpr int CURSOR_TINT = 2, MOVED_TINT = 1;

// The healthier it is, the livelier.
int iconFrame(const Monster& member, double clock) {
  // The quotient modulo 2 has a whole part of 0 or 1, which is the frame. With a green bar a clock
  // of 15 gives 1.5 and frame 1, and one of 25 gives 0.5 and frame 0. Yellow holds each frame
  // twice as long, anything lower four times.
  const std::string_view health = HpBar::paletteFor(member.hp(), member.maxHp());
  const int steps = health == HpBar::GREEN ? 10 : health == HpBar::YELLOW ? 20 : 40;
  return Value(std::fmod(clock / steps, 2)).integer();
}

// Greys would swallow the lettering.
void tintRow(int slot, int tint) {
  if (GbcPalette::resolve(ROW_TINTS) == ROW_TINTS)
    Chrome::fill({0, PartyMenu::entryY(slot) - 1.0, Fit::WIDTH, 17}, ROW_TINTS, tint);
}

}  // namespace

void PartyMenu::drawMember(const Monster& member, int slot) const {
  const int ty = entryY(slot) / TileBox::SIDE, frame = iconFrame(member, get("clock"_n).number());
  const bool chosen = slot == index();
  // The chosen member's icon stands two pixels further right and hops up by one on frame 1.
  MonIcon::drawWithItem(game().data(), member, {chosen ? 7.0 : 5.0, entryY(slot) - 1.0 - (chosen && frame)}, frame);
  Chrome::print(cutToColumns(Marks::name(member), 10), 3, ty);
  if (member.isEgg()) return;

  Marks::drawLevel(member.level(), 7.25, ty + 1);
  // A note takes the place of status, HP and bar alike, but the level stays.
  if (is("note"_n)) return Chrome::printRight(labelText(tell("note"_n, {member})[0]), 19.75, ty + 1);
  Chrome::print(Marks::status(game().data(), member), 3.5, ty + 1);
  Chrome::printRight(Marks::health(member), 19.875, ty);
  Marks::drawHealth(game().data(), member, {97, entryY(slot) + 8.0});
}

void PartyMenu::drawSubmenu() const {
  constexpr int MOST_ROWS = 8;
  const int rows = std::min(actions().length(), MOST_ROWS), scroll = scrolledTo(actionIndex(), 0, MOST_ROWS);
  int width = 9;
  // Every label is measured, not just those in view, so the box keeps its width while it scrolls.
  // The 3 leaves room for both borders and the cursor.
  for (const MemberAction& action : actions())
    width = std::max<int>(width, std::min<size_t>(Font::split(action.label()).size() + 3, TileBox::COLUMNS));
  // The box sits in the bottom right corner and grows upwards: three rows make it 2 * 3 + 2 = 8
  // tiles high.
  const TileBox box{TileBox::COLUMNS - width, TileBox::ROWS - 2 * rows - 2, width, 2 * rows + 2};
  Chrome::box(box);
  for (int row = 1; row <= rows; row++)
    Chrome::print(actions().at(scroll + row).label(), box.tx + 2, box.ty + 2 * row - 0.5);
  Chrome::cursor(box.tx + 1, box.ty + 2 * (actionIndex() - scroll) - 0.5);
}

void PartyMenu::draw() {
  const int count = std::min(party().length(), Party::MAX), moved = get("switchFrom"_n).integer();
  const auto rowOf = [](int slot) { return entryY(slot) / TileBox::SIDE; };
  Chrome::clear();
  if (moved >= 1 && moved <= count) tintRow(moved, MOVED_TINT);
  if (index() <= count) tintRow(index(), CURSOR_TINT);
  for (int slot = 1; slot <= count; slot++) drawMember(party().at(slot), slot);
  if (!moved) Chrome::print(Strings::get("CANCEL"), 1, rowOf(count + 1) + 0.5);

  // The solid cursor already stands on the moved member's row when both are the same, so the
  // hollow one is left out there.
  if (moved >= 1 && moved <= count && moved != index()) Chrome::hollowCursor(-0.125, rowOf(moved) + 0.5);
  (submenu().absent() ? Chrome::cursor : Chrome::hollowCursor)(-0.125, rowOf(index()) + 0.5,
                                                               Chrome::DEFAULT_BOX_PALETTE);

  if (!submenu().absent()) return drawSubmenu();
  Chrome::box(PROMPT_BOX);
  Chrome::printWrapped(bottomMessage(), 1, PROMPT_BOX.ty + 1, 18, 1);
}

}  // namespace kirvane::gen2
