/*
 * Looks for fallen monsters, tells each faint, and either fills the gap or ends the battle. A
 * sweep deals with the enemy first and turns to the player only when the enemy stands, so a double
 * faint takes two sweeps, or one if the enemy has nobody left. Slots in the battle fields remember
 * which player monster was already handled, which lets sweeps repeat while the choice of a
 * replacement is open. Experience, replacement, prize money and the end of the battle follow in a
 * fixed order, because later steps rely on what earlier ones leave behind.
 */
#include "battle/gen2/turn/Faints.h"

#include "battle/gen2/rules/Prize.h"
#include "battle/gen2/turn/Experience.h"
#include "battle/gen2/turn/Switching.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Happiness.h"

namespace kirvane::gen2 {

constexpr int STRONG_FOE_MARGIN = 30;

Faints::Found Faints::sweep() {
  if (battle.over()) return Found::battleOver;
  const Monster player = battle.player();
  FactSlot cleared = battle.fields().participantsCleared();
  // Strikes the fallen monster from those who share in the experience. This comes before the
  // enemy's faint is handled, so one that falls together with its foe isn't paid for it. The slot
  // makes it happen once for that monster, not on each sweep.
  if (player.isFainted() && !cleared.raw().is(player)) {
    cleared.put(player);
    battle.fields().participants().set(battle.activeIndex(Camp::player), {});
  }
  if (battle.enemy().isFainted()) return enemyFaints();
  return player.isFainted() ? playerFaints() : Found::nobody;
}

bool Faints::resolveFaints() {
  // The enemy party's length bounds the repeats: with three monsters, at most three sweeps follow
  // the first. The result is false while the player still has to choose.
  Found found = sweep();
  // Spikes may fell one replacement after another, but each only once.
  for (int left = battle.party(Camp::enemy).length(); found == Found::enemyReplaced && left > 0; left--)
    found = sweep();
  return found == Found::battleOver;
}

void Faints::tellFaint(const Monster& monster, const std::string& prefix) {
  battle.tell(BattleEvent::FAINT, monster, {{"text"_n, prefix + Battle::monName(monster) + " fainted!"}});
  if (Runtime::wants("battle.fainted"_n))
    Runtime::emit("battle.fainted"_n, battle.payload({{"battler"_n, monster}, {"side"_n, battle.sideRecord(monster)}}));
}

Faints::Found Faints::enemyFaints() {
  const Monster fallen = battle.enemy();
  tellFaint(fallen, battle.wild() ? "Wild " : "");
  // Paid before the replacement enters, since the award reads who fought this foe and resets that
  // record afterwards.
  Experience(battle).awardExperience(fallen);
  if (const auto next = Battle::firstHealthy(battle.party(Camp::enemy))) {
    Switching(battle).replaceEnemy(*next);
    // One that has fallen together with the foe has no share in the next.
    if (battle.player().isFainted()) battle.fields().clearParticipants();
    battle.fields().faintInterrupt() = true;
    return Found::enemyReplaced;
  }
  payWin();
  battle.endBattle(battleOutcome::WIN);
  return Found::battleOver;
}

Table Faints::awardPrizeMoney() {
  const Save save = battle.save();
  if (save.player().absent()) return {};
  const PrizeAward award =
      Prize::award(save, battle.trainer().baseMoney(), Prize::rewardLevel(battle.party(Camp::enemy)),
                   battle.fields().amuletCoin().present());
  const Table record = award.record();
  battle.fields().prize().put(record);
  battle.tell(BattleEvent::MONEY, {{"award"_n, record}, {"text"_n, Prize::message(award, save)}});
  return record;
}

void Faints::payWin() {
  const BattleFields facts = battle.fields();
  const Save save = battle.save();
  if (const TrainerRecord trainer = battle.trainer(); !trainer.absent()) {
    battle.say(trainer.nameOr("TRAINER") + " was defeated!");
    printWinLossText(battleOutcome::WIN);
    awardPrizeMoney();
  }
  // Runs in wild battles too, as it stands outside the trainer branch. The sum is cleared even
  // when nothing was found to tell.
  if (const int found = Prize::payDay(save, facts.payDay().value(), facts.amuletCoin().present()))
    battle.tell(BattleEvent::MONEY, {{"text"_n, Prize::payDayMessage(found, save)}});
  facts.payDay().clear();
}

Faints::Found Faints::playerFaints() {
  const BattleFields facts = battle.fields();
  // A later sweep finds the same monster still down while the player chooses; the slot keeps its
  // message and its loss of happiness from coming twice.
  if (const Monster fallen = battle.player(); !facts.faintAnnounced().raw().is(fallen)) {
    facts.faintAnnounced().put(fallen);
    tellFaint(fallen, "");
    faintHappiness(fallen);
  }
  if (!Battle::firstHealthy(battle.party())) {
    battle.say("You have no more KIRVANE!");
    if (battle.battleType() == Battle::BATTLETYPE_CANLOSE) printWinLossText(battleOutcome::LOSE);
    battle.endBattle(battleOutcome::LOSE);
    return Found::battleOver;
  }
  // The question is sent only when none is pending, but both marks are set again on each pass.
  if (!facts.pendingSwitch()) battle.tell(BattleEvent::CHOOSE_SWITCH);
  facts.pendingSwitch() = true;
  facts.faintInterrupt() = true;
  return Found::playerMustChoose;
}

void Faints::faintHappiness(const Monster& fallen) {
  if (fallen.absent()) return;
  // For a monster of level 20, a foe of level 50 counts as a strong one and a foe of level 49
  // doesn't.
  const bool outclassed = amountOf(battle.enemy().level()) >= amountOf(fallen.level()) + STRONG_FOE_MARGIN;
  Happiness::change(fallen, outclassed ? Happiness::BEATENBYSTRONGFOE : Happiness::FAINTED);
}

void Faints::printWinLossText(const std::string& result) {
  // Any result other than a loss takes the winning text.
  const bool won = result != battleOutcome::LOSE;
  const TrainerRecord trainer = battle.trainer();
  if (trainer.absent()) return;
  battle.tell(BattleEvent::TRAINER_RETURN, {{"cleared"_n, won ? Value() : Value(true)}});
  if (const std::string text = won ? trainer.winText() : trainer.lossText(); !text.empty())
    battle.tell(BattleEvent::WIN_TEXT, {{"text"_n, text}});
}

}  // namespace kirvane::gen2
