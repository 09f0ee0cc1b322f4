/*
 * Carries out hits on the battle: the accuracy roll, the critical roll, the damage and its effects
 * on HP, substitutes and stat stages, with the messages and events that go with them. hitOnce
 * gathers the options, has damageOf run the formula and passes the result to dealDamage, which
 * changes the defender. Mods can step in at two levels: byMod may replace a whole operation, while
 * a hook wraps the built-in roll or formula and may change its inputs or its answer. Random draws
 * come from the battle's dice, so reordering rolls changes later results.
 */
#include "battle/gen2/rules/Hits.h"

#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Effects.h"
#include "core/Strings.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

namespace {

// The type's id is built into the effect's name, so FIRE gives HELD_FIRE_BOOST. PSYCHIC_TYPE is
// the exception, as its effect's name lacks the suffix.
std::string boostingHeldEffect(const std::string& moveType) {
  return "HELD_" + (moveType == "PSYCHIC_TYPE" ? "PSYCHIC" : moveType) + "_BOOST";
}

Table blowForMods(const Blow& blow) {
  return Table::make({{"move"_n, blow.move},
                      {"moveId"_n, orAbsent(blow.moveId)},
                      {"critical"_n, orAbsent(blow.critical)},
                      {"effectiveness"_n, orAbsent(blow.effectiveness)},
                      {"kind"_n, orAbsent(blow.kind)}});
}

}  // namespace

// A given accuracy replaces the move's own. A mod's replacement is asked first, then the hook if
// one is wanted, and the plain roll is made otherwise.
bool Hits::accuracyRoll(const BattleMove& move, const Monster& attacker, const Monster& defender,
                        std::optional<int> accuracy) {
  if (const auto theirs = battle.byMod<bool>("accuracyRoll"_n, move, attacker, defender, accuracy)) return *theirs;
  const int against = accuracy.value_or(move.accuracy());
  if (!Runtime::wantsHook("battle.accuracy"_n)) return vanillaAccuracyRoll(against, attacker, defender);
  // Accuracy, user and target are read back from the context rather than captured, so what a mod
  // changes there reaches the roll.
  const auto roll = [&](const Values& given) {
    const Table context(given[0]);
    return Values{vanillaAccuracyRoll(amountOf(context.get("accuracy"_n)), Monster(context.get("user"_n)),
                                      Monster(context.get("target"_n)))};
  };
  const Table context = battle.rollingPayload({{"move"_n, move},
                                               {"moveId"_n, orAbsent(move.id())},
                                               {"user"_n, attacker},
                                               {"target"_n, defender},
                                               {"accuracy"_n, against}});
  return askMods("battle.accuracy"_n, roll, {context})[0].truthy();
}

bool Hits::vanillaAccuracyRoll(int accuracy, const Monster& attacker, const Monster& defender) {
  int aim = battle.stagesOf(attacker).of(battleStats::ACCURACY);
  int evasion = battle.stagesOf(defender).of(battleStats::EVASION);
  // Against an identified target both stages are dropped, but only when that doesn't hurt the
  // attacker: accuracy -1 against evasion 2 becomes 0 and 0, while accuracy 2 against evasion 1
  // stays.
  if (Volatile::peek(defender).identified() && evasion >= aim) aim = evasion = 0;
  return Damage::rollHit(moveAccuracy(accuracy, defender), aim, evasion, battle.dice());
}

// A parameter of 20 takes off 20 * 100 / 256 = 7 points, so 95 becomes 88. An accuracy of 0 or
// less must pass through unchanged and a reduced one must stay at 1 or more, because rollHit takes
// 0 as a move that can't miss.
int Hits::moveAccuracy(int accuracy, const Monster& defender) const {
  if (accuracy <= 0) return accuracy;
  const auto held = BattleStats(battle).heldEffect(defender, "accuracy");
  if (held.effect != "HELD_BRIGHTPOWDER") return accuracy;
  return std::max(1, accuracy - static_cast<int>(held.parameter * int64_t{100} / 256));
}

// One chance in four, for the enemy's side only and not against a target it has locked on to. The
// byte is drawn last, so the player's moves use no draw here.
bool Hits::aiRandomFail(const Monster& attacker, const Monster& defender) {
  return battle.sideOf(attacker) == Camp::enemy && !Volatile::peek(defender).lockOn() && battle.dice().byte() < 64;
}

