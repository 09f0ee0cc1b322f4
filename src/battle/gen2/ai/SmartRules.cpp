/*
 * Judges a move by its effect, for the layer that weighs the whole board. smartScore looks the
 * effect up in SMART_RULES, wraps the Scoring in a Judging that adds health, speed and stage
 * helpers, and returns what the rule found for it adds. Negative amounts speak for the move and
 * positive ones against it. Rules only read the board but do draw from the dice, so moving a test
 * across a roll changes the draws that follow.
 */
#include "base/Tables.h"
#include "battle/gen2/ai/Ai.h"
#include "battle/gen2/ai/Scoring.h"
#include "battle/gen2/rules/Matchups.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

namespace {

using battleStats::ACCURACY, battleStats::ALL, battleStats::ATTACK, battleStats::EVASION, battleStats::SPECIAL_DEFENSE;
constexpr int NEUTRAL = Matchups::NEUTRAL;

// What a monster has left. Every "at least" fails where its HP are not known.
struct HpLeft {
  // Tests multiply instead of dividing, so nothing is rounded: of 101 HP, 51 is at least half (102
  // >= 101) and 50 is not. Mind the negated form: `!quarter()` also holds when the HP are unknown.
  std::optional<int> hp;
  int most;
  bool atLeast(int over) const { return hp && most > 0 && *hp * over >= most; }
  bool full() const { return atLeast(1); }
  bool half() const { return atLeast(2); }
  bool quarter() const { return atLeast(4); }
};

// "Own" is the monster that chooses, "foe" the player's.
struct Judging : Scoring {
  explicit Judging(const Scoring& scoring) : Scoring(scoring) {}
  // These members are worked out from `board`, which the base has already copied by then, so they
  // hold for this one judgement only.
  HpLeft own{board.enemyHp().known(), board.enemyMaxHp().value()};
  HpLeft foe{board.playerHp().known(), board.playerMaxHp().value()};
  bool faster = board.enemyFaster().present();
  bool foeIsFresh = !board.playerTurns().positive();
  std::string lastMove = board.playerLastMove().value();

