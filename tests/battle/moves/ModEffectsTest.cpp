/*
 * Checks what move effects written in Lua can do, and what a turn comes to when they go wrong. The
 * fixture puts the built-in effects into the dataset, where a case's set-up changes one or gives
 * the move ODD its own; check() then lets the battlers act and compares the queued rows, a Lua
 * condition and sometimes the draws. The cases of one test share the dataset, so a changed effect
 * stays for those after it, while each test starts from a fresh fixture.
 */
#include "battle/moves/MoveEffects.h"
#include "battle/moves/MovesTest.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

// `odd(power, record)` makes ODD a move with that effect. `effects` are the dataset's, seeded as a loader does.
class ModsEffects : public MovesTest {
 protected:
  ModsEffects() {
    Table effects = game.data().ensure("move_effects"_n);
    // Entries are set one by one in the dataset's record, so a key that only the dataset has
    // survives and one of the same name is overwritten.
    for (const auto& [id, ours] : MoveEffects::builtIn().inOrder())
      for (const auto& [key, value] : ours.entries()) effects.ensure(Value(id)).set(key, value);
    // `effects` is the dataset's own table, so assigning to it in a set-up changes what the engine
    // finds there. A nil record removes ODD_EFFECT and leaves ODD naming an effect that has no
    // entry.
    game.lua(R"(effects = game.data.move_effects
                function odd(power, record)
                  game.data.moves.ODD = {id = 'ODD', name = 'ODD', type = 'NORMAL', power = power, accuracy = 100, pp = 9,
                                         effect = 'ODD_EFFECT'}
                  effects.ODD_EFFECT = record
                end
                function primary(run) odd(0, {kind = 'primary', run = run}) end)");
  }
};

TEST_F(ModsEffects, WorkThroughTheirContext) {
  // In the first case damage of 7.9 loses its fraction: the text is 7 and the HP falls from 160 to
  // 153. In the fourth, chooseDamage makes 27 into 28 and two hits give 56; the single bound
  // 217-255 shows that damage is rolled once for both hits and that a forced critical hit takes no
  // draw. SONICBOOM's 160 / 3 is cut to 53, which leaves 107.
  check({
      {R"(odd(0, {kind = 'full', perform = function(c)
            c.say(c.displayName(c.target)) c.anim('CUT') c.anim('DIG', false) c.sayNext(c.damage(c.target, 7.9)) c.drain()
            c.cure(c.user)
            ok = c.side(c.target) == battle.sides[2] and c.field == battle.field and c.accuracyRoll() and not c.isCalled
                 and c.nothing == nil
          end}) a.mon.status = 'PSN')",
       "a:ODD", "A used ODD! | [ODD] | Enemy B | [CUT] | [DIG*] | ~ | 7 | ~",
       "ok and b.mon.hp == 153 and not a.mon.status"},
      {"primary(function(c) return c.inflict(c.target, 'BRN') end)", "a:ODD", "...[ODD] | Enemy B was burned! | ~"},
      {"primary(function(c) return c.changeStage(c.target, 'evasion', -3, true) end) b.mist = true", "a:ODD",
       "...ODD! | Enemy B is protected by MIST! | ~"},
      {R"(odd(30, {kind = 'full', announceAnim = false, hitCount = function() return 2 end,
                   chooseDamage = function(c) local damage, info = c.computeDamage{forceCrit = true} return damage + 1, info end,
                   afterDamage = function(c, total) seen = {total, c.totalDealt, c.rawDamage, c.hits, c.hitSfx.sound} end}))",
       "a:ODD",
       "A used ODD! | [hit 5] | ~ | Critical hit! | (20) | [ODD 5] | ~ | (20) | Hit the enemy 2 times!",
       "table.concat(seen, ' ') == '56 56 28 2 Damage'",
       {},
       "217-255"},
      {"odd(30, {kind = 'full', onMiss = function(c, why) c.say(why) end}) b.curTypes = {'GHOST'}", "a:ODD",
       "...B! | immune"},
      {"local ours = effects.HEAL_EFFECT.run primary(function(c) return ours(c) end)", "a:ODD",
       "...ODD! | But, it failed! | ~"},
      {"game.data.moves.SONICBOOM.fixedDamage = function(c) return c.user.mon.hp / 3 end", "a:SONICBOOM", "...(20)",
       "b.mon.hp == 107"},
  });
}

TEST_F(ModsEffects, AreJudgedByTheirWordsUnlessTheySayWhetherTheyFailed) {
  // [ODD] in the rows is the sign of success. 'Already done.' counts as a failure by its wording
  // alone, `failed = true` overrules the harmless 'Fine.', and a result that is not a table gives
  // neither animation nor text.
  check({
      {"primary(function() return {'Fine.'} end)", "a:ODD", "A used ODD! | [ODD] | Fine. | ~"},
      {"primary(function() return {'Fine.', failed = true} end)", "a:ODD", "A used ODD! | Fine. | ~"},
      {"primary(function() return {'But, it failed! '} end)", "a:ODD", "A used ODD! | But, it failed!  | ~"},
      {"primary(function() return {'Already done.'} end)", "a:ODD", "A used ODD! | Already done. | ~"},
      {"primary(function() return 7 end)", "a:ODD", "A used ODD! | ~"},
  });
}

