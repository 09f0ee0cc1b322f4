/*
 * Counts dates down to the next daily reset, which clears a range of engine flags and the flags
 * kept by name. The fruit trees hang on the same reset: one flag in that range says that the
 * picked marks were already wiped, so clearing it lets the next visit wipe them again.
 */
#include "systems/gen2/Daily.h"

namespace kirvane::gen2 {

namespace {

constexpr Name RESET_TIMER = "dailyReset"_n, PICKED_TREES = "fruitTrees"_n;

// clang-format off
constexpr const char* FRUIT_TREES[FruitTrees::NUM_FRUIT_TREES] = {
    "BERRY", "BERRY", "BERRY", "BERRY", "SOUR_BERRY", "SOUR_BERRY", "TART_BERRY", "TART_BERRY",
    "LIMBER_BERRY", "LIMBER_BERRY", "ZEST_BERRY", "ZEST_BERRY", "FROST_BERRY", "FROST_BERRY", "BRISK_BERRY", "EMBER_BERRY",
    "RED_NUTTEL", "BLUE_NUTTEL", "BLACK_NUTTEL", "WHITE_NUTTEL", "PINK_NUTTEL", "GREEN_NUTTEL", "YELLOW_NUTTEL",
    "BERRY", "SOUR_BERRY", "TART_BERRY", "LIMBER_BERRY", "FROST_BERRY", "BRISK_BERRY", "EMBER_BERRY"};
// clang-format on

}  // namespace

Daily::Countdown Daily::Countdown::of(int days, const ClockStamp& now) {
  return Countdown(now.writeTo(Table::make({{"remaining"_n, days}}), ClockStamp::Depth::day));
}

bool Daily::Countdown::runsOut(const ClockStamp& now) {
  const int before = get("remaining"_n).integer(1), elapsed = elapsedSince(*this, now, ClockStamp::Depth::day).days;
  set("remaining"_n, before > elapsed ? before - elapsed : 0);
  // Judged by the count before the subtraction: with 1 left, the same date gives 0 elapsed and
  // false, the next date gives true.
  return before <= elapsed;
}

void Daily::startDailyResetTimer(Save save, const ClockStamp& now) {
  if (!save.absent()) save.set(RESET_TIMER, Countdown::of(1, now));
}

bool Daily::checkDailyResetTimer(const Save& save, const ClockStamp& now) {
  Countdown countdown(save.get(RESET_TIMER));
  const bool due = !countdown.absent() && countdown.runsOut(now);
  if (due) dailyReset(save);
  // A save without a countdown gets one but no reset. After a reset it must start anew, or the 0
  // left in it would be due at every poll.
  if (due || countdown.absent()) startDailyResetTimer(save, now);
  return due;
}

void Daily::dailyReset(Save save) {
  if (save.absent()) return;
  // The range takes in ENGINE_ALL_FRUIT_TREES, 83, and the contest's daily flag, 80.
  for (int flag = FIRST_DAILY_ENGINE_FLAG; flag <= LAST_DAILY_ENGINE_FLAG; flag++) save.engineFlag(flag, false);
  clearFlags(save);
}

std::optional<std::string> FruitTrees::treeFruit(int tree) {
  if (tree < 1 || tree > NUM_FRUIT_TREES) return std::nullopt;
  return FRUIT_TREES[tree - 1];
}

bool FruitTrees::tryResetFruitTrees(Save save) {
  if (save.absent() || save.engineFlag(ENGINE_ALL_FRUIT_TREES)) return false;
  save.set(PICKED_TREES, Table::make());
  save.engineFlag(ENGINE_ALL_FRUIT_TREES, true);
  return true;
}

bool FruitTrees::treePicked(const Save& save, int tree) {
  return save.table(PICKED_TREES).get(tree).truthy();
}

std::optional<std::string> FruitTrees::pickTree(const Save& save, int tree) {
  // A number outside 1 to 30 has no fruit and stops here, so no mark is stored for it.
  if (save.absent() || !treeFruit(tree) || treePicked(save, tree)) return std::nullopt;
  save.block(PICKED_TREES).set(tree, true);
  return treeFruit(tree);
}

}  // namespace kirvane::gen2