  int stage(const char* stat) const { return StatStages(board.stages().raw()).of(stat); }
  int foeStage(const char* stat) const { return StatStages(board.playerStages().raw()).of(stat); }
  bool knows(const char* effect) const { return Table(board.knownEffects().raw()).get(Value(effect)).truthy(); }
  TypeIds foeTypes() const { return typeIds(Table(board.playerTypes().raw())); }
  bool foeIs(const char* type) const { return isListed(Table(board.playerTypes().raw()), type); }
  // Three stages lost in own accuracy or three gained in the foe's evasion are each enough; the
  // two are not added up.
  bool aimIsPoor() const { return stage(ACCURACY) <= -3 || foeStage(EVASION) >= 3; }
  // An unknown score reads as the base and so does not count as bad.
  bool matchupIsBad() const { return board.playerMatchupScore().value(Ai::BASE_SWITCH_SCORE) < Ai::BASE_SWITCH_SCORE; }
  bool lastMoveIsUseful() const {
    return isAmong(lastMove, {"FIRE_BLAST", "SACRED_FLAME", "SURF", "MILL_RACE", "BLIZZARD", "HOAR_FROST",
                              "THUNDERBOLT", "THUNDER", "DEEP_THOUGHT", "EARTHQUAKE", "HEADLONG", "ALL_OUT", "LULLABY",
                              "SPORE_PUFF", "POCKET_WATCH", "TOXIC", "RECOVER", "VUZEDARURE", "HALF_AND_HALF"});
  }
};
using J = const Judging&;

// Sleep gains worth only with a follow-up move that feeds on it, and then in half the draws.
int sleepRule(J j) {
  return j.knows("EFFECT_DREAM_EATER") || j.knows("EFFECT_BAD_DREAMS") ? j.roll(50, -2, 0) : 0;
}
// Slow damage needs time, so a foe below half its HP speaks against it.
int slowHarmRule(J j) {
  return j.foe.half() ? 0 : 1;
}
// Away from full HP the screen is held back in 92 of 100 draws.
int screenRule(J j) {
  return j.own.full() ? 0 : j.roll(8, 0, 1);
}
int lastResortRule(J j) {
  return j.own.quarter() ? 1 : 0;
}
int charmRule(J j) {
  return j.foeIsFresh ? j.roll(79, -1, 0) : j.roll(20, 0, 1);
}
// An unknown matchup gives 0, whereas a known one that is not bad gives 1: there is no reason to
// leave.
int leaveRule(J j) {
  return j.board.playerMatchupScore().present() && !j.matchupIsBad() ? 1 : 0;
}
// Below a quarter, 90 of 100 draws give -2. From a quarter up to half nothing is added, and from
// half on healing is premature.
int healRule(J j) {
  return !j.own.quarter() ? j.roll(10, 0, -2) : j.own.half() ? 1 : 0;
}

// A resisted drain is marked down in 61 of 100 draws. A strong one is favoured in 80 of 100, but
// not at full HP, where there is nothing to win back.
int drainRule(J j) {
  const int multiplier = j.view.effectiveness().value(NEUTRAL);
  if (multiplier < NEUTRAL) return j.roll(39, 0, 1);
  return multiplier == NEUTRAL || j.own.full() ? 0 : j.roll(20, 0, -1);
}

// The cap is tested first, since a further raise would be wasted. At full HP a badly poisoned foe
// settles it without a draw; below a quarter the move gets 3.
int evasionRule(J j) {
  if (j.stage(EVASION) >= StatStages::MOST) return 10;
  if (j.own.full()) return j.board.playerToxic() ? -2 : j.roll(70, -2, 0);
  return j.own.quarter() ? j.roll(4, -2, 0) : 3;
}

// A foe of higher level gives 10; an equal one does not. Unknown levels count as 1.
int knockOutRule(J j) {
  return j.board.playerLevel().value(1) > j.board.enemyLevel().value(1) ? 10 : slowHarmRule(j);
}
// Between a quarter and half, 90 of 100 draws give 1. Below a quarter a sure 1 comes on top, for 1
// or 2 in all.
int confuseRule(J j) {
  return j.foe.half() ? 0 : j.roll(10, 0, 1) + !j.foe.quarter();
}

// Favoured only by a slower monster that still has a quarter of its HP, as it gains most from
// slowing the foe.
int paralyzeRule(J j) {
  if (!j.foe.quarter()) return j.roll(50, 0, 1);
  return j.faster || !j.own.quarter() ? 0 : j.roll(20, 0, -2);
}

// From half HP on, the first roll lets 35 of 100 off; the rest are split evenly between 1 and 2 by
// a second draw. Below a quarter the lost turn matters less, and half the draws give -1.
int rechargeRule(J j) {
  if (j.own.half()) return j.roll(35) ? 0 : j.roll(50, 1, 2);
  return j.own.quarter() ? 0 : j.roll(50, 0, -1);
}

int allInRule(J j) {
  return j.stage(ATTACK) >= 3 || !j.own.half() ? 5 : j.own.full() ? 0 : 1;
}

// Going first is worth nothing to one who is faster anyway. A vanished player gives 10; otherwise
// only a hit that reaches its remaining HP is favoured.
int priorityRule(J j) {
  if (j.faster) return 0;
  if (j.board.playerFlying()) return 10;
  return j.view.damage().value() >= j.foe.hp.value_or(0) ? -1 : 0;
}

// The reasons against come first: a run of protecting already begun, then a lock-on, override all
// that would make waiting pay.
int protectRule(J j) {
  if (j.board.enemyProtectCount().positive()) return 2;
  if (j.board.playerLockOn()) return 1;
  const bool waitingPays = j.board.playerCharged() || j.board.playerToxic() || j.board.playerLeechSeed();
  return j.board.playerFuryCutter().value() >= 3 || waitingPays ? -1 : 0;
}

// Only below a quarter, and only with EFFECT_LAST_STAND known, can this turn negative; then 80 of
// 100 draws give -3.
int endureRule(J j) {
  if (j.board.enemyProtectCount().positive() || j.own.full()) return 2;
  if (j.own.quarter()) return 1;
  return j.knows("EFFECT_LAST_STAND") ? j.roll(20, 0, -3) : 0;
}

// Whatever could break the run counts as a risk: paralysis, confusion, low HP, or any stage that
// lowers the chance to hit.
int rolloutRule(J j) {
  const bool atRisk = j.board.enemyStatus().is(Status::PARALYZE) || j.board.enemyConfused() || !j.own.quarter() ||
                      j.stage(ACCURACY) < 0 || j.foeStage(EVASION) >= 1;
  return atRisk ? j.roll(20, 0, 1) : 0;
}

// A run gains by its length: a count of 2 adds -3, and a count of 5 is clamped to 3 and adds -6.
// The risks of rolloutRule are added, so a draw may still take place.
int cutterRule(J j) {
  constexpr int BY_COUNT[] = {0, -1, -3, -6};
  return BY_COUNT[std::clamp(j.board.enemyFuryCutterCount().value(), 0, 3)] + rolloutRule(j);
}

// The faster monster acts before the foe has moved this turn, so it needs a last move to bind it
// to; one without power is the best catch.
int encoreRule(J j) {
  if (!j.faster) return 1;
  return j.lastMove.empty() ? 10 : j.context.playerLastPower().positive() ? 0 : -1;
}

// Without a last move there is nothing to mirror, which is final only for the faster one. After a
// useful move, half the draws give 0; of the rest, a faster monster gets -2 in 90 of 100 and a
// slower one -1.
int mirrorMoveRule(J j) {
  if (j.lastMove.empty()) return j.faster ? 10 : 0;
  if (!j.lastMoveIsUseful() || j.roll(50)) return 0;
  return j.faster ? j.roll(10, -1, -2) : -1;
}

// Works in two steps. The foe's health either settles the matter at once with -2 or leaves an
// amount of 0 or 2. Then the first of these that applies is added: the foe's toxic, its leech
// seed, the stages, its run of fury cutter or rollout.
int blindingRule(J j) {
  int amount = 0;
  if (j.foe.full() && j.own.half()) {
    if (j.board.playerToxic() || j.roll(70)) return -2;
  } else if (!j.foe.quarter()) {
    // `||` draws the second time only if the first roll fails and the foe has half its HP, so the
    // number of draws differs from case to case.
    amount = 2;
  } else if (j.roll(4) || (j.foe.half() && j.roll(20))) {
    return -2;
  } else if (!j.foe.half()) {
    amount = j.roll(50, 0, 2);
  }
  if (j.board.playerToxic()) return amount + j.roll(31, 0, -2);
  if (j.board.playerLeechSeed()) return amount + j.roll(50, 0, -1);
  if (j.foeStage(ACCURACY) < j.stage(EVASION)) return amount + 1;
  return amount + (j.board.playerFuryCutter().positive() || j.board.playerRollout() ? -2 : 1);
}

// One stat is enough: own -3 or foe's +3 makes the reset worthwhile in 84 of 100 draws. Otherwise
// it gets 1.
int resetStatsRule(J j) {
  const auto amiss = [&](const char* stat) { return j.stage(stat) <= -3 || j.foeStage(stat) >= 3; };
  return std::ranges::any_of(ALL, amiss) ? j.roll(16, 0, -1) : 1;
}

// A perish count below 3 leaves too little time for a move that needs two turns; an absent one
// reads as 3. A foe that has shown EFFECT_PROTECT could block the blow and gives 6.
int whirlwindRule(J j) {
  if (j.board.enemyPerishCount().value(3) < 3) return 1;
  if (Table(j.board.playerUsedEffects().raw()).get("EFFECT_PROTECT"_n).truthy()) return 6;
  return !j.board.enemyConfused() && j.own.half() ? 0 : j.roll(79, 0, 1);
}

// A foe already trapped is tested along with one that has no weak spot. Holding a foe pays when
// something wears on it or it has just come in.
int trapRule(J j) {
  const bool exposed = j.board.playerToxic() || j.board.playerRollout() || j.board.playerIdentified() || j.foeIsFresh;
  if (j.board.playerTrapped() || !exposed) return j.roll(50, 0, 1);
  return j.own.quarter() ? j.roll(50, 0, -2) : 0;
}

// Stops being attractive at two stages up and is marked down from four, or below half HP.
int specialDefenseRule(J j) {
  if (!j.own.half() || j.stage(SPECIAL_DEFENSE) >= 4) return 1;
  return j.stage(SPECIAL_DEFENSE) >= 2 || !j.board.playerSpecialType() ? 0 : j.roll(20, 0, -2);
}

// Only the one move counts, not others that share the effect, and only for a slower monster
// against a foe that has just come in.
int slowingHitRule(J j) {
  return j.move.id() == knownMoves::SLOWING_CHILL && j.own.quarter() && j.foeIsFresh && !j.faster ? j.roll(12, 0, -2)
                                                                                                  : 0;
}

// A matchup below neutral is turned down. A strong one and a useful move each draw for -1 on their
// own, so both together can reach -2.
int borrowRule(J j) {
  if (j.lastMove.empty()) return j.faster ? 10 : 1;
  if (!j.own.half()) return 1;
  const auto multiplier = j.board.playerLastMoveMatchup().known();
  if (!multiplier) return 0;
  if (*multiplier < NEUTRAL) return 1;
  const int byType = *multiplier > NEUTRAL ? j.roll(50, 0, -1) : 0;
  return byType + (j.lastMoveIsUseful() ? j.roll(50, 0, -1) : 0);
}

// Favoured only when faster and the last move is worth blocking. A faster monster whose move also
// does damage gets 0; the rest get 1 in 92 of 100 draws.
int disableRule(J j) {
  if (j.faster && j.lastMoveIsUseful()) return j.roll(39, 0, -1);
  return j.faster && j.view.damage().positive() ? 0 : j.roll(8, 0, 1);
}

int asleepRule(J j) {
  const auto turns = j.board.enemySleepTurns().known();
  return !turns ? 0 : *turns == 1 ? 3 : -3;
}

// The order decides: a lock-on in place rules the move out, then low HP count against it, and only
// then the stages are weighed. At foe evasion 3 or own accuracy -3, half the draws give -2.
int aimRule(J j) {
  if (j.board.playerLockOn()) return 10;
  if (!j.own.quarter() || (!j.own.half() && !j.faster)) return 1;
  if (j.foeStage(EVASION) >= 3) return j.roll(50, 0, -2);
  if (j.foeStage(EVASION) >= 1) return 0;
  if (j.stage(ACCURACY) <= -3) return j.roll(50, 0, -2);
  // Asks for a written false: an unset mark must not pass for "has no move worth aiming".
  return j.stage(ACCURACY) >= 0 && j.board.enemyInaccurateEffectiveMove().raw().isFalse() ? 1 : 0;
}

// PP below 6 give -2 in 61 of 100 draws, 6 to 14 give 1 in 39 of 100, and 15 or more always give
// 1.
int spiteRule(J j) {
  if (j.lastMove.empty()) return j.faster ? 10 : j.roll(50, 0, 1);
  const auto pp = j.board.playerLastMovePp().known();
  if (!pp) return 0;
  return *pp < 6 ? j.roll(39, 0, -2) : *pp >= 15 ? 1 : j.roll(39, 1, 0);
}

// An unset party mark gives no opinion. When the party has a status, the enemy's own adds -1, and
// sleep or freezing half the time -2 more, so -3 at best.
int curePartyRule(J j) {
  const WordSlot status = j.board.enemyStatus();
  if (j.board.enemyPartyStatus().raw().absent()) return 0;
  if (!j.board.enemyPartyStatus()) return status.present() ? 0 : 10;
  return -status.present() + (status.is(Status::SLEEP) || status.is(Status::FREEZE) ? j.roll(50, 0, -2) : 0);
}

// The foe's last monster cannot switch out, so holding it gives 10.
int pinRule(J j) {
  if (!j.own.half()) return 1;
  if (j.board.playerLastMon()) return 10;
  return j.board.enemyToxic() || j.board.playerRollout() || j.board.playerIdentified() ? j.roll(20, 0, -3) : 1;
}

// The effect has two natures. A GHOST pays with HP to lay a curse, so its HP and whether the foe
// is cursed already count; others use it to raise stages, so their attack stage does.
int curseRule(J j) {
  if (isListed(Table(j.board.enemyTypes().raw()), "GHOST")) {
    if (!j.own.half()) return j.own.quarter() ? 1 : 10;
    return j.board.playerCursed() ? 10 : j.foeIsFresh ? j.roll(50, 0, -2) : 0;
  }
  if (!j.own.half() || j.stage(ATTACK) >= 4) return 1;
  if (j.stage(ATTACK) >= 2) return 0;
  // Looks at the foe's first type only.
  if (Table(j.board.playerTypes().raw()).get(1).text() == "GHOST") return 2;
  return j.board.playerSpecialType() ? 0 : j.roll(20, 0, -2);
}

// Giving up needs a bench to escape to. Without one the move gets 5, but only on a written false.
int perishRule(J j) {
  if (j.board.enemyHasBench().raw().isFalse()) return 5;
  if (j.board.playerTrapped()) return j.roll(50, 0, -1);
  return j.matchupIsBad() ? 0 : j.roll(50, 0, 1);
}

// The three types that sand does not hurt decide before the foe's HP do.
int sandRule(J j) {
  if (j.foeIs("ROCK") || j.foeIs("GROUND") || j.foeIs("STEEL")) return 2;
  return j.foe.half() ? j.roll(50, 0, -1) : 1;
}

// For a move that reaches one who hides by `hidingMove`.
int ambush(J j, const char* hidingMove, bool hiddenNow) {
  // Works only on a foe whose last move was the hiding one. If it is hidden now, the faster
  // monster strikes before it comes down; if not, a slower one may catch it after it hides again.
  if (j.lastMove != hidingMove) return 0;
  if (hiddenNow) return j.faster ? -2 : 0;
  return j.faster ? 0 : j.roll(50, 0, -1);
}
int quakeRule(J j) {
  return ambush(j, knownMoves::DIG, j.board.playerUnderground().present());
}
int windRule(J j) {
  return ambush(j, knownMoves::FLY, j.board.playerFlyingUp().present());
}

// Weak in either way gives 1: a bad matchup or a power below 50. A good matchup or 70 power then
// gives -1; 60 at a neutral matchup gives 0.
int inbornPowerRule(J j) {
  const auto power = j.board.hiddenPowerPower().known(), multiplier = j.board.hiddenPowerMatchup().known();
  if (!power || !multiplier) return 0;
  if (*multiplier < NEUTRAL || *power < 50) return 1;
  return *multiplier > NEUTRAL || *power >= 70 ? -1 : 0;
}

// The foe's first type that the weather helps or hinders decides; failing that, whether a move of its own gains.
int weatherRule(J j, const char* helped, const char* hindered, std::initializer_list<const char*> gaining) {
  // Returns at the first type that matters, so their order counts: against FIRE then WATER, rain
  // is judged by FIRE. That gives -2 only while the foe has half its HP and one of the two is
  // fresh.
  for (const std::string& type : j.foeTypes()) {
    if (type == helped) return 3;
    if (type == hindered) return j.foe.half() && (j.foeIsFresh || !j.board.enemyTurns().positive()) ? -2 : 0;
  }
  const Table known(j.board.enemyMoveIds().raw());
  if (known.absent()) return 0;
  const bool gains = std::ranges::any_of(gaining, [&](const char* move) { return known.get(Value(move)).truthy(); });
  // Without a move that gains, or against a foe below half, the weather gets 3.
  return gains && j.foe.half() ? j.roll(50, 0, -1) : 3;
}
int rainRule(J j) {
  return weatherRule(
      j, "WATER", "FIRE",
      {"SPLATTER", "BUBBLEBEAM", "CRABHAMMER", "SURF", "WHIRLPOOL", "WATERFALL", "CLAMP", "MILL_RACE", "THUNDER"});
}
int sunRule(J j) {
  return weatherRule(j, "FIRE", "WATER",
                     {"EMBER_PUFF", "BELLOWS", "FIRE_BLAST", "SACRED_FLAME", "EARLY_LIGHT", "NOON_NAP"});
}

// Compares the sums over all stats: own +2 against the foe's +3 is a lead of -1 and gives 0, while
// an even score already gives 1, as copying would win nothing.
int copyStagesRule(J j) {
  if (!j.board.stages().present() || !j.board.playerStages().present()) return 0;
  int lead = 0;
  for (const char* stat : ALL) lead += j.stage(stat) - j.foeStage(stat);
  return lead >= 0 ? 1 : 0;
}

// An unset count gives no opinion and a written 0 gives 1. Three special moves shown, or a special
// one with power just used, give -1 in 61 of 100 draws.
int mirrorCoatRule(J j) {
  const auto shown = j.board.playerSpecialMoves().known();
  if (!shown) return 0;
  if (*shown == 0) return 1;
  const bool justUsed =
      !j.lastMove.empty() && j.context.playerLastPower().positive() && j.board.playerLastMoveSpecial();
  return *shown >= 3 || justUsed ? j.roll(39, 0, -1) : 0;
}

// Sun spares the charging turn and gives -2 in 80 of 100 draws; rain weakens the beam and gives 2
// in 90 of 100.
int sunBeamRule(J j) {
  if (j.board.weather().is(weathers::SUN)) return j.roll(20, 0, -2);
  return j.board.weather().is(weathers::RAIN) ? j.roll(10, 0, 2) : 0;
}

// Rows are found by effect, so several may share a rule. The lambdas capture nothing, which is
// what lets them stand in a constexpr table as plain function pointers.
constexpr struct {
  std::string_view id;
  int (*adds)(J);
} SMART_RULES[] = {
    {"EFFECT_SLEEP", sleepRule},
    {"EFFECT_DREAM_EATER", [](J j) { return j.roll(10, 0, -3); }},
    {"EFFECT_LEECH_HIT", drainRule},
    {"EFFECT_TOXIC", slowHarmRule},
    {"EFFECT_LEECH_SEED", slowHarmRule},
    {"EFFECT_LIGHT_SCREEN", screenRule},
    {"EFFECT_REFLECT", screenRule},
    {"EFFECT_EVASION_UP", evasionRule},
    {"EFFECT_ALWAYS_HIT", [](J j) { return j.aimIsPoor() ? j.roll(20, 0, -2) : 0; }},
    {"EFFECT_OHKO", knockOutRule},
    {"EFFECT_CONFUSE", confuseRule},
    {"EFFECT_PARALYZE", paralyzeRule},
    {"EFFECT_SUBSTITUTE", [](J j) { return j.own.half() ? 0 : 10; }},
    {"EFFECT_HYPER_BEAM", rechargeRule},
    {"EFFECT_LAST_STAND", lastResortRule},
    {"EFFECT_SKULL_BASH", lastResortRule},
    {"EFFECT_TAKE_ALONG", lastResortRule},
    {"EFFECT_ALL_IN", allInRule},
    {"EFFECT_INFATUATE", charmRule},
    {"EFFECT_GOAD", charmRule},
    {"EFFECT_PRIORITY_HIT", priorityRule},
    {"EFFECT_PROTECT", protectRule},
    {"EFFECT_ENDURE", endureRule},
    {"EFFECT_ROLLOUT", rolloutRule},
    {"EFFECT_FURY_CUTTER", cutterRule},
    {"EFFECT_RAGE", [](J j) { return j.board.enemyRage() ? j.roll(50, -1, -1) : 0; }},  // the cartridge draws in vain
    {"EFFECT_ENCORE", encoreRule},
    {"EFFECT_COUNTER", [](J j) { return j.board.playerPhysicalMoves().positive() ? -1 : 1; }},
    {"EFFECT_SELFDESTRUCT", [](J j) { return j.own.half()      ? 3
                                             : j.own.quarter() ? j.roll(8, 0, 3)
                                                               : 0; }},
    {"EFFECT_MIRROR_MOVE", mirrorMoveRule},
    {"EFFECT_ACCURACY_DOWN", blindingRule},
    {"EFFECT_RESET_STATS", resetStatsRule},
    {"EFFECT_BIDE", [](J j) { return j.own.full() ? 0 : j.roll(10, 0, 1); }},
    {"EFFECT_FORCE_SWITCH", leaveRule},
    {"EFFECT_BATON_PASS", leaveRule},
    {"EFFECT_HEAL", healRule},
    {"EFFECT_MORNING_SUN", healRule},
    {"EFFECT_SYNTHESIS", healRule},
    {"EFFECT_MOONLIGHT", healRule},
    {"EFFECT_RAZOR_WIND", whirlwindRule},
    {"EFFECT_UNUSED_2B", whirlwindRule},
    {"EFFECT_SUPER_FANG", [](J j) { return j.foe.quarter() ? 0 : 1; }},
    {"EFFECT_TRAP_TARGET", trapRule},
    {"EFFECT_SP_DEF_UP_2", specialDefenseRule},
    {"EFFECT_SPEED_DOWN_HIT", slowingHitRule},
    {"EFFECT_BORROW_MOVE", borrowRule},
    {"EFFECT_DISABLE", disableRule},
    {"EFFECT_SHARE_HP", [](J j) { return j.own.hp && j.foe.hp && *j.foe.hp < 2 * *j.own.hp ? 1 : 0; }},
    {"EFFECT_SNORE", asleepRule},
    {"EFFECT_SLEEP_TALK", asleepRule},
    {"EFFECT_RESIST_TYPE", [](J j) { return j.lastMove.empty() ? 0 : j.roll(10, 0, 1); }},
    {"EFFECT_LOCK_ON", aimRule},
    {"EFFECT_DEFROST_OPPONENT", [](J j) { return j.board.enemyStatus().is(Status::FREEZE) ? -3 : 0; }},
    {"EFFECT_SPITE", spiteRule},
    {"EFFECT_CURE_PARTY", curePartyRule},
    {"EFFECT_STEAL_ITEM", [](J) { return 30; }},
    {"EFFECT_MEAN_LOOK", pinRule},
    {"EFFECT_BAD_DREAMS", [](J j) { return j.roll(50, 0, -1); }},
    {"EFFECT_THAWING_HIT", [](J j) { return j.board.enemyStatus().is(Status::FREEZE) ? -5 : 0; }},
    {"EFFECT_CURSE", curseRule},
    {"EFFECT_FORESIGHT", [](J j) { return j.aimIsPoor() || j.foeIs("GHOST") ? j.roll(39, 0, -2) : j.roll(8, 0, 1); }},
    {"EFFECT_PERISH_SONG", perishRule},
    {"EFFECT_SANDSTORM", sandRule},
    {"EFFECT_SAFEGUARD", [](J j) { return j.foe.half() ? 0 : j.roll(20, 0, 1); }},
    {"EFFECT_MAGNITUDE", quakeRule},
    {"EFFECT_QUAKE_HIT", quakeRule},
    {"EFFECT_CHASE", [](J j) { return j.foe.quarter() ? j.roll(20, 0, 1) : j.roll(50, 0, -2); }},
    {"EFFECT_CLEAR_HAZARDS",
     [](J j) { return j.board.enemyLeechSeed() || j.board.enemySpikes() ? j.roll(20, 0, -2) : 0; }},
    {"EFFECT_INBORN_POWER", inbornPowerRule},
    {"EFFECT_RAIN_DANCE", rainRule},
    {"EFFECT_SUNNY_DAY", sunRule},
    {"EFFECT_COPY_STAGES", copyStagesRule},
    {"EFFECT_MIRROR_COAT", mirrorCoatRule},
    {"EFFECT_WIND_HIT", windRule},
    {"EFFECT_FUTURE_SIGHT", [](J j) { return j.faster && j.board.playerFlying() ? -2 : 0; }},
    {"EFFECT_SOLARBEAM", sunBeamRule},
    {"EFFECT_STORM_BOLT", [](J j) { return j.board.weather().is(weathers::SUN) ? j.roll(10, 0, 1) : 0; }},
    {"EFFECT_FLY", [](J j) { return j.faster && j.board.playerFlying() ? -3 : 0; }},
};

}  // namespace

// An effect without a row adds 0 and draws nothing. The Judging is built only once a rule is
// found, and lives until that rule returns.
int smartScore(const Scoring& scoring) {
  const auto* rule = rowWithId(SMART_RULES, scoring.move.effect());
  return rule ? rule->adds(Judging(scoring)) : 0;
}

}  // namespace kirvane::gen2
