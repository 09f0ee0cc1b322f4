// The park, the sea caves and the volcano island.
#include "kirvane/Save.h"
#include "story/StoryTest.h"
#include "support/TestSession.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

struct IslesTest : StoryTest {
  // The edition is a parameter so that CorselIslesTest can run the same helpers against the other
  // edition's data.
  explicit IslesTest(const std::string& edition = "oxa") : StoryTest(edition) { addMonster("RIPPLARN", 40); }
  // Gates and shutters have no state of their own here; a closed one simply shows as a cell that
  // cannot be walked on.
  bool isOpen(Cell cell) const { return world.map().isWalkableCell(cell); }
  // Gives balls and steps as one string, such as \"30 500\", or \"none\" when the save holds no
  // visit.
  std::string visit() {
    return lua("local s = game.save.safari return s and s.balls .. ' ' .. s.steps or 'none'").text();
  }
  // Sets the money, then steps up from 3,3 into the barrier. A visit left in the save would change
  // what happens, so tests that pay repeatedly clear it first.
  std::string comeToBarrier(int money, std::string_view answers = "") {
    Save(save()).money(money);
    enter("PARK_GATE", {3, 3});
    return stepTo(Direction::up, answers);
  }
  // Takes the cell of the thing to press, not of the player, who is put one cell below it. For
  // 15,7 the player stands at 15,8 and looks up.
  std::string pressAt(const std::string& mapId, Cell faced, std::string_view answers) {
    enter(mapId, faced.toward(Direction::down), Direction::up);
    return pressA(answers);
  }
  // Turns strengthActive on directly and then walks one step per letter, so \"ddd\" tries three
  // steps down. The map is entered first because the walk starts from there.
  void push(const std::string& mapId, Cell from, std::string_view ways) {
    enter(mapId, from);
    world.face().set("strengthActive"_n, true);
    walk(ways);
  }
};

struct CorselIslesTest : IslesTest {
  CorselIslesTest() : IslesTest("corsel") {}
};

TEST_F(IslesTest, TheParksFeeBuysThirtyBallsAndAWalkIn) {
  EXPECT_THAT(comeToBarrier(499), HasSubstr("That's not ¥500"));
  // The two strings are joined without a space, hence \"downnone\": the player is sent back a
  // cell, facing away, with no visit begun.
  EXPECT_EQ(where() + visit(), "PARK_GATE 3,3 downnone");
  EXPECT_THAT(comeToBarrier(500, "n"), HasSubstr("tomorrow"));
  EXPECT_EQ(Save(save()).money(), 500);

  EXPECT_THAT(comeToBarrier(500), HasSubstr("¥500, thank you"));
  EXPECT_EQ(where(), "PARK_CENTER 11,14 up");
  EXPECT_EQ(visit(), "30 500");
  EXPECT_EQ(Save(save()).money(), 0);
}

TEST_F(IslesTest, WhoPaysAtTheRangersSideWalksInAlone) {
  Save(save()).money(600);
  enter("PARK_GATE", {5, 3}, Direction::up);
  pressA();
  // No step has been taken yet, hence 502 instead of the 500 that is left once the barrier has
  // walked the player inside.
  EXPECT_EQ(where() + " " + visit(), "PARK_GATE 5,3 up 30 502");
  EXPECT_EQ(pressA(), "Good hunting!");
  walk("l");
  // With the visit already paid for, the barrier must let the player through without asking again.
  EXPECT_EQ(stepTo(Direction::up), "");
}

TEST_F(IslesTest, BackAtTheGateOneGoesInAgainOrLeaves) {
  comeToBarrier(500);
  // One payment serves both rounds, because answering no to leaving keeps the visit. Each column
  // of the gate leads back to its own column in the park.
  for (const auto& [x, inside] : {std::pair{3, "PARK_CENTER 11,14 up"}, {4, "PARK_CENTER 12,14 up"}}) {
    enter("PARK_GATE", {x, 0});
    playOn("n");
    EXPECT_EQ(where(), inside);
  }
  enter("PARK_GATE", {4, 0});
  EXPECT_THAT(playOn("y"), HasSubstr("good haul"));
  EXPECT_EQ(where() + " " + visit(), "PARK_GATE 4,3 down none");
  // Leaving ended the visit, so the barrier has to ask afresh.
  EXPECT_THAT(stepTo(Direction::up, "n"), HasSubstr("Going in?"));
}

