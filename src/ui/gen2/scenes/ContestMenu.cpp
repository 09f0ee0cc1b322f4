/*
 * Shows two catches in boxes one above the other and asks whether the new one should replace the
 * old. The answer updates the contest in the save and is returned as the page's result.
 */
#include "ui/gen2/scenes/ContestMenu.h"

#include "core/Strings.h"
#include "systems/gen2/BugContest.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Backdrop.h"

namespace kirvane::gen2 {

ContestMenu::ContestMenu(Game& game, const Table& options)
    : ScriptedPage(game, options), held_(BugContest(save()).caughtMon()), fresh_(options.get("mon"_n)) {}

Value ContestMenu::run() {
  const bool swaps = then().ask(Strings::get("You already hold\n%s.\fSwap it for the\nnew one?", Marks::name(held_)));
  if (swaps) BugContest(save()).switchCaught(fresh_);
  // The one given up is named here: the old catch after a swap, otherwise the new one. held_ was
  // read in the constructor, so it still means the old catch after switchCaught.
  then().say(Strings::get("%s went\nback into hiding.", Marks::name(swaps ? held_ : fresh_)));
  return swaps;
}

void ContestMenu::drawCandidate(const Monster& monster, const std::string& title, int top) const {
  Chrome::box(0, top, 14, 6);
  Chrome::print(title, 1, top + 1);
  // The icon is placed in pixels, so its row is multiplied by the tile side, while the text takes
  // tiles.
  MonIcon::draw(game().data(), monster, {8, (top + 2.5) * TileBox::SIDE});
  Chrome::print(Marks::name(monster), 3.25, top + 2.5);
  Marks::drawLevel(monster.level(), 3.25, top + 3.75);
  Chrome::printRight(Strings::get("HP%3d", monster.maxHp()), 13, top + 3.75);
}

void ContestMenu::draw() {
  Backdrop::draw(Backdrop::SHOP);
  drawCandidate(held_, Strings::get("IN HAND"), 0);
  drawCandidate(fresh_, Strings::get("JUST CAUGHT"), 6);
  Chrome::box(Chrome::DIALOGUE);
}

}  // namespace kirvane::gen2
