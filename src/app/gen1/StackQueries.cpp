/*
 * Works out speed, dimming, layout and the place where drawing starts from the screens on a stack.
 * The queries over a stack go through highest, which walks down from a position and gives the
 * first that fits, or through topmost, which gives that screen itself. Marks are read with flag,
 * while answer asks the screen. Nothing is kept between calls, so each result holds for the stack
 * as it is now. withStackQueries hands a part of them to mods.
 */
#include "app/gen1/StackQueries.h"

#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "core/StateStack.h"

namespace kirvane {

namespace {

constexpr double BG_WORLD_DIM = 0.55;

Value answer(const Table& screen, const Name& query) {
  return ask(screen, query).value_or(Values{})[0];
}

// The position of the highest screen up to `from` for which this holds; 0 without one.
template <class Test>
int highest(const Table& states, int from, Test test) {
  while (from > 0 && !test(states.table(from))) from--;
  // The start may lie below 0: a visibleBase of 0 makes drawBaseInStack pass -1, the loop doesn't
  // run, and this still gives the 0 that means none.
  return std::max(from, 0);
}

template <class Test>
Table topmost(const Table& stack, Test test) {
  const Table states = stack.table("states"_n);
  // Positions count from 1, so the 0 of a vain search finds no screen and gives the absent table
  // that callers test for.
  return states.table(highest(states, states.length(), test));
}

bool anyIs(const Table& stack, const Name& marker) {
  return !topmost(stack, [&](const Table& screen) { return flag(screen, marker); }).absent();
}

bool anyAnswers(const Table& stack, const Name& query) {
  return !topmost(stack, [&](const Table& screen) { return answer(screen, query).truthy(); }).absent();
}

bool isOverTheMap(const Table& screen) {
  return answer(screen, "bgMode"_n).text() == "world";
}

}  // namespace

std::string speedCategoryInStack(const Table& stack) {
  // One search for both marks, so the higher screen decides: with the map at 1, a battle at 2 and
  // a menu at 3, the menu is passed over and the answer is "battle".
  const Table decides =
      topmost(stack, [](const Table& screen) { return flag(screen, "isBattle"_n) || flag(screen, "isOverworld"_n); });
  if (decides.absent()) return "menu";
  return flag(decides, "isBattle"_n) ? "battle" : "overworld";
}

bool isFixedSpeedInStack(const Table& stack) {
  return anyIs(stack, "isFixedSpeed"_n) || anyIs(stack, "isMinigame"_n);
}

bool battleInStack(const Table& stack) {
  return anyIs(stack, "isBattle"_n);
}

bool textBoxInStack(const Table& stack) {
  return anyIs(stack, "isTextBox"_n);
}

bool unfinishedInStack(const Table& stack) {
  return anyIs(stack, "isUnfinished"_n);
}

std::optional<double> worldBgBattleDim(const Table& stack) {
  const Table battle = topmost(stack, isOverTheMap);
  if (battle.absent()) return std::nullopt;
  // With an extended HUD the dim is 0, which is still a value and keeps worldBgBattleInStack true.
  // Otherwise the screen's own BG_WORLD_DIM counts, or 0.55 where it has no number.
  return answer(battle, "extendedWorldHUD"_n).truthy() ? 0 : battle.look("BG_WORLD_DIM"_n).number(BG_WORLD_DIM);
}

bool extendedWorldHUDInStack(const Table& stack) {
  return anyAnswers(stack, "extendedWorldHUD"_n);
}

bool fillScaleInStack(const Table& stack) {
  return anyAnswers(stack, "wantsFillScale"_n);
}

bool uiAnchorsHeldInStack(const Table& stack) {
  const Table states = stack.table("states"_n);
  const auto highestThat = [&](const Name& marker) {
    return highest(states, states.length(), [&](const Table& screen) { return flag(screen, marker); });
  };
  // With the map at 1 and an opaque page at 2 the anchors are held. A map that is itself opaque
  // doesn't hold them, as 1 > 1 fails.
  const int map = highestThat("isOverworld"_n);
  // A page that covers the map keeps its texts where it has room for them.
  return highestThat("holdsUIAnchors"_n) > 0 || (map > 0 && highestThat("isOpaque"_n) > map);
}

Table wideBattleInStack(const Table& stack) {
  return topmost(stack, isWideBattle);
}

Table spatialBattleInStack(const Table& stack) {
  return topmost(stack, [](const Table& screen) {
    return flag(screen, "isBattle3D"_n) && screen.look("drawVRSpatialLayer"_n).kind() == Kind::function;
  });
}

// Searches twice: first below visibleBase for a battle that shows round a menu, then from that
// battle down for an opaque screen. With an opaque map at 1, such a battle at 2 and an opaque menu
// at 3, a visibleBase of 3 becomes 1. Without an opaque screen drawing starts at 1 too.
int drawBaseInStack(const Table& stack, int visibleBase) {
  const Table states = stack.table("states"_n);
  const int battle = highest(states, std::min(visibleBase - 1, states.length()),
                             [](const Table& screen) { return isOverTheMap(screen) || isWideBattle(screen); });
  if (!battle) return visibleBase;
  return std::max(1, highest(states, battle, [](const Table& screen) { return flag(screen, "isOpaque"_n); }));
}

bool isWideBattle(const Table& screen) {
  return answer(screen, "isWideBattleLayout"_n).truthy();
}

bool uiCanvasTransparent(bool worldBelow, bool worldDrawn, const Table& wideBattle) {
  return worldBelow || (worldDrawn && answer(wideBattle, "extendedHUD"_n).truthy());
}

bool dynamicUI(const Table& save) {
  return save.table("options"_n).get("uiLayout"_n).text() == "dynamic";
}

static Value dimOrAbsent(const Table& stack) {
  const auto dim = worldBgBattleDim(stack);
  return dim ? Value(*dim) : Value();
}

static bool worldBgBattleInStack(const Table& stack) {
  return worldBgBattleDim(stack).has_value();
}

Table withStackQueries(Table methods) {
  return with(methods, {{"speedCategoryInStack"_n, plainFunction(speedCategoryInStack)},
                        {"isFixedSpeedInStack"_n, plainFunction(isFixedSpeedInStack)},
                        {"worldBgBattleDim"_n, plainFunction(dimOrAbsent)},
                        {"worldBgBattleInStack"_n, plainFunction(worldBgBattleInStack)},
                        {"extendedWorldHUDInStack"_n, plainFunction(extendedWorldHUDInStack)},
                        {"fillScaleInStack"_n, plainFunction(fillScaleInStack)},
                        {"wideBattleInStack"_n, plainFunction(wideBattleInStack)},
                        {"uiAnchorsHeldInStack"_n, plainFunction(uiAnchorsHeldInStack)},
                        {"drawBaseInStack"_n, plainFunction(drawBaseInStack)},
                        {"uiCanvasTransparent"_n, plainFunction(uiCanvasTransparent)},
                        {"dynamicUI"_n, plainFunction(dynamicUI)}});
}

}  // namespace kirvane
