/*
 * Shows one monster on two pages, with the face fields `mon` and `page` as its state. The
 * constructor sets both and plays the cry; from then on update() turns the page or leaves. draw()
 * puts the same head on either page, then the panel and the parts that belong to the page.
 * Everything but the portrait is read from the monster again at each draw, so changes to it show
 * at once.
 */
#include "ui/field/party/SummaryMenu.h"

#include <algorithm>

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/Growth.h"
#include "kirvane/Save.h"
#include "kirvane/Stats.h"
#include "kirvane/rules/Experience.h"
#include "kirvane/rules/MoveDef.h"
#include "render/HudTiles.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

namespace {

// In tiles: column, row, width and height. The bar's column 9 is pixel 72, the same as
// BESIDE_PICTURE below, so bar and text line up. Move them together.
constexpr TileBox PANEL{0, 8, 20, 10}, HP_BAR{9, 3, 9, 1};
constexpr double BESIDE_PICTURE = 72, MARGIN = 152;
constexpr Color LIGHT = drawColor(PaletteFX::GRAYS[1]), DARK = drawColor(PaletteFX::GRAYS[2]);

// A thin track, and on it a bar with clipped corners, up to a share from 0 to 1.
void drawGauge(const Rect& place, double share) {
  // Rounded down to whole pixels, so a bar looks full only when it is: 0.99 of 48 pixels gives 47.
  // Shares outside 0 to 1 are cut off, and the bar never leaves its track.
  const double filled = std::floor(place.width * std::clamp(share, 0.0, 1.0));
  Graphics::fill({place.x, place.y + 1, place.width, place.height - 2}, LIGHT);
  Graphics::fill({place.x, place.y + 1, filled, place.height - 2}, DARK);
  // This second piece is taller by a pixel above and below but shorter by one at each end, which
  // clips the corners. At 2 pixels or less it would have no width left.
  if (filled > 2) Graphics::fill({place.x + 1, place.y, filled - 2, place.height}, DARK);
}

}  // namespace

SummaryMenu::SummaryMenu(Game& game, const Monster& monster)
    : Page(game),
      portrait_(Portrait::load(Sprites::path(game.data(), monster.species(), Side::front, "summary", monster))) {
  if (monster.absent()) throw Error("SummaryMenu needs a monster");
  Stats::ensure(monster.speciesIn(game.data()), monster);
  set("mon"_n, monster);
  set("page"_n, 1);
  Sound::playCry(game.data(), monster.species());
}

void SummaryMenu::update(double) {
  // Only A and B beep; left and right turn the page silently.
  if (pressedAOrB()) beep();
  if (pressed(Button::b) || (pressed(Button::a) && showsMoves()))
    leave();
  else if (pressed(Button::a) || pressed(Button::left) || pressed(Button::right))
    set("page"_n, showsMoves() ? 1 : 2);
}

std::optional<PaletteZones> SummaryMenu::sgbPalettes(Game& game) {
  std::optional<PaletteZones> zones = speciesColors(game, monster().species());
  // Without colours for the species the page's own serve as the ground for the bar's zone.
  if (!zones) zones = pageColors(game);
  const auto colors = PaletteFX::pal(game.data(), PaletteFX::barPalName(monster().hp(), monster().maxHp()));
  // Leaves out the first two tiles of HP_BAR and covers columns 11 to 17. Those seven tiles match
  // the `segments` that drawHealth asks for.
  const auto bar = PaletteFX::zone(colors, HP_BAR.tx + 2, HP_BAR.ty, HP_BAR.tx + HP_BAR.tw - 1, HP_BAR.ty);
  // The second page has experience in this place, so the bar's colour must not be laid there.
  if (zones && bar && !showsMoves()) zones->push_back(*bar);
  return zones;
}

void SummaryMenu::draw() {
  drawBlankPage();
  drawHead();
  if (showsMoves()) {
    drawPanel(Strings::get("MOVES"));
    drawExperience();
    drawMoves();
  } else {
    drawPanel(Strings::get("STATS"));
    drawHealth();
    drawStats();
    drawOwner();
  }
  Graphics::setColor(WHITE);
}

void SummaryMenu::drawHead() const {
  const Table data = game().data();
  portrait_.draw(portrait_.standingIn({8, 4}), Portrait::mirrored);
  Graphics::setColor(BLACK);
  Font::draw(monster().displayName(data), BESIDE_PICTURE, 3);
  Graphics::fill({BESIDE_PICTURE, 12, MARGIN - BESIDE_PICTURE, 1}, DARK);
  drawLevel(monster().level(), {BESIDE_PICTURE, 15});
  drawEndingAt(Strings::get("No.") + catalogueNumber(data, monster().speciesIn(data)), MARGIN, 15);
}

// The page's name and two dots, one for each page, are let into the top border.
void SummaryMenu::drawPanel(const std::string& title) const {
  const double top = PANEL.y(0);
  PANEL.draw();
  // The white patch has to come between border and title. It starts 4 pixels before the text and
  // ends 3 after it, whatever the length of the translated title.
  Graphics::fill({12, top, Font::width(title) + 7, 8}, WHITE);
  Font::draw(title, 16, top);
  Graphics::fill({126, top, 20, 8}, WHITE);
  for (const bool second : {false, true}) {
    const double x = second ? 137 : 129;
    // The black dot is that of the open page: on the first, showsMoves() is false and matches the
    // first dot.
    const Color color = second == showsMoves() ? BLACK : LIGHT;
    // Two crossed pieces, 5 by 3 and 3 by 5, make a dot with its corners cut.
    Graphics::fill({x, top + 2, 5, 3}, color);
    Graphics::fill({x + 1, top + 1, 3, 5}, color);
  }
}

