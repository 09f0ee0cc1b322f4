/*
 * Moves the shown HP of both battlers towards the real HP, one frame per call of `stepHPDrain`,
 * until neither has anything left to do. The bar's pixels and the printed number are kept apart on
 * each Battler: the bar first catches up with the number, then the number moves on. `end` clears
 * the marks of a finished drain, and `snap` skips the movement.
 */
#include "battle/queue/HpDrain.h"

#include <cmath>

#include "battle/BattleState.h"
#include "core/Timing.h"

namespace kirvane {

namespace {

int barOf(int hp, const Monster& mon) {
  return Timing::hpBarPixels(hp, std::max(1, mon.maxHp()));
}

void movePixel(Battler& battler, int from, int towards) {
  battler.shownPx(from < towards ? from + 1 : from - 1);
  // The frame that moves the pixel is itself part of the step, hence one less.
  battler.drainHold(Timing::HP_BAR_PIXEL_STEP - 1);
}

// Each point takes a frame where its number is printed, and no time at all on the enemy's side.
void countTowards(Battler& battler, int shown, int goal, int pixels) {
  const Monster mon = battler.mon();
  const int maxHp = std::max(1, mon.maxHp());
  const bool takesTime = battler.isPlayer();
  // Needs `shown` to differ from `goal`. Going from 50 to 40 where the bar first shortens at 47,
  // the enemy's count reaches 47 in one frame, the player's only 49.
  do shown += shown < goal ? 1 : -1;
  while (!takesTime && shown != goal && Timing::hpBarPixels(shown, maxHp) == pixels);
  battler.shownHP(shown);
  battler.drainHold(0);
  if (const int bar = barOf(shown, mon); !takesTime && bar != pixels) movePixel(battler, pixels, bar);
  battler.draining(true);
}

bool drainsAFrame(Battler battler) {
  const Monster mon = battler.mon();
  if (mon.absent()) return false;
  const int shown = battler.shownHP().value_or(mon.hp());
  const auto floor = battler.drainFloor();
  // The floor counts only between the real and the shown HP. With 10 HP, 40 shown and a floor of
  // 25 the goal is 25; with 20 shown it is 10. An unset floor compares as less than any number.
  const int goal = floor > mon.hp() && shown >= floor ? *floor : mon.hp();
  const int bar = barOf(shown, mon), pixels = battler.shownPx().value_or(bar);
  battler.shownPx(pixels);

  if (const int hold = battler.drainHold().value_or(0); hold > 0) {
    const bool over = hold == 1 && pixels == bar && shown == goal && !battler.draining();
    battler.drainHold(over ? std::nullopt : std::optional(hold - 1));
  } else if (pixels != bar) {
    movePixel(battler, pixels, bar);
  } else if (shown != goal) {
    countTowards(battler, shown, goal, pixels);
  } else if (battler.draining()) {
    battler.draining(false);
    // With three closing frames the hold goes 2, 1, unset, and the fourth call returns false.
    battler.drainHold(Timing::hpDrainClosingFrames(battler.isPlayer()) - 1);
  } else {
    return false;
  }
  return true;
}

}  // namespace

bool HpDrain::stepHPDrain() {
  bool moves = false;
  // `|=` steps the second battler even when the first has moved; `||` would skip it.
  for (const Battler& battler : battle_.lineup().both()) moves |= drainsAFrame(battler);
  return moves;
}

void HpDrain::end() {
  battle_.queueState().draining(false);
  for (Battler battler : battle_.lineup().both())
    if (!battler.absent()) battler.drainFloor({});
}

void HpDrain::snap() {
  for (Battler battler : battle_.lineup().both()) {
    const Monster mon = battler.mon();
    if (mon.absent()) continue;
    if (battler.shownHP()) {
      battler.shownHP(mon.hp());
      battler.shownPx(barOf(mon.hp(), mon));
    }
    if (battler.drainFloor()) battler.drainFloor({});
    if (const auto status = mon.status(); battler.shownStatus() != status) battler.shownStatus(status);
  }
}

// It is a whole number unless a mod has written it, and then it still lags behind.
int HpDrain::shownNumber(const Battler& battler) {
  const int hp = battler.mon().hp();
  const double shown = battler.get("shownHP"_n).finite(hp);
  // With 10 HP, a shown 10.4 prints as 11, so 10 appears only on arrival.
  return Value(shown > hp ? std::ceil(shown) : shown).integer();
}

}  // namespace kirvane
