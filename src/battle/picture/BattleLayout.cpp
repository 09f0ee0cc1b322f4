/*
 * Answers how the battle screen is laid out, from the player's options, the headset and the mods.
 * The questions about the battle first let a mod replace the whole answer through byMod, and only
 * then work it out. They build on each other through the public methods, so a mod that replaces
 * wideLayout or bgMode also changes what depends on it. The move grid's arithmetic needs no battle
 * and is static.
 */
#include "battle/picture/BattleLayout.h"

#include "battle/BattleState.h"
#include "core/Game.h"
#include "display/headset/OpenXR.h"
#include "hooks/Runtime.h"
#include "input/Input.h"
#include "save/BattleLooks.h"
#include "ui/widgets/UIVisibility.h"

namespace kirvane {
namespace {

BattleLooks looksOf(const BattleState& battle) {
  return BattleLooks(battle.game().options());
}

BattleBg backgroundNamed(std::string_view name) {
  // White is also the answer for a name that is not known.
  for (const BattleBg background : {BattleBg::black, BattleBg::world})
    if (name == nameOf(background)) return background;
  return BattleBg::white;
}

// Only the very opposite of the built-in answer changes it.
bool asModsWish(const Name& hook, bool builtIn, const BattleState& battle) {
  if (!Runtime::wantsHook(hook)) return builtIn;
  const Value answer = Runtime::call(hook, [builtIn](const Values&) { return Values{builtIn}; }, {battle.face()})[0];
  // An answer of nil or of some other kind leaves either default as it was.
  return builtIn ? !answer.isFalse() : answer.isTrue();
}

}  // namespace

const char* nameOf(BattleBg background) {
  return background == BattleBg::black ? "black" : background == BattleBg::world ? "world" : "white";
}

bool BattleLayout::isWideBattleLayout() const {
  if (const auto answer = battle_.byMod<bool>("isWideBattleLayout"_n)) return *answer;
  if (headset().requested()) return false;  // its depths are those of the classic field
  return looksOf(battle_).wide() && battle_.fitsWideLayout();
}

bool BattleLayout::wideLayout() const {
  if (const auto answer = battle_.byMod<bool>("wideLayout"_n)) return *answer;
  return isWideBattleLayout();
}

bool BattleLayout::wantsFillScale() const {
  if (const auto answer = battle_.byMod<bool>("wantsFillScale"_n)) return *answer;
  return looksOf(battle_).fills();
}

BattleBg BattleLayout::bgMode() const {
  if (const auto answer = battle_.byMod<std::string>("bgMode"_n)) return backgroundNamed(*answer);
  const BattleLooks options = looksOf(battle_);
  // With these three options together the background is white, whatever the player chose, which is
  // what extendedHUD asks of a screen that fills the window.
  if (options.fills() && options.extended() && wideLayout()) return BattleBg::white;
  return backgroundNamed(options.background());
}

bool BattleLayout::extendedHUD() const {
  if (const auto answer = battle_.byMod<bool>("extendedHUD"_n)) return *answer;
  const BattleLooks options = looksOf(battle_);
  // A fixed scale allows any background. So, unless a mod steps in, the world and black variants
  // below come about only with a fixed scale.
  return options.extended() && wideLayout() && (options.fixed() || (options.fills() && bgMode() == BattleBg::white));
}

bool BattleLayout::extendedWorldHUD() const {
  if (const auto answer = battle_.byMod<bool>("extendedWorldHUD"_n)) return *answer;
  return extendedHUD() && bgMode() == BattleBg::world;
}

bool BattleLayout::extendedBlackHUD() const {
  if (const auto answer = battle_.byMod<bool>("extendedBlackHUD"_n)) return *answer;
  return extendedHUD() && bgMode() == BattleBg::black;
}

bool BattleLayout::bottomUIVisible() const {
  if (const auto answer = battle_.byMod<bool>("bottomUIVisible"_n)) return *answer;
  return UIVisibility::bottomVisible(battle_.face(), true);
}

bool BattleLayout::statusHUDVisible() const {
  if (const auto answer = battle_.byMod<bool>("statusHUDVisible"_n)) return *answer;
  return asModsWish("battle.status_hud_visible"_n, true, battle_);
}

bool BattleLayout::caughtMarkerVisible() const {
  if (const auto answer = battle_.byMod<bool>("caughtMarkerVisible"_n)) return *answer;
  const std::string kind = battle_.course().kind();
  const Battler enemy = battle_.enemy();
  if (enemy.absent() || (kind != BattleKind::WILD && kind != BattleKind::SAFARI)) return false;
  // The mods are asked only about a species that is owned. As the built-in answer is false, owning
  // it is not enough: the mark appears only when a mod says true.
  return battle_.save().owned().get(Value(enemy.mon().species())).truthy() &&
         asModsWish("battle.caught_marker_visible"_n, false, battle_);
}

bool BattleLayout::moveGridNavigation() const {
  if (const auto answer = battle_.byMod<bool>("moveGridNavigation"_n)) return *answer;
  return wideLayout() || asModsWish("battle.move_grid_navigation"_n, false, battle_);
}

std::optional<int> BattleLayout::navigate(int index, int count, const Input& input) {
  // If several directions are pressed in the same step, the first in this order counts.
  for (const Button direction : {Button::left, Button::right, Button::up, Button::down})
    if (input.wasPressed(direction)) return moveGridIndex(index, count, direction);
  return std::nullopt;
}

std::optional<int> BattleLayout::moveGridIndex(int index, int count, Button direction) {
  if (count < 1) return std::nullopt;
  // A cursor that is outside the grid starts again at the first move.
  if (index < 1 || index > Monster::MOST_MOVES) return 1;
  // Counted from 0, the lowest bit is the column and the next one the row, so flipping a bit goes
  // to the neighbour, and left and right do the same. From 2, down gives (1 ^ 2) + 1 = 4.
  const int other = ((index - 1) ^ (direction == Button::left || direction == Button::right ? 1 : 2)) + 1;
  // A cell without a move is not entered: with three moves, down from 2 stays at 2.
  return other <= count ? other : index;
}

}  // namespace kirvane
