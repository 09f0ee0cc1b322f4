/*
 * Turns buttons, a headset's pointer and mods' words into what the player does this turn. The step
 * methods read one frame, move a cursor and pass a click on to the choose methods, which check
 * phase and state again because they can also be called without a step. From the command menu,
 * `fight` either resolves a forced turn or opens the move list, where `chooseMove` resolves the
 * turn with the picked move. The cursors live in the battle, are shared by buttons and pointer,
 * and count from 1.
 */
#include "battle/flow/BattleMenus.h"

#include <algorithm>

#include "audio/Sound.h"
#include "battle/BattleSafety.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/Mimic.h"
#include "battle/flow/Replacements.h"
#include "battle/flow/SafariTurns.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

// In the order of the cursor.
using Commands = std::array<const char*, 4>;
// The order is also the layout, row by row in two columns: 1 and 2 on top, 3 and 4 below.
// `Command` numbers the first list in the same order, so they have to change together.
constexpr Commands COMMANDS{"fight", "party", "item", "run"}, SAFARI_COMMANDS{"ball", "bait", "rock", "run"};
enum Command { FIGHT = 1, PARTY, ITEM, RUN };

// Counts from 1 to match the cursors, which leaves 0 for a word not in the list: "item" is 3 among
// the commands and 0 among the safari ones.
int positionOf(const Commands& commands, const std::string& word) {
  const auto found = std::ranges::find(commands, word);
  return found == commands.end() ? 0 : static_cast<int>(found - commands.begin()) + 1;
}

// Both slots are read before either is written. If one is empty, neither changes, so a swap cannot
// tear a hole in the list.
void exchange(Table moves, int one, int other) {
  const Value first = moves.get(one), second = moves.get(other);
  if (first.absent() || second.absent()) return;
  moves.set(one, second);
  moves.set(other, first);
}

}  // namespace

// With the player's monster fainted no command is read: the replacement menu opens if someone
// healthy is left, and otherwise the frame does nothing.
void BattleMenus::stepCommands() {
  const Battler player = battle_.player();
  if (player.mon().isFainted()) {
    if (battle_.playerPartyView().firstHealthy()) battle_.replacements().openReplacementMenu();
    return;
  }
  // Done here as well as in `chooseMenu`, since a locked action resolves the turn without passing
  // through there.
  clearTurnFlinches();
  if (const TurnAction locked = menuLockedAction(player); !locked.absent()) return battle_.resolveTurn(locked);
  if (modTakesStart()) return;
  const int position = moveInGrid();
  if (clicked(Button::a)) (void)chooseMenu(COMMANDS[position - 1]);
}

void BattleMenus::stepSafari() {
  // Without balls there is nothing to choose, so the battle is decided as RUN before a button is
  // read.
  if (battle_.variant().safari().balls() <= 0) {
    battle_.queue().say(Strings::get("PA: You're out of\nSAFARI BALLs!\nGame over!"));
    battle_.course().playQueue();
    return battle_.course().decide(BattleResult::RUN);
  }
  const int position = moveInGrid();
  if (clicked(Button::a)) (void)chooseSafari(SAFARI_COMMANDS[position - 1]);
}

void BattleMenus::stepMoves() {
  Cursors cursors = battle_.cursors();
  if (const auto slot = moveInList(cursors.moveIndex(), battle_.player().curMoves().length())) {
    cursors.moveIndex(*slot);
  } else if (battle_.pressed(Button::select) && !battle_.course().isLink()) {  // the peer counts the slots too
    // The first press marks the slot under the cursor; the second finds the mark, swaps the two
    // slots and clears it.
    if (!swapsMarked()) cursors.moveSwapIndex(cursors.moveIndex());
    // The cursor returns to the slot of the last move used, held within the list: a remembered
    // slot 4 with three moves becomes 3.
    cursors.moveIndex(std::min(cursors.playerMoveListIndex(), battle_.player().curMoves().length()));
  } else if (clicked(Button::b)) {
    (void)cancelMove();
  } else if (clicked(Button::a) && !swapsMarked()) {
    (void)chooseMove(cursors.moveIndex());
  }
}

