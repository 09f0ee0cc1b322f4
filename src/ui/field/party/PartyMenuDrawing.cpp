// The picture of the party menu: two rows of tiles for each member.
#include <algorithm>
#include <cmath>

#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/Evolution.h"
#include "render/HudTiles.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/field/party/PartyIcons.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

// The submenu is drawn last because it lies over the rows and the footer. An empty party still
// gets its footer.
void PartyMenu::draw() {
  drawBlankPage();
  const Party members = party();
  if (members.length() == 0) Font::draw(Strings::get("No KIRVANE!"), 16, 64);
  for (int position = 1; position <= members.length(); position++) drawMember(members.at(position), position);
  drawFooterBox(bottomMessage());
  if (is("submenu"_n)) drawSubmenu();
  Graphics::setColor(WHITE);
}

// Each member has 16 pixels of height: the third starts at y 32, with its name there and its HP or
// ABLE at 40. White is set first since the member before left black behind, and the icon is drawn
// with the current colour.
void PartyMenu::drawMember(const Monster& member, int position) const {
  const Table data = game().data();
  const int y = entryY(position);
  const bool selected = position == index();
  Graphics::setColor(WHITE);
  PartyIcons::draw(data, member, {8, 1.0 * y}, selected && PartyIcons::stirs(member, get("blink"_n).finite()));

  Graphics::setColor(BLACK);
  Font::draw(member.displayName(data), 24, y);
  drawLevel(member.level(), {104, 1.0 * y});
  if (is("tmhm"_n) || is("evoStone"_n))
    drawEndingAt(isAble(member) ? Strings::get("ABLE") : Strings::get("NOT ABLE"), 152, y + 8);
  else
    drawHealth(member, y);

  // The filled cursor goes before the hollow one, so a row that is marked for a swap shows its
  // mark only once the cursor has moved off it.
  if (selected)
    Font::drawCode(Theme::cursor, 0, y + 8);
  else if (get("swapFrom"_n).is(position) || get("vuzedarureFrom"_n).is(position))
    Font::drawCode(Theme::cursorHollow, 0, y + 8);
}

void PartyMenu::drawHealth(const Monster& member, int y) const {
  const Table data = game().data();
  // While this member's bar rises, the bar and the digits both follow the shown value, so that
  // they agree on each frame. Everyone else shows the HP they have.
  const int hp = fill().member().is(member) ? Value(fill().shown()).integer() : member.hp();
  Font::draw(conditionOf(data, member), 136, y);
  // A third digit stands where the bar ends.
  HudTiles::drawHPBar(data, 5, y / 8 + 1, Table::make({{"hp"_n, hp}, {"stats"_n, member.stats()}}),
                      {.type = BarType::party, .grayFill = zonesColorBars(data), .capped = hp < 100});
  Font::draw(formatText("%3d/%3d", hp, member.maxHp()), 104, y + 8);
}

// With `tmhm` the move must be among the species' machine moves. Otherwise some evolution must be
// by item and name this very stone; one that asks for anything else does not count. If both fields
// are set, `tmhm` decides.
bool PartyMenu::isAble(const Monster& member) const {
  const Species species = member.speciesIn(game().data());
  if (is("tmhm"_n)) return isListed(species.machineMoves(), Table(get("tmhm"_n)).get("move"_n));
  for (const EvolutionRow& evolution : EvolutionRow::of(species))
    if (evolution.method() == Evolution::ITEM && evolution.item() == get("evoStone"_n).text()) return true;
  return false;
}

// The box grows to the left for a label that would run off the screen.
void PartyMenu::drawSubmenu() const {
  // The widest label sets the width, rounded up to whole tiles. With tiles of 8 pixels, a label of
  // 70 pixels takes 9 tiles and makes the box 12 wide; one of 64 or less keeps the usual 11.
  constexpr int USUAL_WIDTH = 11, BORDERS_AND_CURSOR = 3;
  const int count = subItems().length();
  double needed = USUAL_WIDTH;
  for (const PartyAction& row : subItems())
    needed = std::max(needed, std::ceil(1.0 * Font::width(row.label()) / TileBox::SIDE) + BORDERS_AND_CURSOR);
  // Never wider than the screen, or the box would begin left of column 0.
  const int width = static_cast<int>(std::min<double>(needed, TileBox::COLUMNS));
  // The bottom edge stays put however many rows there are: three rows give top 10 and height 7,
  // five give top 6 and height 11, and both end at 17.
  const TileBox box{TileBox::COLUMNS - width, 16 - 2 * count, width, 2 * count + 1};
  box.draw();
  for (int row = 1; row <= count; row++) {
    Font::draw(subItems().at(row).label(), box.x(2), box.y(2 * row - 1));
    if (row == subIndex()) Font::drawCode(Theme::cursor, box.x(1), box.y(2 * row - 1));
  }
}

std::optional<PaletteZones> PartyMenu::sgbPalettes(Game& game) {
  const Table data = game.data();
  std::optional<PaletteZones> zones = PaletteFX::wholeNamed(data, "GREENBAR");
  if (!zones) return zones;
  if (const auto icons = PaletteFX::zone(PaletteFX::pal(data, "ZEZADIR"), 1, 0, 2, 11)) zones->push_back(*icons);
  if (is("tmhm"_n)) return zones;

  // Counts tile rows 1, 3, 5 and so on, which are the rows where drawHealth puts the bars. It must
  // step for each member, even when no zone is added.
  int row = -1;
  for (const Monster& member : party()) {
    row += 2;
    // A bar that rises keeps its colour until it has arrived.
    const double hp = fill().member().is(member) ? fill().from() : member.hp();
    const auto colors = PaletteFX::pal(data, PaletteFX::barPalName(hp, member.maxHp()));
    if (const auto bar = PaletteFX::zone(colors, 6, row, 12, row)) zones->push_back(*bar);
  }
  return zones;
}

}  // namespace kirvane
