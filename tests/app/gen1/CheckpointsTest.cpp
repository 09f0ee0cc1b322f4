// Checkpoints rebuild the whole game, so they are tested in one, as a mod uses them.
#include "app/Booted.h"
#include "base/Random.h"
#include "base/text/Format.h"
#include "battle/BattleState.h"
#include "core/Game.h"
#include "kirvane/Kirvane.h"
#include "save/ProgressFile.h"
#include "world/checkpoint/Checkpoint.h"
#include "world/checkpoint/Plain.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

class Checkpoints : public Booted {
 protected:
  // The fixed random seed makes the battles run alike each time. The party is replaced before the
  // Lua helpers run, because they give each of its members the same two moves.
  Checkpoints() {
    play();
    gameRandom() = Random(11);
    Function(lua("return function(given) checkpoints = given end"))({Checkpoint::face()});
    Save(game().save())
        .set("party"_n,
             Table::list({Kirvane::make(game().data(), "KINDLET", 15), Kirvane::make(game().data(), "QUIB", 9)}));
    // The helpers are Lua globals, so the snippets of all tests can use them. answer() folds the
    // results of a call into one string: 'done', or the code and the message. take() raises an
    // error when no checkpoint can be taken.
    lua(R"(ow = game.overworld
           for _, mon in ipairs(game.save.party) do mon.moves = {{id = 'EMBER_PUFF', pp = 30}, {id = 'SQUARE_UP', pp = 9}} end
           function copy(t) if type(t) ~= 'table' then return t end
             local c = {} for k, v in pairs(t) do c[k] = copy(v) end return c end
           function answer(ok, code, message) return ok and 'done' or code .. ': ' .. message end
           function restore(record) return answer(checkpoints:restore(game, record)) end
           function take() return assert(checkpoints:capture(game)) end
           function capability() local can = checkpoints:inspect(game) return can.kind .. ' ' .. (can.reason or 'ok') end
           on('checkpoint.restored', function(event) tell('restored', event.kind) end))");
  }

  // Asked for anew at each call, so nothing here holds on to a game from before a second boot().
  Game& game() { return *objectOf<Game>(lua("return game")); }
  std::string shown(const std::string& expression) { return lua("return " + expression).shown(); }
  // Takes a checkpoint now and compares it with an earlier one. The answer is the path of the
  // first difference, such as "$.identity.engineVersion", or "none".
  std::string differenceFrom(const char* record) {
    return checkpoints::firstDifference(lua(std::string("return ") + record), lua("return take()")).value_or("none");
  }
  void goTo(const char* map, int x, int y) { lua(formatText("ow:setMap('%s', %d, %d, 'up', {})", map, x, y)); }
  // The extra frame after the release lets the game see the button up, so that a following press
  // counts as a new one.
  void hold(const char* button, int steps) {
    shell->handle(event::KeyPressed{button});
    frames(steps);
    shell->handle(event::KeyReleased{button});
    frames(1);
  }
  // The condition is Lua, sees the top of the stack as `top`, and is checked before the first
  // press, so a condition that already holds costs none. The limit of 3000 ends only this helper;
  // the calling test goes on.
  void pressUntil(const char* button, const std::string& condition) {
    const Function holds(lua("return function() local top = game.stack:top() return " + condition + " end"));
    for (int presses = 0; !holds({})[0].truthy(); presses++) {
      ASSERT_LT(presses, 3000) << condition << " at " << shown("game.stack:top().screenId or game.stack:top().phase");
      hold(button, 2);
    }
  }
  // Waits until a checkpoint could be taken, not merely until a battle is on top. `battle` is
  // fetched again each time, because a restore puts a new battle on the stack.
  void toTheMenu() {
    pressUntil("x", "top.isBattle and capability() == 'battle ok'");
    lua("battle = game.stack:top()");
  }
  // Pressing z chooses until the turn's messages begin; x then reads them through to the next
  // menu.
  void attack() {
    pressUntil("z", "top.phase == 'messages'");
    toTheMenu();
  }
  // A turn may end at the menu or back on the map, so the second wait accepts either kind, as long
  // as its answer ends in ' ok'. Thirty turns are the limit.
  void fightToTheEnd() {
    for (int turn = 1; shown("capability()") != "overworld ok"; turn++) {
      ASSERT_LT(turn, 30);
      pressUntil("z", "top.phase == 'messages'");
      pressUntil("x", "capability():find(' ok')");
    }
  }
  void meetAWildOne() {
    // With a single slot in the table there is no choice of species or level left to chance.
    lua(R"(game.data.encounters.CRESS_LANE = {grass = {rate = 256, slots = {{species = 'COBBIN', level = 7}}}})");
    goTo("CRESS_LANE", 10, 26);
    hold("up", 4);
    toTheMenu();
  }
  void meetATrainer() {
    goTo("CRESS_LANE", 5, 16);
    hold("up", 4);
    toTheMenu();
  }
  // From the record `taken`, the same presses lead to the same game as they did the first time.
  void expectTheSameCourseTwice() {
    // Needs `taken` to hold the battle that is going on. The random state is part of the record,
    // so the second fight should draw the same luck. Play time is taken out of both saves, as it
    // may differ without the course differing.
    fightToTheEnd();
    lua("first = take() first.save.playTime = nil");
    ASSERT_EQ(shown("restore(taken)"), "done");
    EXPECT_EQ(differenceFrom("taken"), "none");
    // The restored battle is also drawn once, which needs more of it than the comparison of
    // records does.
    picture();
    fightToTheEnd();
    EXPECT_EQ(
        checkpoints::firstDifference(lua("return first.save"), lua("local s = take().save s.playTime = nil return s")),
        std::nullopt);
  }
  using Rows = std::initializer_list<std::pair<const char*, const char*>>;
  // Each row damages a copy `r` of the record `taken`, whose battle is `b`.
  void expectRefused(Rows rows) {
    // The copy is made anew for each row, so damages do not add up. The game must stand at `taken`
    // when this is called, because the check after the last row expects it still there.
    for (const auto& [damage, refusal] : rows) {
      lua(std::string("r = copy(taken) b = r.runtime.battle ") + damage);
      EXPECT_THAT(shown("restore(r)"), HasSubstr(refusal)) << damage;
    }
    EXPECT_EQ(differenceFrom("taken"), "none");
  }
};

