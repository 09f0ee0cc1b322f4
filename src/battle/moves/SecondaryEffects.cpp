// What may follow a blow that its target has survived. Chances are out of 256.
#include "battle/moves/MoveEffectContext.h"
#include "battle/moves/MoveEffects.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace secondary {
namespace {

using Use = const MoveEffectContext&;
using Handler = std::function<EffectResult(Use)>;

// Out of 256, these come to about 33% and 10%.
constexpr int STAT_DROP_CHANCE = 85, CONFUSION_CHANCE = 25;

Handler statusSide(const char* status, int chance) {
  return [=](Use use) -> EffectResult {
    const MoveDef move = use.move();
    // A fire move thaws a frozen target whichever status the effect is meant to bring. It does so
    // without a draw and then returns, so the same blow cannot also burn.
    if (Monster mon = use.target().mon(); move.type() == "FIRE" && mon.status() == Status::FREEZE) {
      mon.cure();
      return EffectResult::saying(use.lineOn(use.target(), "_ThawsText", "Fire defrosted\n%s!"));
    }
    if (!use.rng().below(chance)) return {};
    const Infliction how = Infliction::make({.source = move.id(), .moveType = move.type(), .secondary = true});
    return {Status::inflict(use.basics(), use.target(), status, how)};
  };
}

// A mist does not keep this off.
Handler statDownSide(BattleStat stat) {
  return [=](Use use) -> EffectResult {
    // The order matters for the random sequence: nothing is drawn when enemyFumbles() holds or a
    // substitute stands. The substitute is settled here because the call below passes false for
    // `fromEnemy`.
    if (use.enemyFumbles() || use.target().substituteHP() || !use.rng().below(STAT_DROP_CHANCE)) return {};
    return MoveEffects::changeStage(use.basics(), use.target(), stat, -1, false);
  };
}

Handler flinchSide(int chance) {
  return [=](Use use) {
    // The flinch shows no line of its own; it only sets the flag. A substitute prevents both the
    // draw and the flinch.
    if (!use.target().substituteHP() && use.rng().below(chance)) use.target().flinched(true);
    return EffectResult{};
  };
}

EffectResult confusionSide(Use use) {
  // A target that is already confused is sorted out here with an empty result, as confuse() would
  // report a failure for what is only a side effect.
  if (use.target().confusedTurns() || !use.rng().below(CONFUSION_CHANCE)) return {};
  return MoveEffects::confuse(use, true);
}

}  // namespace
}  // namespace secondary

void MoveEffects::addSecondary(BuiltInRecords& records) {
  using namespace secondary;
  // Unlike the primary records, these carry no accuracy value.
  const auto add = [&](const char* effect, Handler handler) {
    records.add(effect, EffectRecord::make(EffectRecord::SECONDARY, {{EffectRecord::RUN, asRun(std::move(handler))}}));
  };
  // The numbers are chances out of 256: 26 is about 10%, 52 about 20%, 77 about 30% and 103 about
  // 40%.
  add("BURN_SIDE_EFFECT1", statusSide(Status::BURN, 26));
  add("BURN_SIDE_EFFECT2", statusSide(Status::BURN, 77));
  add("FREEZE_SIDE_EFFECT1", statusSide(Status::FREEZE, 26));
  add("PARALYZE_SIDE_EFFECT1", statusSide(Status::PARALYSIS, 26));
  add("PARALYZE_SIDE_EFFECT2", statusSide(Status::PARALYSIS, 77));
  add("POISON_SIDE_EFFECT1", statusSide(Status::POISON, 52));
  add("POISON_SIDE_EFFECT2", statusSide(Status::POISON, 103));
  add("FLINCH_SIDE_EFFECT1", flinchSide(26));
  add("FLINCH_SIDE_EFFECT2", flinchSide(77));
  add("ATTACK_DOWN_SIDE_EFFECT", statDownSide(BattleStat::attack));
  add("DEFENSE_DOWN_SIDE_EFFECT", statDownSide(BattleStat::defense));
  add("SPEED_DOWN_SIDE_EFFECT", statDownSide(BattleStat::speed));
  add("SPECIAL_DOWN_SIDE_EFFECT", statDownSide(BattleStat::special));
  add("CONFUSION_SIDE_EFFECT", confusionSide);
}

}  // namespace kirvane
