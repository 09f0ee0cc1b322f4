#include "base/text/Format.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Glyphid.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/wild/Roamers.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/StandInBattles.h"
#include "world/gen2/fights/Battles.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using Fights2 = StandInBattles;

// Ends in a comma so that further rows can follow directly. The opponent is NIBBIN at level 7.
constexpr const char* WILD_BATTLE = "row('loadwildmon', 'NIBBIN', 7), row('startbattle'), ";

// Each case draws a row of two cells above a wall and takes one step to the right, so the second
// cell decides.
TEST_F(Fights2, AStepMeetsSomebodyOnlyWhereAndWhenItMay) {
  struct Case {
    // `fields` goes into the map's definition, `before` runs as Lua once the map is entered, and
    // `met` is empty where no battle may come.
    const char *what, *row, *fields, *before, *met;
  };
  for (const Case& each : {
           Case{"grass", ".\"", "", "", "NIBBIN 3"},
           Case{"bare ground", "..", "", "", ""},
           Case{"a cave", "..", "environment = 'CAVE'", "", "NIBBIN 3"},
           Case{"a cave's ice", ".i", "environment = 'CAVE'", "", ""},
           Case{"water", "~~", "", "", "FINNOCK 9"},
           Case{"a repel", ".\"", "", "game.save.repelSteps = 9", ""},
           Case{"one stronger than the lead", "~~", "", "game.save.repelSteps = 9", "FINNOCK 9"},
           Case{"switched off", ".\"", "", "world.vm:start({row('wildoff')})", ""},
           Case{"nobody to fight", ".\"", "", "game.save.party[1].hp = 0", ""},
       }) {
    // Save and lead outlast a round, so the repel and the lost health set by one case would
    // otherwise reach the next.
    save().repelSteps(0), lead.hp(1);
    beginWild({each.row, "##"}, each.fields);
    game.lua(each.before);
    // Settling first lets the `wildoff` script finish before the step is taken.
    settle(), walk("r");
    EXPECT_EQ(met(), each.met) << each.what;
  }
}

// At 22:00 the grass yields PECKIT 4 where the table above expects NIBBIN 3. The mod's wrapper
// then swaps the species but keeps the level, hence ZIPPET 4.
TEST_F(Fights2, TheHourAndModsChooseAndAFewStepsAfterABattleAreCalm) {
  Clock::setTime(save(), 22, 0);
  beginWild({"\"\"", "##"});
  walk("r");
  EXPECT_EQ(met(), "PECKIT 4");
  wrap("encounter.species",
       "function(_, wild, where) tell(where.terrain) return {species = 'ZIPPET', level = wild.level} end");
  // Four steps after a battle bring nobody, though the roll would allow it. The fifth does.
  walk("lrlr");
  EXPECT_EQ(met(), "");
  walk("l");
  EXPECT_EQ(met(), "ZIPPET 4");
  EXPECT_THAT(told(), HasSubstr("grass"));
  // Six steps outlast the calm of four, so here it is the roll of 100 that keeps the grass quiet.
  luck = 100;
  walk("rlrlrl");
  EXPECT_EQ(met(), "");
}

// The clock is left alone, yet the dark palette alone picks the same PECKIT 4 that the grass gives
// at night.
TEST_F(Fights2, InTheDarkItIsNight) {
  beginWild({"..", "##"}, "environment = 'CAVE', palette = 'PALETTE_DARK'");
  walk("r");
  EXPECT_EQ(met(), "PECKIT 4");
}

TEST_F(Fights2, ATreesOwnRowsDecideWhetherItIsEmpty) {
  game.lua(R"(local tables = game.data.gen2Encounters
    tables.trees.WILD, tables.treeSets.OAKS = 'OAKS', {common = {{chance = 90, species = 'NIBBIN', level = 9}}})");
  beginWild({"..", ".."});
  // The only row has a chance of 90, so rolls 88 and 89 find NIBBIN while 90 and 91 fall past the
  // last row and leave the tree empty.
  for (luck = 88; luck < 92; luck++) EXPECT_EQ(world->encounters().inTree({1, 0}).has_value(), luck < 90) << luck;
}

// The grass slot holds GLYPHID, but with no set of letters unlocked the encounter is dropped
// altogether. Once a set is open, the letter met may not come before that set's first.
TEST_F(Fights2, LettersAreMetOnlyOnceSomeAreUnlockedAndOnlyThose) {
  game.lua("game.data.gen2Encounters.grass.WILD.slots.DAY[1].species = 'GLYPHID'");
  beginWild({"\"\"", "##"});
  walk("r");
  EXPECT_EQ(met(), "");
  save().engineFlag(Glyphid::UNLOCK_SETS[3].flag, true);
  walk("l");
  EXPECT_GE(Glyphid::monLetter(Monster(game.lua("return battle.enemy"))), Glyphid::UNLOCK_SETS[3].first);
}

