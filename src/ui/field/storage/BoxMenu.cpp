#include "ui/field/storage/BoxMenu.h"

#include <algorithm>

#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/OnlineSession.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "ui/field/Printout.h"
#include "ui/field/storage/BoxLists.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

Table storageRows(const Game& game) {
  Table rows = Table::make();
  for (const char* label :
       {Strings::source("WITHDRAW <KR><VN>"), Strings::source("DEPOSIT <KR><VN>"), Strings::source("RELEASE <KR><VN>"),
        OnlineRequests::of(game) ? Strings::source("SWAP <KR><VN>") : Strings::source("CHANGE BOX")})
    rows.append(MenuItem::make(Strings::get(label), {}, true));
  if (GameVersion::isCorsel()) rows.append(MenuItem::make(Strings::get("PRINT BOX"), {}, true));
  rows.append(MenuItem::make(Strings::get("SEE YA!")));
  return rows;
}

Boxes boxesOf(const Game& game) {
  return Save(game.save()).boxes();
}

}  // namespace

BoxMenu::BoxMenu(Game& game)
    : Menu(game, storageRows(game), Table::make({{"tx"_n, 0}, {"tw"_n, 14}, {"noSound"_n, true}})) {
  Boxes::ensure(game.save());
  const auto fourth = OnlineRequests::of(game) ? &BoxMenu::exchange : &BoxMenu::changeBox;
  int row = 0;
  for (const auto choice : {&BoxMenu::withdraw, &BoxMenu::deposit, &BoxMenu::release, fourth, &BoxMenu::print})
    if (++row < items().length()) items().at(row).set("onSelect"_n, boundTo(*this, choice));
}

bool BoxMenu::refusesEmptyBox() {
  if (boxesOf(game()).active().length() > 0) return false;
  TextBox::show(game(), romText(game().data(), "_BoxEmptyText", "What? There are\nno KIRVANE here!"));
  return true;
}

void BoxMenu::withdraw() {
  if (refusesEmptyBox()) return;
  if (Save(game().save()).party().full())
    TextBox::show(
        game(), romText(game().data(), "_PartyFullText", "You can't take\nany more KIRVANE.\fDeposit KIRVANE\nfirst."));
  else
    game().stack().push(withdrawList(game()));
}

void BoxMenu::deposit() {
  if (Save(game().save()).party().length() <= 1)
    TextBox::show(game(), romText(game().data(), "_LastCompanionText", "You can't deposit\nthe last KIRVANE!"));
  else if (activeBoxIsFull(game()))
    TextBox::show(game(), romText(game().data(), "_BoxCrammedText", "Oops! This Box is\nfull of KIRVANE."));
  else
    game().stack().push(depositList(game()));
}

void BoxMenu::release() {
  if (!refusesEmptyBox()) game().stack().push(releaseList(game()));
}

void BoxMenu::changeBox() {
  game().stack().push(boxChangeList(game()));
}

void BoxMenu::exchange() {
  if (!refusesEmptyBox()) game().stack().push(exchangeList(game()));
}

// The sheet is as wide as the screen, or as its longest line.
void BoxMenu::print() {
  constexpr int DETAILS_X = 88, LINE = 10;
  const Table data = game().data();
  const Boxes boxes = boxesOf(game());
  std::vector<std::pair<std::string, std::string>> lines;
  double width = 160;
  for (const Monster& monster : boxes.active()) {
    lines.emplace_back(monster.displayName(data), Strings::get("Lv%d No.%03d", monster.get("level"_n).integer(),
                                                               monster.speciesIn(data).dex().value_or(0)));
    width = std::max(width, DETAILS_X + Font::width(lines.back().second) + TileBox::SIDE);
  }
  const auto drawList = [&] {
    Graphics::setColor(BLACK);
    Font::draw(Strings::get("BOX No.%d", boxes.current()), 8, 8);
    if (lines.empty()) Font::draw(Strings::get("Empty."), 8, 24);
    int y = 14;
    for (const auto& [name, details] : lines) {
      Font::draw(name, 8, y += LINE);
      Font::draw(details, DETAILS_X, y);
    }
  };
  const Size sheet{static_cast<int>(width), 32 + LINE * std::max<int>(1, lines.size())};
  printAndTell(game(), formatText("box_%d", boxes.current()), sheet, drawList,
               Strings::source("Printed BOX %d!\fSaved as\n%s\vin the save\nfolder."), boxes.current());
}

// The menu comes last: with a sixth row it reaches into the box below.
void BoxMenu::draw() {
  constexpr TileBox NUMBER{9, 14, 11, 4};
  drawFooterBox(Strings::get("What?"));
  if (!OnlineRequests::of(game())) {
    NUMBER.draw();
    Font::draw(Strings::get("BOX No."), NUMBER.x(1), NUMBER.y(2));
    drawEndingAt(std::to_string(boxesOf(game()).current()), NUMBER.x(NUMBER.tw - 1), NUMBER.y(2));
  }
  Menu::draw();
}

}  // namespace kirvane
