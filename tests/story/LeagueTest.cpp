// From the first badge's gate to the hall of fame.
#include "kirvane/Save.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Gives the league tests a common start: one level 50 party member, the RIPPLIN partner flag and a
// lastHeal in VALDRA_LOBBY. The loss test relies on that heal point, since the lobby is where it
// expects the player after losing.
struct LeagueTest : StoryTest {
  LeagueTest() {
    addMonster("RIPPLARN", 50);
    setFlags({"EVENT_PARTNER_IS_RIPPLIN"});
    lua("game.save.lastHeal = {map = 'VALDRA_LOBBY', x = 3, y = 3}");
  }
  bool isOpen(Cell cell) const { return world.map().isWalkableCell(cell); }
  // Sets strengthActive after entering the map and before the first step, so that the walk can
  // shove boulders. The ways are direction letters, one step each: "dru" is down, right, up.
  void push(const std::string& mapId, Cell from, std::string_view ways) {
    enter(mapId, from);
    world.face().set("strengthActive"_n, true);
    walk(ways);
  }
  // Enters facing up and plays whatever the arrival sets off, so the checks that follow see the
  // player after the scene and not on the entry cell.
  std::string arrive(const std::string& mapId, Cell cell) {
    enter(mapId, cell, Direction::up);
    return playOn();
  }
};

// Badges pile up in one save as the rows go by, so each post is tried with all the earlier badges
// in the bag and its own missing. A post that accepted just any badge would fail here.
TEST_F(LeagueTest, EachNarrowsStopsWhoeverLacksItsBadge) {
  struct Post {
    const char *map, *badge, *guard;
    Cell before;
  };
  // `before` is the cell below the check: from 8,32 the step up is first refused and later ends on
  // 8,31. A null guard marks the gate, where there is nobody to talk to.
  for (const auto& [map, badge, guard, before] : {Post{"LEAGUE_GATE", "BOULDERBADGE", nullptr, {4, 3}},
                                                  {"BADGE_ROAD", "TIDEBADGE", "BADGE_ROAD_GUARD_5", {8, 32}},
                                                  {"BADGE_ROAD", "THUNDERBADGE", "BADGE_ROAD_GUARD_4", {4, 28}},
                                                  {"BADGE_ROAD", "FERNBADGE", "BADGE_ROAD_GUARD_3", {8, 24}},
                                                  {"BADGE_ROAD", "SOULBADGE", "BADGE_ROAD_SWIMMER_2", {4, 19}},
                                                  {"BADGE_ROAD", "MINDBADGE", "BADGE_ROAD_SWIMMER_1", {10, 15}},
                                                  {"BADGE_ROAD", "VOLCANOBADGE", "BADGE_ROAD_GUARD_2", {4, 10}},
                                                  {"BADGE_ROAD", "CLAYBADGE", "BADGE_ROAD_GUARD_1", {8, 5}}}) {
    SCOPED_TRACE(badge);
    enter(map, before);
    EXPECT_THAT(stepTo(Direction::up), HasSubstr("as far as it goes"));
    EXPECT_EQ(world.player().cell(), before);
    if (guard) {
      EXPECT_THAT(talkTo(guard), HasSubstr("haven't got it"));
    }
    hand(badge);
    if (guard) {
      EXPECT_THAT(talkTo(guard), HasSubstr("There it is"));
    }
    // On the road the guard has been spoken to since the badge was handed over, so the step must
    // be silent. The gate has no guard, so there the step itself must bring words, and must still
    // go through.
    EXPECT_EQ(stepTo(Direction::up).empty(), guard != nullptr);
    EXPECT_EQ(world.player().cell().y, before.y - 1);
  }
}