TEST_F(Checkpoints, AWalkIsTakenBackWithItsLuckButNotTheOptions) {
  goTo("WISKET_TOWN", 10, 7);
  lua("taken, options = take(), game.save.options");
  // The first draw after the record was taken; the restored game has to give the same one.
  const double draw = gameRandom().next();
  hold("up", 20);
  frames(20);
  lua("game.save.money = 1 game.save.flags = {LATER = true}");
  goTo("DRIP_HOLLOW", 6, 9);

  // Another engine version in the record does not stop a restore, and it is then the first
  // difference found.
  lua("taken.identity.engineVersion = '0.0.1'");
  EXPECT_EQ(shown("restore(taken)"), "done");
  EXPECT_EQ(told(), "restored overworld");
  EXPECT_EQ(differenceFrom("taken"), "$.identity.engineVersion");
  // The last part is nil only if the options table is still the very same one and the record has
  // no options. A replaced table would give false.
  EXPECT_EQ(shown("ow.map.id .. ow.player.cellY .. tostring(game.save.options == options and taken.save.options)"),
            "WISKET_TOWN7nil");
  EXPECT_EQ(gameRandom().next(), draw);
  // Outside a battle a record without random state is accepted. The luck then simply runs on, so
  // the next draw is another one.
  EXPECT_EQ(shown("(function() taken.rng = nil return restore(taken) end)()"), "done");
  EXPECT_NE(gameRandom().next(), draw);
}

