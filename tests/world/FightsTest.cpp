// From the map into battles and back. The battles themselves are cut short; the driver script first-badge fights them.
#include <gmock/gmock.h>

#include "base/Random.h"
#include "battle/BattleState.h"
#include "battle/Victories.h"
#include "core/GameVersion.h"
#include "inventory/Badges.h"
#include "inventory/Bag.h"
#include "kirvane/Kirvane.h"
#include "support/Logged.h"
#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

// Brings the player into battles by walking, talking, fishing or scripts, ends them at once with a
// chosen result, and checks what the map does next. The fixture gives a party of one KINDLET at
// level 5, 100 money and a heal point in WISKET_TOWN. A test usually starts with stepUp or talkTo,
// lets meet find the battle and put it into the Lua global `battle`, and then calls end, which
// runs the battle's own continuation. BattleVerbs does the same for battles that scripts start,
// and the last test compares the table of victories with the practice data.
class Fighting : public testing::Test, public TestWorld {
 protected:
  Fighting() : TestWorld(practice::dataset()) {
    save().set("party"_n, Table::list({Kirvane::make(data(), "KINDLET", 5)}));
    lua("game.save.money, game.save.lastHeal = 100, {map = 'WISKET_TOWN', x = 5, y = 6}");
    // A fixed seed makes the encounter rolls come out the same on each run.
    gameRandom() = Random(7);
  }
  // Turns the result into text whatever its type, so a missing value can be compared as "nil" and
  // a number as "2".
  std::string shown(const std::string& expression) { return lua("return " + expression).shown(); }

  // Presses A until a battle is on top, which Lua then knows as `battle`, or the player is free. Tells whom it is with.
  std::string meet() {
    // Looks before it presses, so a battle that is already up gets no stray A, and an idle player
    // is not made to talk to whoever stands in front.
    stepUntil([&] {
      if (objectOf<BattleState>(stack().top()) || isIdle()) return true;
      hold(Button::a);
      release(Button::a);
      return false;
    });
    // Set even when nobody was met, and then it is not a battle; read `battle` only after a real
    // meeting. The global also keeps the battle alive until it is overwritten.
    globals.set("battle"_n, stack().top());
    if (isIdle()) return "nobody";
    // A trainer reads as class and party, such as OPP_RASCAL#1, a wild monster as species and
    // level, such as PECKIT4.
    return shown(
        "battle.oppClass and battle.oppClass .. '#' .. battle.partyIndex or"
        " battle.enemy.mon.species .. battle.enemy.mon.level");
  }
  // The battle leaves the stack before its onFinish runs, so a text or another battle opened by
  // that lands on the map and not on the finished battle.
  void end(const char* result) { Course(stack().pop()).onFinish()({result}); }
  // Starts one cell below the target, so the cell is really stepped on: being placed there by
  // enter would not be a step.
  std::string stepUp(const std::string& mapId, Cell onto) {
    enter(mapId, onto.toward(Direction::down), Direction::up);
    press(Button::up, 2);
    return meet();
  }
  void talkTo(const std::string& mapId, Cell from, Direction facing) {
    enter(mapId, from, facing);
    press(Button::a);
  }
  // A rate of 256 never misses, as 128 hits half the time in the test of the slots below. Water
  // gets its own QUIB at level 9, so a result shows which of the two tables was used.
  void everyStepBrings(const char* mapId, const char* species, int level) {
    lua(formatText(
        "local slots = {{species = '%s', level = %d}} game.data.encounters.%s = "
        "{grass = {rate = 256, slots = slots}, water = {rate = 256, slots = {{species = 'QUIB', level = 9}}}}",
        species, level, mapId));
  }
};

// Cells of CRESS_LANE. Its encounters are set for the map as a whole, so the ground under the cell
// decides between grass, water and nothing.
constexpr Cell GRASS{10, 25}, PATH{10, 22}, BROOK{8, 12};

