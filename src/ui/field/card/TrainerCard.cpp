/*
 * Draws a card of two stacked boxes, the holder above and a page of badges below, and handles the
 * keys that turn or close it. The current page is kept in the field `page`, from which input,
 * drawing and palettes all work. Page and slot together give a badge's number in the whole list.
 * Pictures and colour zones both take their place from `placeOfBadge`, so that they stay on top of
 * each other.
 */
#include "ui/field/card/TrainerCard.h"

#include "core/Game.h"
#include "core/Strings.h"
#include "inventory/Badges.h"
#include "kirvane/Save.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "save/SlotSummary.h"
#include "ui/field/card/CardFrame.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Sheet.h"

namespace kirvane {

namespace {

// In tiles: both boxes are 20 wide and 9 high, and the second starts at row 9, right below the
// first.
constexpr TileBox HOLDER{0, 0, 20, 9}, CASE{0, 9, 20, 9};
constexpr int ON_A_PAGE = 8, IN_A_ROW = 4;

// In the order of the cartridge's pictures.
constexpr const char* BADGE_COLORS[ON_A_PAGE] = {"GRAYMON",   "BLUEMON",   "GOLD_COAT", "MOSS_COAT",
                                                 "ROSE_COAT", "PURPLEMON", "REDMON",    "BROWNMON"};

// Slots count from 0, four to a row. Slot 5 is column 1 of row 1, so its tile is x = 3 + 4 = 7, y
// = 9 + 3 + 3 = 15.
TileBox placeOfBadge(int slot) {
  return {3 + 4 * (slot % IN_A_ROW), CASE.ty + 3 + 3 * (slot / IN_A_ROW), 2, 2};
}

}  // namespace

TrainerCard::TrainerCard(Game& game)
    : Page(game), portrait_(Portrait::load(Sprites::playerPath(game.data(), Side::front, {.kind = "trainer_card"}))) {
  set("page"_n, 1);
}

int TrainerCard::page() const {
  return rowNumber(get("page"_n), 1);
}

void TrainerCard::update(double) {
  if (!pressedAOrB()) return;
  beep();
  // With 8 badges page 1 is the last, as 8 < 8 fails; a ninth makes 8 < 9 true and A turns to page
  // 2.
  const bool more = page() * ON_A_PAGE < Badges::list(game().data()).length();
  more && !pressed(Button::b) ? set("page"_n, page() + 1) : leave();
}

std::optional<PaletteZones> TrainerCard::sgbPalettes(Game& game) {
  const Table data = game.data();
  std::optional<PaletteZones> zones = PaletteFX::wholeNamed(data, "BADGE");
  const auto color = [&](const TileBox& box, const char* palette) {
    // A zone is given by its first and last tile, hence the - 1.
    const auto zone =
        PaletteFX::zone(PaletteFX::pal(data, palette), box.tx, box.ty, box.tx + box.tw - 1, box.ty + box.th - 1);
    if (zones && zone) zones->push_back(*zone);
  };
  // The portrait's tiles: 13 * 8 = 104 is the x at which `drawHolder` begins it, and 6 by 7 tiles
  // are its 48 by 56 pixels.
  color({13, 1, 6, 7}, "ZEZADIR");
  for (int slot = 0; slot < ON_A_PAGE; slot++)
    if (Badges::held(game.save(), Badges::list(data).at((page() - 1) * ON_A_PAGE + slot + 1)))
      color(placeOfBadge(slot), BADGE_COLORS[slot]);
  return zones;
}

void TrainerCard::draw() {
  drawBlankPage();
  drawHolder();
  drawCardFrame(CASE);
  const std::string heading = Strings::get("BADGES");
  drawCardHeading(heading, {std::floor((CASE.pixels().width - Font::width(heading)) / 2), CASE.y(1) + 3.0});
  for (int slot = 0; slot < ON_A_PAGE; slot++) {
    const Rect place = placeOfBadge(slot).pixels();
    drawBadge((page() - 1) * ON_A_PAGE + slot + 1, {place.x, place.y});
  }
  Graphics::setColor(WHITE);
}

void TrainerCard::drawHolder() const {
  constexpr double LEFT = 12, RIGHT = 104;
  const Save save(game().save());
  drawCardFrame(HOLDER);
  const Point corner = portrait_.standingIn({100, 8});
  // Columns that would reach into the text's area are cut off. With `corner.x` at 100 the part
  // starts at the picture's column 4 and is drawn at 104.
  portrait_.drawPart({RIGHT - corner.x, 0, 48, 56}, {std::max(RIGHT, corner.x), corner.y});

  Graphics::setColor(BLACK);
  Font::draw(save.player().name(), LEFT, 12);
  Graphics::fill({LEFT, 21, RIGHT - LEFT, 1}, drawColor(PaletteFX::GRAYS[2]));
  drawTrainerId(save.player().id().value_or(0), {RIGHT - 56, 25});
  const std::string money = moneyText(save.money()), label = Strings::get("MONEY");
  // The amount matters more than its label, which is left out unless both fit into the 92 pixels
  // between the margins.
  if (Font::width(label + money) < RIGHT - LEFT) Font::draw(label, LEFT, 40);
  drawEndingAt(money, RIGHT, 40);
  Font::draw(Strings::get("TIME"), LEFT, 52);
  drawEndingAt(SlotSummary::of(save).timeText, RIGHT, 52);
}

// The cartridge's sheet has a face and a badge for each of eight. Further badges bring an `icon`, or get a rosette.
void TrainerCard::drawBadge(int number, Point at) const {
  const Table badge = Badges::list(game().data()).at(number);
  if (badge.absent()) return;
  const bool won = Badges::held(game().save(), badge);
  const Sheet own(badge.get("icon"_n).text());
  if (number <= ON_A_PAGE)
    Sheet("assets/generated/trainer_card/badge_numbers.png").drawCell(number - 1, {at.x - 10, at.y});

  // The sheet holds two cells for each badge, the face and then the badge: number 3 has cell 4
  // until it is won and cell 5 after. An own icon comes first, but only once won.
  if (won && own)
    own.draw(at);
  else if (number <= ON_A_PAGE)
    Sheet("assets/generated/trainer_card/badges.png", {16, 16}).drawCell(2 * (number - 1) + won, at);
  else if (won)
    Sheet("assets/generated/trainer_card/circle_tile.png").draw({at.x + 4, at.y + 4});
  else
    Graphics::fill({at.x + 6, at.y + 7, 4, 2}, drawColor(PaletteFX::GRAYS[1]));
}

}  // namespace kirvane