// The options with raw stats and current stages, but without badges, held items, weather, screens
// or a critical hit. hitOnce fills those in on top.
DamageOptions Hits::plainOptions(const Monster& attacker, const Monster& defender, const BattleMove& move) {
  const StatSet own = attacker.stats(), other = defender.stats();
  return {.level = attacker.level(),
          .power = move.power(),
          .moveType = move.type(),
          .attacker = {own.attack(), own.specialAttack(), battle.typesOf(attacker), battle.stagesOf(attacker)},
          .defender = {other.defense(), other.specialDefense(), battle.typesOf(defender), battle.stagesOf(defender)},
          .types = battle.typeChart().table("types"_n),
          .matchups = battle.matchupsAgainst(defender),
          .dice = battle.dice()};
}

bool Hits::rollCritical(const Monster& attacker, const BattleMove& move, const std::string& moveId, bool heldBoost) {
  // Despite its name, this effect only adds two levels: on its own it gives one chance in four,
  // not a certain critical hit.
  const bool highCrit = move.effect() == "EFFECT_ALWAYS_CRIT";
  const int level = Damage::criticalLevel(Volatile::peek(attacker).focusEnergy().present(), highCrit, heldBoost);
  if (!Runtime::wantsHook("battle.crit"_n)) return Damage::rollCritical(level, battle.dice());
  const auto roll = [&](const Values& given) {
    // Only criticalLevel is read back from the context; highCrit is there for information, and
    // changing it doesn't alter the roll.
    return Values{Damage::rollCritical(Table(given[0]).get("criticalLevel"_n).integer(), battle.dice())};
  };
  const Table context = battle.rollingPayload(
      {{"attacker"_n, attacker}, {"moveId"_n, moveId}, {"highCrit"_n, highCrit}, {"criticalLevel"_n, level}});
  return askMods("battle.crit"_n, roll, {context})[0].truthy();
}

// Without a hook the formula runs on the options directly. With one, they travel as a record under
// "opts", and the formula rebuilds them from it, so a mod can change any input that
// DamageOptions::of reads. The answer is a pair: the damage, then the details.
DamageInfo Hits::damageOf(const Monster& attacker, const Monster& defender, const Blow& blow,
                          const DamageOptions& options) {
  if (!Runtime::wantsHook("battle.damage"_n)) return Damage::calc(options);
  const auto formula = [](const Values& given) {
    const DamageInfo info = Damage::calc(DamageOptions::of(Table(given[0]).table("opts"_n)));
    return Values{info.damage, info.record()};
  };
  const Table context = battle.rollingPayload({{"user"_n, attacker},
                                               {"target"_n, defender},
                                               {"move"_n, blow.move},
                                               {"moveId"_n, blow.moveId},
                                               {"opts"_n, options.record()}});
  const Values answer = askMods("battle.damage"_n, formula, {context});
  const Table told(answer[1]);
  // A mod may answer with either name of the critical flag, and likewise of the effectiveness. If
  // the flag is missing under both, the earlier roll stands.
  const Value critical = told.get("critical"_n).absent() ? told.get("crit"_n) : told.get("critical"_n);
  return {.damage = amountOf(answer[0]),
          .effectiveness = told.get("effectiveness"_n).integer(told.get("typeMult"_n).integer(Matchups::NEUTRAL)),
          .critical = critical.absent() ? options.critical : critical.truthy(),
          .physical = blow.kind == hitKind::PHYSICAL};
}

// Works out and deals a single hit; a move that strikes several times needs a call for each. The
// power is passed separately because some effects compute their own. The damage returned is what
// dealDamage reports, not the formula's figure.
DamageInfo Hits::hitOnce(const Monster& attacker, const Monster& defender, const BattleMove& move, int power,
                         const std::string& moveId) {
  const BattleStats stats(battle);
  const std::string type = move.type(), effect = move.effect();
  const bool physical = battle.isPhysical(type);
  const auto held = stats.heldEffect(attacker, "damage");

  DamageOptions options = plainOptions(attacker, defender, move);
  options.power = power;
  // The critical roll comes before the formula's variation roll, and is made even if the target
  // turns out to be immune.
  options.critical = rollCritical(attacker, move, moveId, held.effect == "HELD_CRITICAL_UP");
  // Of the four stats, Attack alone goes through the status penalty, and that after the badges
  // have been counted.
  options.attacker.physical =
      Status::penalized(battle.data(), attacker, battleStats::ATTACK, stats.battleStat(attacker, battleStats::ATTACK));
  options.attacker.special = stats.battleStat(attacker, battleStats::SPECIAL_ATTACK);
  options.defender.physical = stats.battleStat(defender, battleStats::DEFENSE);
  options.defender.special = stats.battleStat(defender, battleStats::SPECIAL_DEFENSE);
  // Or two that have nothing else left might never end their battle.
  if (moveId == knownMoves::STRUGGLE) options.matchups = options.matchups.withoutImmunities();
  // The item helps only if its effect matches the move's type; its parameter is the percentage
  // added.
  if (held.effect == boostingHeldEffect(type)) options.itemBoostPercent = held.parameter;
  options.weatherPercent = Effects::weatherModifier(battle.fields().weather().value(), type, effect);
  options.badgeTypeBoost = stats.badgeTypeBoost(attacker, type);
  options.screen = stats.screenActive(defender, physical);
  options.defenseHalved = effect == "EFFECT_SELFDESTRUCT";

  Blow blow{.move = move, .moveId = moveId, .kind = physical ? hitKind::PHYSICAL : hitKind::SPECIAL};
  DamageInfo info = damageOf(attacker, defender, blow, options);
  // The damage is zeroed here because a mod's answer may pair no effectiveness with some damage.
  // Returning now also keeps the target's HP, substitute and counters untouched.
  if (info.effectiveness == 0) {
    battle.noEffectOn(defender);
    info.damage = 0;
    return info;
  }
  // Leaves the target at least 1 HP: at 10 HP a hit of 50 becomes 9, and at 1 HP it becomes 0.
  // This comes before the substitute is looked at, so the limit holds for hits on a substitute
  // too.
  if (effect == "EFFECT_FALSE_SWIPE") info.damage = std::min(info.damage, std::max(defender.hp(), 1) - 1);
  // Noted on the current move's event, when there is one, before the blow is dealt.
  if (const BattleEvent event(battle.fields().moveEvent().raw()); !event.absent())
    event.effectiveness() = info.effectiveness;
  blow.critical = info.critical;
  blow.effectiveness = info.effectiveness;
  info.damage = dealDamage(attacker, defender, info.damage, blow);
  return info;
}

