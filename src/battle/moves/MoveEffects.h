#pragma once
#include "battle/moves/EffectRecord.h"
#include "kirvane/rules/BattleBasics.h"

namespace kirvane {

class MoveEffectContext;

// The effects that moves name. Each family lies in a file of its own, as a table of records.
class MoveEffects {
 public:
  static const BuiltInRecords& builtIn();
  static EffectRecord recordFor(const Table& data, std::string_view effect);  // absent when there is none
  static void warnUnknown(const std::string& effect);                         // once for each

  // `fromEnemy`: it is the other's doing, which a mist or a substitute keeps off.
  static EffectResult changeStage(const BattleBasics& battle, Battler who, BattleStat stat, int delta, bool fromEnemy);
  static std::string stageLine(const Battler& who, BattleStat stat, int delta);
  static EffectResult confuse(const MoveEffectContext& use, bool pierceSub);
  static int confusionLength(const Rng& rng) { return rng(2, 5); }
  static int hitsFrom(const Value& countOrList, const Rng& rng);

  // For those tables: a function of ours as the stage `run`.
  static Function asRun(std::function<EffectResult(const MoveEffectContext&)> handler);

 private:
  static void addPrimary(BuiltInRecords& records);
  static void addSecondary(BuiltInRecords& records);
  static void addFull(BuiltInRecords& records);
};

}  // namespace kirvane
