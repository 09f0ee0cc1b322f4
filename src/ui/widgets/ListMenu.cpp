/*
 * Runs a scrolling list whose state lives in the fields of its face, where owners and mods can
 * change it between steps. The constructor copies the options there and settles the navigation,
 * which a hook may alter. Each update hands over to a script if there is one; otherwise it takes
 * one press, repeats a held direction and scrolls to the cursor. Choices go to the owner's
 * callbacks, and the getters read the fields afresh each time.
 */
#include "ui/widgets/ListMenu.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "hooks/Runtime.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

constexpr Name HOOK = "ui.list_menu"_n;
// These keys are offered to the hook and read back from its answer, so a new navigation option has
// to be added here.
constexpr Name NAVIGATION[] = {"wrap"_n, "pageJump"_n, "keyRepeat"_n, "repeatDelay"_n, "repeatRate"_n};
constexpr int ITEM_CURSOR_ROWS = 3;  // the item box's fourth row only looks ahead

}  // namespace

ListMenuItem ListMenuItem::make(const std::string& label, const Value& right, const Value& value) {
  return ListMenuItem(Table::make({{"label"_n, label}, {"right"_n, right}, {"value"_n, value}}));
}

std::string ListMenuItem::label() const {
  return labelText(get("label"_n));
}

// Nil and false both mean that there is no second column.
std::optional<std::string> ListMenuItem::right() const {
  const Value text = get("right"_n);
  return text.truthy() ? std::optional(labelText(text)) : std::nullopt;
}

const ObjectClass& ListMenu::type() {
  static thread_local const ObjectClass shown({{"removeCurrent"_n, method(&ListMenu::removeCurrent)},
                                               {"close"_n, method(&ListMenu::close)},
                                               {"sgbPalettes"_n, method(&ListMenu::zonesForMods)},
                                               {"onVRPointer"_n, method(&ListMenu::onVRPointer)}},
                                              &scrolledByPointer<ListMenu>());
  return shown;
}

ListMenu::ListMenu(Game& game, const std::string& title, const Table& items, const Table& options,
                   const ObjectClass& type)
    : Widget(game, type) {
  // Other options do not reach the face from here: `rows` is read below, and the navigation keys
  // go through takeNavigation.
  copy(options, {"kind"_n, "onChoose"_n, "onCancel"_n, "onSelectKey"_n, "footer"_n, "script"_n, "dialogue"_n,
                 "messageBox"_n, "money"_n, "noSound"_n, "itemBox"_n});
  // Must be settled before takeNavigation, which tells the hook the kind.
  if (!is("kind"_n)) set("kind"_n, title);
  const bool itemBox = is("itemBox"_n);
  // The item box and pages with a dialogue or message box get 4 rows, other pages 7, unless the
  // owner gives a number.
  const int rows = options.get("rows"_n).integer(itemBox || is("dialogue"_n) || is("messageBox"_n) ? ITEM_ROWS : ROWS);
  with(face(), {{"title"_n, title},
                {"items"_n, items.absent() ? Table::make() : items},
                {"index"_n, 1},
                {"scroll"_n, 0},
                {"rows"_n, rows},
                {"cursorRows"_n, itemBox ? ITEM_CURSOR_ROWS : rows},
                {"isOpaque"_n, !itemBox}});
  // hasZones looks for exactly false, so this keeps the item box from setting palette zones of its
  // own.
  if (itemBox) set("sgbPalettes"_n, false);
  hold({});
  takeNavigation(options);
}

void ListMenu::takeNavigation(const Table& options) {
  Table wished;
  if (Runtime::wantsHook(HOOK)) {
    Table settings = Table::make();
    for (const Name& key : NAVIGATION) settings.set(key, options.get(key));
    const Table context = Table::make({{"game"_n, get("game"_n)},
                                       {"title"_n, get("title"_n)},
                                       {"kind"_n, get("kind"_n)},
                                       {"itemCount"_n, items().length()}});
    wished = Table(Runtime::call(HOOK, Runtime::unchanged, {settings, context})[0]);
  }
  // Decided key by key: what the hook leaves out falls back to the owner's option.
  for (const Name& key : NAVIGATION) set(key, (wished.get(key).absent() ? options : wished).get(key));

  set("repeatDelay"_n, get("repeatDelay"_n).integer(REPEAT_DELAY));
  // A rate below 1 is passed over. If a mod asks for 0 and the owner for 6, the result is 6; if
  // neither gives a usable one, it is REPEAT_RATE.
  const auto rateOr = [](const Value& rate, int otherwise) { return rate.integer() >= 1 ? rate.integer() : otherwise; };
  set("repeatRate"_n, rateOr(get("repeatRate"_n), rateOr(options.get("repeatRate"_n), REPEAT_RATE)));
}

void ListMenu::removeCurrent() {
  if (!byMod("removeCurrent"_n)) removeRow(index());
}