TEST_F(Fights2, ARoamerTakesTheEncounterAndKeepsItsWounds) {
  beginWild({"\"\"", "##"});
  // The slot reads and writes the save itself, so the same object shows the wounds after the
  // battle.
  Roamers::Slot roamer = Roamers(save(), game.data()).init().at(1);
  roamer.map("WILD");
  luck = 1;
  // Runs during the battle and leaves the enemy at 17. When it flees, that number has to be
  // written back into the slot.
  game.lua("outcome, meanwhile = 'fled', function() battle.enemy.hp = 17 end");
  walk("r");
  EXPECT_EQ(met(), roamer.species() + " 40");
  EXPECT_EQ(roamer.hp(), 17);
}

TEST_F(Fights2, TheContestHasItsOwnMonstersAndEndsWithItsBalls) {
  beginWild({"\"\"", "##"});
  BugContest(save()).start();
  // Gives the ending a script of its own with a known line, and uses up the balls during the
  // battle. The flag told from the setting shows that the battle was started as one of the
  // contest.
  game.lua(R"(local key = 'test:out' game.data.gen2Scripts[key] = {say 'No more balls.'}
    game.data.gen2StdScripts.scripts.BugContestOutOfBallsScript = {key = key}
    meanwhile = function(setting) tell(setting.contest) game.save.bugContest.balls = 0 end)");
  EXPECT_EQ(walk("r"), "No more balls.");
  EXPECT_THAT(met(), testing::StartsWith(BugContest::contestMons(game.data())[0].species));
  EXPECT_THAT(told(), HasSubstr("true"));
}

// Time and balls run out in the same battle, so both endings are due. They share one script that
// clears the contest's flag, and a second judgement would show as a second "Judged." in the text.
TEST_F(Fights2, AContestWhoseTimeRunsOutInItsLastBattleIsJudgedOnce) {
  beginWild({"\"\"", "##"});
  BugContest(save()).start();
  game.lua(R"(game.data.gen2Scripts['test:over'] = {row('clearflag', 16), say 'Judged.'}
    for _, ending in ipairs({'BugContestOutOfBallsScript', 'BugContestOverScript'}) do
      game.data.gen2StdScripts.scripts[ending] = {key = 'test:over'}
    end)");
  // Lua can't turn the host's clock, so a native function is put into the save for `meanwhile` to
  // call. It moves the time on by an hour.
  game.save().set("passTime"_n,
                  Function([](const Values&) { return HostTime::set(HostTime::seconds() + 3600), Values{}; }));
  game.lua("meanwhile = function() game.save.passTime() game.save.bugContest.balls = 0 end");
  EXPECT_EQ(walk("r"), "Judged.");
}

TEST_F(Fights2, TheMapIsBackInSightBeforeATextOrAMenuStopsIt) {
  beginWild({"\"\"", "##"});
  walk("r");
  EXPECT_EQ(met(), "NIBBIN 3");
  EXPECT_EQ(world->effects().fadeLevel(), 0);

  // Started without settling, since that would close the text. After 60 steps the box must be open
  // with the fade already gone, or it would stand over a blank screen.
  world->startScript(record(std::string(WILD_BATTLE) + "row('reloadmapafterbattle'), say 'Well fought.'"));
  step(60);
  ASSERT_TRUE(top().get("isTextBox"_n).truthy());
  EXPECT_EQ(world->effects().fadeLevel(), 0);
}

// Running and fleeing both count as a draw. Money starts at 100 in each round and is halved to 50
// only when the player is sent home. Variable 3 set to 1 allows the loss, so place and money stay.
// In all cases the lead has to be on its feet again afterwards.
TEST_F(Fights2, AScriptHearsHowItEndedAndALossLeadsHomeUnlessItWasAllowed) {
  struct Case {
    const char *outcome, *before, *meanwhile, *heard;
    bool home;
  };
  for (const Case& each : {Case{"run", "", "nil", "draw", false}, Case{"fled", "", "nil", "draw", false},
                           Case{"caught", "", "nil", "caught", false}, Case{"lose", "", "nil", "lose", true},
                           Case{"lose", "row('loadvar', 3, 1), ", "nil", "lose", false},
                           Case{"win", "", "function() game.save.party[1].hp = 0 end", "win", true}}) {
    SCOPED_TRACE(each.outcome + std::string(each.before));
    save().player().money(100);
    beginWild({"..", ".."});
    game.lua(formatText("outcome, meanwhile = '%s', %s", each.outcome, each.meanwhile));
    const std::string said = run(each.before + std::string(WILD_BATTLE) + "say 'Over.'");
    EXPECT_EQ(met(), "NIBBIN 7");
    EXPECT_EQ(game.lua("return world.vm.battleOutcome").text(), each.heard);
    EXPECT_EQ(where() != "WILD 0 0", each.home);
    EXPECT_EQ(save().player().money(), each.home ? 50 : 100);
    EXPECT_FALSE(lead.isFainted() || world->battleActive());
    // A win with a fainted party still ends at home, but the script gets to say its line first.
    if (each.home && each.outcome == std::string("win")) {
      EXPECT_THAT(said, testing::StartsWith("Over."));
    }
  }
}

