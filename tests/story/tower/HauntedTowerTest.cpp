/*
 * Leads a player with one level 30 KINDLORN through the tower's scenes, the caretaker's house, a
 * sleeper's road and the name rater's house, and checks what is said, who is still there and which
 * flags are set. Where a fight's outcome matters, battleResult is set before the scene starts, and
 * the fights fought are read from battles. The ghost is the exception: meetGhost leaves a real
 * BattleState on the stack and endGhost finishes it, so they are called in that order. A test
 * keeps one save throughout, so entering a map again shows what has lasted.
 */
#include "battle/BattleState.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::Not;
using enum Direction;

class HauntedTower : public StoryTest {
 public:
  HauntedTower() { addMonster("KINDLORN", 30); }
  // Reads the first party member anew at each call, so it stays right after the party has been
  // changed.
  Monster partner() const { return Save(save()).party().at(1); }

  // She is pushed without the overworld's help, so her battle is ended here.
  Table meetGhost() {
    // Holding left takes the player from column 11 to the ghost's cell in column 10. The button is
    // let go before the talk, which A presses then carry on until a BattleState is on top. After
    // 500 presses whatever is on top is returned.
    enter("GLOAMWICK_TOWER_6F", {11, 16});
    world.player().face(left);
    hold(Button::left);
    stepUntil([&] { return !isIdle(); }, 10);
    release(Button::left);
    for (int presses = 0; presses < 500 && !objectOf<BattleState>(stack().top()); presses++) press(Button::a);
    return stack().top();
  }
  // Takes the battle off the stack before reporting the result, so that the scene after it plays
  // over the map and not under a finished battle.
  std::string endGhost(const Table& battle, const char* result) {
    stack().remove(battle);
    Function(battle.get("onFinish"_n))({result});
    return playOn();
  }
};

// The rival is met from two cells: up from (14, 7) to (14, 6), then up from (15, 6) to (15, 5).
// The last two steps end on (14, 6) again, which must stay silent once he is beaten.
TEST_F(HauntedTower, TheRivalStaysAfterALossAndLeavesAfterAWin) {
  battleResult = "lose";
  enter("GLOAMWICK_TOWER_2F", {14, 7});
  stepTo(up);
  EXPECT_FALSE(flag("EVENT_TOWER_TULM_BEATEN"));

  battleResult = "win";
  enter("GLOAMWICK_TOWER_2F", {15, 6});
  ASSERT_TRUE(present("TOWER_TULM"));
  EXPECT_THAT(stepTo(up), HasSubstr("respectful"));
  EXPECT_THAT(battles, ElementsAre("OPP_TULM2 4", "OPP_TULM2 4"));
  EXPECT_FALSE(present("TOWER_TULM"));
  stepTo(down);
  EXPECT_THAT(stepTo(left), IsEmpty());
}

// The step down stays inside the ward, so the partner keeps its 1 HP. Only leaving to the left and
// coming back in counts as a new visit.
TEST_F(HauntedTower, TheWardHealsOncePerVisit) {
  enter("GLOAMWICK_TOWER_5F", {9, 8});
  partner().hp(1);
  EXPECT_THAT(stepTo(right), HasSubstr("well again"));
  EXPECT_GT(partner().hp(), 1);
  partner().hp(1);
  EXPECT_THAT(stepTo(down), IsEmpty());
  EXPECT_EQ(partner().hp(), 1);
  stepTo(left);
  stepTo(right);
  EXPECT_GT(partner().hp(), 1);
}

// Both meetings end with "run". Only the doll's mark, set on the course before the end, turns the
// second into a calming, after which the player stays in column 10 and is not sent back to 11.
TEST_F(HauntedTower, TheGhostTurnsBackWhoeverFleesAndIsCalmedByADoll) {
  Table battle = meetGhost();
  EXPECT_TRUE(Variant(battle).ghost());
  endGhost(battle, "run");
  EXPECT_EQ(world.player().cell(), (Cell{11, 16}));
  EXPECT_FALSE(flag("EVENT_TOWER_GHOST_CALMED"));

  battle = meetGhost();
  Course(battle).voskDollEscape(true);
  EXPECT_THAT(endGhost(battle, "run"), HasSubstr("mother"));
  EXPECT_TRUE(flag("EVENT_TOWER_GHOST_CALMED"));
  EXPECT_EQ(world.player().cell(), (Cell{10, 16}));
}

// With the lens the battle is no longer a ghost battle, yet catching stays forbidden: the two
// marks are separate.
TEST_F(HauntedTower, TheLensUnveilsTheGhostWhoStillDodgesEveryBall) {
  hand("SPIRIT_LENS");
  const Table battle = meetGhost();
  EXPECT_FALSE(Variant(battle).ghost());
  EXPECT_TRUE(Variant(battle).noCatch());
  EXPECT_THAT(endGhost(battle, "win"), HasSubstr("At last she rests"));
  // Goes off the ghost's cell and back onto it, to show that she does not return.
  stepTo(right);
  EXPECT_THAT(stepTo(left), IsEmpty());
}

