/*
 * Shows the battle and its rules to mods as one object with named methods. Each entry in the table
 * at the end wraps a C++ function so that it takes a list of loose values and answers with one.
 * Where a signature can be translated type by type, rule builds the wrapper from the function
 * pointer; where options, optional numbers or several answers are involved, a function written by
 * hand does the work. Rule classes hold nothing but a reference to the battle, so a wrapper makes
 * one for the call and drops it afterwards.
 */
#include "base/Method.h"
#include "battle/gen2/Battle.h"
#include "battle/gen2/ai/EnemyChoice.h"
#include "battle/gen2/moves/MoveUse.h"
#include "battle/gen2/moves/Transformation.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Hits.h"
#include "battle/gen2/rules/Statuses.h"
#include "battle/gen2/turn/EndOfTurn.h"
#include "battle/gen2/turn/Escape.h"
#include "battle/gen2/turn/Experience.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/ItemsInBattle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Obedience.h"
#include "battle/gen2/turn/Switching.h"
#include "battle/gen2/turn/Turn.h"
#include "kirvane/gen2/Badges.h"

namespace kirvane::gen2 {

namespace {

using BattleMethod = ObjectClass::Method;

// Turns a single C++ answer into a value: a camp becomes its word, a string passes through
// orAbsent, and the rest must convert to Value by itself. The branches are chosen at compile time,
// so a type needs to fit only its own branch.
template <class Answer>
Value answerForMods(const Answer& answer) {
  if constexpr (std::is_same_v<Answer, Camp>)
    return wordOf(answer);
  else if constexpr (std::is_same_v<Answer, std::string>)
    return orAbsent(answer);
  else
    return answer;
}

// Converts the arguments to the types in Given, runs the function and translates its answer. A
// function that returns void needs the separate branch, since a void result cannot be passed on to
// answerForMods.
template <class... Given, class Run>
Values answering(const Values& arguments, Run run) {
  return callWith<Given...>(arguments, [&](auto&&... given) {
    if constexpr (std::is_void_v<decltype(run(given...))>)
      run(given...);
    else
      return answerForMods(run(given...));
  });
}

// Gives the object a rule is called on. For Battle itself that is a reference to the very battle,
// which decltype(auto) preserves; plain auto would try to copy it. For a rule class it is a
// temporary that lives until the call is over. The cast is unchecked and relies on the object
// being a Battle, which holds because Battle's constructor passes this table to Object.
template <class Subject>
decltype(auto) subjectOf(Object& object) {
  if constexpr (std::is_same_v<Subject, Battle>)
    return static_cast<Battle&>(object);
  else
    return Subject(static_cast<Battle&>(object));
}

// To mods, every subject's rules are methods of the battle.
template <class Subject, class Answer, class... Given>
BattleMethod rule(Answer (Subject::*function)(Given...)) {
  // The compiler reads class, answer and parameters off the pointer: &Battle::emit gives Subject
  // Battle and one Given, Table. Two things get lost on the way. An overloaded name such as
  // Battle::tell cannot be deduced, and default arguments are not part of a pointer's type, so
  // each parameter is converted from the mod's arguments.
  return [function](Object& battle, const Values& arguments) {
    return answering<Given...>(arguments,
                               [&](auto&&... given) { return (subjectOf<Subject>(battle).*function)(given...); });
  };
}

// Pointers to const methods are a type of their own and do not match the overload above;
// Battle::rollBelow and Battle::sideOf come through here.
template <class Subject, class Answer, class... Given>
BattleMethod rule(Answer (Subject::*function)(Given...) const) {
  return [function](Object& battle, const Values& arguments) {
    return answering<Given...>(arguments,
                               [&](auto&&... given) { return (subjectOf<Subject>(battle).*function)(given...); });
  };
}

// For static functions such as Battle::findMove and Volatile::of. The battle the mod calls on is
// ignored, so whatever the function needs must be among the arguments.
template <class Answer, class... Given>
BattleMethod rule(Answer (*function)(Given...)) {
  return [function](Object&, const Values& arguments) { return answering<Given...>(arguments, function); };
}

// Passes the raw values on, so the function itself decides how to read each one and how many
// answers to give.
BattleMethod byHand(Values (*function)(Battle&, const Values&)) {
  return [function](Object& battle, const Values& given) { return function(static_cast<Battle&>(battle), given); };
}

// Keeps "not given" apart from 0, which a plain integer() with a fallback could not do. Text does
// not count as a number, even when it is made of digits.
std::optional<int> numberGiven(const Value& value) {
  return value.kind() == Kind::number ? std::optional(value.integer()) : std::nullopt;
}

// Takes attacker, defender, move and a table of options. Power and id come from the move unless
// the options name others, so a mod can strike with the same move at another power. Two answers go
// back: the damage and the full record.
Values hitOnceForMods(Battle& battle, const Values& given) {
  const BattleMove move(given[2]);
  const Table options(given[3]);
  const DamageInfo hit =
      Hits(battle).hitOnce(Monster(given[0]), Monster(given[1]), move, options.get("power"_n).integer(move.power()),
                           options.get("moveId"_n).text(move.id()));
  return {hit.damage, hit.record()};
}

Values dealDamageForMods(Battle& battle, const Values& given) {
  const Table options(given[3]);
  // Three cases matter here: true and false settle the critical hit as given, while an absent
  // value becomes nullopt and leaves it open. Reading truthy() alone would turn "not given" into a
  // plain no.
  const Value critical = options.get("critical"_n);
  const Blow blow{BattleMove(options.get("move"_n)), options.get("moveId"_n).text(),
                  critical.absent() ? std::nullopt : std::optional(critical.truthy()),
                  numberGiven(options.get("effectiveness"_n)), options.get("kind"_n).text()};
  return {Hits(battle).dealDamage(Monster(given[0]), Monster(given[1]), amountOf(given[2]), blow)};
}

Values sayForMods(Battle& battle, const Values& given) {
  // Uses shown() and not text(), so a mod may pass a value that is not text.
  battle.say(given[0].shown());
  return {};
}

Values healForMods(Battle& battle, const Values& given) {
  // The third argument is a table of options, from which only anim is read.
  return {Hits(battle).heal(Monster(given[0]), amountOf(given[1]), Table(given[2]).get("anim"_n).text())};
}

Values accuracyRollForMods(Battle& battle, const Values& given) {
  // The fourth argument is an optional number; anything that is not a number arrives as nullopt.
  return {Hits(battle).accuracyRoll(BattleMove(given[0]), Monster(given[1]), Monster(given[2]), numberGiven(given[3]))};
}

Values applyConfusionForMods(Battle& battle, const Values& given) {
  // The optional number stands between the two monsters, so a mod that wants to name the second
  // one without a number has to leave a gap in that place.
  return {Statuses(battle).applyConfusion(Monster(given[0]), numberGiven(given[1]), Monster(given[2]))};
}

Values heldEffectForMods(Battle& battle, const Values& given) {
  const auto held = BattleStats(battle).heldEffect(Monster(given[0]), given[1].text());
  // The effect and its parameter go back as two separate values, not as a record.
  return {orAbsent(held.effect), held.parameter};
}

Values useMoveForMods(Battle& battle, const Values& given) {
  // useMove takes the battle as its first parameter, which a mod does not pass; it is filled in
  // here from the object the method is called on.
  MoveUse::useMove(battle, Monster(given[0]), Monster(given[1]), given[2].text());
  return {};
}

Values useBattleItemForMods(Battle& battle, const Values& given) {
  const Result<void> used = ItemsInBattle(battle).useBattleItem(given[0].text());
  // Success is a single true; failure is false followed by the message that explains it.
  return used ? Values{true} : Values{false, used.message()};
}

Values tryRunForMods(Battle& battle, const Values& given) {
  return {Escape(battle).tryRun(numberGiven(given[0]))};
}

Values hiddenPowerForMods(Battle&, const Values& given) {
  const auto hidden = EnemyChoice::hiddenPower(Monster(given[0]));
  // Answers with power and type, or with no values at all when there is no result.
  return hidden ? Values{hidden->power, hidden->type} : Values{};
}

Values hasBadgeForMods(Battle& battle, const Values& given) {
  // The first argument picks the set of badges: exactly "ambrelBadges" selects one, and any other
  // text the other. The second names the badge, which is looked up in the battle's own save.
  return {Badges::has(battle.save(), given[0].text() == "ambrelBadges", given[1].text())};
}

Values matchupsForMods(Battle& battle, const Values& given) {
  // Hands out the chart as a list, since Matchups is a C++ class. It depends on the defender: an
  // identified one gets the reduced chart.
  return {battle.matchupsAgainst(Monster(given[0])).list()};
}

Values cancelBideForMods(Battle&, const Values& given) {
  Volatile::of(Monster(given[0])).endBide();
  return {};
}

Values consumeLockOnForMods(Battle&, const Values& given) {
  return {Volatile::of(Monster(given[0])).lockOn().take()};
}

}  // namespace

const ObjectClass& Battle::type() {
  // Built once per thread, when that thread makes its first battle, and kept until the thread
  // ends. The names on the left are what mods call, so changing one breaks those mods, while the
  // C++ function behind it can be renamed freely. A few differ from their function: switch and
  // volatile are C++ keywords, so they stand for switchTo and Volatile::of.
  static thread_local const ObjectClass shown({
      {"emit"_n, rule(&Battle::emit)},
      {"takeEvents"_n, rule(&Battle::takeEvents)},
      {"endBattle"_n, rule(&Battle::endBattle)},
      {"roller"_n, rule(&Battle::roller)},
      {"rollBelow"_n, rule(&Battle::rollBelow)},
      {"sideOf"_n, rule(&Battle::sideOf)},
      {"syncSides"_n, rule(&Battle::syncSides)},
      {"sideRecord"_n, rule(&Battle::sideRecord)},
      {"monName"_n, rule(&Battle::monName)},
      {"moveDef"_n, rule(&Battle::moveDef)},
      {"itemDef"_n, rule(&Battle::itemDef)},
      {"speciesDef"_n, rule(&Battle::speciesDef)},
      {"findMove"_n, rule(&Battle::findMove)},
      {"moveOrder"_n, rule(&Battle::moveOrder)},
      {"markMissed"_n, rule(&Battle::markMissed)},
      {"clearVolatile"_n, rule(&Battle::clearVolatile)},
      {"clearAllVolatiles"_n, rule(&Battle::clearAllVolatiles)},
      {"battleStat"_n, rule(&BattleStats::battleStat)},
      {"badgeTypeBoost"_n, rule(&BattleStats::badgeTypeBoost)},
      {"screenActive"_n, rule(&BattleStats::screenActive)},
      {"effectiveSpeed"_n, rule(&BattleStats::effectiveSpeed)},
      {"movePriority"_n, rule(&BattleStats::movePriority)},
      {"orderOf"_n, rule(&BattleStats::orderOf)},
      {"vanillaAccuracyRoll"_n, rule(&Hits::vanillaAccuracyRoll)},
      {"moveAccuracy"_n, rule(&Hits::moveAccuracy)},
      {"aiRandomFail"_n, rule(&Hits::aiRandomFail)},
      {"selfdestructUser"_n, rule(&Hits::selfdestructUser)},
      {"changeStage"_n, rule(&Hits::changeStage)},
      {"changeStageAgainstMist"_n, rule(&Hits::changeStageAgainstMist)},
      {"safeguarded"_n, rule(&Statuses::safeguarded)},
      {"statusRefusedByType"_n, rule(&Statuses::statusRefusedByType)},
      {"applyStatus"_n, rule(&Statuses::applyStatus)},
      {"tickStatus"_n, rule(&Statuses::tickStatus)},
      {"canAct"_n, rule(&Statuses::canAct)},
      {"confusionSelfHit"_n, rule(&Statuses::confusionSelfHit)},
      {"lockedInMove"_n, rule(&MoveLocks::lockedInMove)},
      {"fightLockedMove"_n, rule(&MoveLocks::fightLockedMove)},
      {"forcedMove"_n, rule(&MoveLocks::forcedMove)},
      {"moveDisabled"_n, rule(&MoveLocks::moveDisabled)},
      {"hasUsableMoves"_n, rule(&MoveLocks::hasUsableMoves)},
      {"usableMoves"_n, rule(&MoveLocks::usableMoves)},
      {"takeTurn"_n, rule(&Turn::takeTurn)},
      {"tickWeather"_n, rule(&EndOfTurn::tickWeather)},
      {"tickSeedAndCurse"_n, rule(&EndOfTurn::tickSeedAndCurse)},
      {"tickWrap"_n, rule(&EndOfTurn::tickWrap)},
      {"tickHeldItem"_n, rule(&EndOfTurn::tickHeldItem)},
      {"tickFutureSight"_n, rule(&EndOfTurn::tickFutureSight)},
      {"tickPerish"_n, rule(&EndOfTurn::tickPerish)},
      {"tickScreens"_n, rule(&EndOfTurn::tickScreens)},
      {"tickCounters"_n, rule(&EndOfTurn::tickCounters)},
      {"resolveFaints"_n, rule(&Faints::resolveFaints)},
      {"faintHappiness"_n, rule(&Faints::faintHappiness)},
      {"printWinLossText"_n, rule(&Faints::printWinLossText)},
      {"awardPrizeMoney"_n, rule(&Faints::awardPrizeMoney)},
      {"runRoll"_n, rule(&Escape::runRoll)},
      {"runRollVanilla"_n, rule(&Escape::runRollVanilla)},
      {"enemyFled"_n, rule(&Escape::enemyFled)},
      {"noEscapeBattleType"_n, rule(&Escape::noEscapeBattleType)},
      {"tryEnemyFlee"_n, rule(&Escape::tryEnemyFlee)},
      {"obedienceLevel"_n, rule(&Obedience::obedienceLevel)},
      {"checkObedience"_n, rule(&Obedience::checkObedience)},
      {"shiftSwitch"_n, rule(&Switching::shiftSwitch)},
      {"switchLocked"_n, rule(&Switching::switchLocked)},
      {"resetParticipants"_n, rule(&Switching::resetParticipants)},
      {"checkAmuletCoin"_n, rule(&Switching::checkAmuletCoin)},
      {"breakTrapsOnSend"_n, rule(&Switching::breakTrapsOnSend)},
      {"spikesDamage"_n, rule(&Switching::spikesDamage)},
      {"checkBerserkGene"_n, rule(&ItemsInBattle::checkBerserkGene)},
      {"awardExperience"_n, rule(&Experience::awardExperience)},
      {"caught"_n, rule(&Experience::caught)},
      {"isOutsider"_n, rule(&Experience::isOutsider)},
      {"resolveForget"_n, rule(&Experience::resolveForget)},
      {"declineForget"_n, rule(&Experience::declineForget)},
      {"enemyTrySwitchOrItem"_n, rule(&EnemyChoice::enemyTrySwitchOrItem)},
      {"enemyMove"_n, rule(&EnemyChoice::enemyMove)},
      {"vanillaEnemyMove"_n, rule(&EnemyChoice::vanillaEnemyMove)},
      {"smartAiState"_n, rule(&EnemyChoice::smartAiState)},
      {"playerMatchupScore"_n, rule(&EnemyChoice::playerMatchupScore)},
      {"switch"_n, rule(&Switching::switchTo)},
      {"volatile"_n, rule(&Volatile::of)},
      {"untransform"_n, rule(&Transformation::undo)},
      {"matchupsAgainst"_n, byHand(matchupsForMods)},
      {"hitOnce"_n, byHand(hitOnceForMods)},
      {"dealDamage"_n, byHand(dealDamageForMods)},
      {"say"_n, byHand(sayForMods)},
      {"heal"_n, byHand(healForMods)},
      {"accuracyRoll"_n, byHand(accuracyRollForMods)},
      {"applyConfusion"_n, byHand(applyConfusionForMods)},
      {"heldEffect"_n, byHand(heldEffectForMods)},
      {"useMove"_n, byHand(useMoveForMods)},
      {"useBattleItem"_n, byHand(useBattleItemForMods)},
      {"tryRun"_n, byHand(tryRunForMods)},
      {"hiddenPower"_n, byHand(hiddenPowerForMods)},
      {"hasBadge"_n, byHand(hasBadgeForMods)},
      {"cancelBide"_n, byHand(cancelBideForMods)},
      {"consumeLockOn"_n, byHand(consumeLockOnForMods)},
  });
  return shown;
}

}  // namespace kirvane::gen2