// Going in again on the same floor leaves 8,12 open, while coming back from 2F finds it shut. The
// walk at the end shows that a player on the inner side is not trapped by it.
TEST_F(LeagueTest, TheFirstBarrierClosesBehindThePlayerWhoCanStillLeave) {
  push("VICTORY_ROAD_1F", {10, 14}, "rrrrrrrrrrrrdru");
  EXPECT_TRUE(isOpen({8, 12}));
  enter("VICTORY_ROAD_1F", {8, 16});
  EXPECT_TRUE(isOpen({8, 12}));
  enter("VICTORY_ROAD_2F", {11, 9});
  enter("VICTORY_ROAD_1F", {3, 11});
  EXPECT_FALSE(isOpen({8, 12}));
  walk("d");
  // One step down from 3,11 ends two rows lower, on 3,13.
  EXPECT_EQ(where(), "VICTORY_ROAD_1F 3,13 down");
  // The push began at 10,14 and went right, so 11,14 is the cell it first shoved against: the
  // boulder is back at its start.
  EXPECT_EQ(world.npcByIndex(1).cell(), (Cell{11, 14}));
}

// Follows one boulder over two floors. Pushed along 3F it disappears there, the player drops after
// it to 2F, and a push to the left then opens 22,14. Entering BADGE_ROAD undoes all of it: the
// barrier is shut, the fallen boulder gone and the one on 3F back.
TEST_F(LeagueTest, ABoulderFallsToTheSecondSwitchUntilTheRoadOutsidePutsAllBack) {
  push("VICTORY_ROAD_3F", {19, 15}, "rrrrrr");
  EXPECT_FALSE(present("VICTORY_ROAD_3F_HOLE_BOULDER"));
  stepTo(Direction::right);
  EXPECT_EQ(where(), "VICTORY_ROAD_2F 22,16 right");
  EXPECT_FALSE(isOpen({22, 14}));
  push("VICTORY_ROAD_2F", {11, 16}, "l");
  // 6,8 belongs to the floor's first switch, as the checkpoint test below pairs them, so it has to
  // stay shut when the second one is pressed.
  EXPECT_TRUE(isOpen({22, 14}) && !isOpen({6, 8}));

  enter("BADGE_ROAD", {7, 2});
  enter("VICTORY_ROAD_2F", {11, 9});
  EXPECT_FALSE(isOpen({22, 14}) || present("VICTORY_ROAD_2F_FALLEN_BOULDER"));
  enter("VICTORY_ROAD_3F", {1, 2});
  EXPECT_TRUE(present("VICTORY_ROAD_3F_HOLE_BOULDER"));
}

// Arriving at 4,11 walks the player up to 4,5 with the way ahead at 4,0 still shut. The win opens
// it, but a step back down from 5,9 is answered with words and leaves the player on 5,9, facing
// up.
TEST_F(LeagueTest, ARoomWalksThePlayerInAndLetsThemOutOnlyForwardsAfterAWin) {
  for (const std::string member : {"ISMELDE", "BRUGOR", "OMBRINE"}) {
    const std::string room = member + "S_ROOM";
    SCOPED_TRACE(room);
    arrive(room, {4, 11});
    EXPECT_EQ(where(), room + " 4,5 up");
    EXPECT_FALSE(isOpen({4, 0}));
    // The first talk holds the battle and must end in the same words that the second talk consists
    // of. The order of the two declarations matters, and the battle list at the end shows that the
    // second talk started no fight.
    const std::string said = talkTo(room + "_" + member), afterwards = talkTo(room + "_" + member);
    EXPECT_THAT(said, testing::EndsWith(afterwards));
    EXPECT_TRUE(isOpen({4, 0}));
    arrive(room, {5, 9});
    EXPECT_NE(stepTo(Direction::down), "");
    EXPECT_EQ(where(), room + " 5,9 up");
  }
  EXPECT_THAT(battles, ElementsAre("OPP_ISMELDE 1", "OPP_BRUGOR 1", "OPP_OMBRINE 1"));
}

