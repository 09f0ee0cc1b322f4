/*
 * Asks a hook whether a screen may draw, first for the battle beneath it and then, if wanted, for
 * the screen itself.
 */
#include "ui/widgets/UIVisibility.h"

#include "base/Tables.h"
#include "core/StateStack.h"
#include "hooks/Runtime.h"

namespace kirvane {

namespace {

constexpr Name VISIBILITY_HOOK = "battle.bottom_ui_visible"_n;

bool allowed(const Table& state) {
  const auto visible = [](const Values&) { return Values{true}; };
  // Only a plain false hides; a hook that gives nothing else leaves the screen visible.
  return !Runtime::call(VISIBILITY_HOOK, visible, {state})[0].isFalse();
}

Table enclosingBattle(const Table& state) {
  const Table states = state.table("game"_n).table("stack"_n).table("states"_n);
  // Searches downwards from the screen itself, so a battle finds itself.
  for (int i = positionIn(states, state); i >= 1; i--)
    if (Table screen = states.table(i); flag(screen, "isBattle"_n)) return screen;
  return {};
}

}  // namespace

bool UIVisibility::bottomVisible(const Table& state, bool queryState) {
  if (!Runtime::wantsHook(VISIBILITY_HOOK)) return true;
  const Table battle = enclosingBattle(state);
  const bool isTheBattle = !battle.absent() && battle.is(state);
  if (!battle.absent() && !isTheBattle && !allowed(battle)) return false;
  // The battle is asked here even without `queryState`, and just once.
  return !(queryState || isTheBattle) || allowed(state);
}

}  // namespace kirvane
