/*
 * Offers the storage's actions as menu rows and turns away those that can't work at the moment.
 * Each row calls a function of this file through inGame(), which looks at the party and the active
 * box and then either shows a text box or pushes a list from BoxLists. Printing needs no list: it
 * lays out the box as lines of text and hands a drawing function to printAndTell(). The boxes are
 * read from the save afresh each time, so a change of box shows up at once.
 */
#include "ui/field/storage/BoxMenu.h"

#include <algorithm>

#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "ui/field/Printout.h"
#include "ui/field/storage/BoxLists.h"
#include "ui/widgets/InGame.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

Boxes boxesOf(const Game& game) {
  return Save(game.save()).boxes();
}

// True means that the box is empty and the player has already been told, so the caller just
// returns.
bool refusesEmptyBox(Game& game) {
  if (boxesOf(game).active().length() > 0) return false;
  TextBox::show(game, romText(game.data(), "_BoxEmptyText", "What? There are\nno KIRVANE here!"));
  return true;
}

void offerWithdrawal(Game& game) {
  // The empty box is tested first: with a full party as well, the player hears about the box.
  if (refusesEmptyBox(game)) return;
  if (Save(game.save()).party().full())
    TextBox::show(game,
                  romText(game.data(), "_PartyFullText", "You can't take\nany more KIRVANE.\fDeposit KIRVANE\nfirst."));
  else
    game.stack().push(withdrawList(game));
}

void offerDeposit(Game& game) {
  if (Save(game.save()).party().length() <= 1)
    TextBox::show(game, romText(game.data(), "_LastCompanionText", "You can't deposit\nthe last KIRVANE!"));
  else if (boxesOf(game).active().length() >= Boxes::CAPACITY)
    TextBox::show(game, romText(game.data(), "_BoxCrammedText", "Oops! This Box is\nfull of KIRVANE."));
  else
    game.stack().push(depositList(game));
}

void offerRelease(Game& game) {
  if (!refusesEmptyBox(game)) game.stack().push(releaseList(game));
}

void offerBoxes(Game& game) {
  game.stack().push(boxChangeList(game));
}

// The sheet is as wide as the screen, or as its longest line.
void printBox(Game& game) {
  constexpr int DETAILS_X = 88, LINE = 10;
  const Table data = game.data();
  const Boxes boxes = boxesOf(game);
  std::vector<std::pair<std::string, std::string>> lines;
  double width = 160;
  // The lines are gathered before anything is drawn, because the sheet's width has to be known
  // first.
  for (const Monster& monster : boxes.active()) {
    lines.emplace_back(monster.displayName(data), Strings::get(":L%d No.%03d", monster.get("level"_n).integer(),
                                                               monster.speciesIn(data).dex().value_or(0)));
    // Details of 72 pixels need 88 + 72 + 8 = 168, which widens the sheet beyond the 160 of the
    // screen. Shorter ones leave it at 160.
    width = std::max(width, DETAILS_X + Font::width(lines.back().second) + TileBox::SIDE);
  }
  // Holds references to the locals of printBox(), so it must not be called after that returns.
  const auto drawList = [&] {
    Graphics::setColor(BLACK);
    Font::draw(Strings::get("BOX No.%d", boxes.current()), 8, 8);
    if (lines.empty()) Font::draw(Strings::get("Empty."), 8, 24);
    // One line above the first, since `y` grows before each name is drawn: the names stand at 24,
    // 34, 44 and so on.
    int y = 14;
    for (const auto& [name, details] : lines) {
      Font::draw(name, 8, y += LINE);
      Font::draw(details, DETAILS_X, y);
    }
  };
  // An empty box counts as one line, which leaves room for "Empty.". Three monsters give 32 + 10 *
  // 3 = 62 rows.
  const Size sheet{static_cast<int>(width), 32 + LINE * std::max<int>(1, lines.size())};
  printAndTell(game, formatText("box_%d", boxes.current()), sheet, drawList,
               Strings::source("Printed BOX %d!\fSaved as\n%s\vin the save\nfolder."), boxes.current());
}

Table storageRows(Game& game) {
  std::vector<std::pair<const char*, void (*)(Game&)>> rows{{Strings::source("WITHDRAW <KR><VN>"), offerWithdrawal},
                                                            {Strings::source("DEPOSIT <KR><VN>"), offerDeposit},
                                                            {Strings::source("RELEASE <KR><VN>"), offerRelease},
                                                            {Strings::source("CHANGE BOX"), offerBoxes}};
  if (GameVersion::isCorsel()) rows.emplace_back(Strings::source("PRINT BOX"), printBox);
  Table items = Table::make();
  for (const auto& [label, choose] : rows)
    items.append(MenuItem::make(Strings::get(label), inGame(game, choose), true));
  // Has no action of its own, unlike the rows above it.
  items.append(MenuItem::make(Strings::get("SEE YA!")));
  return items;
}

}  // namespace

BoxMenu::BoxMenu(Game& game)
    : Menu(game, storageRows(game), Table::make({{"tx"_n, 0}, {"tw"_n, 14}, {"noSound"_n, true}})) {}

// The menu comes last: with a sixth row it reaches into the box below.
void BoxMenu::draw() {
  constexpr TileBox NUMBER{9, 14, 11, 4};
  drawFooterBox(Strings::get("What?"));
  NUMBER.draw();
  Font::draw(Strings::get("BOX No."), NUMBER.x(1), NUMBER.y(2));
  // Ends one tile before the right edge of the box, so a number of two digits grows to the left
  // and stays clear of the border.
  drawEndingAt(std::to_string(boxesOf(game()).current()), NUMBER.x(NUMBER.tw - 1), NUMBER.y(2));
  Menu::draw();
}

}  // namespace kirvane
