/*
 * Leads out of a battle once its result stands. `finish` may be passed through more than once: one
 * pass can stop to pay the scattered coins, another to check for evolutions, and both arrange for
 * it to be called again. The pass that finds nothing left to do goes to `leave`, which settles the
 * result, takes the battle off the stack through `breakOff` and hands over to the transition or
 * straight to `onFinish`. `left_` is set in `breakOff` and turns later calls away.
 */
#include "battle/flow/BattleEnding.h"

#include "audio/Music.h"
#include "base/Logger.h"
#include "battle/BattleState.h"
#include "battle/flow/Faints.h"
#include "battle/flow/Mimic.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "display/transitions/Transition.h"
#include "hooks/Runtime.h"
#include "inventory/Mart.h"
#include "ui/field/growth/EvolutionScene.h"

namespace kirvane {

void BattleEnding::finish() {
  if (left_ || paysCoins()) return;
  battle_.mimic().restoreAll();  // before an evolution asks which moves are known
  Course course = battle_.course();
  if (course.evolutionsChecked()) return leave();
  // Set before the check starts, so the pass that `again` begins goes on to `leave` instead of
  // checking a second time.
  course.evolutionsChecked(true);
  const Function again = battle_.bound([this](const Values&) {
    battle_.finish();
    return Values{};
  });
  EvolutionScene::checkParty(battle_.game(), again, battle_.tally().leveledUp());
}

void BattleEnding::pay(double money) {
  Mart(battle_.save(), battle_.data()).earn(money);
}

bool BattleEnding::paysCoins() {
  const auto coins = battle_.tally().payDay();
  if (!coins || battle_.course().isLink() || battle_.course().result() != BattleResult::WIN) return false;
  pay(*coins);
  // Emptied so that the next `finish` finds no coins and moves on; otherwise the same sum would be
  // paid on each pass.
  battle_.tally().payDay({});
  battle_.queue().say(
      battle_.romText("_GathersCoinsText", "%s gathered\n¥%d!", {battle_.save().player().name(), *coins}));
  battle_.course().playQueue(AfterQueue::FINISH);
  return true;
}

void BattleEnding::breakOff() {
  // Tests and sets the flag in one step: a second call returns before the stack, the music or the
  // mods are touched.
  if (std::exchange(left_, true)) return;
  const Course course = battle_.course();  // which also keeps the battle alive once it is off the stack
  battle_.presentation().effects().fields().lockedBall({});
  LowHealthAlarm::silence();
  Music::restoreMap(battle_.data());
  battle_.game().stack().remove(course);
  tellMods();
}

void BattleEnding::leave() {
  if (left_) return;
  Game& game = battle_.game();
  Course course = battle_.course();
  // These battles may end without a healthy party. Any other such end is turned into a loss: a RUN
  // with everyone fainted becomes LOSE and so takes the blackout's way below.
  const bool mayHaveNobody =
      course.isLink() || course.presentationOnly() || course.result() == BattleResult::LOSE || battle_.variant().demo();
  if (!mayHaveNobody && !battle_.playerPartyView().firstHealthy()) {
    Logger::warn("battle finished %s with no healthy party; forcing blackout", outcome());
    course.result(BattleResult::LOSE);
  }
  // Comes after the result is settled, because `tellMods` inside it reports the outcome as it then
  // stands.
  breakOff();

  // A blackout has a transition of its own, and a dark map is not faded into.
  if (course.result() == BattleResult::LOSE && !battle_.faints().isTobrinsLabStarterRival())
    handBack()({});
  else
    game.stack().push(Transition::battleReturn(game, handBack(),
                                               {.instant = game.face().table("overworld"_n).get("dark"_n).truthy()}));
}

// A battle left undecided counts as RUN.
std::string BattleEnding::outcome() const {
  return battle_.course().result().value_or(BattleResult::RUN);
}

void BattleEnding::tellMods(bool skipped) const {
  if (!Runtime::wants("battle.ended"_n)) return;
  Runtime::emit("battle.ended"_n, Table::make({{"battle"_n, battle_.face()},
                                               {"result"_n, outcome()},
                                               {"skipped"_n, skipped ? Value(true) : Value()}}));
}

Function BattleEnding::handBack() const {
  // The result is captured when the function is made, not when it runs, so it has to be final
  // before `handBack` is called.
  return battle_.bound([this, result = outcome()](const Values&) {
    if (const Function onFinish = battle_.course().onFinish(); !onFinish.absent()) onFinish({result});
    return Values{};
  });
}

}  // namespace kirvane