TEST_F(Fighting, WildOnesComeInGrassOnWaterAndAnywhereInACave) {
  everyStepBrings("CRESS_LANE", "PECKIT", 4);
  everyStepBrings("DRIP_HOLLOW", "COBBIN", 7);
  EXPECT_EQ(stepUp("CRESS_LANE", PATH), "nobody");
  EXPECT_EQ(stepUp("CRESS_LANE", BROOK), "QUIB9");
  EXPECT_EQ(stepUp("DRIP_HOLLOW", {6, 9}), "COBBIN7");
  // Grass comes last because the next check reads `battle`, which holds the latest one met. The
  // earlier battles are never ended; entering a map drops them.
  EXPECT_EQ(stepUp("CRESS_LANE", GRASS), "PECKIT4");
  EXPECT_EQ(shown("battle.checkpointOrigin.kind .. ' ' .. battle.checkpointOrigin.map"), "wild_encounter CRESS_LANE");
  end("run");
  EXPECT_TRUE(isIdle());
}

TEST_F(Fighting, ARepelKeepsOffOnlyTheWeakerAndNothingAttacksWhoHasNoMonster) {
  lua("game.save.repelSteps = 50");
  everyStepBrings("CRESS_LANE", "PECKIT", 4);
  // Level 4 is below the party's level 5 and stays away, while level 5 is not weaker and comes
  // through.
  EXPECT_EQ(stepUp("CRESS_LANE", GRASS), "nobody");
  everyStepBrings("CRESS_LANE", "PECKIT", 5);
  EXPECT_EQ(stepUp("CRESS_LANE", GRASS), "PECKIT5");

  lua("game.save.party = {}");
  EXPECT_EQ(stepUp("CRESS_LANE", GRASS), "nobody");
  // On this cell a trainer would see the player, as in ATrainerSeesAsFarAsTheHeaderSays below;
  // with an empty party he lets him pass.
  EXPECT_EQ(stepUp("CRESS_LANE", {5, 15}), "nobody");
  talkTo("CRESS_LANE", {7, 15}, Direction::right);
  EXPECT_THAT(read(), testing::StartsWith("Boo!"));
}