TEST_F(Checkpoints, NoneIsTakenWhileSomethingIsUnderWay) {
  // Asked without a game, it answers with a reason instead of raising an error.
  EXPECT_EQ(shown("checkpoints:inspect().reason"), "not_in_playthrough");
  // Each row starts something, asks, and undoes it again. The last row does nothing and must be
  // answered with ok, which shows that the rows before it left nothing behind.
  for (const auto& [begin, end, expected] :
       {std::tuple{"push({})", "game.stack:pop()", "overworld screen_busy"},
        {"ow.transitioning = true", "ow.transitioning = nil", "overworld transition_busy"},
        {"ow.scriptMoves = {{}}", "ow.scriptMoves = {}", "overworld script_busy"},
        {"ow.cutAnim = {}", "ow.cutAnim = nil", "overworld animation_busy"},
        {"ow.player.moving = true", "ow.player.moving = false", "overworld movement_busy"},
        {"game.overworld = nil", "game.overworld = ow", "unknown not_overworld"},
        {"", "", "overworld ok"}}) {
    lua(begin);
    EXPECT_EQ(shown("capability()"), expected);
    lua(end);
  }
  // A function and a table of the running game stand for what cannot be written to a save. The
  // second replaces the first under the same key.
  for (const char* held : {"print", "game.input"}) {
    lua(std::string("game.save.modData.x = ") + held);
    EXPECT_EQ(shown("answer(checkpoints:capture(game))"),
              "capture_failed: Progress contains non-serializable runtime data.");
  }
}

TEST_F(Checkpoints, ADamagedRecordGetsItsCodeAndChangesNothing) {
  lua("taken = take()");
  // Position and map stand in the record twice, under save and runtime. The rows for an unknown
  // map and for a place outside it change both alike, or they would be refused earlier for
  // disagreeing. Cells count from 0 with two to a unit of width, so width * 2 is the first one
  // outside.
  expectRefused({{"r = 7", "invalid_checkpoint: Checkpoint root"},
                 {"r.format = 2", "unsupported_format"},
                 {"r.kind = 'menu'", "unsupported_runtime_kind"},
                 {"r.save.x = print", "invalid_checkpoint: Checkpoint is not data-only: "},
                 {"r.identity.engineVersion = nil", "identity is missing"},
                 {"r.identity.gameVersion = 'tulm'", "wrong_game"},
                 {"r.identity.playthroughId = 'x'", "wrong_playthrough"},
                 {"r.runtime = 1", "runtime data is missing"},
                 {"r.save.meta.playthroughId = 'x'", "identity is inconsistent"},
                 {"r.rng = {vannor = ''}", "RNG state is corrupt"},
                 {"r.runtime.overworld.x = 1.5", "position is missing"},
                 {"r.save.player.surfing = true", "position disagree"},
                 {"r.save.player.map, r.runtime.overworld.map = 'X', 'X'", "invalid_map"},
                 {"r.save.player.x = ow.map.def.width * 2 r.runtime.overworld.x = r.save.player.x", "invalid_position"},
                 {"r.save.party[2].species = 'GONE'", "invalid_content"},
                 {"r.save.party[2].level = 300", "invalid_content"},
                 {"r.runtime.battle = {}", "unexpected battle state"}});
  // A refused record does not send the restored event either.
  EXPECT_EQ(told(), "");
}

TEST_F(Checkpoints, ARestoreThatFailsHalfwayLeavesTheGameAsItWas) {
  meetATrainer();
  // The fight is recorded first and then fought out, so that `taken` on the map and `fight` in the
  // battle come from the same playthrough.
  lua("fight = take()");
  fightToTheEnd();
  // The handler meddles once and clears its own flag. When the game is put back the map is entered
  // again, and a second meddling would spoil that as well.
  lua("taken = take() on('map.entered', function() if meddle then game.save.money, meddle = 5, nil end end)");
  // These records get past the first checks and fail during the rebuilding, so each row also tests
  // that the earlier state is put back.
  expectRefused(
      {{"meddle = true", "restore_failed: Checkpoint restoration failed: restored state differed at $.save.money"},
       {"r.rng.vannor = 'no state'", "failed: checkpoint RNG restore is unavailable"},
       {"r = copy(fight) b = r.runtime.battle b.partyIndex, b.origin.partyIndex = 99, 99", "restore_failed"},
       {"r = copy(fight) r.runtime.battle.sides = 1", "restore_failed"},
       {"r = copy(fight) r.runtime.battle.origin.npcId = 'NOBODY'", "continuation reconstruction is unavailable"}});
  EXPECT_EQ(told(), "");
  // Now the putting back fails too: the game's own method for the save is covered by false, and
  // the money changes at each entry. The game is left spoiled, so this has to be the last step.
  lua("on('map.entered', function() game.restoreCheckpointSave = false game.save.money = 6 end)");
  EXPECT_THAT(shown("restore(taken)"), StartsWith("rollback_failed"));
}

