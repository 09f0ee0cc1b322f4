#include "mods/manager/ManagerState.h"

#include "core/Game.h"
#include "hooks/Runtime.h"
#include "input/Input.h"
#include "ui/BuiltInScreens.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

void ManagerState::provide() {
  Screens::provide(ID, made<ManagerState>);
}

const ObjectClass& ManagerState::type() {
  static thread_local const ObjectClass shown({{"sgbPalettes"_n, method(&ManagerState::zonesForMods)}},
                                              &Screen::type());
  return shown;
}

ManagerState::ManagerState(Game& game) : Widget(game, type()), mods_(game), prompts_(game) {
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
  mods_.refresh();
  shown_ = content();
  const ManagerRows& all = rows();
  if (place_.cursor > std::ssize(all) || all[place_.cursor - 1].header) {
    const auto first = std::ranges::find(all, false, &ManagerRow::header);
    place_.cursor = first == all.end() ? 1 : first - all.begin() + 1;
  }
  place_.scroll = scrolledTo(place_.cursor, place_.scroll, ROWS);
}

bool ManagerState::isText() const {
  return std::ranges::none_of(rows(), [](const ManagerRow& row) { return bool(row.onA); });
}

void ManagerState::update(double) {
  prompts_.tick();
  const auto button = game().input().playersPress(face());
  if (!button) return;
  refresh();  // a mod may have switched something meanwhile
  if (prompts_.asks())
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
  const ManagerRow row = rows().empty() ? ManagerRow{} : rows()[place_.cursor - 1];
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
    mods_.restartPending() || Runtime::safeMode ? goTo(Page::apply) : prompts_.notify("NO CHANGES");
  }
}

void ManagerState::moveCursor(int direction) {
  const int count = rows().size();
  if (isText()) {
    place_.scroll = std::clamp(place_.scroll + direction, 0, std::max(0, count - ROWS));
    place_.cursor = place_.scroll + 1;
    return;
  }
  for (int steps = 1; steps <= count; steps++) {
    const int row = wrapped(place_.cursor + steps * direction, count);
    if (rows()[row - 1].header) continue;
    place_.cursor = row;
    place_.scroll = scrolledTo(row, place_.scroll, ROWS);
    // The cursor never comes to a heading, which could otherwise not be brought back into view.
    if (place_.scroll == row - 1 && row > 1 && rows()[row - 2].header) place_.scroll--;
    return;
  }
}

void ManagerState::sideways(int direction) {
  if (place_.page == Page::list) {
    tab_ = static_cast<Tab>((static_cast<int>(tab_) + direction + TABS) % TABS);
    place_ = {};
  } else {
    for (int row = 0; row < ROWS; row++) moveCursor(direction);
  }
}

void ManagerState::goTo(Page page) {
  backStack_.push_back(place_);
  place_ = {page};
}

void ManagerState::goBack() {
  if (backStack_.empty()) return leave();
  place_ = backStack_.back();
  backStack_.pop_back();
}

}  // namespace kirvane
