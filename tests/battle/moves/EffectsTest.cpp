/*
 * Plays moves and compares the messages, animations and waits that they queue, the state that they
 * leave in both battlers and the dice that they ask for. Battlers start with 160 HP, and xAccuracy
 * is set from the start, so the hit roll falls away unless a row clears it. A draw that a row does
 * not supply takes its highest value, so a critical hit has to be asked for with a low one.
 */
#include "battle/moves/MoveEffects.h"
#include "battle/moves/MovesTest.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/TypeChart.h"

// With the most luck a move of power P does 22 * P / 50 + 2 between these two.

namespace kirvane {
namespace {

using Effects = MovesTest;

// Starts from the built-in effects and strikes out those of moves that species know at level 1 or
// learn later; an effect left over has no learner. The fixed count of 68 makes a change to the
// built-in list show up here.
TEST_F(Effects, AllHaveAMoveThatSomeSpeciesLearns) {
  std::set<std::string> unused;
  for (const auto& [effect, record] : MoveEffects::builtIn().inOrder()) unused.insert(effect);
  EXPECT_EQ(unused.size(), 68);
  for (const auto& [id, entry] : Data(game.data()).species().entries()) {
    const Species species(entry);
    for (const Value& move : species.level1Moves()) unused.erase(MoveDef::in(game.data(), move.text()).effect());
    for (const auto& lesson : species.learnset()) unused.erase(MoveDef::in(game.data(), lesson.move()).effect());
  }
  EXPECT_THAT(unused, testing::IsEmpty());
}

TEST_F(Effects, OfAPlainBlowAreQueuedInTheOrderInWhichTheyAreSeen) {
  // The hit roll comes first, then the critical hit, then the spread of 217-255. So 254 hits and
  // 255 misses even with BUMP, and a miss draws nothing more. An invulnerable target is missed
  // without a roll, though FIREFLIES gets through. BUMP does 15 damage: it takes a substitute from
  // 16 to 1 and leaves the HP at 160.
  check({
      {"a.xAccuracy = nil",
       "a:BUMP",
       "A used BUMP! | [BUMP 4] | ~ | (20)",
       "b.mon.hp == 145 and battle.lastDamage == 15 and a.lastMove == 'BUMP' and battle.moveAnimRow.hit.blink == b",
       {254},
       "0-255 0-255 217-255"},
      {"a.curTypes = {'GRASS'}",
       "b:EMBER_PUFF",
       "Enemy B used EMBER_PUFF! | [EMBER_PUFF* 2] | ~ | Critical hit! | (20) | It's super effective!",
       "battle.moveAnimRow.hit.sfx.sound == 'Super_Effective' and battle.moveAnimRow.hit.sfx.pitch == 0xE0",
       {0}},
      {"a.xAccuracy = nil", "a:BUMP", "A used BUMP! | (30) | A's attack missed!", "b.mon.hp == 160", {255}, "0-255"},
      {"b.invulnerable = true", "a:BUMP", "A used BUMP! | (30) | A's attack missed!", "true", {}, ""},
      {"b.invulnerable, a.xAccuracy = true, nil",
       "a:FIREFLIES",
       "...[FIREFLIES 5] | ~ | (20)",
       "true",
       {},
       "0-255 217-255"},
      {"b.curTypes = {'GHOST'}", "a:BUMP", "A used BUMP! | (30) | It doesn't affect Enemy B!"},
      {"b.curTypes, a.mon.level = {'ROCK', 'DRAGON'}, 1", "a:BUMP", "A used BUMP! | (30) | A's attack missed!"},
      {"b.mon.hp = 3", "a:BUMP", "...~ | (20) | (14) | Enemy B fainted!", "b.mon.hp == 0"},
      {"b.substituteHP = 16", "a:BUMP", "...[BUMP 4] | The SUBSTITUTE took damage for Enemy B! | (20)",
       "b.substituteHP == 1 and b.mon.hp == 160"},
  });
}

TEST_F(Effects, StrikeSeveralTimes) {
  // Damage is worked out once and repeated, so DOUBLE_TAP asks for one critical roll and takes 2 *
  // 10. FLURRY draws its count from 0-7, where 6 stands for 4 hits, of 8 damage here. A broken
  // substitute or a faint ends the series: 17 HP last for 8 + 8 + 1. A multiHit of 3 is fixed,
  // while {1, 5} is a list to pick from and not a range.
  check({
      {"b.curTypes = {'BUG'}",
       "a:DOUBLE_TAP",
       "A used DOUBLE_TAP! | [DOUBLE_TAP 5] | ~ | Critical hit! | (20) | It's not very effective... | [DOUBLE_TAP 5] | "
       "~ | "
       "(20) | It's not very effective... | Hit the enemy 2 times!",
       "b.mon.hp == 140",
       {0},
       "0-255 217-255"},
      {"b.xAccuracy = nil", "b:FLURRY", "...Hit 4 times!", "a.mon.hp == 128", {6, 0}, "0-7 0-255 0-255 217-255"},
      {"b.substituteHP = 16", "a:FLURRY", "...Enemy B's SUBSTITUTE broke! | (20) | Hit the enemy 2 times!",
       "b.mon.hp == 160"},
      {"b.mon.hp = 17", "a:FLURRY", "...Hit the enemy 3 times! | (14) | Enemy B fainted!"},
      {"game.data.moves.FLURRY.multiHit = 3", "a:FLURRY", "...3 times!", "true", {}, "0-255 217-255"},
      {"game.data.moves.CUT.multiHit = {1, 5}", "a:CUT", "...5 times!", "true", {}, "0-1 0-255 217-255"},
      {"b.substituteHP = 1",
       "a:TWINEEDLE",
       "...(20) | [ENEMY_HUD_SHAKE_ANIM! 6] | Enemy B was poisoned!",
       "true",
       {255, 255, 51}},
  });
}

// COUNTER returns twice battle.lastDamage, 2 * 15 after BUMP. ABSORB does 14 and leaves the halved
// 7 there, so COUNTER then returns 2 * 7. It misses when the foe's latest move is not one that it
// answers, and counterable in a move's data widens that.
TEST_F(Effects, ChooseTheirOwnDamage) {
  // The first three moves take 20 + 40 + 50 from 160 whatever the target's type. FAIR_SHARE takes
  // half, rounded down but at least 1, so the HP go 5, 3, 2, 1. FISSURE fails without a roll
  // against a faster target.
  check({
      {"b.curTypes = {'GHOST'}", "a:SONICBOOM a:DRAGON_RAGE a:SEISMIC_TOSS", "...~ | (20)", "b.mon.hp == 50", {}, ""},
      {"", "a:PSYWAVE", "...(20)", "b.mon.hp == 86", {}, "1-74"},
      {"b.mon.hp = 5", "a:FAIR_SHARE a:FAIR_SHARE a:FAIR_SHARE", "...(20)", "b.mon.hp == 1"},
      {"b.mon.hp = 1", "a:FAIR_SHARE", "...fainted!"},
      {"", "a:FISSURE", "...~ | One-hit KO! | (20) | (14) | Enemy B fainted!"},
      {"b.stages.speed, a.xAccuracy = 1, nil", "a:FISSURE", "A used FISSURE! | But, it failed!", "true", {}, ""},
      {"game.data.moves.FISSURE.type, b.curTypes = 'NORMAL', {'GHOST'}", "a:FISSURE",
       "...FISSURE! | It doesn't affect Enemy B!"},
      {"", "b:BUMP a:COUNTER", "...[COUNTER 4] | ~ | (20)", "b.mon.hp == 130"},
      {"", "b:BUMP a:ABSORB a:COUNTER", "...(20)", "b.mon.hp == 160 - 14 - 2 * 7"},
      {"", "b:SPLATTER a:COUNTER", "A used COUNTER! | (30) | A's attack missed!"},
      {"", "b:BUMP b:SWAY a:COUNTER", "...missed!"},
      {"", "a:BUMP b:COUNTER a:COUNTER", "...missed!"},
      {"game.data.moves.SPLATTER.counterable = true", "b:SPLATTER a:COUNTER", "...(20)"},
  });
}

TEST_F(Effects, CostOrBringSomethingAfterTheBlow) {
  // HEADLONG does 35 and costs its user a quarter, 8. MEGA_DRAIN heals 13 although the substitute
  // had 1 HP, so the blow's full damage counts. LONG_LEAP crashes after a failed roll but not
  // against an invulnerable target. GO_TO_BITS makes its user faint, hit or miss. PIGGY_BANK adds
  // twice its user's level: 2 * 50 + 2 * 7 = 114. ALL_OUT skips its recharge when it breaks a
  // substitute, unless the ruleset says otherwise.
  check({
      {"", "a:HEADLONG", "...(20) | A's hit with recoil! | ~", "b.mon.hp == 125 and a.mon.hp == 152"},
      {"a.mon.hp, b.mon.hp = 1, 2", "a:HEADLONG", "...Enemy B fainted! | (14) | A fainted!"},
      {"a.mon.hp, b.substituteHP = 100, 1", "a:MEGA_DRAIN", "...(20) | ~ | Sucked health from Enemy B!",
       "a.mon.hp == 113"},
      {"", "a:NIGHT_SNACK", "A used NIGHT_SNACK! | But, it failed!"},
      {"b.mon.status = 'SLP'", "a:NIGHT_SNACK", "...Enemy B's dream was eaten!", "a.mon.hp == 160"},
      {"a.xAccuracy = nil", "a:LONG_LEAP", "...missed! | A kept going and crashed! | ~", "a.mon.hp == 159"},
      {"b.invulnerable = true", "a:LONG_LEAP", "...missed!"},
      {"", "a:GO_TO_BITS", "...(20) | (14) | A fainted!", "b.mon.hp == 160 - 134"},
      {"b.mon.hp = 1", "a:GO_TO_BITS", "...A fainted! | (14) | Enemy B fainted!"},
      {"b.invulnerable = true", "a:GO_TO_BITS",
       "A used GO_TO_BITS! | [GO_TO_BITS] | A's attack missed! | (14) | A fainted!"},
      {"b.mon.level = 7", "a:PIGGY_BANK b:PIGGY_BANK", "...Coins scattered everywhere!", "battle.payDay == 114"},
      {"", "a:ALL_OUT a", "A must recharge!", "not a.mustRecharge"},
      {"b.substituteHP = 1", "a:ALL_OUT", "...(20)", "not a.mustRecharge"},
      {"b.substituteHP, battle.ruleset = 1, {hyperBeamSkipRechargeOnKO = false}", "a:ALL_OUT", "...(20)",
       "a.mustRecharge"},
  });

  // Half of the 19 damage comes back, 9 after rounding, whichever of the two effects the data
  // names, so the recoil belongs to STRUGGLE itself.
  for (const char* effect : {"RECOIL_EFFECT", "NO_ADDITIONAL_EFFECT"}) {
    begin(std::string("game.data.moves.STRUGGLE.effect = '") + effect + "'");
    execute(player(), TurnAction::ofStruggle());
    EXPECT_TRUE(holds("b.mon.hp == 141 and a.mon.hp == 151")) << effect;
  }
}

// Or two who can't hurt one another would fight for ever.
TEST_F(Effects, OfAStruggleAreFeltByEveryType) {
  for (const auto& [type, record] : TypeChart::types().inOrder()) {
    begin("b.curTypes = {'" + type + "'}");
    execute(player(), TurnAction::ofStruggle());
    EXPECT_TRUE(holds("b.mon.hp < 160 and a.mon.hp < 160")) << type;
  }
}

TEST_F(Effects, FollowABlowByChance) {
  const struct {
    const char *move, *afterwards;
    int chance;
  } cases[] = {
      {"EMBER_PUFF", "b.mon.status == 'BRN'", 26},
      {"FIRE_BLAST", "b.mon.status == 'BRN'", 77},
      {"BLIZZARD", "b.mon.status == 'FRZ'", 26},
      {"CRACKLE", "b.mon.status == 'PAR'", 26},
      {"BELLY_FLOP", "b.mon.status == 'PAR'", 77},
      {"THORN_TOXIN", "b.mon.status == 'PSN'", 52},
      {"BOG_WATER", "b.mon.status == 'PSN'", 103},
      {"NIP", "b.flinched", 26},
      {"BOO", "b.flinched", 77},
      {"COLD_FEET", "b.stages.attack == -1", 85},
      {"DRIP_DRIP", "b.stages.defense == -1", 85},
      {"BUBBLEBEAM", "b.stages.speed == -1", 85},
      {"RIDDLE", "b.stages.special == -1", 85},
      {"SPIN_ROUND", "b.confusedTurns == 5", 25},
  };
  for (const auto& each : cases) {
    // The draw has to lie below the chance: with EMBER_PUFF 25 burns and 26 does not. The two
    // draws of 255 before it settle the critical hit and the spread. b.mist is set to show that it
    // does not stop a lowering that follows a blow.
    for (const int draw : {each.chance - 1, each.chance}) {
      begin("b.mist = true", {255, 255, draw});
      act(std::string("a:") + each.move);
      EXPECT_EQ(holds(each.afterwards), draw < each.chance) << each.move;
    }
  }

  // The rolls end here where the effect is ruled out beforehand, as by a faint, confusion already
  // there or, for NIP and RIDDLE, a substitute; SPIN_ROUND does confuse through one. When the
  // enemy lowers a stage, a further roll comes first, where 63 spoils it and 64 does not; a link
  // battle leaves that roll out.
  const char* onlyTheBlow = "0-255 217-255";
  check({
      {"", "a:EMBER_PUFF", "...(20) | [ENEMY_HUD_SHAKE_ANIM!] | Enemy B was burned!", "true", {255, 255, 0}},
      {"", "b:EMBER_PUFF", "...(20) | A was burned!", "true", {255, 255, 0}},
      {"", "b:BOG_WATER", "...(20) | [SHAKE_SCREEN_ANIM*! 3] | A was poisoned!", "true", {255, 255, 0}},
      {"b.mon.status = 'FRZ'",
       "a:EMBER_PUFF",
       "...(20) | Fire defrosted Enemy B!",
       "not b.mon.status",
       {},
       onlyTheBlow},
      {"b.mon.hp = 1", "a:EMBER_PUFF", "...fainted!", "true", {}, onlyTheBlow},
      {"b.substituteHP = 99", "a:NIP", "...(20)", "true", {}, onlyTheBlow},
      {"b.substituteHP = 99", "a:RIDDLE", "...(20)", "true", {}, onlyTheBlow},
      {"b.substituteHP = 99", "a:SPIN_ROUND", "...became confused!", "true", {255, 255, 0}},
      {"b.confusedTurns = 2", "a:SPIN_ROUND", "...(20)", "true", {}, onlyTheBlow},
      {"", "b:RIDDLE", "...(20)", "true", {255, 255, 63, 0}, "0-255 217-255 0-255"},
      {"", "b:RIDDLE", "...A's SPECIAL fell!", "true", {255, 255, 64, 0}},
      {"battle.kind = 'link'", "b:RIDDLE", "...fell!", "true", {255, 255, 0}},
  });
}

TEST_F(Effects, MoveStages) {
  // Raises add up, as 1 + 2 = 3 for attack, and stop at 6, so 5 + 2 gives 6. A raise also clears
  // a.hazeStatReset and is not hindered by the user's own mist. GROWL fails against a substitute
  // or mist, misses an invulnerable target, and from the enemy needs a draw of 64 or more outside
  // link battles.
  check({
      {"",
       "a:SQUARE_UP a:WAR_DANCE a:HARDEN_UP a:BARRIER a:SECOND_WIND a:SUNBATHE a:DAYDREAM a:SWAY",
       "A used SWAY! | [SWAY] | A's EVADE rose! | ~",
       "a.stages.attack == 3 and a.stages.defense == 3 and a.stages.speed == 2 and a.stages.special == 3",
       {},
       ""},
      {"", "a:GROWL a:GLARE_DOWN a:TRIPWIRE a:SAND_TOSS a:SLATE_SCRAPE",
       "...[SLATE_SCRAPE 6] | Enemy B's DEFENSE greatly fell! | ~",
       "b.stages.attack == -1 and b.stages.defense == -3 and b.stages.speed == -1 and b.stages.accuracy == -1"},
      {"a.stages.attack, a.hazeStatReset, a.mist = 5, true, true", "a:WAR_DANCE", "...greatly rose! | ~",
       "a.stages.attack == 6 and not a.hazeStatReset"},
      {"a.stages.attack = 6", "a:WAR_DANCE", "A used WAR_DANCE! | Nothing happened! | ~"},
      {"b.substituteHP = 1", "a:GROWL", "A used GROWL! | But, it failed! | ~"},
      {"", "b:MORNING_FOG a:GROWL", "A used GROWL! | Enemy B is protected by MIST! | ~"},
      {"b.invulnerable = true", "a:GROWL", "A used GROWL! | A's attack missed!"},
      {"a.xAccuracy = nil", "a:GROWL", "A used GROWL! | A's attack missed!", "true", {}, "0-255"},
      {"", "b:GROWL", "Enemy B used GROWL! | Enemy B's attack missed!", "true", {63}},
      {"", "b:GROWL", "...[GROWL* 3] | A's ATTACK fell! | ~", "true", {64}},
      {"battle.kind = 'link'", "b:GROWL", "...fell! | ~", "true", {}, ""},
  });
}

// SPORE_PUFF and BURR_TOSS get past a substitute, TOXIC and CONFUSING_HUM do not; GRASS as the
// second type is enough to stop BURR_TOSS. REST fails at full HP, and otherwise swaps poison for 2
// turns of sleep. INK_BLOT cures the foe, who then loses its turn, but keeps the user's own poison
// and the substitute.
TEST_F(Effects, ChangeABattlersState) {
  // SCARECROW takes 160 / 4 = 40 HP, and having just 40 is too few: from 41 it leaves 1, with a
  // substitute of 40 + 1. VUZEDARURE gives back half, 1 + 80. DRESS_UP copies stages and stats but
  // not HP, gives the copied move 5 PP and leaves a.mon as it was. HUSH draws among the moves that
  // have PP, so 2 of 2 is slot 3, FLY.
  check({
      {"b.substituteHP = 1", "a:SPORE_PUFF", "...[SPORE_PUFF 6] | Enemy B fell asleep! | ~", "b.sleepTurns == 7"},
      {"b.substituteHP = 1", "a:TOXIC", "A used TOXIC! | But, it failed! | ~"},
      {"", "a:TOXIC", "...badly poisoned! | ~", "b.toxicCounter == 1"},
      {"", "a:STUN_POLLEN", "...[STUN_POLLEN] | Enemy B's paralyzed! It may not attack! | ~"},
      {"", "a:CONFUSING_HUM a:CONFUSING_HUM", "...failed! | ~", "b.confusedTurns == 5", {}, "2-5"},
      {"b.substituteHP = 1", "a:CONFUSING_HUM", "...failed! | ~"},
      {"b.substituteHP = 1", "a:BURR_TOSS", "...Enemy B was seeded! | ~", "b.leechSeeded"},
      {"b.curTypes = {'ROCK', 'GRASS'}", "a:BURR_TOSS", "...failed! | ~"},
      {"", "a:REST", "...REST! | But, it failed! | ~"},
      {"a.mon.hp, a.mon.status, a.toxicCounter = 1, 'PSN', 4", "a:REST", "...A started sleeping! | ~",
       "a.mon.hp == 160 and a.mon.status == 'SLP' and a.sleepTurns == 2 and not a.toxicCounter"},
      {"a.mon.hp = 1", "a:VUZEDARURE", "...regained health! | ~", "a.mon.hp == 81"},
      {"", "a:PARASOL a:STONE_FENCE a:TAKE_AIM a:TAKE_AIM", "...failed! | ~",
       "a.lightScreen and a.reflect and a.focusEnergy"},
      {"a.mon.status, a.toxicCounter, a.stages.speed, b.mon.status, b.reflect, b.substituteHP = 'PSN', 3, 2, 'SLP', "
       "true, 5",
       "a:INK_BLOT b:BUMP", "",
       "a.mon.status == 'PSN' and not (a.toxicCounter or a.stages.speed or a.xAccuracy or b.mon.status or b.reflect) "
       "and "
       "b.substituteHP and a.hazeStatReset"},
      {"a.mon.hp = 40", "a:SCARECROW", "A used SCARECROW! | Too weak to make a SUBSTITUTE! | ~"},
      {"a.mon.hp = 41", "a:SCARECROW a:SCARECROW", "A used SCARECROW! | A has a SUBSTITUTE! | ~",
       "a.mon.hp == 1 and a.substituteHP == 41"},
      {"b.curTypes = {'ICE', 'BUG'}", "a:BLEND_IN", "...Converted type to Enemy B's! | ~",
       "a.curTypes[2] == 'BUG' and a.curTypes ~= b.curTypes"},
      {"b.invulnerable = true", "a:BLEND_IN", "...failed! | ~"},
      {"b.stages.speed, b.curStats.attack, b.curStats.hp, before = -2, 77, 200, a.sprite", "a:DRESS_UP",
       "...A transformed into B! | ~",
       "a.stages.speed == -2 and a.stages ~= b.stages and a.curStats.attack == 77 and a.curStats.hp == 160 and "
       "a.mon.stats.attack == 100 and a.curMoves[1].pp == 5 and a.curMoves[1].mimic and a.mon.moves[1].id == "
       "'DRESS_UP' "
       "and a.transformedSpecies == 'COBBIN' and a.sprite ~= before"},
      {"b.curMoves = {{id = 'CUT', pp = 1}, {id = 'DIG', pp = 0}, {id = 'FLY', pp = 1}}",
       "a:HUSH",
       "...Enemy B's FLY was disabled! | ~",
       "b.disabledSlot == 3 and b.disabledTurns == 8",
       {},
       "1-2 1-8"},
      {"b.curMoves[1].pp = 0", "a:HUSH", "...failed! | ~"},
      {"", "a:DAWDLE", "A used DAWDLE! | [DAWDLE] | No effect! | ~"},
  });
}

// Replaced lines must change the wording and nothing else: REST still fails without an animation
// and DAWDLE still shows its own.
TEST_F(Effects, FailOrTakeWhateverTheirLinesSay) {
  Strings::load(
      Table(game.lua(R"(return {strings = {['But, it failed!'] = 'Raté', ['No effect!'] = 'Already over'}})")));
  check({
      {"", "a:REST", "A used REST! | Raté | ~"},
      {"", "a:DAWDLE", "A used DAWDLE! | [DAWDLE] | Already over | ~"},
  });
  Strings::load({});
}

// DIG makes its user invulnerable while it waits and SKY_ATTACK does not; semiInvulnerable = false
// takes this from FLY. THRASH ends in confusion even when its last blow misses.
TEST_F(Effects, TakeSeveralTurns) {
  // COIL_UP repeats the first blow's 17 damage without new rolls, and even a miss clears the
  // target's recharge. SULK gains a stage per hit taken, so DOUBLE_TAP gives 2. BIDE returns
  // double what it took, 2 * (15 + 20) = 70, even to a GHOST; with 2 drawn it strikes on the
  // second turn after its start, and with nothing taken it fails.
  check({
      {"", "a:SKY_ATTACK", "A used SKY_ATTACK! | [XSTATITEM_ANIM] | A is climbing high!", "not a.invulnerable"},
      {"", "b:SKY_ATTACK", "...[XSTATITEM_DUPLICATE_ANIM*] | Enemy B is climbing high!"},
      {"", "b:DIG", "...DIG! | [SLIDE_DOWN_ANIM*] | Enemy B goes underground!", "b.invulnerable"},
      {"", "a:FLY b:BUMP a", "A used FLY! | [FLY 5] | ~ | (20)",
       "a.mon.hp == 160 and a.curMoves[1].pp == 11 and not (a.invulnerable or a.charging or a.chargeReady)"},
      {"local fly = game.data.moves.FLY fly.semiInvulnerable, fly.chargeText = false, '%s flaps'", "a:FLY",
       "...[TELEPORT] | A flaps", "not a.invulnerable"},

      {"b.mustRecharge, a.xAccuracy = true, nil", "a:COIL_UP", "...missed!",
       "not b.mustRecharge and not a.trappingTurns"},
      {"", "a:COIL_UP b", "Enemy B can't move!", "a.trappingTurns == 2", {255, 255, 3}, "0-255 217-255 0-7"},
      {"",
       "a:COIL_UP b a",
       "A's attack continues! | [COIL_UP 5] | ~",
       "b.mon.hp == 160 - 2 * 17 and a.trappingTurns == 0 and a.curMoves[1].pp == 11",
       {0, 255, 0}},
      {"", "a:COIL_UP a b", "Enemy B can't move!", "true", {255, 255, 0}},

      {"", "a:THRASH", "A used THRASH! | [SHRINKING_SQUARE_ANIM! 6] | [THRASH 5] | ~ | (20)", "a.thrashTurns == 3"},
      {"b.invulnerable = true",
       "a:THRASH a a",
       "A's thrashing about! | (30) | A's attack missed!",
       "a.confusedTurns == 5 and a.curMoves[1].pp == 11 and not (a.thrashTurns or a.thrashMove)",
       {2},
       "2-3 2-5"},

      {"", "a:SULK b:DOUBLE_TAP a", "A used SULK! | [SULK 5] | ~ | (20)",
       "a.stages.attack == 2 and a.curMoves[1].pp == 15"},
      {"a.stages.attack = 6", "a:SULK b:BUMP", "...~ | A's RAGE is building! | (20)", "a.stages.attack == 6"},

      {"", "b:BIDE", "Enemy B used BIDE! | [XSTATITEM_DUPLICATE_ANIM* 3] | Enemy B is storing energy!"},
      {"b.curTypes = {'GHOST'}",
       "a:BIDE b:BUMP a b:SONICBOOM a",
       "A unleashed energy! | [BIDE] | ~",
       "b.mon.hp == 160 - 2 * 35 and not a.bideTurns and not a.bideDamage",
       {2}},
      {"", "a:BIDE a a a", "A unleashed energy! | But, it failed!"},
  });
}

// WHIRLWIND against a higher level draws from 0 to 10 + 20; 5, a quarter of the foe's level, works
// and 4 does not. At equal levels ROAR draws nothing. Once TELEPORT has ended the battle, BUMP
// queues nothing.
TEST_F(Effects, EndAWildBattle) {
  check({
      {"",
       "a:ROAR",
       "A used ROAR! | [ROAR] | Enemy B ran away scared!",
       "battle.result == 'run' and battle.afterQueue == 'finish'",
       {},
       ""},
      {"", "a:TELEPORT b:BUMP", "", "a.mon.hp == 160"},
      {"a.mon.level, b.mon.level = 10, 20", "a:WHIRLWIND", "...was blown away!", "battle.result", {5}, "0-30"},
      {"a.mon.level, b.mon.level = 10, 20",
       "a:WHIRLWIND",
       "...WHIRLWIND! | It didn't affect Enemy B!",
       "not battle.result",
       {4}},
      {"battle.kind = 'trainer'", "a:ROAR", "A used ROAR! | Enemy B is unaffected!", "not battle.result"},
      {"battle.kind = 'trainer'", "a:TELEPORT", "A used TELEPORT! | But, it failed!"},
  });
}

// METRONOME draws again when it meets itself, STRUGGLE or an id without a move, here 1, 2 and 3,
// and then takes 4, SWAY; a list that holds nothing but itself fails instead of drawing for ever.
// The move called becomes a.lastMove, and a DIG called this way still takes its second turn.
// MIRROR_MOVE fails when the foe has not used a move yet.
TEST_F(Effects, CallOtherMoves) {
  check({
      {"game.data.constants.moveOrder = {'METRONOME', 'STRUGGLE', 'GONE', 'SWAY'}",
       "a:METRONOME",
       "A used METRONOME! | [METRONOME] | A used SWAY! | [SWAY] | A's EVADE rose! | ~",
       "a.lastMove == 'SWAY' and a.curMoves[1].pp == 13",
       {1, 2, 3},
       "1-4 1-4 1-4 1-4"},
      {"game.data.constants.moveOrder = {'METRONOME'}", "a:METRONOME", "A used METRONOME! | But, it failed!"},
      {"game.data.constants.moveOrder = {'DIG'}", "a:METRONOME a", "A used DIG! | [DIG 5] | ~ | (20)"},
      {"", "a:MIRROR_MOVE", "A used MIRROR_MOVE! | The MIRROR MOVE failed!", "not a.lastMove"},
      {"", "b:BUMP a:MIRROR_MOVE", "A used MIRROR_MOVE! | A used BUMP! | [BUMP 4] | ~ | (20)"},
      {"a.curMoves[1].id = 'CUT'", "b:MIMIC", "Enemy B used MIMIC! | (50) | [MIMIC*] | Enemy B learned CUT!"},
  });
}

}  // namespace
}  // namespace kirvane