TEST_F(Checkpoints, AWildBattleGoesOnAsItWouldHave) {
  // The first move has a single PP, which attack() uses up. Its rise in attack is then part of the
  // battle to be recorded.
  lua("game.save.party[1].moves = {{id = 'SQUARE_UP', pp = 1}, {id = 'EMBER_PUFF', pp = 30}}");
  meetAWildOne();
  attack();
  // The used-up slot becomes a move with 30 PP and the cursor returns to it, so pressing z can
  // fight on to the end. Burrs and fog add state of a side and of the field to the record.
  lua(R"(battle.moveIndex, battle.player.curMoves[1].pp = 1, 30
         battle.player.curMoves[1].id = 'EMBER_PUFF'
         battle.sides[2].hazards.burrs, battle.field.weather = 2, 'fog'
         taken = take())");
  // Two numbers side by side: an attack stage of 1, and party place 1 as the first participant.
  EXPECT_EQ(shown("taken.runtime.battle.player.stages.attack .. taken.runtime.battle.participants[1]"), "11");
  expectTheSameCourseTwice();
  EXPECT_EQ(told(), "restored battle");
}

TEST_F(Checkpoints, ATrainerIsBeatenAgainAfterARestore) {
  meetATrainer();
  lua("taken = take()");
  expectTheSameCourseTwice();
  // Read after the second fight, so the victory was noted again by the restored battle and not
  // just left over from the first.
  EXPECT_EQ(shown("game.save.defeatedTrainers.CRESS_LANE_obj_1"), "true");
}

TEST_F(Checkpoints, AScriptGoesOnBehindItsBattle) {
  // The battle stands between two commands, so the record has to carry the rest of the script
  // along.
  lua("ow.runner:run({{'give_item', 'POTION'}, {'start_battle', 'wild', 'QUIB', 3}, {'set_flag', 'AFTERWARDS'}})");
  toTheMenu();
  lua("taken = take()");
  // What the record says of the battle must agree with the script it came from: level 4 is refused
  // because the script asks for 3. Commands still to come are checked as well.
  expectRefused({{"b.origin.pc = 1", "Script battle continuation data"},
                 {"b.origin.wildLevel = 4", "Script battle continuation data"},
                 {"b.origin.script[3][1] = 'no_verb'", "commands are unavailable"}});
  expectTheSameCourseTwice();
  // The flag shows that the script went on after the battle. One potion shows that it did not
  // begin again from the top, which would have given a second.
  EXPECT_EQ(shown("tostring(game.save.flags.AFTERWARDS) .. game.save.inventory.POTION"), "true1");
}

TEST_F(Checkpoints, ReferencesComeBackAsTheVeryRecords) {
  meetAWildOne();
  // Tables are equal in Lua only if they are the same one, so the comparisons test identity, not
  // content. The player's moves are those of the party member; the transformed enemy has its own
  // list, and its charging move is an entry of it. A charging move from elsewhere and a function
  // in the field are then refused. Leaving the battle gives the copied slot its MIMIC back.
  lua(R"(local own, other = battle.player, battle.enemy
         battle.mimicRestores = {{battler = own, entry = own.curMoves[2], id = 'MIMIC'}}
         other.transformedSpecies, other.curMoves, other.curStats = 'KINDLET', copy(own.curMoves), copy(own.curStats)
         other.charging = other.curMoves[2]
         taken = take() restore(taken)
         battle = game.stack:top() own, other = battle.player, battle.enemy
         tell(own.mon == game.save.party[1], own.curMoves == own.mon.moves, battle.participants[own.mon],
              other.curMoves == other.mon.moves, other.charging == other.curMoves[2], battle.sides[2].battlers[1] == other)
         other.charging = {} tell(answer(checkpoints:capture(game)))
         battle.field.tokens = {{onExpire = print}} tell((select(2, checkpoints:capture(game))))
         game.stack:pop() tell(game.save.party[1].moves[2].id))");
  EXPECT_EQ(told(),
            "restored battle; true true true false true true; battle_state_invalid: Enemy move references are "
            "inconsistent.; battle_extension_unsafe; MIMIC");
}

