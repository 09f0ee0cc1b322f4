/*
 * Runs the catalogue's scrolling list and opens the entry, order, letter and search pages from it.
 * New rows come in through list(), and the cursor moves through moveTo(), which keeps row, scroll
 * and picture in agreement. A button press in update() starts a conversation with one of the
 * member functions as its body; that body visits another page and then uses what it hands back to
 * move the cursor or replace the rows. The drawing reads this state and the save.
 */
#include "ui/gen2/dex/VoskdexMenu.h"

#include <algorithm>

#include "core/Strings.h"
#include "kirvane/gen2/CatalogueRating.h"
#include "kirvane/gen2/Glyphid.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/dex/Catalogue.h"
#include "ui/gen2/dex/DexEntry.h"
#include "ui/gen2/dex/DexSearch.h"
#include "ui/gen2/dex/LetterPages.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

// This is also how far LEFT and RIGHT jump.
constexpr int DEX_ROWS_IN_VIEW = 10;

}  // namespace

Table VoskdexMenu::build(Game& game, const Values& arguments) {
  const bool entryOnly = Table(arguments[0]).get("entry"_n).truthy();
  return entryOnly ? made<DexEntry, Table>(game, arguments) : made<VoskdexMenu, Table>(game, arguments);
}

VoskdexMenu::VoskdexMenu(Game& game, const Table& options) : DexPage(game, options) {
  listAll();
}

void VoskdexMenu::listAll() {
  // The order is read from the save each time, so a new one has to be kept there before this is
  // called.
  list(Catalogue::list(game().data(), save(), Catalogue::orderOf(save())), false);
}

void VoskdexMenu::list(std::vector<std::string> species, bool found) {
  rows_ = std::move(species);
  found_ = found;
  scroll_ = 0;
  // The rows must be in place by now, since moveTo() limits the row to their number and looks up
  // the picture among them.
  moveTo(1);
}

void VoskdexMenu::moveTo(int row) {
  // Rows count from 1. The inner max keeps the upper bound from falling below the lower one when
  // the list is empty; row_ is then 1 with no row behind it, so rows_[row_ - 1] needs a check for
  // emptiness first.
  row_ = std::clamp(row, 1, std::max<int>(1, rows_.size()));
  scroll_ = scrolledTo(row_, scroll_, DEX_ROWS_IN_VIEW);
  // An unseen species gets an empty picture, for which drawSummary() shows the question mark.
  picture_ = !rows_.empty() && seen(rows_[row_ - 1]) ? pictureOf(rows_[row_ - 1]) : MonPicture();
}

void VoskdexMenu::update(double) {
  // This comes before closes(), so that B on search results goes back to the whole list and leaves
  // the page open.
  if (found_ && pressed(Button::b)) return listAll();
  if (closes()) return;
  const int way = repeat_.way(game().input()) + DEX_ROWS_IN_VIEW * (pressed(Button::right) - pressed(Button::left));
  // A jump past the end stops at the last row: of 12 rows, row 5 and RIGHT ask for 15 and get 12.
  if (way != 0) moveTo(row_ + way);
  if (pressed(Button::a) && !rows_.empty() && seen(rows_[row_ - 1]))
    converse(&VoskdexMenu::showEntry);
  else if (pressed(Button::select))
    converse(&VoskdexMenu::offerOrders);
  else if (pressed(Button::start))
    converse(&VoskdexMenu::search);
}

void VoskdexMenu::converse(void (VoskdexMenu::*body)(Dialogue&)) {
  beep();
  talk([this, body](Dialogue& then) { (this->*body)(then); });
}

void VoskdexMenu::showEntry(Dialogue& then) {
  // Only seen species are handed over, in the order of the list.
  Table among = Table::make();
  for (const std::string& species : rows_)
    if (seen(species)) among.append(species);
  const Table options = Table::make({{"entry"_n, rows_[row_ - 1]}, {"among"_n, among}});
  const std::string last = then.visit(made<DexEntry, Table>, options)[0].text();
  // The entry page returns the species it ended on, and the cursor follows it. If that is not
  // among the rows, find() gives the end, and moveTo() brings the number back to the last row.
  moveTo(std::ranges::find(rows_, last) - rows_.begin() + 1);
}