// B is not read here, so this step offers no way to back out of the copy.
void BattleMenus::stepCopyList() {
  Cursors cursors = battle_.cursors();
  if (const auto row = moveInList(cursors.mimicIndex(), cursors.mimicMoves().length()))
    cursors.mimicIndex(*row);
  else if (clicked(Button::a))
    (void)battle_.mimic().chooseMimic(cursors.mimicIndex());
}

// Only where a checkpoint could be taken, so that whatever a mod opens may take one.
bool BattleMenus::modTakesStart() const {
  static constexpr Name HOOK{"battle.menu_auxiliary"};
  if (!battle_.pressed(Button::start) || !Runtime::wantsHook(HOOK)) return false;
  if (BattleSafety::inspect(battle_.game(), battle_.face())) return false;
  const Values given{battle_.game().face(), Table::make({{"kind"_n, battle_.course().kind()}})};
  // The built-in answer is false, which lets the step go on to the cursor. A mod that answers true
  // takes the press, and the rest of the frame is skipped.
  return Runtime::call(
             HOOK, [](const Values&) { return Values{false}; }, given)[0]
      .isTrue();
}

int BattleMenus::moveInGrid() {
  Cursors cursors = battle_.cursors();
  // Works from 0 to split the index into column and row. From 3, `from` is 2, so column 0 and row
  // 1; pressing right gives 1 * 2 + 1 + 1 = 4. A direction names an edge and does not wrap, so
  // right on 4 stays on 4.
  const int from = std::clamp(cursors.menuIndex(), 1, 4) - 1;
  int column = from % 2, row = from / 2;
  if (battle_.pressed(Button::left))
    column = 0;
  else if (battle_.pressed(Button::right))
    column = 1;
  else if (battle_.pressed(Button::up))
    row = 0;
  else if (battle_.pressed(Button::down))
    row = 1;
  cursors.menuIndex(row * 2 + column + 1);
  return cursors.menuIndex();
}

// Gives the new index, or nothing if the cursor was not moved, which lets the caller try its other
// buttons. In a grid layout the cell is asked for first, and without an answer the list's rules
// still apply. The list wraps: with four moves, up from 1 gives 4 and down from 4 gives 1.
std::optional<int> BattleMenus::moveInList(int index, int count) const {
  if (battle_.presentation().layout().moveGridNavigation())
    if (const auto cell = BattleLayout::navigate(index, count, battle_.game().input())) return cell;
  if (battle_.pressed(Button::up)) return index > 1 ? index - 1 : count;
  if (battle_.pressed(Button::down)) return index < count ? index + 1 : 1;
  return std::nullopt;
}

// Plays the sound before the choice is looked at, so a press that is then refused is heard too.
bool BattleMenus::clicked(Button button) const {
  if (!battle_.pressed(button)) return false;
  Sound::play(battle_.data(), "Press_AB");
  return true;
}

// Tells whether there was a mark, not whether moves changed places. With the mark on the cursor's
// own slot nothing is swapped, yet the mark goes and A does not also pick the move.
bool BattleMenus::swapsMarked() {
  Cursors cursors = battle_.cursors();
  const auto marked = cursors.moveSwapIndex();
  if (!marked) return false;
  swapMoves(*marked, cursors.moveIndex());
  cursors.moveSwapIndex({});
  return true;
}

bool BattleMenus::isCommand(const std::string& choice) {
  return positionOf(COMMANDS, choice) != 0;
}

Result<void> BattleMenus::chooseMenu(const std::string& choice) {
  if (battle_.course().phase() != BattlePhase::MENU) return Failure{NO_COMMAND_MENU};
  const Battler player = battle_.player();
  // The conditions under which `stepCommands` shows no menu, asked again for callers that come
  // without it.
  if (player.mon().isFainted() || !menuLockedAction(player).absent()) return Failure{"battle menu is not ready"};
  clearTurnFlinches();
  switch (positionOf(COMMANDS, choice)) {
    case FIGHT:
      fight();
      return {};
    case PARTY:
      battle_.openParty();
      return {};
    case ITEM:
      battle_.openItems();
      return {};
    case RUN:
      battle_.tryRun();
      return {};
    default:
      return Failure{UNKNOWN_COMMAND};
  }
}