TEST_F(Checkpoints, ADamagedBattleGetsItsMessage) {
  meetATrainer();
  // The data is changed so that KINDLET, at level 15, is just due to evolve and the made-up
  // choices fit the party. evolution() without an argument is a choice still open; true or false
  // is one already made.
  lua(R"(taken = take()
         local from = game.data.kirvane.KINDLET
         from.evolutions[1].level = 15
         function evolution(accepted) return {kirvane_id = 1, party_slot = 1, level = 15, accepted = accepted,
           from_species_id = from.dex, to_species_id = game.data.kirvane[from.evolutions[1].species].dex} end
         function lesson() return {party_slot = 2, move_key = 'EMBER_PUFF', resume_after = 'menu'} end)");
  // The party has two members and a slot list ends at four, so index 3 and slot 5 lie just
  // outside. Several rows are sound by themselves but lack their counterpart: an evolution that is
  // not prepared, a queue with no current choice, a result with nothing waiting for it.
  expectRefused({{"r.rng = nil", "data or RNG is missing"},
                 {"b.origin.map = 'WISKET_TOWN'", "battle_origin_unsupported: Battle continuation"},
                 {"b.rulesetId = 'other'", "ruleset is unavailable"},
                 {"b.origin.npcId = nil", "Trainer continuation"},
                 {"b.player.index = 3", "Player battle state"},
                 {"b.player.stages.speed = 7", "Player battle state"},
                 {"b.player.chargingSlot = 5", "Player battle state"},
                 {"b.playerPartyIndices = {2}", "party scope"},
                 {"b.enemyIndex = 9", "identity or roster"},
                 {"b.enemyParty[1].moves[1].id = 'GONE'", "Trainer opponent state"},
                 {"b.participants = {1, 1}", "reference set is missing"},
                 {"b.playerPartyIndices, b.leveledUp = {1}, {2}", "reference is invalid"},
                 {"b.mimicRestores = {{side = 'enemy', slot = 5, id = 'MIMIC'}}", "Mimic restore state is invalid"},
                 {"b.headlessMoveLearn = lesson() b.headlessMoveLearn.party_slot = 3", "choice state is invalid"},
                 {"b.headlessMoveLearnQueue = {lesson()}", "Move-learning choice queue"},
                 {"b.headlessEvolution = evolution(false)", "Evolution choice state is invalid"},
                 {"b.headlessEvolutionHistory = {evolution(true)}", "history is invalid"},
                 {"b.headlessEvolutionHistory, b.headlessEvolution = {evolution(false)}, evolution()", "duplicated"},
                 {"b.headlessEvolution, b.headlessEvolutionQueue = evolution(), {}", "Evolution choice queue"},
                 {"b.headlessEvolution = evolution()", "not prepared"},
                 {"b.headlessPendingResult = 'win'", "Deferred battle result"},
                 {"b.headlessEvolution, b.headlessEvolutionPrepared = evolution(), true", "no deferred result"},
                 {"b.headlessReplacement = true", "Replacement choice"},
                 {"b.safari = {balls = 1, catchRate = 1, baitFactor = 0, escapeFactor = 0}", "Safari battle state"}});
  // The same choices, now with all that belongs to them: an evolution prepared with its result
  // waiting, and a lesson with another queued behind it. Together they are accepted.
  lua(R"(b = taken.runtime.battle
         b.headlessEvolution, b.headlessEvolutionPrepared, b.headlessPendingResult = evolution(), true, 'win'
         b.headlessMoveLearn, b.headlessMoveLearnQueue, b.playerPartyIndices = lesson(), {lesson()}, {1})");
  EXPECT_EQ(shown("restore(taken)"), "done");
}

