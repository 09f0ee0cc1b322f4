/*
 * Runs the manager's screen: each update takes at most one button, rebuilds the rows, gives the
 * button to the open box, the options page or the focused row, and rebuilds again. A place is a
 * page with its cursor and scroll; goTo stacks the old one and goBack restores it, or leaves the
 * screen when none is left. Rows carry their own actions, so they have to be fresh before a button
 * is taken and again before they are drawn. The cursor counts from 1, while rows_ is indexed from
 * 0.
 */
#include "mods/manager/ManagerState.h"

#include "hooks/Runtime.h"
#include "ui/BuiltInScreens.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

namespace {

// A failure hides the reason for a skip, and either of them hides the mod's own description.
std::string descriptionOf(const ListedMod& mod) {
  if (!mod.failure.empty()) return "FAILED: " + mod.failure;
  return mod.skipReason.empty() ? mod.manifest.description : "SKIPPED: " + mod.skipReason;
}

}  // namespace

void ManagerState::provide() {
  Screens::provide(ID, made<ManagerState>);
}

const ObjectClass& ManagerState::type() {
  static thread_local const ObjectClass shown({{"sgbPalettes"_n, method(&ManagerState::zonesForMods)}},
                                              &Screen::type());
  return shown;
}

ManagerState::ManagerState(Game& game)
    : Widget(game, type()), mods_(game), prompts_(game, *this, [this] { refresh(); }) {
  set("isOpaque"_n, true);
  set("screenId"_n, ID);
}

void ManagerState::enter(const Values&) {
  game();  // raises when it is gone
  mods_.refresh();
  profiles_.seed();
  refresh();
}

// Also keeps the cursor on a row that can have it, and that row in view.
void ManagerState::refresh() {
  // Comes first, because the rows and the description are both read from this list.
  mods_.refresh();
  rows_ = rowsForScreen();
  const ListedMod* mod = place_.page == Page::detail ? mods_.find(currentMod_) : nullptr;
  description_ = wrapToColumns(mod ? descriptionOf(*mod) : "", TEXT_COLUMNS);
  // The size is tested first, so an empty page never indexes rows_. If the cursor's row is gone or
  // is now a heading, the first row that can be focused gets it, or row 1 if there is none.
  if (place_.cursor > std::ssize(rows_) || rows_[place_.cursor - 1].header) {
    const auto first = std::ranges::find(rows_, false, &ManagerRow::header);
    place_.cursor = first == rows_.end() ? 1 : first - rows_.begin() + 1;
  }
  place_.scroll = scrolledTo(place_.cursor, place_.scroll, rowsInView());
}

std::optional<Button> ManagerState::buttonPressed() const {
  using enum Button;
  // The order decides which of several buttons pressed together counts: B comes first on the
  // options page, but after the directions elsewhere. START and SELECT do nothing among the
  // options.
  if (place_.page == Page::options && !prompts_.overlay()) {
    for (const Button button : {b, up, down, left, a, right})
      if (pressed(button)) return button;
    return std::nullopt;
  }
  for (const Button button : {up, down, left, right, a, b, start, select})
    if (pressed(button)) return button;
  return std::nullopt;
}

void ManagerState::update(double) {
  prompts_.tick();
  const auto button = buttonPressed();
  if (!button) return;
  refresh();  // a mod may have switched something meanwhile
  // An open box gets every button, so B closes the box and does not leave the page behind it.
  if (prompts_.overlay())
    prompts_.answer(*button);
  else if (*button == Button::b)
    goBack();
  else if (place_.page == Page::options)
    optionsPage_.take(*button);
  else
    take(*button);
  refresh();
}

void ManagerState::take(Button button) {
  // A copy, so that the running action survives if rows_ is replaced meanwhile. An empty page
  // gives a row without actions.
  const ManagerRow row = rows_.empty() ? ManagerRow{} : rows_[place_.cursor - 1];
  if (button == Button::up || button == Button::down) {
    moveCursor(button == Button::up ? -1 : 1);
  } else if (button == Button::left || button == Button::right) {
    sideways(button == Button::left ? -1 : 1);
  } else if (button == Button::a && row.onA) {
    prompts_.confirmSound();
    row.onA();
  } else if (button == Button::select && row.onSelect) {
    row.onSelect();
  } else if (button == Button::start && row.onStart) {
    row.onStart();
  } else if (button == Button::start && place_.page != Page::apply) {
    // Reached only when the focused row has no START action of its own. Safe mode opens the page
    // even with nothing pending.
    mods_.restartPending() || Runtime::safeMode ? goTo(Page::apply) : prompts_.notify("NO CHANGES");
  }
}

void ManagerState::moveCursor(int direction) {
  const int count = rows_.size();
  // Tries each row once and comes back to the cursor's own last. With headings alone, nothing
  // moves.
  for (int steps = 1; steps <= count; steps++) {
    const int row = wrapped(place_.cursor + steps * direction, count);
    if (rows_[row - 1].header) continue;
    place_.cursor = row;
    place_.scroll = scrolledTo(row, place_.scroll, rowsInView());
    // The cursor never comes to a heading, which could otherwise not be brought back into view.
    if (place_.scroll == row - 1 && row > 1 && rows_[row - 2].header) place_.scroll--;
    return;
  }
}

void ManagerState::sideways(int direction) {
  if (place_.page == Page::list) {
    // Adding TABS keeps the sum from going negative: left from the first tab gives (0 - 1 + 3) % 3
    // = 2, the last one.
    tab_ = static_cast<Tab>((static_cast<int>(tab_) + direction + TABS) % TABS);
    place_ = {};
  } else if (place_.page == Page::detail) {
    // Eight lines with five in view scroll by 3 at most. A shorter text would give a negative
    // limit, which clamp must not get.
    const int last = std::max<int>(0, std::ssize(description_) - DESCRIPTION_LINES);
    descriptionScroll_ = std::clamp(descriptionScroll_ + direction, 0, last);
  } else {
    // Moves by a window's worth of rows that can be focused, as headings do not count as steps.
    for (int row = 0; row < WINDOW_ROWS; row++) moveCursor(direction);
  }
}

void ManagerState::goTo(Page page) {
  backStack_.push_back(place_);
  place_ = {page};
  descriptionScroll_ = 0;
}

void ManagerState::goBack() {
  if (backStack_.empty()) return leave();
  // Restores page, cursor and scroll. The tab and the current mod are not part of a place and stay
  // as they are, and the description starts at the top again.
  place_ = backStack_.back();
  backStack_.pop_back();
}

}  // namespace kirvane