// Takes nothing out if there is no such row. With the cursor on the last of five rows, removing
// one leaves it on 4; in an emptied list it rests on 1.
void ListMenu::removeRow(int position) {
  Table list = items();
  if (!items().at(position).absent()) list.remove(position);
  set("index"_n, std::clamp(index(), 1, std::max(1, list.length())));
}

void ListMenu::close() {
  if (byMod("close"_n)) return;
  StateStack& stack = game().stack();
  if (stack.top().is(face())) stack.pop();
}

void ListMenu::update(double) {
  // A script replaces the whole step, so the scroll does not follow the cursor here either.
  if (is("script"_n)) {
    call(get("script"_n), {face()});
    return;
  }
  // With no row to choose, A leaves the list just as B does.
  if (items().length() == 0) {
    if (pressedAOrB()) cancel();
    return;
  }

  if (const std::optional<Button> direction = pressedDirection()) {
    move(*direction);
    // Starts the count anew, after which repeatHeld below counts this same step as the first.
    hold(buttonName(*direction));
  } else if (is("onSelectKey"_n) && pressed(Button::select)) {
    call(get("onSelectKey"_n), {current(), face()});
  } else if (pressed(Button::b)) {
    return cancel();
  } else if (pressed(Button::a)) {
    beep();
    call(get("onChoose"_n), {current(), face()});
    // Ends the step here, since the owner may have changed or closed the list in its callback.
    return;
  }
  if (is("keyRepeat"_n)) repeatHeld();
  followCursor();
}

// Up and down are looked at first, so they win when pressed together with left or right.
std::optional<Button> ListMenu::pressedDirection() const {
  for (const Button direction : {Button::up, Button::down})
    if (pressed(direction)) return direction;
  if (!is("pageJump"_n)) return std::nullopt;
  for (const Button direction : {Button::left, Button::right})
    if (pressed(direction)) return direction;
  return std::nullopt;
}

void ListMenu::move(Button direction) {
  const int count = items().length();
  // onSelectKey may have emptied the list before repeatHeld gets here, and clamp needs an upper
  // bound of at least 1.
  if (count == 0) return;
  // Left and right go by a whole view: with 7 rows, right leads from 3 to 10, and left from 3 to 1
  // unless the list wraps.
  const int distance = direction == Button::left || direction == Button::right ? rows() : 1;
  const int target = index() + (direction == Button::up || direction == Button::left ? -distance : distance);
  set("index"_n, is("wrap"_n) ? wrapped(target, count) : std::clamp(target, 1, count));
  followCursor();
}

void ListMenu::hold(const Value& direction) {
  with(face(), {{"holdDir"_n, direction}, {"holdFrames"_n, 0}});
}

// The step of the press is the first held one.
void ListMenu::repeatHeld() {
  const std::optional<Button> direction = buttonNamed(get("holdDir"_n).text());
  if (!direction || !held(*direction)) return hold({});
  const long long frames = get("holdFrames"_n).integer() + 1LL;
  set("holdFrames"_n, frames);
  // With a delay of 16 and a rate of 4 the cursor moves again at frames 16, 20, 24 and so on.
  const long long beyond = frames - get("repeatDelay"_n).integer(REPEAT_DELAY);
  if (beyond >= 0 && beyond % std::max(1, get("repeatRate"_n).integer(REPEAT_RATE)) == 0) move(*direction);
}

void ListMenu::followCursor() {
  set("scroll"_n, scrolledTo(index(), scroll(), rowNumber(get("cursorRows"_n), rows())));
}

// The list is left before onCancel is called, so the owner's callback does not run with it still
// in place.
void ListMenu::cancel() {
  beep();
  leave();
  call(get("onCancel"_n));
}

ScrollMetrics ListMenu::scrollMetrics() const {
  return {scroll(), items().length(), rows()};
}

// In the item box a cursor on the row that only looks ahead would scroll on by itself.
void ListMenu::scrollTo(int offset) {
  const int reached = rowNumber(get("cursorRows"_n), rows());
  with(face(), {{"scroll"_n, offset}, {"index"_n, pulledIntoView(index(), offset, reached)}});
}

// Moves the cursor to the row pointed at, if the cursor may stand there and a row exists: with a
// scroll of 5, the second visible row is item 7. The pointer counts as handled even when nothing
// was hit.
bool ListMenu::onVRPointer(double, double y) {
  constexpr int BAND = 16, ITEM_BOX_TOP = 32;
  const int row = rowUnderPointer(y, is("itemBox"_n) ? ITEM_BOX_TOP : BAND, BAND);
  if (row >= 1 && row <= rowNumber(get("cursorRows"_n), rows()) && !items().at(scroll() + row).absent())
    set("index"_n, scroll() + row);
  return true;
}

}  // namespace kirvane