TEST_F(ModsEffects, CannotBreakATurn) {
  // Bad values are brought into range: -9 damage takes nothing, 1e9 hits become 255, 9.5 HP become
  // 9 and NaN becomes 0, so that target faints. Where chooseDamage raises, the strike goes on:
  // FAIR_SHARE still halves 160 to 80. After ODD has called itself, SWAY shows that the battler
  // can still act.
  check({
      {"odd(30, nil)", "a:ODD", "A used ODD! | [ODD 5] | ~ | (20)"},
      {"odd(0, nil)", "a:ODD", "A used ODD! | But, it failed!"},
      {"", "a:GONE", ""},
      {"primary(error)", "a:ODD", "A used ODD! | But, it failed! | ~"},
      {"odd(0, {kind = 'full', perform = function(c) c.damage(nil, 1) end})", "a:ODD", "A used ODD! | But, it failed!"},
      {"odd(30, {kind = 'full', beforeAccuracy = error, gate = error, hitCount = error, chooseDamage = error, "
       "afterDamage = error, run = error})",
       "a:ODD", "A used ODD! | [ODD 5] | ~ | (20)", "b.mon.hp == 145"},
      {"effects.SUPER_FANG_EFFECT.chooseDamage = error", "a:FAIR_SHARE", "...(20)", "b.mon.hp == 80"},
      {"odd(30, {kind = 'full', chooseDamage = function() return 0/0, 'No.' end})", "a:ODD", "A used ODD! | No."},
      {"odd(30, {kind = 'full', chooseDamage = function() return -9 end, hitCount = function() return 1e9 end})",
       "a:ODD", "...255 times!", "b.mon.hp == 160"},
      {"odd(30, {kind = 'full', beforeAccuracy = function(c) c.battle, c.user, c.move = 1, 2, 3 end})", "a:ODD",
       "...~ | (20)"},
      {"primary(function(c) c.user.mon.hp, c.target.mon.hp = 9.5, 0/0 return {'Poof.'} end)", "a:ODD",
       "...Poof. | ~ | (14) | Enemy B fainted!", "a.mon.hp == 9 and b.mon.hp == 0"},
      {"odd(0, {kind = 'full', callsMove = function() return 'ODD' end})", "a:ODD", "...[ODD] | But, it failed!"},
      {"odd(0, {kind = 'full', perform = function(c) c.callMove('ODD') c.callMove('ODD') end})", "a:ODD a:SWAY",
       "...rose! | ~"},
  });
  // Two cases use ODD without a record, yet one line is expected, so repeated uses do not fill the
  // log.
  EXPECT_EQ(timesLogged("move effect ODD_EFFECT not implemented; treated as plain damage"), 1);
  EXPECT_EQ(timesLogged("unknown move instance GONE"), 1);
  EXPECT_EQ(timesLogged("move effect SUPER_FANG_EFFECT failed in chooseDamage"), 1);
}

TEST_F(ModsEffects, HearOfEveryUseAndStrikeAndMaySpareACharge) {
  // `what` is spliced between two `..`, which bind tighter than `and` and `or`, so such an
  // expression needs its own parentheses. `heard` must be a string before the first event, which
  // the set-up below sees to.
  const auto note = [&](const char* event, const std::string& what) {
    game.events->on(event, game.lua("return function(e) heard = heard .. " + what + " .. ' ' end"));
  };
  note("battle.move_used", "e.move.id .. (e.isCalled and '(called)' or '')");
  note("battle.damage_dealt", "e.damage");
  // Of 20 HP the first strike takes 11, and the second is reported as the 9 that were left.
  check({{"heard, b.lastMove, b.mon.hp = '', 'DOUBLE_TAP', 20", "a:MIRROR_MOVE", "...fainted!",
          "heard == 'MIRROR_MOVE DOUBLE_TAP(called) 11 9 '"}});

  // The hook reads the global `a` when it runs, so it compares with the battler of the current
  // case. The player's FLY gets `charge = false` and strikes at once; the enemy's gets true and
  // spends the turn rising.
  game.hooks->wrap("battle.charge_required",
                   game.lua("return function(next, c) c.charge = c.user ~= a return next(c) end"));
  check({{"", "a:FLY", "A used FLY! | [FLY 5] | ~ | (20)"}, {"", "b:FLY", "...takes to the air!"}});
}

}  // namespace
}  // namespace kirvane
