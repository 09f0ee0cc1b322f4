// A battle in the hands of mods: the companion's view, and hooks that misbehave.
#include "battle/BattleAPI.h"
#include "battle/queue/BattleQueue.h"
#include "support/BattleTest.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

// Puts the battle interface within reach of Lua as the global api and plays through it. Tests
// either send single intents and compare the answer, or let the decide script play a whole battle
// from what the view tells it.
class Companion : public BattleTest {
 protected:
  Companion() {
    game.globals.set("api"_n, Held<BattleAPI>::make(game).face());
    // send supplies an id and the current revision where the intent names none, and returns 'done'
    // or the refusal. decide values a move as power times effectiveness times hit chance, with
    // unknown parts as 0; on a tie the earlier slot stays. A refused menu intent is ignored, but a
    // refused move or mimic choice fails the script.
    game.lua(R"(
      ids = 0
      function send(intent)
        ids = ids + 1
        intent.id, intent.revision = intent.id or ids, intent.revision or api:snapshot().revision
        local done, why = api:submit(intent)
        return done and 'done' or why
      end

      -- One step of a mod that knows the battle through the view alone. True asks for a press of A.
      function decide()
        local view = api:snapshot()
        if not view then return false end
        if view.prompt == 'menu' then send{kind = 'menu', choice = 'fight'} end -- refused while a move goes on
        if view.prompt == 'mimic' then assert(send{kind = 'mimic', index = #view.mimicMoves} == 'done') end
        if view.prompt == 'moves' then
          local best, worth
          for _, move in ipairs(view.moves) do
            local its = (move.displayPower or 0) * (move.effectiveness or 0) * (move.hitChance or 0)
            if move.pp > 0 and not move.disabled and (not best or its > worth) then best, worth = move.slot, its end
          end
          assert(send{kind = 'move', slot = best} == 'done')
        end
        return view.prompt == 'advance'
      end)");
  }
  std::string send(const std::string& intent) { return game.lua("return send{" + intent + "}").text(); }
  std::string view(const std::string& part) { return spelled(game.lua("return api:snapshot()." + part)); }

  // Whatever else comes up is pressed through.
  void playByView(int mostSteps = 20000) {
    // Looked up once; each later call takes a new snapshot, so no knowledge of the battle is
    // carried from step to step.
    const Function decide(game.globals.get("decide"_n));
    game.stack().push(battleFace);
    // Ends when the battle has a result or the steps run out. Screens other than the battle get A
    // on odd steps only, so presses alternate with idle steps.
    for (int step = 0; step < mostSteps && result.empty(); step++)
      press(decide({})[0].truthy() || (topId() != "battle" && step % 2) ? "A" : ".");
  }
};

TEST_F(Companion, AScriptBeatsATrainerThroughTheViewAlone) {
  const Monster mon = give("KINDLET", 40, {"MIMIC", "BUMP", "EMBER_PUFF"});
  trainer("OPP_GARDENER", 2);
  playByView();
  EXPECT_EQ(result, "win");
  // The script compares values, so BUMP keeps its PP while the stronger EMBER_PUFF is spent.
  EXPECT_EQ(mon.moves().at(2).pp(), 32);
  EXPECT_LT(mon.moves().at(3).pp(), 24);
  // Once the battle is over there is no snapshot, which is also how decide knows to stop.
  EXPECT_TRUE(game.lua("return api:snapshot()").absent());

  // With MIMIC as the only move, the script can win only by way of the mimic prompt, where it
  // takes the last move offered.
  teach(mon, {"MIMIC"});
  wild("NIBBIN", 3, {"BUMP"});
  playByView();
  EXPECT_EQ(result, "win");
}

TEST_F(Companion, TheViewPreviewsMovesAndItems) {
  const Monster mon = give("KINDLET", 40, {"EMBER_PUFF", "COUNTER", "FISSURE", "FIREFLIES"});
  mon.moves().at(1).ppUps(3);
  // GREAT_BALL with a count of 0 and REPEL must both be missing from the items listed below.
  game.lua("game.save.inventory = {POTION = 2, DIZOZE_VEVE = 1, GREAT_BALL = 0, REPEL = 1}");
  wild("SPRIGGLE", 5);
  start();
  // The comma runs the script first and then returns what it told. Reading told() also empties it,
  // so each preview sees its own four values: maximum PP, power, effectiveness and hit chance
  // rounded down.
  const auto preview = [&](int slot) {
    return game.lua(formatText("local m = api:snapshot().moves[%d] tell(m.maxPp, m.displayPower, m.effectiveness, "
                               "m.hitChance and math.floor(m.hitChance))",
                               slot)),
           told();
  };
  EXPECT_EQ(preview(1), "36 38 20 94");
  // COUNTER has no power or effectiveness to show beforehand, but its hit chance is known; for
  // FISSURE it is the effectiveness alone that is known.
  EXPECT_EQ(preview(2), "12 nil nil 94");
  EXPECT_EQ(preview(3), "4 nil 10 nil");
  // An invulnerable enemy brings the hit chance to 0 and leaves the other values alone, while
  // FIREFLIES still shows 100.
  enemy().invulnerable(true);
  EXPECT_EQ(preview(1), "36 38 20 0");
  EXPECT_THAT(preview(4), testing::EndsWith(" 100"));

  game.lua("for _, item in ipairs(api:snapshot().items) do tell(item.id, item.needsTarget, item.catchChance) end");
  // Both orders are accepted because the inventory is a keyed Lua table, which has no fixed order.
  EXPECT_THAT(told(),
              testing::AnyOf("DIZOZE_VEVE false 100, POTION true nil", "POTION true nil, DIZOZE_VEVE false 100"));
  // Even a hook that merely passes the call on takes the chance away: its answer is not known
  // before the throw.
  wrap("catch.rate", "function(next, ...) return next(...) end");
  game.lua("for _, item in ipairs(api:snapshot().items) do tell(item.catchChance) end");
  EXPECT_EQ(told(), "nil, nil") << "a mod decides";
  // Writing to a snapshot must not reach the battle, so the next view still shows full HP.
  game.lua("api:snapshot().player.hp = 1");
  EXPECT_EQ(view("party[1]"),
            spelled(literal(formatText(
                "{species = 'KINDLET', name = 'KINDLET', level = 40, hp = %d, maxHp = %d, slot = 1, active = true}",
                mon.maxHp(), mon.maxHp()))));
}

TEST_F(Companion, AnIntentCountsOnceAndOnlyForWhatWasSeen) {
  const Monster mon = give("KINDLET", 40, {"BUMP", "GROWL", "CUT"});
  mon.moves().at(2).pp(0);
  wild("DOZMUND", 40);
  // The battle is made but not yet on the stack, so it does not count as one that can be played.
  EXPECT_EQ(send("revision = 1"), "no battle");
  start();
  player().disabledSlot(3);
  EXPECT_EQ(view("revision"), "1");
  // Looking twice without a change keeps the revision. The HP set next makes revision 1 out of
  // date, which the stale intent in the list depends on.
  EXPECT_EQ(view("revision"), "1");
  enemy().mon().hp(9);

  // The order matters, since each answer depends on the state left by those before. Id 1 is
  // refused as stale, then accepted, then refused as replayed: a refusal does not use up an id.
  // After 'fight' is done the move menu is open, so 'run' is refused until 'back'.
  const std::pair<const char*, const char*> intents[] = {
      {"id = 1.5", "intent id must be a positive integer"},
      {"id = 1, revision = 1, kind = 'menu', choice = 'fight'", "stale battle context"},
      {"kind = 'dance'", "unknown battle intent"},
      {"kind = 'menu', choice = 'dance'", "unknown battle menu choice"},
      {"kind = 'move', slot = 1", "move menu is not active"},
      {"kind = 'safari', action = 'ball'", "safari menu is not active"},
      {"kind = 'mimic', index = 1", "mimic menu is not active"},
      {"id = 1, kind = 'menu', choice = 'fight'", "done"},
      {"id = 1, kind = 'back'", "replayed intent"},
      {"kind = 'menu', choice = 'run'", "battle menu is not active"},
      {"kind = 'move', slot = 1.5", "invalid move slot"},
      {"kind = 'move', slot = 2", "move has no PP"},
      {"kind = 'move', slot = 3", "move is disabled"},
      {"kind = 'back'", "done"}};
  for (const auto& [intent, answer] : intents) EXPECT_EQ(send(intent), answer) << intent;

  // An empty screen on top is enough to cover the menu.
  game.lua("game.stack:push({})");
  EXPECT_EQ(send("kind = 'menu', choice = 'run'"), "battle menu is covered");
  game.stack().pop();
  // Changing the kind in mid-battle closes it to intents at once, and the view says so by its
  // prompt.
  battle->course().kind(BattleKind::LINK);
  EXPECT_EQ(send("kind = 'menu', choice = 'run'"), "battle kind is not controllable");
  EXPECT_THAT(view("prompt"), Says("locked"));
}

TEST_F(Companion, InTheSafariItThrowsAndRuns) {
  give("KINDLET", 5);
  wild("PECKIT", 5).makeSafari(record("balls = 4"));
  start();
  EXPECT_THAT(view("prompt") + view("kind") + view("safariBalls"), Says("safari", "safari", "4"));
  // A safari battle takes only safari intents; the ordinary menu is refused even for running.
  EXPECT_EQ(send("kind = 'menu', choice = 'run'"), "battle kind is not controllable");
  EXPECT_EQ(send("kind = 'safari', action = 'kick'"), "invalid safari action");
  EXPECT_EQ(send("kind = 'safari', action = 'run'"), "done");
  play();
  EXPECT_EQ(result, "run");
}

// What every hook of a battle does, all at once.
class Misbehaving : public Companion, public testing::WithParamInterface<const char*> {};

TEST_P(Misbehaving, HooksDoNotKeepABattleFromItsEnd) {
  // All hooks misbehave in the same way at once, so bad values from one can meet bad values from
  // another.
  for (const char* hook :
       {"trainer.party", "battle.accuracy", "battle.damage", "battle.enemy_action", "battle.turn_order",
        "battle.field_residual", "battle.charge_required", "battle.exp_award", "exp.gain", "battle.style", "battle.run",
        "catch.rate", "catch.nickname", "catch.party_full", "battle.catch_exp", "battle.menu_auxiliary",
        "battle.low_health_alarm", "battle.move_grid_navigation", "evolution.check"})
    wrap(hook, formatText("function(next) %s end", GetParam()));
  game.options().set("animations"_n, false);
  const Monster mon = give("KINDLET", 50, {"DIG"});
  // A field is whole when it equals its own integer form, which NaN, 2.5 and text do not. HP and
  // experience stay with the monster after the battle, so nothing else may be left in them.
  const auto isWhole = [&](const Name& field) { return mon.get(field).is(mon.get(field).integer()); };

  trainer("OPP_RASCAL");
  playByView();
  // Who wins is open, as the hooks may change damage and accuracy. What counts is that the battle
  // ends.
  EXPECT_THAT(result, testing::AnyOf("win", "lose"));
  EXPECT_TRUE(isWhole("hp"_n) && isWhole("exp"_n));

  // DIG and HP are restored and the party is filled, so that a catch in the second battle has to
  // go through the full-party hook.
  mon.moves().at(1).pp(9);
  Monster(mon).hp(mon.maxHp());
  while (save().party().length() < Party::MAX) give("QUIB", 50, {"BUMP"});
  // Both calls run from within the queue, one straight after the other, without a menu in between.
  wild("NIBBIN", 3).queue().act([&] {
    battle->throwBall("DIZOZE_VEVE");
    battle->tryRun();
  });
  playByView();
  EXPECT_THAT(result, testing::Not(""));
}

// Covers raising before and after calling next, returning nothing, NaN, a fraction with minus
// infinity, text, tables, and passing useless arguments on to next.
INSTANTIATE_TEST_SUITE_P(Battle, Misbehaving,
                         testing::Values("error('no')", "next() error({})", "", "return 0/0, 0/0", "return 2.5, -1/0",
                                         "return 'text', 'text'", "return {{}, special = 'aiSwitch', index = 7}, 3",
                                         "return next(0/0, 'x', {}, print, 7)", "return next({})"));

TEST_F(Companion, AModThatWrapsAMethodIsFollowedFromWithin) {
  give("KINDLET", 60, {"FIREFLIES"});
  wild("NIBBIN", 3, {"DAWDLE"});
  // Each method is replaced on the battle table itself and tells its name at its first call only.
  // The locals are new in each round of the loop, so every wrapper keeps its own original.
  game.lua(R"(
    for name in ('resolveTurn enemyAction executeAction performMove computeDamage applyDamage onFaint endOfTurn ' ..
                 'playVictoryMusic enemyMonFainted awardExp finish'):gmatch('%S+') do
      local ours, heard = battle[name], false
      battle[name] = function(...)
        if not heard then heard = true tell(name) end
        return ours(...)
      end
    end)");
  start();
  fight();
  // The names appear only if the battle calls its own steps through the table a mod can change.
  // The list also fixes the order of those first calls.
  EXPECT_EQ(told(),
            "resolveTurn, enemyAction, executeAction, performMove, computeDamage, applyDamage, onFaint, "
            "playVictoryMusic, endOfTurn, enemyMonFainted, awardExp, finish");
  EXPECT_EQ(result, "win");
}

}  // namespace
}  // namespace kirvane