// The substitute takes no more than it has left and the rest is lost: with 20 left, a hit of 50
// counts as 20 and breaks it, and nothing carries over to the monster. The count is cleared, not
// left at zero, and the message tells that the monster is uncovered.
int Hits::hitSubstitute(const Monster& defender, int damage) {
  CountSlot left = Volatile::of(defender).substitute();
  const int taken = std::min(damage, left.value());
  battle.say("The SUBSTITUTE took damage for " + Battle::monName(defender) + "!");
  if (left.add(-taken) <= 0) {
    left.clear();
    battle.tell(BattleEvent::MESSAGE, defender,
                {{"text"_n, Battle::monName(defender) + "'s SUBSTITUTE broke!"}, {"uncovered"_n, true}});
  }
  return taken;
}

// Takes the damage off the defender and returns the amount, which may differ from what was passed
// in.
int Hits::dealDamage(const Monster& attacker, Monster defender, int damage, const Blow& blow) {
  if (const auto theirs =
          battle.byMod<int>("dealDamage"_n, attacker, defender, damage, [&] { return blowForMods(blow); }))
    return amountOf(*theirs);
  damage = amountOf(damage);
  const Volatile state = Volatile::of(defender);
  // Leaves early, so a hit on a substitute isn't counted for the turn or stored for Bide, raises
  // no rage, shows no critical or effectiveness line and emits no damage event.
  if (state.substitute().positive()) return hitSubstitute(defender, damage);

  std::string heldOn;
  // Survival is considered only for a hit that would knock the monster out. Enduring is checked
  // first, so the held item draws its chance only when that isn't in effect. Either way the damage
  // becomes one less than the HP, so at 1 HP it is 0.
  if (const int hp = defender.hp(); hp > 0 && damage >= hp) {
    const BattleStats stats(battle);
    if (state.endure())
      heldOn = " endured the hit!";
    else if (stats.heldEffectStrikes(stats.heldEffect(defender, "endure"), "HELD_HANG_ON"))
      heldOn = " hung on with " + stats.heldItemName(defender, "GRIT BAND") + "!";
    if (!heldOn.empty()) damage = hp - 1;
  }
  // Stops at zero without cutting the damage itself: 30 HP hit for 50 leaves 0, and 50 is what
  // gets counted, told and returned.
  defender.hp(std::max(defender.hp(), damage) - damage);
  state.tookThisTurn().add(damage);
  // A blow that doesn't say its kind is remembered as physical.
  state.tookKind() = blow.kind.empty() ? hitKind::PHYSICAL : blow.kind;
  if (state.bideTurns().present()) state.bideStored().add(damage);

  // Told ahead of the lines below, so the loss of HP comes before the remarks about it.
  battle.tell(BattleEvent::DAMAGE, defender,
              {{"amount"_n, damage},
               {"hp"_n, defender.hp()},
               {"critical"_n, orAbsent(blow.critical)},
               {"effectiveness"_n, orAbsent(blow.effectiveness)}});
  const bool critical = blow.critical.value_or(false);
  const int effectiveness = blow.effectiveness.value_or(Matchups::NEUTRAL);
  if (critical) battle.say("A critical hit!");
  if (effectiveness > Matchups::NEUTRAL) battle.say(Strings::get("It's super-\neffective!"));
  if (effectiveness < Matchups::NEUTRAL) battle.say(Strings::get("It's not very\neffective…"));
  if (!heldOn.empty()) battle.sayOf(defender, heldOn);
  // Rage answers only a hit that did damage and left the monster standing, and it goes through
  // changeStage, so mods and messages apply there too.
  if (state.rage() && damage > 0 && !defender.isFainted()) changeStage(defender, battleStats::ATTACK, 1);

  // The payload is built only if someone listens. It carries the effectiveness under two names, as
  // DamageInfo::record does.
  if (Runtime::wants("battle.damage_dealt"_n))
    Runtime::emit("battle.damage_dealt"_n, battle.payload({{"user"_n, attacker},
                                                           {"target"_n, defender},
                                                           {"move"_n, blow.move},
                                                           {"moveId"_n, orAbsent(blow.moveId)},
                                                           {"damage"_n, damage},
                                                           {"crit"_n, critical},
                                                           {"typeMult"_n, effectiveness},
                                                           {"effectiveness"_n, effectiveness},
                                                           {"side"_n, wordOf(battle.sideOf(defender))},
                                                           {"kind"_n, orAbsent(blow.kind)}}));
  return damage;
}

