/*
 * Lets the player pick two types and begin a search, which runs when a countdown ends. Both rows
 * hold indices into types_, whose entry 0 stands for any type. A search that finds something hands
 * its list to `onClose`; an empty one keeps the page open with a message, until a type is changed
 * or a new search begins.
 */
#include "ui/gen2/dex/DexSearch.h"

#include <algorithm>

#include "base/Numbers.h"
#include "core/Strings.h"
#include "kirvane/rules/TypeChart.h"
#include "ui/gen2/dex/Catalogue.h"

namespace kirvane::gen2 {

DexSearch::DexSearch(Game& game, const Table& options) : DexPage(game, options), types_(Catalogue::types(game.data())) {
  // Besides meaning any type, this entry keeps the list from being empty, so the wrap in update
  // has a size to divide by.
  types_.insert(types_.begin(), "");
}

void DexSearch::update(double) {
  constexpr int SEARCH_FRAMES = 72;
  // No key is read during the countdown, not even B.
  if (searchesFor_ > 0) {
    if (--searchesFor_ == 0) finishSearch();
    return;
  }
  if (closes()) return;
  row_ = std::clamp(row_ + pressed(Button::down) - pressed(Button::up), 0, ROWS - 1);
  // On a type row A steps forward like right. On BEGIN the step is ignored and A starts the
  // search.
  const int way = (pressed(Button::right) || pressed(Button::a)) - pressed(Button::left);
  if (row_ != BEGIN && way != 0) {
    // It wraps at both ends: with 18 entries, left from 0 goes to 17.
    chosen_[row_] = flooredMod(chosen_[row_] + way, types_.size());
    foundNone_ = false;
  } else if (pressed(Button::a)) {
    beep();
    foundNone_ = false;
    searchesFor_ = SEARCH_FRAMES;
  }
}

void DexSearch::finishSearch() {
  Table found = Table::make();
  for (const std::string& species : Catalogue::search(game().data(), save(), types_[chosen_[0]], types_[chosen_[1]]))
    found.append(species);
  foundNone_ = found.empty();
  if (!foundNone_) tell("onClose"_n, {found});
}

void DexSearch::draw() {
  drawCase();
  // Four tiles in a square, two to a row.
  for (int part = 0; part < 4; part++) drawTile(LENS + part, 1 + part % 2, 0.5 + part / 2);
  drawTiles(LAMP, {4, 1, 3, 1});
  drawWindow({1, 4, 18, 12});
  for (int row : {FIRST_TYPE, SECOND_TYPE}) {
    const std::string& type = types_[chosen_[row]];
    Chrome::print(Strings::get("TYPE %d", row + 1), 2, 5 + 2 * row, colors_);
    drawChoice(type.empty() ? Strings::get("ANY") : TypeChart::displayName(type), 10, 5 + 2 * row, 8, row_ == row);
  }
  drawChoice(Strings::get("SEARCH!"), 10, 9, 8, row_ == BEGIN);
  // While searching, poses 1 and 2 change every 9 frames. Afterwards it is pose 1 if nothing was
  // found, else 0.
  const int pose = searchesFor_ > 0 ? 1 + searchesFor_ / 9 % 2 : foundNone_;
  drawObject(TileSheet(art().get("objs"_n)), cellOf(pose, 0, 32, 32), {20, 90}, barColors_);
  if (foundNone_) Chrome::printWrapped(Strings::get("You have caught none such."), 8, 12, 11, 3, 1, colors_);
  drawFooter(Strings::get("LEFT, RIGHT: type"));
}

}  // namespace kirvane::gen2