TEST_F(HauntedTower, ABeatenGruntHasHisLastWordAndWalksOffAroundThePlayer) {
  struct Case {
    const char* grunt;
    Cell player;
  };
  for (const Case& c :
       {Case{"TOWER_GRUNT_1", {9, 12}}, Case{"TOWER_GRUNT_2", {12, 10}}, Case{"TOWER_GRUNT_3", {10, 7}}}) {
    enter("GLOAMWICK_TOWER_7F", c.player);
    const std::string said = talkTo(c.grunt);
    EXPECT_FALSE(present(c.grunt)) << said;
  }
  // The floor is built again from the save here, and only one person, the caretaker, may be left.
  enter("GLOAMWICK_TOWER_7F", {10, 4});
  EXPECT_EQ(world.npcs().length(), 1);
}

TEST_F(HauntedTower, TheCaretakerTakesThePlayerHomeAndKeepsHisFluteUntilThereIsRoom) {
  enter("GLOAMWICK_TOWER_7F", {10, 4});
  talkTo("TOWER_CARETAKER");
  EXPECT_EQ(world.map().id(), "CARETAKERS_HOUSE");
  EXPECT_EQ(world.player().cell(), (Cell{3, 7}));

  // A full bag must leave the flag unset, or the flute could never be given later. The third talk
  // checks that he does not hand over a second one.
  fillBag();
  talkTo("CARETAKER_AT_HOME");
  EXPECT_FALSE(flag("EVENT_FLUTE_GIVEN"));
  emptyBag();
  talkTo("CARETAKER_AT_HOME");
  EXPECT_THAT(talkTo("CARETAKER_AT_HOME"), HasSubstr("of use"));
  EXPECT_EQ(held("VOSK_FLUTE"), 1);
}

// The flag and the farewell do not go together: a caught sleeper counts as beaten but says
// nothing, and a loss sets no flag, though the sleeper is gone all the same.
TEST_F(HauntedTower, ASleeperLeavesTheRoadHoweverItsBattleEnds) {
  struct Case {
    const char* result;
    bool beaten, saysFarewell;
  };
  for (const Case& c :
       {Case{"win", true, true}, Case{"run", true, true}, Case{"caught", true, false}, Case{"lose", false, false}}) {
    SCOPED_TRACE(c.result);
    // Without this reset the first case would have removed the sleeper for the other three.
    lua("game.save.objectToggles, game.save.flags = {}, {}");
    enter("PIER_ROAD", {10, 21});
    EXPECT_THAT(talkTo("PIER_ROAD_SLEEPER"), HasSubstr("asleep"));
    battleResult = c.result;
    world.field().wakeSleeper("PIER_ROAD", world.npcByIndex(1));
    EXPECT_EQ(playOn().find("calmed") != std::string::npos, c.saysFarewell);
    EXPECT_EQ(flag("EVENT_PIER_ROAD_SLEEPER_BEATEN"), c.beaten);
    enter("PIER_ROAD", {10, 21});
    EXPECT_FALSE(present("PIER_ROAD_SLEEPER"));
  }
  EXPECT_THAT(battles, testing::Each("DOZMUND 30"));
}

TEST_F(HauntedTower, TheNameRaterRenamesOnlyThePlayersOwn) {
  const auto rate = [&](const char* spelled) {
    // The Lua snippet below reads this global, so the name needs no quoting inside the script.
    globals.set("spelled"_n, spelled);
    world.face().call("talkTo"_n, {world.npcByIndex(1)});
    // Presses A through the talk, and when the naming screen comes up pops it and calls its onDone
    // with the name, as if it had been typed.
    for (int presses = 0; presses < 2000 && !isIdle(); presses++) {
      if (!stack().top().get("screenId"_n).is("NamingScreen"))
        press(Button::a);
      else
        lua("local screen = game.stack:top() game.stack:pop() screen.onDone(spelled)");
    }
    return partner().nickname().value_or("none");
  };
  enter("NAME_RATERS_HOUSE", {6, 4});
  EXPECT_EQ(rate("CINDERS"), "CINDERS");
  // Giving the species' own name clears the nickname, which rate reports as "none".
  EXPECT_EQ(rate("KINDLORN"), "none");
  // Each piece is put after "game.save.party[1].", so the first becomes an assignment to two
  // fields: otId is cleared and traded is set.
  for (const char* other :
       {"otId, game.save.party[1].traded = nil, true", "ot = 'BAZ'", "otId = game.save.player.id + 1"}) {
    // A fresh monster each time keeps one case's changes and any nickname out of the next.
    Save(save()).party().remove(1);
    addMonster("KINDLORN", 30);
    lua(std::string("game.save.party[1].") + other);
    EXPECT_EQ(rate("CINDERS"), "none") << other;
  }
  // The traded mark alone does not bar a monster: here both name and id match the player's.
  lua("local mon, player = game.save.party[1], game.save.player "
      "mon.traded, mon.ot, mon.otId = true, player.name, player.id");
  EXPECT_EQ(rate("CINDERS"), "CINDERS") << "lent, and home again";
}

}  // namespace
}  // namespace kirvane
