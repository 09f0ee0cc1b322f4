/*
 * Works out the numbers a turn is decided by: stats with their badge boosts, speed, priority, held
 * effects and who goes first. `battleStat`, `effectiveSpeed` and `movePriority` ask the mods
 * first, and an answer from them replaces the whole calculation. `orderOf` draws on the rest,
 * going from priority to held items to speed and at last to a coin toss. The methods are const but
 * some roll the battle's dice, so an added, dropped or reordered call changes every roll after it.
 */
#include "battle/gen2/rules/BattleStats.h"

#include "base/Numbers.h"
#include "battle/gen2/rules/Damage.h"
#include "hooks/Runtime.h"
#include "kirvane/Stats.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

namespace {

struct NumberById {
  std::string_view id;
  int number;
};
constexpr int SPECIAL_BADGE = 7;
// Badges are numbered from 1. Accuracy and evasion have no row, so no badge raises them.
constexpr NumberById BADGE_STAT_BOOSTS[] = {{battleStats::ATTACK, 1},
                                            {battleStats::DEFENSE, 5},
                                            {battleStats::SPEED, 3},
                                            {battleStats::SPECIAL_ATTACK, SPECIAL_BADGE},
                                            {battleStats::SPECIAL_DEFENSE, SPECIAL_BADGE}};

// By badge: this region's eight, then the other's.
constexpr std::string_view BADGE_TYPE_BOOSTS[] = {"FLYING", "BUG",          "NORMAL", "GHOST", "STEEL",    "FIGHTING",
                                                  "ICE",    "DRAGON",       "ROCK",   "WATER", "ELECTRIC", "GRASS",
                                                  "POISON", "PSYCHIC_TYPE", "FIRE",   "GROUND"};

constexpr NumberById PRIORITY[] = {{"EFFECT_PRIORITY_HIT", 1}, {"EFFECT_PROTECT", 3},      {"EFFECT_ENDURE", 3},
                                   {"EFFECT_COUNTER", -1},     {"EFFECT_MIRROR_COAT", -1}, {"EFFECT_FORCE_SWITCH", -1}};

// Capped before and after the eighth is added: 100 gives 112, while 900 would give 1012 and ends
// at 999.
int boostStat(int value) {
  const int within = std::min(value, Damage::MAX_STAT_VALUE);
  return std::min(within + within / 8, Damage::MAX_STAT_VALUE);
}

// The cartridge tests what its comparison of the special attack with 999 has left over, in place of the badge's bit.
bool boostsSpecialDefense(int boostedSpecialAttack) {
  // 999 itself would come out even below and be refused, so it is answered here.
  if (boostedSpecialAttack >= Damage::MAX_STAT_VALUE) return true;
  const int borrow = boostedSpecialAttack % 256 < Damage::MAX_STAT_VALUE % 256;
  // The high bytes are subtracted with the borrow of the low ones, and an odd result grants the
  // boost. 225 gives 0 - 3 - 1 = -4, so no; 236 gives 0 - 3 - 0 = -3, so yes. The differences are
  // often negative, where a plain % would yield -1 and never match.
  return flooredMod(boostedSpecialAttack / 256 - Damage::MAX_STAT_VALUE / 256 - borrow, 2) == 1;
}

}  // namespace

bool BattleStats::badgesCountFor(const Monster& monster) const {
  return battle.sideOf(monster) == Camp::player && !battle.fields().inBattleTowerBattle();
}

int BattleStats::battleStat(const Monster& monster, const std::string& stat) const {
  if (const auto theirs = battle.byMod<int>("battleStat"_n, monster, stat)) return *theirs;
  const auto own = [&](std::string_view key) { return monster.stats().get(Value(key)).integer(1); };
  const NumberById* badge = rowWithId(BADGE_STAT_BOOSTS, stat);
  // Special defence needs the badge and also the test on the special attack after its boost,
  // whatever its own value. A special attack of 200 becomes 225 and denies it; 210 becomes 236 and
  // grants it.
  const bool boosted =
      badge && badgesCountFor(monster) && Badges::hasNevra(battle.save(), badge->number) &&
      (stat != battleStats::SPECIAL_DEFENSE || boostsSpecialDefense(boostStat(own(battleStats::SPECIAL_ATTACK))));
  return boosted ? boostStat(own(stat)) : own(stat);
}