TEST_F(Checkpoints, ASafariAndAnAuthoritysChoicesAreAcceptedToo) {
  meetAWildOne();
  // A replacement needs an authority in charge and also a player's monster without HP, so the
  // conditions are met one after the other. After the restore the battle is fetched again, and it
  // must share its safari table with the save, or balls thrown would not be counted there.
  lua(R"(battle.headlessReplacement = true battle.shrinkOut = {} tell(answer(checkpoints:capture(game)))
         battle.headlessAuthority = true tell(answer(checkpoints:capture(game)))
         battle.player.mon.hp, battle.player.shownHP = 0, 0 tell(restore(take()))
         battle = game.stack:top()
         battle.headlessReplacement, battle.headlessAuthority, battle.player.mon.hp, battle.player.shownHP = nil, nil, 5, 5
         game.save.safari = {balls = 12} battle:makeSafari(game.save.safari) battle.baitFactor = 3
         tell(restore(take()), game.stack:top().safari == game.save.safari, game.stack:top().baitFactor))");
  EXPECT_EQ(told(),
            "battle_phase_busy: Wait for the current battle action to finish.; battle_phase_busy: The replacement "
            "choice is inconsistent with the active Kirvane.; restored battle; done; restored battle; done true 3");
}

TEST_F(Checkpoints, TheTitleResumesOneAndComesBackWhenThatFails) {
  // The money changes after the ordinary save is written, so 77 at the end can only come from the
  // record.
  lua("game:writeSave() game.save.money = 77 taken = take()");
  EXPECT_THAT(shown("answer(checkpoints:resume(game, taken))"), StartsWith("not_at_title"));
  boot();
  lua("game:returnToTitle() r = copy(taken) r.rng.vannor = 'no state'");
  // At the title there is no game to go back to, so restore() refuses and resume() is needed; in a
  // running game it is the other way round.
  EXPECT_THAT(shown("restore(taken)"), StartsWith("not_overworld"));
  EXPECT_THAT(shown("answer(checkpoints:resume(game, r))"), StartsWith("resume_failed"));
  // After the failure only the title is on the stack, the party is empty and writing a save is
  // refused, so nothing half resumed can reach the file.
  EXPECT_EQ(shown("#game.stack.states .. game.stack:top().screenId .. #game.save.party .. tostring(game:writeSave())"),
            "1TitleState0false");
  EXPECT_EQ(shown("answer(checkpoints:resume(game, taken)) .. game.save.money"), "done77");
  EXPECT_EQ(told(), "restored overworld");
}

TEST_F(Checkpoints, TheFirstOrdinarySaveIsWrittenOnceAndOnlyOfTheRecordedState) {
  // While `veto` is set the hook refuses the write. ensure() reports only the second result, the
  // code, which is empty when all went well.
  lua(R"(hook('save.write', function() return not veto end)
         function ensure() tell(select(2, checkpoints:ensureNormalSave(game, taken))) end
         taken = take())");
  // A single random draw is enough for the record to be no longer the present state.
  gameRandom().next();
  // The comma runs the Lua first and then yields what it told.
  EXPECT_THAT((lua("ensure()"), told()), StartsWith("checkpoint_not_current"));
  EXPECT_THAT((lua("taken, veto = take(), true ensure()"), told()), StartsWith("save_failed"));
  EXPECT_FALSE(ProgressFile().load());
  // By the second call the game has changed as well, yet the answer is that a save exists: that is
  // found before the states are compared.
  EXPECT_EQ((lua("veto = nil ensure() game.save.money = 1 ensure()"), told()), "; already_exists");
  EXPECT_NE(ProgressFile().load()->save.money(), 1);
}

TEST_F(Checkpoints, TheOrdinarySaveOfABattleHasNoCopiedMove) {
  meetAWildOne();
  // Two restores name the same slot, and the first one counts, so the file gets MIMIC and not
  // BUMP. The change is made in what is written; the battle going on keeps its copied move and the
  // mark on it.
  lua(R"(local own = battle.player
         local slot = own.curMoves[2]
         slot.mimic = true
         battle.mimicRestores = {{battler = own, entry = slot, id = 'MIMIC'}, {battler = own, entry = slot, id = 'BUMP'}}
         tell(answer(checkpoints:ensureNormalSave(game, take())), slot.id, slot.mimic))");
  EXPECT_EQ(told(), "done SQUARE_UP true");
  // Read from the file again, because the move in the running battle is meant to look different.
  const MoveSlot stored = ProgressFile().load()->save.party().at(1).moves().at(2);
  EXPECT_TRUE(stored.id() == "MIMIC" && !stored.mimic()) << stored.id();
}

}  // namespace
}  // namespace kirvane