// The long walk from 24,16 ends on 6,11, and both cells of the doorway behind, 5,12 and 6,12, must
// then be shut. Near the champion's door the first step up brings the speech; a later step to the
// right brings nothing, and there has been one battle in all.
TEST_F(LeagueTest, TheGalleryLeadsToADoorThatLocksAndNobodyPassesTheFourth) {
  arrive("DRAYVENS_ROOM", {24, 16});
  EXPECT_EQ(where(), "DRAYVENS_ROOM 6,11 up");
  EXPECT_FALSE(isOpen({5, 12}) || isOpen({6, 12}));
  arrive("DRAYVENS_ROOM", {5, 2});
  EXPECT_THAT(stepTo(Direction::up), HasSubstr("I think you know him"));
  walk("d");
  EXPECT_EQ(stepTo(Direction::right), "");
  EXPECT_THAT(battles, ElementsAre("OPP_DRAYVEN 1"));
}

TEST_F(LeagueTest, ALossEndsInTheLobbyWhichForgetsTheRun) {
  arrive("ISMELDES_ROOM", {4, 11});
  talkTo("ISMELDES_ROOM_ISMELDE");
  arrive("DRAYVENS_ROOM", {24, 16});
  // Has to be set before the arrival, because the battle is ended with this result while the scene
  // plays. It goes back to "win" below for the second run.
  battleResult = "lose";
  arrive("CHAMPIONS_ROOM", {3, 7});
  EXPECT_EQ(world.map().id(), "VALDRA_LOBBY");
  EXPECT_FALSE(flag("EVENT_CHAMPION_TULM_BEATEN") || flag("EVENT_LEAGUE_STARTED"));

  battleResult = "win";
  arrive("ISMELDES_ROOM", {4, 11});
  EXPECT_EQ(where(), "ISMELDES_ROOM 4,5 up");
  EXPECT_FALSE(isOpen({4, 0}));
  talkTo("ISMELDES_ROOM_ISMELDE");
  // ISMELDE appears twice because the loss made the lobby forget her defeat. DRAYVENS_ROOM, locked
  // in the first run, is checked last and must be open again.
  EXPECT_THAT(battles, ElementsAre("OPP_ISMELDE 1", "OPP_TULM3 2", "OPP_ISMELDE 1"));
  enter("DRAYVENS_ROOM", {6, 14});
  EXPECT_TRUE(isOpen({6, 12}));
}

// Enters each map with a checkpoint as the way in and compares the doorway with its flag. For a
// door with `opens` true, flag set means open; for DRAYVENS_ROOM, where it is false, flag set
// means shut and flag clear means open.
TEST_F(LeagueTest, ACheckpointFindsEveryDoorOfTheGameAsItsFlagSaysAndChangesNoFlag) {
  struct Door {
    const char *map, *flag;
    Cell cell;
    bool opens = true;
  };
  const Table byCheckpoint = Table::make({{"via"_n, "checkpoint"}, {"checkpoint"_n, true}});
  for (const auto& [map, name, cell, opens] : {Door{"ISMELDES_ROOM", "EVENT_ISMELDE_BEATEN", {4, 0}},
                                               {"DRAYVENS_ROOM", "EVENT_DRAYVENS_DOOR_LOCKED", {5, 12}, false},
                                               {"VICTORY_ROAD_2F", "EVENT_VICTORY_ROAD_2F_SWITCH_1", {6, 8}},
                                               {"EMBERHOLM_MANSION_B1F", "EVENT_MANSION_SWITCH_ON", {8, 6}},
                                               {"EMBERHOLM_GYM", "EVENT_QUIZ_GATE_0_OPEN", {18, 7}},
                                               {"DUNHAVEN_GYM", "EVENT_DUNHAVEN_SECOND_LOCK_OPEN", {4, 4}}}) {
    for (const bool set : {true, false}) {
      // Replaces the whole flag table, so nothing is left from the last turn. The one flag put in
      // belongs to a run along VICTORY_ROAD, and it must survive the entry.
      save().set("flags"_n, Table::make({{"EVENT_VICTORY_ROAD_1F_SWITCH"_n, true}}));
      if (set) setFlags({name});
      enter(map, {4, 11}, Direction::up, byCheckpoint);
      // Both the cell and the one below it have to be walkable to count as open; one blocked cell
      // is enough for shut.
      EXPECT_EQ(isOpen(cell) && isOpen(cell.toward(Direction::down)), set == opens) << map;
      // Expects two flags when the door's own was set and one when it was not, so a script that
      // sets or clears a flag on entry is caught.
      EXPECT_EQ(save().table("flags"_n).entries().size(), 1u + set) << map;
    }
  }
}

