/*
 * Runs the settings screen, both as the top level and as the page of a group. Without `rows` the
 * constructor builds the catalogue, passes it through the "ui.options.rows" hook and folds it.
 * Cursor and scroll are kept as fields of the face; the index counts from 1, and the line after
 * the last row is BACK. Buttons and a headset's clicks both end in operate, which steps a row,
 * activates it or closes the screen, and moveTo then fits the scroll to the cursor.
 */
#include "ui/options/OptionsMenu.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "ui/options/OptionCatalogue.h"
#include "ui/options/OptionGroups.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

const ObjectClass& OptionsMenu::type() {
  static thread_local const ObjectClass shown({{"focusRow"_n, method(&OptionsMenu::focusRow)},
                                               {"sgbPalettes"_n, method(&OptionsMenu::zonesForMods)},
                                               {"onVRPointer"_n, method(&OptionsMenu::onVRPointer)},
                                               {"onVRPointerClick"_n, method(&OptionsMenu::onVRPointerClick)}},
                                              &scrolledByPointer<OptionsMenu>());
  return shown;
}

OptionsMenu::OptionsMenu(Game& game, const Table& options) : Widget(game, type()) {
  copy(options, {"onCancel"_n});
  with(face(), {{"index"_n, 1}, {"scroll"_n, 0}, {"isOpaque"_n, true}});
  // A page takes its rows as they are. Folding them again would put them back behind the row of
  // their own group.
  if (const Table page = options.table("rows"_n); !page.absent()) {
    with(face(), {{"rows"_n, page}, {"view"_n, page}, {"sub"_n, true}});
    return;
  }
  const Table rows = hookedList("ui.options.rows"_n, "the vanilla rows", {game.face(), buildOptionRows(game, 1)}, 1);
  // Captures nothing, because OpenPage is a plain function pointer.
  const auto openPage = [](Game& live, const Table& members) {
    live.stack().push(Held<OptionsMenu>::make(live, Table::make({{"rows"_n, members}})));
  };
  with(face(), {{"rows"_n, rows}, {"view"_n, OptionGroups::fold(rows, openPage)}});
}

void OptionsMenu::moveTo(int position) {
  set("index"_n, position);
  set("scroll"_n, OptionRows::clampScroll(position, scroll(), view().length(), backLine()));
}

void OptionsMenu::update(double) {
  if (pressed(Button::up))
    set("index"_n, wrapped(index() - 1, backLine()));
  else if (pressed(Button::down))
    set("index"_n, wrapped(index() + 1, backLine()));
  else if (pressed(Button::left) || pressed(Button::right) || pressed(Button::a))
    operate(pressed(Button::left) ? -1 : 1, pressed(Button::a));
  else if (pressed(Button::b) || pressed(Button::start))
    close();
  // Runs without a press too, so the scroll also follows an index that was set from elsewhere.
  moveTo(index());
}

// A row that only steps takes A as a step forward. Others answer to A alone, and one that can't be
// activated closes the screen. BACK works that way: with 5 rows it is index 6, where the view has
// no row.
void OptionsMenu::operate(int direction, bool confirms) {
  const OptionRow row = view().at(index());
  if (row.steps() && !row.activates()) {
    // The file is written only if the row reports a change.
    if (row.step(game(), direction)) game().writeOptions();
  } else if (confirms) {
    row.activates() ? row.activate(game()) : close();
  }
}

void OptionsMenu::close() {
  beep();
  leave();
  call(get("onCancel"_n));
}

// Looks among the rows shown here first. If the row isn't there, the row of its group is focused
// and activated, and the page that opens looks again.
Table OptionsMenu::focusRow(const std::string& id) {
  if (const auto page = byMod<Table>("focusRow"_n, id)) return *page;
  const auto focus = [&](const std::string& wanted) {
    for (int position = 1; position < backLine(); position++)
      if (view().at(position).id() == wanted) return moveTo(position), true;
    return false;
  };
  if (focus(id)) return face();
  const auto group = OptionGroups::groupOf(id);
  // On a page the group's own row is missing, so the search ends here instead of opening page
  // after page.
  if (!group || !focus(*group)) return {};
  view().at(index()).activate(game());
  // Relies on the activated row having pushed its page already, so that the page is now on top.
  const Table page = game().stack().top();
  if (auto* options = objectOf<OptionsMenu>(page)) options->focusRow(id);
  return page;
}

void OptionsMenu::draw() {
  OptionRows::draw(game(), view(), index(), scroll(), Strings::get("BACK"), backLine());
  VRScrollbar::draw(scrollMetrics());
}

ScrollMetrics OptionsMenu::scrollMetrics() const {
  return {scroll(), view().length(), OptionRows::VISIBLE};
}

void OptionsMenu::scrollTo(int offset) {
  set("scroll"_n, offset);
  // BACK stays selected, since it is not one of the scrolled rows; any other cursor is pulled into
  // the rows now in view.
  if (index() != backLine()) set("index"_n, pulledIntoView(index(), offset, OptionRows::VISIBLE));
}

bool OptionsMenu::onVRPointer(double, double y) {
  constexpr int BOX_HEIGHT = 32;
  const int slot = rowUnderPointer(y, 0, BOX_HEIGHT);
  // Slots count from 1 at the top of the screen: with scroll 3, slot 2 is row 5. A slot beyond the
  // visible rows means BACK, and one without a row leaves the cursor where it was.
  if (slot > OptionRows::VISIBLE)
    set("index"_n, backLine());
  else if (slot >= 1 && scroll() + slot < backLine())
    set("index"_n, scroll() + slot);
  return true;
}

bool OptionsMenu::onVRPointerClick(double x, double y) {
  // The cursor moves first, so that the click acts on what is under the pointer.
  onVRPointer(x, y);
  operate(1, true);
  moveTo(index());
  return true;
}

}  // namespace kirvane