// Takes HP directly, for losses that aren't blows: a substitute doesn't absorb them, and they
// count neither for the turn nor for Bide. The line, if any, is said before the loss is told. HP
// stops at zero, but the amount told is the full one.
void Hits::hurt(Monster monster, int amount, const std::string& line, const HurtShown& shown) {
  monster.hp(std::max(monster.hp(), amount) - amount);
  if (!line.empty()) battle.say(line);
  battle.tell(BattleEvent::DAMAGE, monster,
              {{"amount"_n, amount},
               {"hp"_n, monster.hp()},
               {"anim"_n, shown.anim ? Value(shown.anim) : Value(false)},
               {"animSide"_n, shown.onOwnTurn ? Value(wordOf(battle.sideOf(monster))) : Value()},
               {"animMove"_n, orAbsent(shown.animMove)}});
}

// Returns the HP really gained: at 90 of 100, healing 50 gives 10. At full HP it returns 0 and
// tells nothing, so the caller can take 0 as a failure. A mod's replacement returns its own figure
// unchanged.
int Hits::heal(Monster monster, int amount, const std::string& anim) {
  const auto options = [&] { return Table::make({{"anim"_n, orAbsent(anim)}}); };
  if (const auto theirs = battle.byMod<int>("heal"_n, monster, amount, options)) return *theirs;
  const int gain = std::min(amount, amountOf(monster.maxHpOr(1)) - amountOf(monster.hp()));
  if (gain <= 0) return 0;
  monster.hp(monster.hp() + gain);
  battle.tell(BattleEvent::HEAL, monster, {{"amount"_n, gain}, {"hp"_n, monster.hp()}, {"anim"_n, orAbsent(anim)}});
  return gain;
}

// Status and Leech Seed are removed before the HP goes. The loss equals the HP at that moment,
// which always brings it to zero, and no line is said.
void Hits::selfdestructUser(Monster attacker) {
  attacker.cure();
  Volatile::of(attacker).leechSeed().clear();
  hurt(attacker, attacker.hp());
}

// Returns whether the stage moved. At the limit it says so and returns false; otherwise the event
// carries the applied change, which may be smaller than the one asked for.
bool Hits::changeStage(const Monster& target, const std::string& stat, int stages) {
  if (const auto theirs = battle.byMod<bool>("changeStage"_n, target, stat, stages)) return *theirs;
  const std::string name = Battle::monName(target);
  const int applied = Effects::applyStage(battle.stagesOf(target), stat, stages);
  if (applied == 0) {
    battle.say(formatText("%s's %s won't %s anymore!", name, Effects::statName(stat), stages > 0 ? "rise" : "drop"));
    return false;
  }
  battle.tell(BattleEvent::STAGE, target,
              {{"stat"_n, stat}, {"stages"_n, applied}, {"text"_n, Effects::stageMessage(name, stat, applied)}});
  return true;
}

// Mist stops only drops that come from another monster. Raises, and drops a monster brings on
// itself, go straight to changeStage. A blocked drop returns false, just like one that met the
// limit, but with its own line.
bool Hits::changeStageAgainstMist(const Monster& attacker, const Monster& target, const std::string& stat, int stages) {
  if (target.is(attacker) || stages >= 0 || !Volatile::peek(target).mist()) return changeStage(target, stat, stages);
  battle.sayOf(target, "'s protected by MIST.");
  return false;
}

}  // namespace kirvane::gen2