TEST_F(Fights2, TheBattleTypeHoldsForOneBattle) {
  beginWild({"..", ".."});
  // The value 7 in variable 3 makes the enemy shiny. The next battle must find the type back at 0,
  // and the default of -1 keeps a missing value from passing as that.
  run("row('loadvar', 3, 7), " + std::string(WILD_BATTLE));
  EXPECT_TRUE(game.lua("return battle.enemy.shiny").isTrue());
  run(WILD_BATTLE);
  EXPECT_EQ(game.lua("return battle.battleType").integer(-1), 0);
}

// The script names its text by key, and the battle has to receive the words themselves. The
// shopping shows in the savings falling below 5000.
TEST_F(Fights2, ATrainerSaysTheScriptsLinesAndTheMotherRingsAboutHerShopping) {
  beginWild({"..", ".."});
  save().mom().savedMoney(5000);
  game.lua("game.data.gen2Text.won = 'Ouch.'");
  const std::string said =
      run("{op = 'winlosstext', winText = 'won'}, row('loadtrainer', 1, 1), row('startbattle'), "
          "row('reloadmapafterbattle')");
  EXPECT_EQ(game.lua("return battle.trainer.winText").text(), "Ouch.");
  EXPECT_LT(save().mom().savedMoney(), 5000);
  // The call may come with the script or only on the next step, so both texts are searched.
  EXPECT_THAT(said + walk("r"), HasSubstr("PC"));
}

TEST_F(Fights2, TheLessonGivesTheNameBackHoweverItEnds) {
  const std::string lesson = "row('loadwildmon', 'NIBBIN', 2), row('catchtutorial', 3)";
  save().player().name("ANNA");
  beginWild({"..", ".."});
  // Records the name and the size of the party as they are during the lesson: the teacher's name
  // is in force and no Monster of the player's takes part.
  game.lua("meanwhile = function(setting) tell(setting.tutorial, game.save.player.name, #battle.party) end");
  run(lesson);
  EXPECT_THAT(told(), HasSubstr("true GAFFER 0"));
  EXPECT_EQ(save().player().name(), "ANNA");

  // The name changes as soon as the script begins. Releasing the world in the middle must give it
  // back, or the save would keep the wrong one.
  world->startScript(record(lesson));
  EXPECT_EQ(save().player().name(), "GAFFER");
  world->release();
  EXPECT_EQ(save().player().name(), "ANNA");
}

TEST_F(Fights2, WhoeverWaitsForASceneHearsOfOneThatFails) {
  beginWild({"..", ".."});
  // The last argument is what the waiting callback receives if the scene throws. Without it,
  // whoever waits would never go on.
  world->play(teller("ended"), [](Sequence&) -> Values { throw Error("broken"); }, {"draw"});
  EXPECT_THAT(told(), HasSubstr("ended draw"));
}

TEST_F(Fights2, ALossInTheTowerCostsNothing) {
  beginWild({"..", ".."});
  const Table opponent = world->battles().lookupTrainer(1, 1);
  const std::string itsClass = opponent.get("class"_n).text();
  // A copy of the handle still points to the same table, so this changes `opponent` itself. With a
  // number for the class, the battle has to find the name again, which `met()` checks.
  Table(opponent).set("class"_n, 1);
  game.lua("outcome = 'lose'");
  ASSERT_TRUE(world->battles().startTowerBattle(opponent, teller("ended")));
  EXPECT_EQ(settle(), "");
  EXPECT_EQ(met(), itsClass);
  EXPECT_THAT(told(), HasSubstr("ended lose"));
  // The same outcome costs half the money and the place in an ordinary battle. Here the callback
  // hears of the loss and the player stays where they were.
  EXPECT_EQ(where(), "WILD 0 0");
}

}  // namespace
}  // namespace kirvane::gen2