TEST_F(CorselIslesTest, ThePoorPayWhatTheyHaveAndThePennilessWearTheRangerDown) {
  // The amounts fit one ball for each full 23 plus one more: 22 gives 0 + 1, 23 gives 1 + 1, and
  // 499 gives 21 + 1 = 22. The whole purse is taken each time.
  for (const auto& [money, going] : {std::pair{22, "1 500"}, {23, "2 500"}, {499, "22 500"}}) {
    save().set("safari"_n, {});
    comeToBarrier(money);
    EXPECT_EQ(visit(), going);
    EXPECT_EQ(Save(save()).money(), 0);
  }
  save().set("safari"_n, {});
  // Three penniless attempts are turned down with different lines, the fourth earns a single ball.
  // The count of attempts must then be gone from the save.
  for (const char* refusal : {"and fluff", "the same button", "Turning it over"}) {
    EXPECT_THAT(comeToBarrier(0), HasSubstr(refusal));
    EXPECT_EQ(visit(), "none");
  }
  comeToBarrier(0);
  EXPECT_EQ(visit(), "1 500");
  EXPECT_TRUE(save().get("safariNags"_n).absent());
}

TEST_F(IslesTest, GiftsWaitForRoomAndAreGivenOnce) {
  struct Case {
    const char *map, *giver, *item;
  };
  for (const auto& [map, giver, item] : {Case{"PARK_SECRET_HOUSE", "PARK_SECRET_RANGER", "HM_SURF"},
                                         Case{"FENMARK_ROD_HOUSE", "FENMARK_ANGLER", "GOOD_ROD"},
                                         Case{"EMBERHOLM_LAB_STUDY", "EMBERHOLM_LAB_MIMIC", "TM_BLEND_IN"}}) {
    SCOPED_TRACE(giver);
    enter(map, {2, 6});
    fillBag();
    talkTo(giver);
    EXPECT_EQ(held(item), 0);
    emptyBag();
    talkTo(giver);
    talkTo(giver);
    EXPECT_EQ(held(item), 1);
  }
}

TEST_F(IslesTest, TheWardenMumblesUntilHeHasHisTeethWhichMakeRoomForHisGift) {
  enter("WARDENS_HOUSE", {2, 6});
  EXPECT_THAT(talkTo("WARDEN", "y"), HasSubstr("gib bem"));
  EXPECT_THAT(talkTo("WARDEN", "n"), HasSubstr("fiddlefticks"));
  // The teeth go in before the bag is filled, so that handing them over frees the very place the
  // gift needs.
  hand("WARDENS_TEETH");
  fillBag();
  talkTo("WARDEN");
  EXPECT_THAT(talkTo("WARDEN"), HasSubstr("shoves boulders"));
  EXPECT_EQ(std::pair(held("WARDENS_TEETH"), held("HM_STRENGTH")), std::pair(0, 1));
}

TEST_F(IslesTest, TheLastPenShowsTheFossilThatWasLeft) {
  // Reads the seen list only; the end of the test checks that looking into the pen does not make a
  // species owned.
  const auto seen = [&](const char* species) {
    return save().table("voskdex"_n).table("seen"_n).get(species).truthy();
  };
  EXPECT_THAT(pressAt("FENMARK_CITY", {31, 5}, ""), HasSubstr("It's late"));
  setFlags({"EVENT_FROND_FOSSIL_TAKEN"});
  // Pressing again without entering the map anew shows that the pen picks its species at the
  // moment of the press.
  pressA();
  EXPECT_TRUE(seen("SCUTTLOR") && !seen("FRONDLE"));
  setFlags({"EVENT_SHELL_FOSSIL_TAKEN"});
  EXPECT_THAT(pressA(), StartsWith("FRONDLE"));
  EXPECT_FALSE(Save(save()).owned().get("FRONDLE"_n).truthy());
}