TEST_F(Fighting, SlotsComeAsOftenAsTheirBucketsAndTheRateSay) {
  enter("CRESS_LANE", GRASS);
  // The buckets are running totals out of 256. Half of the 4000 rolls hit at rate 128, and these
  // 2000 split into 64, 64 and 128 parts of 256: 500, 500 and 1000. There are three buckets for
  // ten slots, so a level above 3 must not come up; counts has no entry for it and the addition
  // would fail. The margin of 80 is about three standard deviations for the largest count.
  const Table counts(lua(R"(local slots, counts = {}, {0, 0, 0}
    for i = 1, 10 do slots[i] = {species = 'QUIB', level = i} end
    game.data.constants.encounterBuckets = {64, 128, 256}
    for _ = 1, 4000 do
      local wild = ow:rollEncounter({grass = {rate = 128, slots = slots}}, 'grass')
      if wild then counts[wild.level] = counts[wild.level] + 1 end
    end
    return counts)"));
  for (const auto& [slot, expected] : {std::pair{1, 500}, {2, 500}, {3, 1000}})
    EXPECT_NEAR(counts.get(slot).number(), expected, 80) << slot;
}

TEST_F(Fighting, AModMayNameAnotherMonsterAndWhatCannotBeBuiltGivesThePlayerBack) {
  everyStepBrings("CRESS_LANE", "PECKIT", 4);
  // `answer` is a global read when the hook runs, so the loop changes the reply without wrapping
  // again. The level of 99 must not show: when the answer is no use, the original PECKIT is still
  // at level 4.
  hooks->wrap("encounter.species", lua("return function(next, wild) wild.level = 99 return answer end"));
  // A broken level is rounded down, 8.5 to 8. No answer, an unknown species and a level that is
  // not a number (0/0) each fall back to the map's own monster.
  for (const auto& [answer, met] : {std::pair{"{species = 'SHADREL', level = 8.5}", "SHADREL8"},
                                    {"nil", "PECKIT4"},
                                    {"{species = 'NOBODY', level = 3}", "PECKIT4"},
                                    {"{species = 'QUIB', level = 0/0}", "PECKIT4"}}) {
    lua(std::string("answer = ") + answer);
    EXPECT_EQ(stepUp("CRESS_LANE", GRASS), met);
  }
  everyStepBrings("CRESS_LANE", "NOBODY", 4);
  EXPECT_EQ(stepUp("CRESS_LANE", GRASS), "nobody");
  lua("game.data.trainers.OPP_RASCAL = nil");
  EXPECT_EQ(stepUp("CRESS_LANE", {5, 15}), "nobody");
  // One for the unknown species in the grass and one for the trainer without data. The bad answers
  // from the hook add none, since a battle still came of them.
  EXPECT_EQ(timesLogged("CRESS_LANE: no battle"), 2);
}

TEST_F(Fighting, ARodBringsWhatItsMapHasOrNothing) {
  // A rate of 0 never bites. GOOD_ROD has no rate and still brings a battle, and its list for
  // CRESS_LANE goes before the general catches, so FINNOCK comes and not QUIB.
  lua("game.data.field.rods = {OLD_ROD = {rate = 0, catches = {{species = 'QUIB', level = 3}}}, GOOD_ROD = "
      "{catches = {{species = 'QUIB', level = 3}}, byMap = {CRESS_LANE = {{species = 'FINNOCK', level = 6}}}}}");
  enter("CRESS_LANE", {8, 11});
  world.field().goFishing("OLD_ROD");
  EXPECT_THAT(read(), testing::EndsWith("Nothing bites."));
  world.field().goFishing("GOOD_ROD");
  EXPECT_EQ(meet(), "FINNOCK6");
  EXPECT_EQ(shown("ow.fishPose"), "nil");
  // Compares with a battle built directly with the last argument true, so the wording needs no
  // copy here.
  EXPECT_EQ(shown("battle.introText"), BattleState::newWild(*this, "FINNOCK", 6, true)->course().introText());
}

TEST_F(Fighting, ATrainerSeesAsFarAsTheHeaderSaysWalksUpAndIsBeatenOnce) {
  addScripts("CRESS_LANE", "onVictory = function(game) tell(game.save.defeatedTrainers.CRESS_LANE_obj_1) end");
  // The trainer stands at x = 8 and looks left: x = 4 is too far for him, x = 9 is behind his
  // back, and x = 5 is within sight.
  EXPECT_EQ(stepUp("CRESS_LANE", {4, 15}), "nobody");
  EXPECT_EQ(stepUp("CRESS_LANE", {9, 15}), "nobody");
  EXPECT_EQ(stepUp("CRESS_LANE", {5, 15}), "OPP_RASCAL#1");
  // He stops on the cell beside the player, who is turned to face him.
  EXPECT_EQ(world.npcByIndex(1).cell(), (Cell{6, 15}));
  EXPECT_EQ(where(), "CRESS_LANE 5,15 right");
  EXPECT_EQ(shown("ow.engaging and battle.checkpointOrigin.npcId"), "CRESS_LANE_obj_1");
  EXPECT_THAT(shown("battle.endBattleText"), testing::StartsWith("Now I'm the one"));
  end("win");
  EXPECT_TRUE(isIdle());
  // The first "true" was told by onVictory, so the trainer is already marked as beaten when the
  // map's script runs.
  EXPECT_EQ(told() + " " + shown("game.save.flags.EVENT_CRESS_LANE_TRAINER_0_BEATEN"), "true true");
  press(Button::a);
  EXPECT_THAT(read(), testing::StartsWith("Next time"));
  EXPECT_EQ(stepUp("CRESS_LANE", {5, 15}), "nobody");
}

TEST_F(Fighting, ALossSetsNothingAndEndsAtTheHealPointWithHalfTheMoney) {
  talkTo("BRACKWELL_GYM", {10, 1}, Direction::left);
  EXPECT_EQ(meet(), "OPP_ROWDEN#1");
  // The battle is cut short and hurts nobody, so the fainted party is set by hand; the last check
  // can then show that it was healed.
  lua("game.save.party[1].hp = 0");
  end("lose");
  settle();
  EXPECT_EQ(where() + " " + shown("game.save.money"), "WISKET_TOWN 5,6 down 50");
  // The chain yields the name of a flag or the count of the badge if either was given. It comes to
  // "true" only when both are missing and the monster has hit points again.
  EXPECT_EQ(shown("next(game.save.flags or {}) or game.save.inventory.BOULDERBADGE or game.save.party[1].hp > 0"),
            "true");
}

TEST_F(Fighting, ALeaderGivesTheBadgeAndKeepsTheMachineUntilThereIsRoom) {
  Bag bag(save(), data());
  // One POTION now fills the bag, so the machine has no room, while the badge is given all the
  // same.
  lua("game.data.constants.bagSize = 1");
  bag.add("POTION");
  talkTo("BRACKWELL_GYM", {10, 1}, Direction::left);
  meet();
  end("win");
  EXPECT_THAT(read(), testing::MatchesRegex(".*the CRAG BADGE.*take this.*a gap."));
  EXPECT_TRUE(bag.has("BOULDERBADGE") && !bag.has("TM_BIDE"));
  // The leader is the npc with index 1. Beating him also marks this other one as beaten, without a
  // fight.
  EXPECT_TRUE(world.trainerDefeated(world.npcByIndex(2)));
  EXPECT_EQ(shown("game.save.objectToggles.BRACKWELL_CITY.BRACKWELL_GYM_ESCORT"), "false");

  bag.remove("POTION");
  press(Button::a);
  EXPECT_THAT(read(), testing::MatchesRegex("And take this.*TM01!.*walls."));
  // With the machine gone and room in the bag, a second gift would show; the leader just talks, so
  // what counts is that he gave it and not whether the player still has it.
  bag.remove("TM_BIDE");
  press(Button::a);
  EXPECT_THAT(read(), testing::StartsWith("ROWDEN: One stone"));
  EXPECT_FALSE(bag.has("TM_BIDE"));
}

TEST_F(Fighting, TheDialogueOfAVictoryIsShownOnceOnTheBattlesScreenOrAfterIt) {
  for (const auto& [lastArguments, shownAfter] : {std::pair{"'Get_Item1'", false}, {"nil, false", true}}) {
    // Takes back the rewards of the round before, so the second win is a first one again.
    lua("game.save.flags, game.save.inventory = {}, {}");
    enter("BRACKWELL_GYM", {10, 1});
    lua(std::string(
            "ow:engageTrainer(ow:npcByIndex(1), function() tell(game.save.inventory.TM_BIDE) end, 'Well.', true, ") +
        lastArguments + ")");
    EXPECT_FALSE(stack().top().get("isTextBox"_n).truthy());
    meet();
    EXPECT_EQ(shown("battle.endBattleText"), "Well.");
    end("win");
    EXPECT_EQ(read().find("CRAG BADGE") != std::string::npos, shownAfter);
    // Told by the callback: in both cases the machine is in the bag, once, before the callback
    // runs.
    EXPECT_EQ(told(), "1");
  }
}

TEST_F(Fighting, ALeadersBattleThatWasRebuiltDoesNotTellItsDialogueAgain) {
  enter("BRACKWELL_GYM", {10, 1});
  lua("ow:engageTrainer(ow:npcByIndex(1), nil, 'Well.', true)");
  meet();
  EXPECT_EQ(shown("ow:restoreBattleContinuation(battle, battle.checkpointOrigin)"), "true");
  end("win");
  EXPECT_THAT(read(), testing::Not(testing::HasSubstr("CRAG BADGE")));
  // One badge and one machine. A reward given twice would make the sum larger, and a missing one
  // would be an error in Lua.
  EXPECT_EQ(shown("game.save.inventory.BOULDERBADGE + game.save.inventory.TM_BIDE"), "2");
}

TEST_F(Fighting, AMonsterThatStandsOnAMapStaysOnlyAfterALoss) {
  addObject("WISKET_TOWN", "name = 'BEAST', x = 5, y = 7, kirvane = 'NUBBET', level = 30");
  // The loss has to come first: after it the monster must still be there to be met again, while
  // running away removes it.
  for (const char* result : {"lose", "run"}) {
    talkTo("WISKET_TOWN", {5, 6}, Direction::down);
    EXPECT_EQ(meet(), "NUBBET30");
    end(result);
    settle();
  }
  // Enters afresh, so the monster has to stay away when the map is set up again and not just
  // vanish from the view.
  enter("WISKET_TOWN", {5, 6});
  EXPECT_TRUE(world.npcAtCell({5, 7}).absent());
}

TEST_F(Fighting, NoBattleOutlivesAGameThatWasLeftInTheMiddleOfIt) {
  // Weak keys do not keep a battle alive, so an entry that survives the collections means that
  // something else still holds it.
  lua("kept = setmetatable({}, {__mode = 'k'})");
  stepUp("CRESS_LANE", {5, 15});
  // Lua evaluates both targets before it assigns, so the battle becomes a key and the global,
  // which gets no value, turns nil. Left set, the global alone would keep the battle alive.
  lua("kept[battle], battle = true");
  enter("WISKET_TOWN", {5, 6});
  // Several rounds, because one collection may release objects that a later one can free.
  for (int round = 0; round < 3; round++) collectAllGarbage();
  EXPECT_EQ(shown("next(kept)"), "nil");
  EXPECT_TRUE(isIdle());
}

// Adds a verb `tell` that reports a field of the script's context, so a test sees both the value
// and the moment when the script reached that line.
class BattleVerbs : public Fighting {
 protected:
  BattleVerbs() {
    enter("WISKET_TOWN", {10, 6});
    lua("game.data.commands = {tell = function(ctx, field) tell(ctx[field]) end}");
  }
};

TEST_F(BattleVerbs, LeaveTheResultAndHoldTheMapsFollowUpBackOnlyAfterAWin) {
  lua("ow.afterBattle = function(_, result, battle) tell(result .. '!' .. battle.kind) end");
  run("{'save_end_battle_text', 'Oh, {PLAYER}.'}, {'start_battle', 'trainer', 'OPP_RASCAL', 2}, {'tell', 'lastCheck'},"
      "{'start_battle', 'wild', 'QUIB', 3}, {'tell', 'lastBattleResult'}");
  EXPECT_EQ(meet(), "OPP_RASCAL#2");
  EXPECT_EQ(shown("battle.endBattleText == 'Oh, ' .. game.save.player.name .. '.'"), "true");
  end("win");
  EXPECT_EQ(meet(), "QUIB3");
  // The saved text is used up by the first battle and does not carry over to the next.
  EXPECT_EQ(shown("battle.endBattleText"), "nil");
  end("lose");
  // The order is the point. The follow-up of the lost battle comes before the script goes on,
  // while that of the won one waits until the script is through, although its battle was first.
  EXPECT_EQ(told(), "true lose!wild lose win!trainer");

  run("{'start_battle', 'trainer', 'OPP_RASCAL', 99}, {'tell', 'pc'}");
  EXPECT_TRUE(isIdle());
  // No such party, so the script ends at that line. Had it gone on, `tell` would have reported
  // something, if only "nil" as in the demo below.
  EXPECT_EQ(told(), "");
  run("{'old_man_demo', 'fail'}, {'tell', 'lastBattleResult'}");
  EXPECT_EQ(meet(), "NIBBIN5");
  EXPECT_EQ(shown("battle.demoFails"), "true");
  end("run");
  EXPECT_EQ(told(), "nil");
}

TEST_F(BattleVerbs, TheRivalsPartyGoesByTheStarterAndHisFirstWinInTheLabCostsNothing) {
  // The verb's number is the base and the starter adds to it: 4 + 0 for KINDLET and 4 + 2 for
  // SPRIGGLE, unless the script brings its own offsets, here 4 + 1.
  for (const auto& [flag, offsets, party] : {std::tuple{"KINDLET", "", "#4"},
                                             {"SPRIGGLE", "", "#6"},
                                             {"SPRIGGLE", ", {EVENT_PARTNER_IS_SPRIGGLE = 1}", "#5"}}) {
    enter("TOBRINS_LAB", {5, 6});
    lua(formatText("game.save.flags = {EVENT_PARTNER_IS_%s = true}", flag));
    run(formatText("{'rival_battle', 'OPP_TULM1', 4%s}", offsets));
    EXPECT_THAT(meet(), testing::EndsWith(party));
    end("lose");
    settle();
    // Elsewhere a loss halves the money to 50 and leads to the heal point; here the player keeps
    // all 100 and stays where he is.
    EXPECT_EQ(where() + " " + shown("game.save.money"), "TOBRINS_LAB 5,6 down 100");
  }
  // The flag for SPRIGGLE is still set and would give #6 by the rule above, but in this version
  // the save's rivalStarter counts, and winning the first battle changes it from 2 to 1.
  GameVersion::set("corsel");
  lua("game.save.rivalStarter = 2");
  run("{'rival_battle', 'OPP_TULM1', 4}, {'rival_battle', 'OPP_TULM2', 4}");
  EXPECT_EQ(meet(), "OPP_TULM1#2");
  end("win");
  EXPECT_EQ(meet() + " " + shown("game.save.rivalStarter"), "OPP_TULM2#2 1");
  // The version is global and outlives the fixture, so later tests would otherwise run under
  // corsel.
  GameVersion::set("oxa");
}

TEST_F(BattleVerbs, AScriptGoesOnAfterItsBattleWasRebuiltFromItsOrigin) {
  addObject("WISKET_TOWN", "name = 'BEAST', text = 'BEAST', x = 5, y = 7");
  addScripts("WISKET_TOWN",
             "talk = {BEAST = {{'tell', 'pc'}, {'static_battle', 'NUBBET', 9, 'GONE'}, {'tell', 'lastBattleResult'}}}");
  talkTo("WISKET_TOWN", {5, 6}, Direction::down);
  meet();
  EXPECT_EQ(shown("ow.runner:isCheckpointBattle(battle) and battle.checkpointOrigin.wildSpecies"), "NUBBET");
  const Table origin = Course(stack().top()).checkpointOrigin();

  enter("WISKET_TOWN", {5, 6}, Direction::down, Table::make({{"checkpoint"_n, true}}));
  // Throws away what the first run told. What is told later then shows that the script went on
  // behind the battle and did not start over.
  told();
  const auto rebuilt = BattleState::newWild(*this, "NUBBET", 9);
  // The new battle knows nothing of the script until this ties it to the recorded place, so it has
  // to come before the battle ends.
  EXPECT_TRUE(world.restoreBattleContinuation(rebuilt.face(), origin));
  stack().push(rebuilt);
  end("caught");
  EXPECT_EQ(told() + " " + shown("game.save.flags.GONE"), "caught true");
  EXPECT_TRUE(world.npcAtCell({5, 7}).absent());
  EXPECT_FALSE(world.restoreBattleContinuation(rebuilt.face(), origin)) << "its npc is gone";
}

TEST_F(BattleVerbs, ARunThatCannotBeToldAsDataGivesItsBattleNoOrigin) {
  // A Lua function cannot be written down as data, be it the callback or an argument in a later
  // row. Naming a checkpointOnDone beside the callback does not help either.
  for (const char* arguments : {"{ROW}, {onDone = tell}", "{ROW, {'set_field', 'x', tell}}",
                                "{ROW}, {onDone = tell, checkpointOnDone = 'release_npc'}"}) {
    enter("WISKET_TOWN", {10, 6});
    lua(std::string("local ROW = {'start_battle', 'wild', 'QUIB', 3} ow.runner:run(") + arguments + ")");
    EXPECT_EQ(meet(), "QUIB3");
    // Covers both at once: "false" means that the battle has no origin and that the runner does
    // not claim it.
    EXPECT_EQ(shown("battle.checkpointOrigin or ow.runner:isCheckpointBattle(battle)"), "false") << arguments;
  }
}

TEST(VictoryRecords, NameOnlyTrainersAndItemsThatThePracticeCartridgeHas) {
  const Table data = practice::dataset();
  Table badges = Table::make();
  for (const auto& [key, entry] : Victories::table().entries()) {
    const std::string name = key.text();
    // A key such as OPP_ROWDEN#1 splits into the class before the # and the party after it. Just
    // the last character is read, so party numbers have to be single digits.
    const Trainer trainer(data.table("trainers"_n).get(name.substr(0, name.find('#'))));
    EXPECT_GT(trainer.party(name.back() - '0').length(), 0) << name;
    const VictoryRecord record(entry);
    if (record.item()) {
      EXPECT_FALSE(data.table("items"_n).get(*record.item()).absent()) << name;
    }
    if (record.badge()) badges.set(*record.badge(), true);
  }
  // The other way round: for each badge the data lists, some victory must give it, or it could not
  // be won.
  for (const Table& badge : Badges::list(data)) EXPECT_TRUE(badges.get(Badges::itemFor(badge)).truthy());
}

}  // namespace
}  // namespace kirvane