bool BattleStats::badgeTypeBoost(const Monster& attacker, const std::string& moveType) const {
  const int at = std::ranges::find(BADGE_TYPE_BOOSTS, moveType) - std::begin(BADGE_TYPE_BOOSTS);
  if (at == std::ssize(BADGE_TYPE_BOOSTS) || !badgesCountFor(attacker)) return false;
  // Places 0 to 7 are badges 1 to 8 of the first region, and place 8 is badge 1 of the second:
  // GHOST at 3 asks for badge 4, WATER at 9 for badge 2.
  return at < 8 ? Badges::hasNevra(battle.save(), at + 1) : Badges::hasAmbrel(battle.save(), at - 7);
}

bool BattleStats::screenActive(const Monster& defender, bool physical) const {
  // Asking creates the side's table of screens if there is none yet.
  const SideScreens screens = battle.fields().screens(battle.sideOf(defender));
  return physical ? screens.reflect().positive() : screens.lightScreen().positive();
}

int BattleStats::effectiveSpeed(const Monster& monster) const {
  if (const auto theirs = battle.byMod<int>("effectiveSpeed"_n, monster)) return *theirs;
  // The badge boost comes first, then the stage, then the penalty of a status. A mod's
  // `battleStat` still passes through the last two; its `effectiveSpeed` skips them.
  const int speed =
      Stats::applyStage(battleStat(monster, battleStats::SPEED), battle.stagesOf(monster).of(battleStats::SPEED));
  return Status::penalized(battle.data(), monster, battleStats::SPEED, speed);
}

int BattleStats::movePriority(const std::string& move) const {
  if (const auto theirs = battle.byMod<int>("movePriority"_n, orAbsent(move))) return *theirs;
  // Known by its id, so its effect is not looked up in the table.
  if (move == knownMoves::LATE_THROW) return -1;
  const NumberById* row = rowWithId(PRIORITY, battle.moveDef(move).effect());
  return row ? row->number : 0;
}

Camp BattleStats::orderOf(const std::string& playerMove, const std::string& enemyMove) const {
  // Only for unequal numbers, as a tie would go to the enemy.
  const auto higher = [](int player, int enemy) { return player > enemy ? Camp::player : Camp::enemy; };
  if (const int ours = movePriority(playerMove), theirs = movePriority(enemyMove); ours != theirs)
    return higher(ours, theirs);
  // Both effects are fetched before either is rolled for. The enemy's is rolled first, so it wins
  // when both would strike, and the player's is rolled only if the enemy's fails.
  const HeldEffect players = heldEffect(battle.player(), "priority"), enemys = heldEffect(battle.enemy(), "priority");
  if (heldEffectStrikes(enemys, "HELD_FIRST_MOVE")) return Camp::enemy;
  if (heldEffectStrikes(players, "HELD_FIRST_MOVE")) return Camp::player;
  if (const int ours = effectiveSpeed(battle.player()), theirs = effectiveSpeed(battle.enemy()); ours != theirs)
    return higher(ours, theirs);
  return battle.dice().below(2) == 0 ? Camp::player : Camp::enemy;
}

BattleStats::HeldEffect BattleStats::heldEffect(const Monster& monster, const std::string& trigger) const {
  const Table item = battle.itemDef(monster.item().value_or(""));
  const HeldEffect own{item.get("heldEffect"_n).text(), amountOf(item.get("heldParameter"_n))};
  // Without a hook the context is never built.
  if (!Runtime::wantsHook("held_item.trigger"_n)) return own;
  // The default answer reads the context and not `own`, so a change a mod makes there before
  // passing it on takes effect.
  const auto asGiven = [](const Values& given) {
    return Values{Table(given[0]).get("effect"_n), Table(given[0]).get("parameter"_n)};
  };
  const Table context = battle.payload({{"mon"_n, monster},
                                        {"item"_n, orAbsent(monster.item())},
                                        {"def"_n, item},
                                        {"effect"_n, orAbsent(own.effect)},
                                        {"parameter"_n, own.parameter},
                                        {"trigger"_n, trigger.empty() ? "check" : trigger}});
  const Values answer = Runtime::call("held_item.trigger"_n, asGiven, {context});
  // Any effect that is not a text means none, and the parameter goes with it.
  if (answer[0].kind() != Kind::text) return {};
  // A parameter that is no number falls back to the item's own, and a negative one becomes 0.
  return {answer[0].text(), amountOf(answer[1].numeric().value_or(own.parameter))};
}

bool BattleStats::heldEffectStrikes(const HeldEffect& held, std::string_view effect) const {
  // The effect is compared first, so an item without it costs no roll. A parameter of 60 strikes
  // on a byte below 60, and 0 on none.
  return held.effect == effect && battle.dice().byte() < held.parameter;
}

std::string BattleStats::heldItemName(const Monster& monster, std::string_view otherwise) const {
  return battle.itemDef(monster.item().value_or("")).get("name"_n).text(otherwise);
}

}  // namespace kirvane::gen2