TEST_F(IslesTest, HolesDropThePlayerAFloorAndTheRiverCarriesThemBack) {
  struct Case {
    const char* map;
    Cell hole;
    const char* end;
  };
  // Each case starts one cell above the hole and steps down into it: from 17,5 into 17,6, and out
  // at 18,7 on the floor below.
  for (const auto& [map, hole, end] : {Case{"WAVREL_1F", {17, 6}, "WAVREL_B1F 18,7 down"},
                                       {"WAVREL_1F", {24, 6}, "WAVREL_B1F 23,7 down"},
                                       {"WAVREL_B1F", {18, 6}, "WAVREL_B2F 19,7 down"},
                                       {"WAVREL_B1F", {23, 6}, "WAVREL_B2F 22,7 down"},
                                       {"WAVREL_B2F", {19, 6}, "WAVREL_B3F 18,11 down"},
                                       {"WAVREL_B2F", {22, 6}, "WAVREL_B3F 19,11 down"},
                                       {"WAVREL_B3F", {3, 16}, "WAVREL_B4F 4,15 down"},
                                       {"WAVREL_B3F", {6, 16}, "WAVREL_B4F 5,15 down"},
                                       {"EMBERHOLM_MANSION_3F", {16, 14}, "EMBERHOLM_MANSION_1F 16,14 down"},
                                       {"EMBERHOLM_MANSION_3F", {17, 14}, "EMBERHOLM_MANSION_1F 16,14 down"},
                                       {"EMBERHOLM_MANSION_3F", {19, 14}, "EMBERHOLM_MANSION_2F 18,14 down"}}) {
    enter(map, hole.toward(Direction::up));
    stepTo(Direction::down);
    EXPECT_EQ(where(), end);
    // Some falls end in water and some on dry ground, and the player must be surfing in exactly
    // the first kind.
    EXPECT_EQ(world.player().surfing(), world.map().isWaterCell(world.player().cell()));
  }
}

TEST_F(IslesTest, TwoMoreBouldersStillTheWayToTheLegendaryBird) {
  // The boulders go towards the holes at 3,16 and 6,16. The player then falls through the second
  // hole and can walk up five cells from 5,14 without being carried off, which the current would
  // otherwise prevent.
  push("WAVREL_B3F", {3, 13}, "ddd");
  push("WAVREL_B3F", {6, 13}, "dddd");
  stepTo(Direction::down);
  EXPECT_EQ(where(), "WAVREL_B4F 5,14 down");
  walk("uuuuu");
  EXPECT_EQ(where(), "WAVREL_B4F 5,9 up");
  // Running away also uses up the encounter: the bird must be gone afterwards.
  battleResult = "run";
  talkTo("WAVREL_RIMESWAN");
  EXPECT_THAT(battles, ElementsAre("RIMESWAN 50"));
  EXPECT_FALSE(present("WAVREL_RIMESWAN"));
}

TEST_F(IslesTest, TheGymsDoorWantsItsKey) {
  enter("EMBERHOLM_ISLAND", {18, 5});
  EXPECT_THAT(stepTo(Direction::up), HasSubstr("soot"));
  EXPECT_EQ(where(), "EMBERHOLM_ISLAND 18,5 down");
  hand("GYM_KEY");
  EXPECT_EQ(stepTo(Direction::up), "");
}

TEST_F(IslesTest, AFossilComesToLifeAfterAWalkAndWaitsForRoom) {
  // Enters the room anew for each talk, which shows that coming back into the room is not enough
  // to finish the work.
  const auto talk = [&](std::string_view answers = "") {
    enter("EMBERHOLM_LAB_FOSSIL_ROOM", {2, 6});
    return talkTo("EMBERHOLM_LAB_REVIVER", answers);
  };
  EXPECT_THAT(talk(), HasSubstr("biscuit"));
  hand("AMBER_LUMP");
  hand("FROND_FOSSIL");
  // Refusing keeps the fossil. With two fossils in the bag the FROND one is offered first,
  // although the lump was handed over earlier.
  EXPECT_THAT(talk("n"), HasSubstr("FROND STONE! FRONDLE sleeps"));
  EXPECT_EQ(held("FROND_FOSSIL"), 1);
  talk();
  EXPECT_EQ(std::pair(held("FROND_FOSSIL"), held("AMBER_LUMP")), std::pair(0, 1));
  EXPECT_THAT(talk(), StartsWith("It won't wake"));

  // Going outside is the walk that readies the fossil; before it the reviver only says that it
  // won't wake.
  enter("EMBERHOLM_ISLAND", {5, 13});
  fillPartyAndBoxes();
  EXPECT_THAT(talk(), HasSubstr("every BOX"));
  lua("game.save.party = {game.save.party[1]}");
  EXPECT_THAT(talk(), HasSubstr("FRONDLE wants breakfast"));
  EXPECT_EQ(lua("local m = game.save.party[2] return m.species .. m.level").text(), "FRONDLE30");

  events->on("kirvane.before_give", lua("return function(gift) gift.species = 'PECKIT' end"));
  // Writes the finished state straight into the save to skip a second walk. The handover must name
  // the swapped species, while the next offer still names what the lump itself holds.
  lua("game.save.labFossilMon = 'FRONDLE' game.save.flags.EVENT_FOSSIL_AT_LAB = true");
  EXPECT_THAT(talk(), HasSubstr("PECKIT wants breakfast"));
  EXPECT_THAT(talk("n"), HasSubstr("PLUMERON"));
}