void VoskdexMenu::offerOrders(Dialogue& then) {
  std::vector<std::string> labels{Strings::get("BY REGION"), Strings::get("BY NUMBER"), Strings::get("A TO Z")};
  // Counted before LETTERS is added, so that a choice above it, here 4, can only mean the letters.
  const int orders = labels.size();
  if (save().engineFlag(Glyphid::ENGINE_GLYPHID_DEX)) labels.push_back(Strings::get("LETTERS"));
  const auto row =
      then.choose("", labels, {.tx = 8, .tw = 12, .cursor = 1 + static_cast<int>(Catalogue::orderOf(save()))});
  if (!row) return;
  if (*row > orders) return void(then.visit(made<LetterAlbum, Table>));
  // Choices count from 1 and Catalogue::Order from 0, so the labels above must stand in the order
  // of its values.
  Catalogue::keepOrder(save(), Catalogue::Order(*row - 1));
  listAll();
}

void VoskdexMenu::search(Dialogue& then) {
  std::vector<std::string> found;
  for (const Value& species : ListOf<Value>(then.visit(made<DexSearch, Table>)[0])) found.push_back(species.text());
  // A search without results leaves the rows as they were.
  if (!found.empty()) list(found, true);
}

void VoskdexMenu::draw() {
  drawCase();
  drawSummary();
  drawRows();
  drawFooter(Strings::get("SEL:ORDER START:FIND"));
}

// It stands half a tile to the left, to leave room for the marks of the rows.
void VoskdexMenu::drawSummary() const {
  const Graphics::Scope scope;
  Graphics::translate(-TileBox::SIDE / 2, 0);
  drawWindow({1, 1, 7, 7});
  if (picture_)
    picture_.draw(picture_.standingIn({8, 8}));
  else
    drawObject(TileSheet(art().get("questionMark"_n)), {8, 8}, Chrome::palette(art().get("questionMarkPalette"_n)));

  const auto [seenCount, ownedCount] = CatalogueRating::dexCounts(save());
  drawWindow({1, 10, 7, 5});
  Chrome::print(found_ ? Strings::get("FOUND") : Strings::get("SEEN"), 1.5, 10.25, colors_);
  // For a search this is the number of its rows, while the owned count below stays that of the
  // whole save.
  Chrome::printRight(std::to_string(found_ ? rows_.size() : seenCount), 7.5, 11.375, colors_);
  Chrome::print(Strings::get("OWN"), 1.5, 12.75, colors_);
  Chrome::printRight(std::to_string(ownedCount), 7.5, 13.875, colors_);
}

void VoskdexMenu::drawRows() const {
  constexpr Rect SLIDER{96, 0, 8, 8};
  const int count = rows_.size();
  Chrome::fill({70, 3, 84, 127}, colors_, 3);
  Chrome::fill({71, 4, 82, 125}, colors_);
  for (int row = scroll_ + 1; row <= std::min(count, scroll_ + DEX_ROWS_IN_VIEW); row++) {
    const std::string& species = rows_[row - 1];
    const double ty = 1.125 + 1.5 * (row - scroll_ - 1);
    drawChoice(seen(species) ? data().speciesName(species) : "-----", 9.125, ty, 10, row == row_);
    if (caught(species)) drawTile(CAUGHT, 7.75, ty);
  }
  // The slider follows the chosen row, not the scroll: row 6 of 11 puts it at 3 + 120 * 5 / 10 =
  // 63. The max avoids a division by zero when there are fewer than two rows.
  drawObject(TileSheet(art().get("objs"_n)), SLIDER, {153, 3 + 120. * (row_ - 1) / std::max(1, count - 1)}, barColors_);
}

}  // namespace kirvane::gen2
