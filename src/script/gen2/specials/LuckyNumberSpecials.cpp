// The radio's weekly draw of trainer ids.
#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "kirvane/gen2/Boxes.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/Daily.h"

namespace kirvane::gen2 {

namespace {

constexpr Name LUCKY_NUMBER{"luckyNumber"}, LUCKY_COUNTDOWN{"luckyNumberReset"};
// The numbers run from 0 to 99999, five digits.
constexpr int LUCKY_NUMBERS = 100000;

// A stored number out of range is folded back into it, so -1 reads as 99999.
int luckyNumberOf(const Save& save) {
  return flooredMod(save.get(LUCKY_NUMBER).integer(), LUCKY_NUMBERS);
}

// 1 is the best prize, and 0 none.
int luckyPrizeFor(int number, int id) {
  // Equal remainders mean equal last digits. The number arrives already folded, and the id is
  // folded here.
  const auto shared = [&](int modulus) { return number % modulus == flooredMod(id, modulus); };
  // The strictest match is tried first. Against 12345, id 12345 wins 1, id 2345 wins 2 and id 45
  // wins 3.
  return shared(LUCKY_NUMBERS) ? 1 : shared(1000) ? 2 : shared(100) ? 3 : 0;
}

// The first two editions never look into the last five boxes, unless one of them is open.
std::vector<int> luckyNumberBoxOrder(const Save& save) {
  const int last = GameVersion::active().fixes.contains("luckyNumberBoxes") ? Boxes::NUM_BOXES : 9;
  // The open box leads and is skipped in the count: box 12 open with a last of 9 gives 12, then 1
  // to 9.
  std::vector<int> order{Boxes::current(save)};
  for (int box = 1; box <= last; box++)
    if (box != order.front()) order.push_back(box);
  return order;
}

void findLuckyWinner(const Special& special) {
  // No prize is the answer until one is found, so the early exits need not set it.
  special.answer(0);
  const Save save = special.save();
  if (save.get(LUCKY_NUMBER).absent()) return;
  int best = 0;
  Monster winner;
  bool inBox = false;
  const auto search = [&](const ListOf<Monster>& monsters, bool box) {
    for (const Monster& mon : monsters) {
      const int prize = mon.isEgg() ? 0 : luckyPrizeFor(luckyNumberOf(save), mon.otId().value_or(0));
      // Lower is better, and a tie keeps the earlier find. The party therefore comes before the
      // boxes, and the open box before the rest.
      if (prize && (!best || prize < best)) std::tie(best, winner, inBox) = std::tuple(prize, mon, box);
    }
  };
  search(special.party(), false);
  for (const int box : luckyNumberBoxOrder(save)) search(Boxes::box(save, box), true);
  if (!best) return;
  special.answer(best);
  special.nameMon(winner.species());
  // This is written only for a win, so it means nothing after an answer of 0.
  special.vm.state().set("luckyNumberInBox"_n, inBox);
}

void checkLuckyWeek(const Special& special) {
  const Save save = special.save();
  if (save.absent()) return special.answer(false);
  Daily::Countdown countdown(save.block(LUCKY_COUNTDOWN));
  // A countdown without a remainder is given 0 before runsOut can look at it.
  if (countdown.get("remaining"_n).absent()) countdown.set("remaining"_n, 0);
  // A countdown that never started has no day and counts as run out.
  special.answer(countdown.get("day"_n).absent() || countdown.runsOut(ClockStamp::now()));
}

void beginLuckyWeek(const Special& special) {
  Save save = special.save();
  if (save.absent()) return;
  const ClockStamp now = ClockStamp::now();
  // The result is 1 to 7, never 0: Thursday gives 1, Saturday 6, and Friday itself a full week.
  const int daysUntilFriday = flooredMod(FRIDAY - now.weekday() - 1, 7) + 1;
  save.set(LUCKY_COUNTDOWN, Daily::Countdown::of(daysUntilFriday, now));
  special.service(SpecialHooks::setEngineFlag)("ENGINE_LUCKY_NUMBER_SHOW");
  // The new number replaces the old, so last week's can no longer win.
  save.set(LUCKY_NUMBER, special.vm.dice.below(LUCKY_NUMBERS));
}

}  // namespace

void addLuckyNumberSpecials(Specials& list) {
  list.add("CheckLuckyNumberShowFlag", checkLuckyWeek);
  list.add("ResetLuckyNumberShowFlag", beginLuckyWeek);
  // Leading zeros are kept, so 42 is shown as 00042.
  list.add("PrintTodaysLuckyNumber", [](const Special& special) {
    special.vm.setStringBuffer(formatText("%05d", luckyNumberOf(special.save())));
  });
  list.add("CheckForLuckyNumberWinners", findLuckyWinner);
}

}  // namespace kirvane::gen2
