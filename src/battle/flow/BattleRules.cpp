/*
 * Answers a battle's questions about moves, balls, status, accuracy, damage and catching. Most of
 * them first let a mod replace the whole method through `byMod`; accuracy, damage and catching
 * then go to a hook if one is wanted, and to the built-in rule if not. A hook is given the
 * built-in rule as a function that works from the values passed to it, so a mod can change them
 * and still use the rule. The hooks' answers are checked before the battle acts on them.
 */
#include "battle/flow/BattleRules.h"

#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/moves/MoveEffects.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

// What the hooks of accuracy and damage are given. Mods may hand on another.
struct Strike : Record {
  using Record::Record;
  static Strike of(const BattleState& battle, const MoveDef& move, const Battler& user, const Battler& target,
                   const DamageOptions& options = {}) {
    // The accessors below read the same keys, and mods know them by these names, so a key cannot
    // be renamed in one place alone.
    return Strike(make({{"battle"_n, battle.face()},
                        {"ruleset"_n, battle.ruleset()},
                        {"move"_n, move},
                        {"user"_n, user},
                        {"target"_n, target},
                        {"opts"_n, options},
                        {"rng"_n, battle.rng()}}));
  }
  // For a context that comes back through a hook and may have been changed or replaced. The rules
  // need a move and a monster on both sides, so a context without them is refused before a rule
  // runs.
  static Strike handedOn(const Value& context) {
    const Strike strike(context);
    if (strike.move().absent() || strike.user().mon().absent() || strike.target().mon().absent())
      throw Error("it lacks the move or a battler");
    return strike;
  }
  Ruleset ruleset() const { return Ruleset(get("ruleset"_n)); }
  MoveDef move() const { return MoveDef(get("move"_n)); }
  Battler user() const { return Battler(get("user"_n)); }
  Battler target() const { return Battler(get("target"_n)); }
  DamageOptions options() const { return DamageOptions(get("opts"_n)); }
  Rng rng() const { return Rng(get("rng"_n)); }
};

// Shared by `catchAttempt` and `catchChance`, which must agree on whether a mod decides.
constexpr Name CATCH_RATE{"catch.rate"};

}  // namespace

// Only the move's id is read from the argument, which is why `BattleTurn` can pass an action in
// place of a move slot.
MoveDef BattleRules::moveDef(const Table& moveInst) const {
  if (const auto move = battle_.byMod<MoveDef>("moveDef"_n, moveInst)) return *move;
  return MoveDef::in(battle_.data(), MoveSlot(moveInst).id());
}

EffectRecord BattleRules::effectRecord(const std::string& effect) const {
  if (const auto record = battle_.byMod<EffectRecord>("effectRecord"_n, effect)) return *record;
  return MoveEffects::recordFor(battle_.data(), effect);
}

BallRecord BattleRules::ballDef(const std::string& ball) const {
  if (const auto record = battle_.byMod<BallRecord>("ballDef"_n, ball)) return *record;
  return Catching::ballDef(battle_.data(), ball);
}

// A mod's answer is taken as a plain value so that it can also say "no label": anything but text
// gives none, and the built-in label is not asked for.
std::optional<std::string> BattleRules::statusLabel(const Monster& mon) const {
  if (const auto label = battle_.byMod<Value>("statusLabel"_n, mon))
    return label->kind() == Kind::text ? std::optional(label->text()) : std::nullopt;
  return Status::hudLabelFor(battle_.basics().statuses(), mon.status());
}

bool BattleRules::accuracyRoll(const MoveDef& move, const Battler& user, const Battler& target) const {
  static constexpr Name HOOK{"battle.accuracy"};
  if (const auto hits = battle_.byMod<bool>("accuracyRoll"_n, move, user, target)) return *hits;
  if (!Runtime::wantsHook(HOOK)) return Damage::accuracyRoll(battle_.ruleset(), move, user, target, battle_.rng());

  // Reads everything from the strike and nothing from the arguments of the method, so a target or
  // ruleset changed by a mod counts.
  const auto builtIn = [](const Values& given) {
    const Strike strike = Strike::handedOn(given[0]);
    return Values{Damage::accuracyRoll(strike.ruleset(), strike.move(), strike.user(), strike.target(), strike.rng())};
  };
  // Were no answer a miss, a mod that forgets to give one would make every battle endless.
  const auto isGiven = [](const Values& answer) { return !answer[0].absent(); };
  return askMods(HOOK, builtIn, {Strike::of(battle_, move, user, target)}, isGiven)[0].truthy();
}