TEST_F(IslesTest, OnlineTheMansionsNosesAreTheServersToPress) {
  enter("EMBERHOLM_MANSION_1F", {2, 6}, Direction::up);
  // The session begins after the map is entered and lasts to the end of the test. While it exists
  // a press must change nothing locally, so the shutter at 24,12 keeps its starting state.
  TestSession server(*this);
  EXPECT_EQ(pressA(), "");
  EXPECT_TRUE(isOpen({24, 12}));
}

TEST_F(IslesTest, EveryNoseOfTheMansionTurnsAllShuttersOver) {
  EXPECT_THAT(pressAt("EMBERHOLM_MANSION_1F", {2, 5}, "n"), HasSubstr("rude"));
  EXPECT_TRUE(isOpen({24, 12}) && !isOpen({16, 6}));
  // Faces the same nose from the side, which must do nothing; it answers only from below.
  enter("EMBERHOLM_MANSION_1F", {3, 5}, Direction::left);
  EXPECT_EQ(pressA(), "");
  pressAt("EMBERHOLM_MANSION_1F", {2, 5}, "y");
  EXPECT_TRUE(!isOpen({24, 12}) && isOpen({16, 6}));
  // Another floor shows the turned state on entry, so the shutters share one setting. Pressing on
  // 2F then flips the basement back.
  enter("EMBERHOLM_MANSION_B1F", {20, 21});
  EXPECT_TRUE(isOpen({8, 6}) && !isOpen({26, 16}));
  pressAt("EMBERHOLM_MANSION_2F", {2, 11}, "y");
  enter("EMBERHOLM_MANSION_B1F", {20, 21});
  EXPECT_TRUE(!isOpen({8, 6}) && isOpen({26, 16}));
}

TEST_F(IslesTest, AQuizGateOpensToTheRightAnswerOrToItsGuardsDefeat) {
  struct Room {
    Cell machine, gate;
    const char* answer;
  };
  for (const auto& [machine, gate, answer] : {Room{{15, 7}, {18, 7}, "y"},
                                              {{10, 1}, {12, 7}, "n"},
                                              {{9, 7}, {12, 13}, "n"},
                                              {{9, 13}, {6, 16}, "n"},
                                              {{1, 13}, {4, 13}, "y"},
                                              {{1, 7}, {4, 7}, "n"}}) {
    // Entering again shows that this gate is still shut after the earlier ones were opened. The
    // list of battles must stay empty, since right answers avoid the guards.
    enter("EMBERHOLM_GYM", {16, 18});
    EXPECT_FALSE(isOpen(gate));
    EXPECT_THAT(pressAt("EMBERHOLM_GYM", machine, answer), HasSubstr("Correct"));
    EXPECT_TRUE(isOpen(gate));
  }
  EXPECT_THAT(battles, IsEmpty());

  // A fresh flag table shuts the gates again for the second half.
  save().set("flags"_n, Table::make());
  EXPECT_THAT(pressAt("EMBERHOLM_GYM", {15, 7}, "n"), HasSubstr("who is burning"));
  EXPECT_TRUE(isOpen({18, 7}) && flag("EVENT_QUIZ_GATE_0_OPEN") && !isOpen({12, 7}));
  // Neither a second wrong answer nor a talk with the beaten guard may start another fight, so one
  // battle is counted below.
  pressA("n");
  EXPECT_THAT(talkTo("EMBERHOLM_GYM_TRAINER_2"), HasSubstr("Most of the answers"));
  EXPECT_EQ(battles.size(), 1u);
  talkTo("EMBERHOLM_GYM_TRAINER_3");
  EXPECT_TRUE(isOpen({12, 7}));
}

TEST_F(CorselIslesTest, AQuizGuardLecturesWithoutTurningUntilHisGateIsOpen) {
  enter("EMBERHOLM_GYM", {16, 8}, Direction::right);
  EXPECT_THAT(pressA(), HasSubstr("Think of moths"));
  // The guard keeps looking down although the player speaks to him from the left, and he does not
  // fight before his gate is open.
  EXPECT_EQ(world.npcByIndex(3).facing(), Direction::down);
  EXPECT_THAT(battles, IsEmpty());
  pressAt("EMBERHOLM_GYM", {15, 7}, "y");
  talkTo("EMBERHOLM_GYM_TRAINER_2");
  EXPECT_THAT(battles, Not(IsEmpty()));
}

}  // namespace
}  // namespace kirvane