void SummaryMenu::drawHealth() const {
  const Table data = game().data();
  const Monster shown = monster();
  HudTiles::drawHPBar(data, HP_BAR.tx, HP_BAR.ty, shown,
                      {.type = BarType::party, .grayFill = zonesColorBars(data), .segments = HP_BAR.tw - 2});
  Font::draw(conditionOf(data, shown), BESIDE_PICTURE, 33);
  drawEndingAt(formatText("%d/%d", shown.hp(), shown.maxHp()), MARGIN, 33);
  // Two types fit, at 44 and 54, before the panel begins at 64.
  double y = 44;
  for (const std::string& type : typeNamesOf(shown.speciesIn(data))) {
    Graphics::fill({BESIDE_PICTURE, y + 1, 4, 5}, DARK);
    Font::draw(type, BESIDE_PICTURE + 8, y);
    y += 10;
  }
}

// Each bar is measured against the best of the four.
void SummaryMenu::drawStats() const {
  static constexpr std::pair<Stat, const char*> ROWS[] = {{Stat::attack, Strings::source("ATTACK")},
                                                          {Stat::defense, Strings::source("DEFENSE")},
                                                          {Stat::speed, Strings::source("SPEED")},
                                                          {Stat::special, Strings::source("SPECIAL")}};
  const StatBlock stats = monster().stats();
  // Starting at 1 keeps the division below from meeting zero. As a double it also keeps the
  // fraction: a stat of 80 beside a best of 100 fills 38 of the 48 pixels.
  double best = 1, y = PANEL.y(1) + 4;
  for (const auto& [stat, label] : ROWS) best = std::max<double>(best, stats[stat]);
  for (const auto& [stat, label] : ROWS) {
    Font::draw(Strings::get(label), 10, y);
    drawEndingAt(std::to_string(stats[stat]), 98, y);
    drawGauge({102, y + 1, 48, 5}, stats[stat] / best);
    y += 12;
  }
}

void SummaryMenu::drawOwner() const {
  const Player player = Save(game().save()).player();
  Graphics::fill({10, 123, 140, 1}, LIGHT);
  Font::draw(Strings::get("OT/%s", monster().ot().value_or(player.name())), 10, 127);
  // A traded monster without an ID of its own shows none, since the player's would be false. One
  // that was not traded falls back to the player's ID.
  const std::optional<int> id = monster().otId() || monster().traded() ? monster().otId() : player.id();
  if (id) drawTrainerId(*id, {95, 127});
}

void SummaryMenu::drawExperience() const {
  const Table data = game().data();
  const Monster shown = monster();
  constexpr double GAP = 4;
  const std::string label = Strings::get("EXP"), points = std::to_string(shown.exp());
  const double end = MARGIN - Font::width(points) - GAP;  // a million leaves too little beside the picture
  // The label moves left only when the points crowd it. With glyphs 8 pixels wide, six digits
  // leave it at 72, while seven put `end` at 92 and the label at 68.
  Font::draw(label, std::min<double>(BESIDE_PICTURE, end - Font::width(label)), 29);
  drawEndingAt(points, MARGIN, 29);

  const Rect gauge{BESIDE_PICTURE, 41, MARGIN - BESIDE_PICTURE, 5};
  // At the cap there is no next level to measure against: the gauge is full and NEXT is left out.
  if (shown.level() >= Experience::levelCap(data)) return drawGauge(gauge, 1);
  const Growth growth(data, shown.speciesIn(data));
  const double from = growth.expFor(shown.level()), to = growth.expFor(shown.level() + 1);
  // Only the part gained since this level began counts. From 1000 to 1331, 1100 points are 100 of
  // 331, or 24 of 80 pixels. The lower limit of 1 guards the division if both levels need the
  // same.
  drawGauge(gauge, (shown.exp() - from) / std::max(1.0, to - from));
  Font::draw(Strings::get("NEXT"), BESIDE_PICTURE, 51);
  drawEndingAt(formatText("%d", std::max(0.0, to - shown.exp())), MARGIN, 51);
}

void SummaryMenu::drawMoves() const {
  const Table data = game().data();
  for (int position = 1; position <= Monster::MOST_MOVES; position++) {
    const MoveSlot slot = monster().moves().at(position);
    const double y = PANEL.y(1) + 4 + 15 * (position - 1);
    // An empty slot keeps its row and shows a dash, so the loop goes on to the next.
    if (slot.absent()) {
      Font::draw("-", 10, y);
      continue;
    }
    const int full = slot.fullPp(MoveDef::in(data, slot.id()).pp());
    Font::draw(MoveDef::nameIn(data, slot.id()), 10, y);
    drawEndingAt(formatText("%d/%d", slot.pp(), full), MARGIN - 1, y);
    // The 1.0 prevents whole-number division, which would give 0 for anything short of full: 20 of
    // 40 must fill 70 pixels. A full count of 0 is taken as 1.
    drawGauge({10, y + 9, 140, 3}, 1.0 * slot.pp() / std::max(1, full));
  }
}

}  // namespace kirvane