Blow BattleRules::computeDamage(const Battler& user, const Battler& target, const MoveDef& move,
                                const DamageOptions& options) const {
  static constexpr Name HOOK{"battle.damage"};
  // An answer that does not read as a blow is passed over, and the question goes on to the hook or
  // the built-in rule.
  if (const auto answer = battle_.byMod<Values>("computeDamage"_n, user, target, move, options))
    if (const auto blow = Blow::fromAnswer(*answer)) return *blow;
  // The draws come from the battle's own generator, also for callers that pass no options.
  const DamageOptions drawing = options.withRng(battle_.rng());
  if (!Runtime::wantsHook(HOOK)) return Damage::compute(battle_.ruleset(), user, target, move, drawing);

  const auto builtIn = [this](const Values& given) {
    const Strike strike = Strike::handedOn(given[0]);
    // The generator is supplied again because these options may be a mod's own.
    const DamageOptions theirs = strike.options().withRng(battle_.rng());
    return Damage::compute(strike.ruleset(), strike.user(), strike.target(), strike.move(), theirs).answer();
  };
  const auto isBlow = [](const Values& answer) { return Blow::fromAnswer(answer).has_value(); };
  // `isBlow` is what allows the dereference: it accepts only answers that can be read back as a
  // blow.
  return *Blow::fromAnswer(askMods(HOOK, builtIn, {Strike::of(battle_, move, user, target, drawing)}, isBlow));
}

// Takes the record from `ballDef`, so a mod that replaces a ball's record changes both the attempt
// and the chance shown.
BallThrow BattleRules::throwAt(const std::string& ball, const Monster& mon, const Species& species,
                               std::optional<int> rateOverride) const {
  return {ball, mon, species, rateOverride, ballDef(ball), battle_.basics().statuses(), battle_.face()};
}

CatchResult BattleRules::catchAttempt(const std::string& ball, std::optional<int> rateOverride) const {
  if (const auto answer = battle_.byMod<Values>("catchAttempt"_n, ball, rateOverride))
    return CatchResult::fromAnswer(*answer);
  const Battler enemy = battle_.enemy();
  if (!Runtime::wantsHook(CATCH_RATE))
    return Catching::attempt(throwAt(ball, enemy.mon(), enemy.def(), rateOverride), battle_.rng());

  // The values are told apart by position: ball, monster, species, options. The call at the end
  // passes them in the same order, and both must change together.
  const auto builtIn = [this](const Values& given) {
    const Table options(given[3]);
    const Value rate = options.get("rateOverride"_n);
    // Anything but a number means no override, while 0 is a number and stays an override of 0.
    const auto theirRate = rate.kind() == Kind::number ? std::optional(rate.integer()) : std::nullopt;
    const BallThrow thrown = throwAt(given[0].text(), Monster(given[1]), Species(given[2]), theirRate);
    return Catching::attempt(thrown, Rng(options.get("rng"_n))).answer();
  };
  const Table options =
      Table::make({{"rng"_n, battle_.rng()}, {"rateOverride"_n, orAbsent(rateOverride)}, {"battle"_n, battle_.face()}});
  // An answer without a first value does not count as given, so a forgetful mod is not taken to
  // have decided the throw.
  const auto isGiven = [](const Values& answer) { return !answer[0].absent(); };
  return CatchResult::fromAnswer(askMods(CATCH_RATE, builtIn, {ball, enemy.mon(), enemy.def(), options}, isGiven));
}

// Only the built-in rule can be put as a percentage. With a hook in place the outcome rests on a
// mod's code, so there is no figure to give. No generator is passed, so asking does not use up a
// draw.
std::optional<double> BattleRules::catchChance(const std::string& ball, std::optional<int> rateOverride) const {
  if (Runtime::wantsHook(CATCH_RATE)) return std::nullopt;
  return Catching::chance(throwAt(ball, battle_.enemy().mon(), battle_.enemy().def(), rateOverride));
}

}  // namespace kirvane