// The order of the cases matters. A ghost stops the player before any lock is looked at, and a
// lock comes before the count of PP, so a bound monster with no PP left stays bound and does not
// use Struggle.
void BattleMenus::fight() {
  const Battler player = battle_.player();
  if (battle_.variant().ghost()) {
    battle_.queue().say(Strings::get("%s is too\nscared to move!", player.name()));
    battle_.course().playQueue();
    battle_.turn().queueFreeMove();
  } else if (const TurnAction locked = fightLockedAction(player); !locked.absent()) {
    battle_.resolveTurn(locked);
  } else if (!playerHasPP()) {
    battle_.queue().say(Strings::get("%s has no\nmoves left!", player.name()));
    battle_.resolveTurn(TurnAction::ofStruggle());
  } else {
    Cursors cursors = battle_.cursors();
    battle_.course().phase(BattlePhase::MOVE_SELECT);
    // The monster may have fewer moves than when the cursor was last set: 4 with two moves becomes
    // 2.
    cursors.moveIndex(std::min(cursors.moveIndex(), player.curMoves().length()));
    // A mark left from an earlier visit would turn the first A into a swap.
    cursors.moveSwapIndex({});
  }
}

// Fails only for a wrong phase or an empty slot. A disabled move or one without PP is answered
// with a message and counts as success, with the turn still to be chosen.
Result<void> BattleMenus::chooseMove(int slot) {
  if (battle_.course().phase() != BattlePhase::MOVE_SELECT) return Failure{NO_MOVE_MENU};
  const Battler player = battle_.player();
  const MoveSlot move = player.curMoves().at(slot);
  if (move.absent()) return Failure{NO_SUCH_MOVE};
  battle_.cursors().moveIndex(slot);

  const bool disabled = player.disabledSlot() == slot;
  if (disabled || move.pp() <= 0) {
    // A move that is both disabled and out of PP is reported as disabled.
    battle_.queue().say(disabled ? battle_.romText("_PickIsDisabledText", "The move is\ndisabled!")
                                 : battle_.romText("_PickHasNoPPText", "No PP left for\nthis move!"));
    battle_.course().playQueue();
  } else {
    // Remembered only for a move that is really used; SELECT in `stepMoves` brings the cursor back
    // to it.
    battle_.cursors().playerMoveListIndex(slot);
    battle_.resolveTurn(TurnAction(move));
  }
  return {};
}

Result<void> BattleMenus::cancelMove() {
  if (battle_.course().phase() != BattlePhase::MOVE_SELECT) return Failure{NO_MOVE_MENU};
  battle_.cursors().moveSwapIndex({});
  battle_.course().phase(BattlePhase::MENU);
  return {};
}

Result<void> BattleMenus::chooseSafari(const std::string& action) {
  const Variant variant = battle_.variant();
  if (battle_.course().phase() != BattlePhase::MENU || !variant.isSafari()) return Failure{NO_SAFARI_MENU};
  if (variant.safari().balls() <= 0) return Failure{"no safari balls remain"};
  const int position = positionOf(SAFARI_COMMANDS, action);
  if (!position) return Failure{"invalid safari action"};
  // Moves the cursor along when the action came as a word and not from the grid.
  battle_.cursors().menuIndex(position);
  battle_.safari().safariAction(action);
  return {};
}

void BattleMenus::swapMoves(int one, int other) {
  if (battle_.byMod("swapMoves"_n, one, other)) return;
  Battler player = battle_.player();
  const auto moves = player.curMoves();
  if (one == other || moves.at(one).absent() || moves.at(other).absent()) return;
  exchange(moves, one, other);
  // The battler may fight with the monster's own list or with a separate one. Where both are the
  // same table, a second exchange would undo the first.
  if (!player.mon().moves().is(moves)) exchange(player.mon().moves(), one, other);
  // The ban follows the move, not the slot: if 1 and 3 are swapped while 1 is disabled, 3 is
  // disabled afterwards.
  if (const auto disabled = player.disabledSlot(); disabled == one || disabled == other)
    player.disabledSlot(disabled == one ? other : one);
  Sound::play(battle_.data(), "Swap");
}

