/*
 * Gathers the move effects into one set of records and holds the steps that several effects share.
 * builtIn() fills the set once per thread, on the first call, and recordFor() searches it together
 * with the data's own table. The handlers of the primary and secondary tables call changeStage()
 * and confuse(), which alter the battler and give back the line to show. asRun() wraps such a
 * handler so that a record can carry it.
 */
#include "battle/moves/MoveEffects.h"

#include <set>

#include "base/Logger.h"
#include "battle/moves/MoveEffectContext.h"
#include "core/Strings.h"
#include "kirvane/rules/Damage.h"

namespace kirvane {

const BuiltInRecords& MoveEffects::builtIn() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made("move effect");
    addPrimary(made);
    addSecondary(made);
    addFull(made);
    return made;
  }();
  return records;
}

EffectRecord MoveEffects::recordFor(const Table& data, std::string_view effect) {
  return EffectRecord(builtIn().find(data.table("move_effects"_n), effect));
}

void MoveEffects::warnUnknown(const std::string& effect) {
  static std::set<std::string> warned;
  if (warned.insert(effect).second) Logger::warn("move effect %s not implemented; treated as plain damage", effect);
}

EffectResult MoveEffects::changeStage(const BattleBasics& battle, Battler who, BattleStat stat, int delta,
                                      bool fromEnemy) {
  // Mist is asked before the substitute, so a target that has both gets the mist's line. No stage
  // moves until both have let the change through.
  if (fromEnemy && who.mist())
    return EffectResult::refusal(Strings::get("%s is\nprotected by MIST!", who.displayName()));
  if (fromEnemy && who.substituteHP()) return EffectResult::refusal(moveFailsLine(battle.data()));
  if (!who.shiftStage(stat, delta)) return EffectResult::refusal(stageStaysLine(battle.data()));
  Damage::stageChanged(battle, who, stat);
  return EffectResult::saying(stageLine(who, stat, delta));
}

std::string MoveEffects::stageLine(const Battler& who, BattleStat stat, int delta) {
  // The cases are tried from the top: 2 greatly rose, 1 rose, -1 fell, and whatever is left, such
  // as -2, greatly fell.
  const char* line = delta > 1     ? Strings::source("%s's\n%s\ngreatly rose!")
                     : delta > 0   ? Strings::source("%s's\n%s rose!")
                     : delta == -1 ? Strings::source("%s's\n%s fell!")
                                   : Strings::source("%s's\n%s\ngreatly fell!");
  return Strings::get(line, who.displayName(), StatStages::label(stat));
}

EffectResult MoveEffects::confuse(const MoveEffectContext& use, bool pierceSub) {
  Battler target = use.target();
  if (target.confusedTurns() || (target.substituteHP() && !pierceSub)) return use.failure();
  target.confusedTurns(confusionLength(use.rng()));
  return EffectResult::saying(use.lineOn(target, "_GetsConfusedText", "%s\nbecame confused!"));
}

int MoveEffects::hitsFrom(const Value& countOrList, const Rng& rng) {
  const Table list(countOrList);
  // A draw from 0 becomes a position from 1: with the list {2, 2, 3}, drawing 2 gives position 3
  // and so 3 hits. A value without entries stands for itself.
  return (list.length() > 0 ? list.get(rng(0, list.length() - 1) + 1) : countOrList).integer(1);
}

Function MoveEffects::asRun(std::function<EffectResult(const MoveEffectContext&)> handler) {
  return Function([handler = std::move(handler)](const Values& given) {
    return Values{handler(MoveEffectContext(given[0])).list()};
  });
}

}  // namespace kirvane
