/*
 * Sorts the choices of a battle frame into menus and keeps a cursor on them. `configureMenu`
 * starts afresh with each frame, either at the grid of groups or at one flat list; `accept` leads
 * from the grid into a group's list or hands out a choice, and `back` returns from there. A
 * group's list is a copy filtered from the frame's choices, so going back loses nothing. The
 * caller does the sending.
 */
#include "online/gen2/battle/BattleChoices.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/text/Ascii.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/SharedItems.h"

namespace kirvane::gen2::wire {

namespace {

using Menu = BattleChoices::Menu;
using Group = BattleChoices::Group;
using Prompt = BattleState::Prompt;

constexpr int COLUMNS = 2;
// The position is the cell: 0 and 1 on top, 2 and 3 below. The painted grid and the pointer's
// cells count the same way, so a new order here needs the same one there.
constexpr Group IN_ORDER[] = {Group::fight, Group::party, Group::pack, Group::run};

// Expects a label in upper case already, and compares it with the names shown for the agreed
// balls.
bool isBall(const std::string& label) {
  return std::ranges::any_of(agreed::BALLS, [&](std::string_view key) {
    const SharedItem* item = SharedItems::all().find(key);
    return item && upperCase(item->displayName) == label;
  });
}

int firstEnabled(const std::vector<BattleChoice>& choices) {
  const auto found = std::ranges::find(choices, true, &BattleChoice::enabled);
  // Also 0 when nothing is enabled or the list is empty, so whoever uses the index must still test
  // the entry, as `accept` does.
  return found == choices.end() ? 0 : static_cast<int>(found - choices.begin());
}

}  // namespace

void BattleChoices::configureMenu(const BattleState& frame) {
  prompt_ = frame.prompt;
  choices_ = frame.choices;
  // A move prompt gets the grid even without choices, while an action prompt without any falls
  // back to an empty flat list.
  const bool hasGroups = (prompt_ == Prompt::action && !choices_.empty()) || prompt_ == Prompt::move;
  hasGroups ? enterRoot() : list(Menu::direct, choices_);
}

// A server may leave it to us to tell what a choice is about.
Group BattleChoices::groupOf(const BattleChoice& choice) const {
  if (prompt_ == Prompt::move) return Group::fight;
  if (choice.actionGroup) return *choice.actionGroup;
  const std::string label = upperCase(choice.label);
  // The order decides: PP marks a move whatever its label says, then "Run" in any case is the way
  // out, then come the balls. What is left counts as a party choice.
  return choice.pp ? Group::fight : label == "RUN" ? Group::run : isBall(label) ? Group::pack : Group::party;
}

std::vector<BattleChoice> BattleChoices::choicesOf(Group group) const {
  std::vector<BattleChoice> found;
  std::ranges::copy_if(choices_, std::back_inserter(found), [&](const auto& each) { return groupOf(each) == group; });
  return found;
}

bool BattleChoices::groupEnabled(Group group) const {
  return std::ranges::any_of(choices_, [&](const auto& each) { return each.enabled && groupOf(each) == group; });
}

void BattleChoices::enterRoot() {
  menu_ = Menu::root;
  shown_.clear();
  const auto first = std::ranges::find_if(IN_ORDER, [this](Group group) { return groupEnabled(group); });
  // If no group can be chosen the cursor still stands on cell 0, and `accept` refuses it.
  index_ = first == std::end(IN_ORDER) ? 0 : static_cast<int>(first - IN_ORDER);
  scroll_ = 0;
}

void BattleChoices::list(Menu menu, std::vector<BattleChoice> choices) {
  menu_ = menu;
  shown_ = std::move(choices);
  index_ = firstEnabled(shown_);
  scroll_ = 0;
  showCursor();
}

void BattleChoices::showCursor() {
  // Scrolls no further than needed. With index 5 and scroll 0 the lower bound is 5 - 4 + 1 = 2, so
  // entries 2 to 5 come into view.
  scroll_ = std::clamp(scroll_, std::max(0, index_ - VISIBLE + 1), index_);
}

bool BattleChoices::moveCursor(int rows) {
  const int count = static_cast<int>(shown_.size());
  for (int tried = 1; tried <= count; tried++) {
    // Wraps at both ends: from row 0 of 3, one step up is flooredMod(-1, 3) = 2. The last try is
    // the starting row itself, and an empty list never gets here.
    const int row = flooredMod(index_ + rows * tried, count);
    if (!shown_[row].enabled) continue;
    index_ = row;
    showCursor();
    return true;
  }
  return false;
}

bool BattleChoices::moveRootCursor(int columns, int rows) {
  const int column = flooredMod(index_ % COLUMNS + columns, COLUMNS);
  // From cell 1 one row down is 1 * 2 + 1 = 3. If that group is disabled, the loop below tries 2,
  // 3, 0 and then 1 again.
  const int cell = flooredMod(index_ / COLUMNS + rows, COLUMNS) * COLUMNS + column;
  if (pointAt(cell)) return true;
  for (int further = 1; further <= GROUPS; further++)
    if (pointAt((index_ + further) % GROUPS)) return true;
  return false;
}

bool BattleChoices::pointAt(int index) {
  const bool isRoot = menu_ == Menu::root;
  if (index < 0 || index >= (isRoot ? GROUPS : std::ssize(shown_))) return false;
  // The bounds test above has to come first, as both lookups here use the index.
  if (isRoot ? !groupEnabled(IN_ORDER[index]) : !shown_[index].enabled) return false;
  index_ = index;
  return true;
}

std::optional<BattleChoice> BattleChoices::accept() {
  if (menu_ != Menu::root) {
    if (index_ < std::ssize(shown_) && shown_[index_].enabled) return shown_[index_];
    return std::nullopt;
  }
  const Group group = IN_ORDER[index_];
  if (!groupEnabled(group)) return std::nullopt;
  const std::vector<BattleChoice> choices = choicesOf(group);
  // Leaving needs no list. `groupEnabled` has just made sure that an enabled choice exists, so the
  // index is valid.
  if (group == Group::run) return choices[firstEnabled(choices)];
  list(Menu::list, choices);
  return std::nullopt;
}

// While an item looks for its target, the one choice without a target takes it back.
std::optional<BattleChoice> BattleChoices::back() {
  // The menu is the root after this, so the next test returns nothing and B has only gone back.
  if (menu_ == Menu::list) enterRoot();
  if (menu_ != Menu::direct || (prompt_ != Prompt::itemParty && prompt_ != Prompt::itemMove)) return std::nullopt;
  const auto cancel =
      std::ranges::find_if(choices_, [](const auto& each) { return each.enabled && !each.targetPartySlot; });
  return cancel == choices_.end() ? std::nullopt : std::optional(*cancel);
}

}  // namespace kirvane::gen2::wire