// The first match wins: recharging, then a charged move, then thrashing, then rage. The last line
// also serves a battler with no lock, whose missing rage move makes an absent action.
TurnAction BattleMenus::menuLockedAction(const Battler& battler) {
  if (battler.mustRecharge()) return TurnAction::ofSpecial(TurnAction::RECHARGE);
  if (!battler.charging().absent()) return TurnAction(battler.charging());
  if (battler.thrashTurns() > 0) return TurnAction(battler.thrashMove());
  return TurnAction(battler.rageMove());
}

TurnAction BattleMenus::fightLockedAction(const Battler& battler) const {
  // The holder is locked only while its count is above 0, unlike the battler it holds, which is
  // asked about below.
  if (battler.trappingTurns() > 0) return TurnAction::ofSpecial(TurnAction::TRAPPING);
  if (battler.bideTurns()) return TurnAction::ofSpecial(TurnAction::BIDE);
  // A grip that has run down to 0 holds until the turn ends.
  if (battle_.lineup().battler(!battler.isPlayer()).trappingTurns()) return TurnAction::ofSpecial(TurnAction::BOUND);
  return {};
}

// Asks both kinds of lock at once, for a battler that goes through no menus, as `BattleTurn` does
// for the enemy. The lock that skips the command menu comes first.
TurnAction BattleMenus::lockedAction(const Battler& battler) const {
  if (const auto action = battle_.byMod<TurnAction>("lockedAction"_n, battler)) return *action;
  const TurnAction locked = menuLockedAction(battler);
  return locked.absent() ? fightLockedAction(battler) : locked;
}

// A disabled slot does not count: a monster whose last PP sit in that slot has none to use, and
// `fight` gives it Struggle.
bool BattleMenus::playerHasPP() const {
  if (const auto has = battle_.byMod<bool>("playerHasPP"_n)) return *has;
  const Battler player = battle_.player();
  const auto moves = player.curMoves();
  for (int slot = 1; slot <= moves.length(); slot++)
    if (moves.at(slot).pp() > 0 && player.disabledSlot() != slot) return true;
  return false;
}

// Goes over both sides, but a battler that must recharge or has a rage move keeps its flinch.
void BattleMenus::clearTurnFlinches() {
  for (Battler battler : battle_.lineup().both())
    if (battler.flinched() && !battler.mustRecharge() && battler.rageMove().absent()) battler.flinched(false);
}

bool BattleMenus::vrPointerEnabled() const {
  const std::string phase = battle_.course().phase();
  return !battle_.variant().demo() &&
         (phase == BattlePhase::MENU || phase == BattlePhase::MOVE_SELECT || phase == BattlePhase::MIMIC_SELECT);
}

// Returns true if the pointer was taken up, even when it points at nothing and the cursor stays.
// The last branch is the copy list, the one phase left of the three that `vrPointerEnabled` lets
// through.
bool BattleMenus::onVRPointer(double x, double y) {
  constexpr int COMMANDS_TOP = 104, SECOND_ROW = 120, SECOND_COLUMN = 112, SECOND_SAFARI_COLUMN = 96;
  constexpr int MOVES_TOP = 100, COPIES_TOP = 60, LINE = 8;
  if (!vrPointerEnabled()) return false;
  Cursors cursors = battle_.cursors();
  const std::string phase = battle_.course().phase();
  if (phase == BattlePhase::MENU) {
    const bool right = x >= (battle_.variant().isSafari() ? SECOND_SAFARI_COLUMN : SECOND_COLUMN);
    // The comparisons count as 0 or 1. At x 120 and y 125 in an ordinary battle this gives 2 * 1 +
    // 1 + 1 = 4, "run". Above the menu's top edge the cursor stays where it was.
    if (y >= COMMANDS_TOP) cursors.menuIndex(2 * (y >= SECOND_ROW) + right + 1);
  } else if (phase == BattlePhase::MOVE_SELECT) {
    const int slot = rowUnderPointer(y, MOVES_TOP, LINE);
    if (slot >= 1 && slot <= battle_.player().curMoves().length()) cursors.moveIndex(slot);
  } else if (const int row = rowUnderPointer(y, COPIES_TOP, LINE); row >= 1 && row <= cursors.mimicMoves().length()) {
    cursors.mimicIndex(row);
  }
  return true;
}

}  // namespace kirvane
