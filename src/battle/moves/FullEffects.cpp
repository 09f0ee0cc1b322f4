// The effects that change a move's course: how often and how hard it strikes, what it costs, how many turns it takes.
#include "battle/BattleState.h"
#include "battle/flow/Mimic.h"
#include "battle/moves/BattleMoves.h"
#include "battle/moves/MoveEffectContext.h"
#include "battle/moves/MoveEffects.h"
#include "battle/picture/Hit.h"
#include "battle/queue/BattleQueue.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "hooks/RecordCall.h"
#include "kirvane/rules/Damage.h"
#include "kirvane/rules/Status.h"
#include "kirvane/rules/TurnOrder.h"

namespace kirvane {

namespace full {
namespace {

using Use = const MoveEffectContext&;

// Goes to the same below() as the 64 that makes a quarter in enemyFumbles(), so it is 52 in 256,
// about one in five.
constexpr int TWINEEDLE_POISON_CHANCE = 52;
// An entry is drawn by its index, so repeats are weights: one or two more turns come up three
// times in eight each, three or four once in eight each.
constexpr int TRAP_LENGTHS[] = {1, 1, 1, 2, 2, 2, 3, 4};  // after the first turn
// Ends the search in randomMove() when the dataset's order holds nothing that may be picked.
constexpr int MOST_RANDOM_PICKS = 4096;
constexpr const char *WINDING_UP = "XSTATITEM_ANIM", *ENEMY_WINDING_UP = "XSTATITEM_DUPLICATE_ANIM";

// Wraps a plain function as a stage. Only the first argument, the context, is passed on; a stage
// that needs the second one, as crash() does, has to take the Values itself.
Function stage(Values (*run)(Use)) {
  return Function([run](const Values& given) { return run(MoveEffectContext(given[0])); });
}

Function stage(void (*run)(Use)) {
  return Function([run](const Values& given) {
    run(MoveEffectContext(given[0]));
    return Values{};
  });
}

// How often.

Function strikes(const Value& unlessTheMoveSays) {
  // The capture is by copy because the Function outlives this call and the argument it was given.
  return Function([=](const Values& given) {
    const MoveEffectContext use(given[0]);
    const Value own = use.move().multiHit();
    return Values{MoveEffects::hitsFrom(own.truthy() ? own : unlessTheMoveSays, use.rng())};
  });
}

EffectResult twineedlePoison(Use use) {
  // No poison means no lines and `failed` left false, so the effect has nothing to say but does
  // not count as a failure.
  if (!use.rng().below(TWINEEDLE_POISON_CHANCE)) return {};
  return {Status::inflict(use.basics(), use.target(), Status::POISON,
                          Infliction::make({.source = "TWINEEDLE", .secondary = true}))};
}

// How hard. Neither types nor luck bear on these.

Value fixedDamageFor(Use use) {
  static thread_local const Table FIXED_DAMAGE = Table::make({{"SONICBOOM"_n, 20},
                                                              {"DRAGON_RAGE"_n, 40},
                                                              {"SEISMIC_TOSS"_n, "level"},
                                                              {"NIGHT_SHADE"_n, "level"},
                                                              {"PSYWAVE"_n, "half_level_rand"}});
  const MoveDef move = use.move();
  Value rule = move.get(MoveDef::FIXED_DAMAGE);
  // A function's first answer is final: it is returned as it is, without the words "level" and
  // "half_level_rand" being looked for in it.
  if (rule.kind() == Kind::function)
    if (const auto answer = callField(move, MoveDef::FIXED_DAMAGE, {use}, "move", move.id())) return (*answer)[0];
  // Reached with a function only when its call gave no answer. The table entry for the move's id
  // then stands in, and it may be absent.
  if (!rule.truthy() || rule.kind() == Kind::function) rule = FIXED_DAMAGE.get(Value(move.id()));

  const int level = use.user().mon().level();
  if (rule.text() == "level") return level;
  // At level 50 the upper end is 50 * 1.5 - 1 = 74, so the damage is drawn from 1 to 74.
  if (rule.text() == "half_level_rand") return use.rng()(1, Value(level * 1.5 - 1).integer());
  return rule;
}

Values fixedDamage(Use use) {
  // A rule from which no Blow can be made leaves the first value absent and puts the line to say
  // second.
  const auto blow = Blow::fromAnswer({fixedDamageFor(use)});
  return blow ? blow->answer() : Values{{}, moveFailsLine(use.data())};
}

Values halve(Use use) {
  // Half of the HP left, rounded down: 75 gives 37. At 1 HP the division gives 0, and the max
  // keeps the blow at 1.
  return Blow{.damage = std::max(1, use.target().mon().hp() / 2)}.answer();
}

Values mayKnockOut(Use use) {
  // Types are tested before speed, so an immune target gets its own line even when the user is
  // also too slow. Equal speeds pass the gate.
  if (TypeChart::effectiveness(use.move().type(), use.target().curTypes()) == 0) return {false, use.immuneLine()};
  if (TurnOrder::effectiveSpeed(use.user()) < TurnOrder::effectiveSpeed(use.target()))
    return {false, moveFailsLine(use.data())};
  return {true};
}

Values knockOut(Use) {
  return Blow{.damage = Blow::MOST_DAMAGE, .ohko = true}.answer();
}

// What it costs or brings.

void recoil(Use use) {
  // With 90 HP dealt, STRUGGLE costs its user 45 and another move 22.
  use.recoil(use.moveInst().struggle() ? 2 : 4);
}

// The Function keeps just the two pointers, not the text, so both must point to strings that last
// as long as the record, such as literals.
Function drainHalf(const char* label, const char* fallback) {
  return Function([=](const Values& given) {
    const MoveEffectContext use(given[0]);
    const int gained = std::max(1, use.strikes().totalDealt / 2);
    use.battle().tally().lastDamage(gained);  // the cartridge's slip: a counter doubles this
    use.user().mon().changeHp(gained);
    use.queue().drainNext();
    use.say(use.lineOn(use.target(), label, fallback));
    return Values{};
  });
}

Values onlySleepers(Use use) {
  return use.target().mon().status() == Status::SLEEP ? Values{true} : Values{false, moveFailsLine(use.data())};
}

Values crash(const Values& given) {
  const MoveEffectContext use(given[0]);
  // Only a failed accuracy roll makes the user crash. A target that is immune or out of reach, or
  // a gate that refuses, costs it nothing.
  if (given[1].text() != MissReason::ACCURACY) return {};
  use.say(use.lineOn(use.user(), "_CrashesText", "%s\nkept going and\ncrashed!"));
  use.damage(use.user(), 1);
  return {};
}

void selfDestruct(Use use) {
  // Registered for a miss as well as for after the damage, so the user goes down either way.
  use.battle().moves().selfDestruct(use.user());
}

void oweRecharge(Use use) {
  // Breaking a substitute counts like a knockout here. The recharge is skipped only when this
  // holds and the ruleset allows it.
  const bool targetIsDown = use.target().mon().isFainted() || use.strikes().brokeSub;
  if (!targetIsDown || !use.ruleset().hyperBeamSkipRechargeOnKO()) use.user().mustRecharge(true);
}

void scatterCoins(Use use) {
  Tally tally = use.battle().tally();
  // Coins add up over the battle: at level 30, 100 already scattered become 160. The 2.0 makes the
  // sum a double, so it cannot overflow an int before integer() converts it.
  tally.payDay(Value(tally.payDay().value_or(0) + 2.0 * use.user().mon().level()).integer());
  use.say(romText(use.data(), "_ScattersCoinsText", "Coins scattered\neverywhere!"));
}

// Several turns. BattleMoves plays the later ones.

void reachOut(Use use) {
  // Runs before the accuracy test, so the target loses its pending recharge even if the move then
  // misses. Later turns of a hold leave it alone.
  if (!use.user().trappingTurns()) use.target().mustRecharge(false);
}

void takeHold(Use use) {
  Battler user = use.user();
  // A hold that is already running keeps its count. Without this, each later turn that came
  // through here would draw a new length and the hold might not end.
  if (user.trappingTurns()) return;
  user.trappingTurns(TRAP_LENGTHS[use.rng()(0, std::ssize(TRAP_LENGTHS) - 1)]);
  // The damage of one strike, its sound and the move's id are stored on the user for the turns
  // still to come.
  user.trapDamage(use.strikes().rawDamage);
  user.trapHitSfx(use.strikes().hitSfx);
  user.trapMove(use.move().id());
}

void beginRampage(Use use) {
  Battler user = use.user();
  // A rampage under way must not draw its length again, be it known from the context or from the
  // user's own counter.
  if (use.thrashing() || user.thrashTurns()) return;
  user.thrashTurns(use.rng()(2, 3));
  user.thrashMove(use.moveInst());
  user.thrashAnnounced(true);
  use.queue().animBeforeMove(user.isPlayer() ? "SHRINKING_SQUARE_ANIM" : "ANIM_B1", user.isPlayer());
}

void beginRage(Use use) {
  use.user().rageMove(use.moveInst());
}

void beginBide(Use use) {
  Battler user = use.user();
  user.bideTurns(use.rng()(2, 3));
  // Starts the sum at zero, so that nothing stored by an earlier use is carried into this one.
  user.bideDamage(0);
  // The move's own animation gives way to the winding up and a harmless hit, queued next.
  use.queue().cancelMoveAnim();
  use.queue()
      .animNext(user.isPlayer() ? WINDING_UP : ENEMY_WINDING_UP, user.isPlayer())
      .hit(Hit::make(Hit::harmless(user.isPlayer())));
  use.say(BattleMoves::storingLine(user));
}

// Something else altogether.

void forceEscape(Use use) {
  const std::string move = use.move().id();
  const Battler user = use.user(), target = use.target();
  const int own = user.mon().level(), other = target.mon().level();
  const bool wild = use.basics().isWild();
  // A user of at least the target's level succeeds without a draw. Otherwise, with levels 10 and
  // 40, the draw runs from 0 to 50 and must reach 40 / 4 = 10, so 0 to 9 fail. Against a trainer
  // nothing is drawn and the move gives up below.
  if (wild && (own >= other || use.rng()(0, Value(1.0 * own + other).integer()) >= other / 4)) {
    use.say(move == "ROAR"        ? use.lineOn(target, "_ScaredAwayText", "%s\nran away scared!")
            : move == "WHIRLWIND" ? use.lineOn(target, "_BlownAwayText", "%s\nwas blown away!")
                                  : use.lineOn(user, "_SlipsAwayText", "%s\nran from battle!"));
    // Leaves here, so that giveUp() is not reached once the battle is decided.
    return use.battle().course().decide(BattleResult::RUN);
  }
  use.giveUp(move == "TELEPORT" ? moveFailsLine(use.data())
             : wild             ? use.lineOn(target, "_StandsItsGroundText", "It didn't affect\n%s!")
                                : use.lineOn(target, "_WontLeaveTrainerText", "%s\nis unaffected!"));
}

Values randomMove(Use use) {
  const Table order = Data(use.data()).constants().table("moveOrder"_n);
  // The order counts from 1. An empty one skips the loop and goes straight to the failure line.
  for (int picks = 0; order.length() > 0 && picks < MOST_RANDOM_PICKS; picks++) {
    const std::string id = order.get(use.rng()(1, order.length())).text();
    // Rules out METRONOME itself, STRUGGLE, and ids in the order for which the dataset has no
    // move.
    if (id != "METRONOME" && id != MoveDef::STRUGGLE && !MoveDef::in(use.data(), id).absent()) return {id};
  }
  use.say(moveFailsLine(use.data()));
  // No id means no move is called; the reason has been said already, here as in mirroredMove().
  return {};
}

Values mirroredMove(Use use) {
  if (const auto last = use.target().lastMove()) return {*last};
  use.say(romText(use.data(), "_NothingToMirrorText", "The MIRROR MOVE\nfailed!"));
  return {};
}

void copyMove(Use use) {
  use.battle().mimic().resolveMimic(use.user(), use.target(), use.move(), use.moveInst());
}

}  // namespace
}  // namespace full

void MoveEffects::addFull(BuiltInRecords& records) {
  using namespace full;
  using R = EffectRecord;
  // A record holds only the stages its effect needs; has() is false for the others, and ask() then
  // answers nothing.
  const auto add = [&](const char* effect, std::initializer_list<std::pair<Name, Value>> stages) {
    records.add(effect, R::make(R::FULL, stages));
  };
  add(MoveDef::PLAIN_EFFECT, {});
  add("TWO_TO_FIVE_ATTACKS_EFFECT", {{R::HIT_COUNT, strikes(Table::list({2, 2, 2, 3, 3, 3, 4, 5}))}});
  add("ATTACK_TWICE_EFFECT", {{R::HIT_COUNT, strikes(2)}});
  add("TWINEEDLE_EFFECT", {{R::HIT_COUNT, strikes(2)}, {R::RUN, asRun(twineedlePoison)}});
  add("SPECIAL_DAMAGE_EFFECT", {{R::CHOOSE_DAMAGE, stage(fixedDamage)}});
  add("SUPER_FANG_EFFECT", {{R::CHOOSE_DAMAGE, stage(halve)}});
  add("OHKO_EFFECT", {{R::GATE, stage(mayKnockOut)}, {R::CHOOSE_DAMAGE, stage(knockOut)}});
  add("RECOIL_EFFECT", {{R::AFTER_DAMAGE, stage(recoil)}});
  add("DRAIN_HP_EFFECT", {{R::AFTER_DAMAGE, drainHalf("_DrainsText", "Sucked health from\n%s!")}});
  add("DREAM_EATER_EFFECT",
      {{R::GATE, stage(onlySleepers)}, {R::AFTER_DAMAGE, drainHalf("_EatsDreamText", "%s's\ndream was eaten!")}});
  add("CHARGE_EFFECT", {{R::CHARGE, R::Charge::make(WINDING_UP, ENEMY_WINDING_UP)}});
  // Without an animation for the enemy, Charge::anim() gives "TELEPORT" for both sides.
  add("FLY_EFFECT", {{R::CHARGE, R::Charge::make("TELEPORT", {}, true)}});
  add("TRAPPING_EFFECT", {{R::BEFORE_ACCURACY, stage(reachOut)}, {R::AFTER_DAMAGE, stage(takeHold)}});
  add("THRASH_PETAL_DANCE_EFFECT", {{R::BEFORE_ACCURACY, stage(beginRampage)}});
  add("JUMP_KICK_EFFECT", {{R::ON_MISS, Function(crash)}});
  add("EXPLODE_EFFECT",
      {{R::EXPLODE, true}, {R::ON_MISS, stage(selfDestruct)}, {R::AFTER_DAMAGE, stage(selfDestruct)}});
  add("HYPER_BEAM_EFFECT", {{R::AFTER_DAMAGE, stage(oweRecharge)}});
  add("PAY_DAY_EFFECT", {{R::AFTER_DAMAGE, stage(scatterCoins)}});
  add("SWIFT_EFFECT", {{R::NEVER_MISS, true}});
  add("RAGE_EFFECT", {{R::AFTER_DAMAGE, stage(beginRage)}});
  add("BIDE_EFFECT", {{R::PERFORM, stage(beginBide)}});
  add("SWITCH_AND_TELEPORT_EFFECT", {{R::PERFORM, stage(forceEscape)}});
  add("METRONOME_EFFECT", {{R::CALLS_MOVE, stage(randomMove)}});
  add("MIRROR_MOVE_EFFECT", {{R::CALLS_MOVE, stage(mirroredMove)}});
  // The false has to be written out, since announceAnim() takes a missing entry for true.
  add("MIMIC_EFFECT", {{R::ANNOUNCE_ANIM, false}, {R::PERFORM, stage(copyMove)}});
}

}  // namespace kirvane