// EVENT_LEAGUE_STARTED is left out on purpose: the lobby has to recognise the run by the other
// flags. It clears the door, the switch and the beaten trainer, but the champion's flag stays.
TEST_F(LeagueTest, TheLobbyKnowsAnOldRunByAnyOfItsFlagsAndKeepsTheChampion) {
  setFlags({"EVENT_DRAYVENS_DOOR_LOCKED", "EVENT_CHAMPION_TULM_BEATEN", "EVENT_VICTORY_ROAD_1F_SWITCH"});
  lua("game.save.defeatedTrainers = {DRAYVENS_ROOM_obj_1 = true}");
  enter("VALDRA_LOBBY", {7, 9});
  EXPECT_FALSE(flag("EVENT_DRAYVENS_DOOR_LOCKED") || flag("EVENT_VICTORY_ROAD_1F_SWITCH"));
  EXPECT_THAT(Save(save()).defeatedTrainers().entries(), IsEmpty());
  EXPECT_TRUE(flag("EVENT_CHAMPION_TULM_BEATEN"));
}

TEST_F(LeagueTest, EachWinOverTheChampionIsRecordedOnce) {
  // Puts a counter in place of the recording command, as a Lua global that the loop can read back
  // after each run.
  lua("inducted = 0 game.data.commands = {record_hall_of_fame = function() inducted = inducted + 1 end}");
  for (int run = 1; run <= 2; run++) {
    enter("VALDRA_LOBBY", {7, 9});
    // RIPPLIN comes from the partner flag set by the fixture; the party itself holds a RIPPLARN.
    EXPECT_THAT(arrive("CHAMPIONS_ROOM", {3, 7}), HasSubstr("you and RIPPLIN"));
    EXPECT_EQ(where(), "HALL_OF_FAME 4,2 right");
    EXPECT_EQ(arrive("HALL_OF_FAME", {4, 7}), "");
    EXPECT_EQ(arrive("CHAMPIONS_ROOM", {3, 0}), "");
    EXPECT_EQ(talkTo("CHAMPIONS_ROOM_TULM"), "");
    // Going back to the hall, the champion's room and the champion himself must all be silent and
    // add nothing, so the count is 1 after the first run and 2 after the second.
    EXPECT_EQ(globals.get("inducted"_n).integer(), run);
  }
}

TEST_F(LeagueTest, TheRecordingMachineSendsThePlayerHomeHealed) {
  // The Monster refers to the one in the save, not to a copy, which is why the healing can be read
  // from it at the end.
  Monster partner = *Save(save()).party().begin();
  partner.hp(1);
  arrive("HALL_OF_FAME", {4, 7});
  enter("HALL_OF_FAME", {6, 1}, Direction::left);
  EXPECT_EQ(world.map().def().table("signs"_n).length(), 2);
  // Answering no must leave the player at the machine; the yes that follows sends them to the
  // attic, healed, with WISKET_TOWN as the last place outdoors.
  pressA("n");
  EXPECT_EQ(where(), "HALL_OF_FAME 6,1 left");
  pressA("y");
  EXPECT_EQ(where(), "OXAS_ATTIC 3,6 down");
  EXPECT_GT(partner.hp(), 1);
  EXPECT_EQ(save().table("lastOutdoor"_n).get("id"_n).text(), "WISKET_TOWN");
}

}  // namespace
}  // namespace kirvane
