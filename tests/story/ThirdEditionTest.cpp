// What only the third edition has: the duo, the three starters that are given away, and the beach house.
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "script/MapScripts.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::HasSubstr;
using testing::Not;

struct ThirdEdition : StoryTest {
  // All these tests have a level 20 BRAMBLIT first in the party; the one on gifts cuts the party
  // back to it.
  ThirdEdition() : StoryTest("corsel") { addMonster("BRAMBLIT", 20); }
};

// One cell from which the duo's scene is started. `site` begins the names of both NPCs, as in
// TOWER_VESKA, and `party` is the number expected after OPP_CORVAX.
struct DuoCase {
  const char *map, *site;
  Cell from;
  Direction way;
  int party;
};
const DuoCase DUO_CASES[] = {
    {"CORRIE_DEEPS", "CORRIE", {3, 4}, down, 42},      {"HIDEOUT_B4F", "HIDEOUT", {24, 15}, up, 43},
    {"HIDEOUT_B4F", "HIDEOUT", {25, 15}, up, 43},      {"GLOAMWICK_TOWER_7F", "TOWER", {10, 13}, up, 44},
    {"GLOAMWICK_TOWER_7F", "TOWER", {11, 13}, up, 44}, {"STELLICO_11F", "STELLICO", {3, 2}, down, 45},
    {"STELLICO_11F", "STELLICO", {2, 2}, down, 45},    {"STELLICO_11F", "STELLICO", {1, 2}, down, 45}};

TEST_F(ThirdEdition, TheDuoCloseInOnThePlayerUntilTheyHaveLost) {
  // They stand where they are seen when the battle begins.
  lua(R"(function ow:afterBattle() end
         function ow:pushBattle(battle)
           pushed = battle
           for _, npc in ipairs(ow.npcs) do
             if npc.def.name:find('VESKA') or npc.def.name:find('DORRIN') then
               tell(ow.map:isWalkableCell(npc.cellX, npc.cellY) and math.abs(npc.cellX - ow.player.cellX) + math.abs(npc.cellY - ow.player.cellY))
             end
           end
         end)");
  for (const DuoCase& c : DUO_CASES) {
    const std::string site = c.site;
    SCOPED_TRACE(site + " from column " + std::to_string(c.from.x));
    // The fossil flag is set for all cases because the two in CORRIE_DEEPS do not appear without
    // it, as the next test shows.
    lua("game.save.flags, game.save.objectToggles = {EVENT_FROND_FOSSIL_TAKEN = true}, {}");
    battles.clear();
    // The loss comes first: the duo must be ready to fight again on the next visit. After the win
    // the same step is silent, which leaves exactly two battles.
    for (const char* result : {"lose", "win"}) {
      battleResult = result;
      enter(c.map, c.from);
      // In the tower VESKA is absent at first but still there after the loss. In STELLICO she is
      // seen before both battles, at the other sites before neither.
      const bool stayed = site == "TOWER" && std::string_view(result) == "win";
      EXPECT_EQ(present(site + "_VESKA"), site == "STELLICO" || stayed) << "seen before a battle to " << result;
      stepTo(c.way);
      EXPECT_EQ(told(), "1 1");
    }
    enter(c.map, c.from);
    EXPECT_EQ(stepTo(c.way), "");
    EXPECT_THAT(battles, testing::AllOf(testing::SizeIs(2), testing::Each("OPP_CORVAX " + std::to_string(c.party))));
  }
}

TEST_F(ThirdEdition, TheDuoInTheCaveWaitForAFossil) {
  enter("CORRIE_DEEPS", {3, 4});
  EXPECT_EQ(stepTo(down), "");
}

// Takes each giver through undeserving, declining, no room, accepting and asking again. The party
// must end with two members, the second being the gift at level 10.
TEST_F(ThirdEdition, EachStarterIsGivenOnceToSomeoneWhoDeservesItAndHasRoom) {
  struct Case {
    const char *map, *giver, *deserve, *species;
  };
  for (const Case& c :
       {Case{"MERROW_GIFT_HOUSE", "MERROW_FOSTER_GIRL", "game.save.bramblitHappiness = 147", "SPRIGGLE"},
        Case{"BRIDGE_ROAD", "BRIDGE_ROAD_FOSTERER", nullptr, "KINDLET"},
        Case{"DUNHAVEN_CITY", "DUNHAVEN_OFFICER", "game.save.inventory.THUNDERBADGE = 1", "RIPPLIN"}}) {
    SCOPED_TRACE(c.giver);
    // Cuts the party back to its first member and drops the boxes, so the last gift does not count
    // here. A happiness of 146 is one short of what the first giver is then shown.
    lua("game.save.party, game.save.boxes, game.save.bramblitHappiness = {game.save.party[1]}, nil, 146");
    Save saved(save());
    enter(c.map, {3, 6});
    // Talks once before the condition is met; a giver without one skips this.
    if (c.deserve) talkTo(c.giver), lua(c.deserve);
    talkTo(c.giver, "n");
    EXPECT_EQ(saved.party().length(), 1);

    fillPartyAndBoxes();
    talkTo(c.giver);
    // Makes room in the party while the boxes stay full.
    lua("game.save.party = {game.save.party[1]}");
    talkTo(c.giver, "yn");
    talkTo(c.giver);
    ASSERT_EQ(saved.party().length(), 2);
    EXPECT_EQ(saved.party().at(2).species() + " " + std::to_string(saved.party().at(2).level()),
              std::string(c.species) + " 10");
  }
}

// A ride needs a party member that knows SURF. Declining one must not count as a ride, so the
// printer has no score to offer until the host has been told yes.
TEST_F(ThirdEdition, TheBeachHouseLetsASurferRideAndPrintsOnlyAfterARideOfThisVisit) {
  const auto visit = [&] { enter("BEACH_HOUSE", {6, 3}, up); };
  visit();
  EXPECT_THAT(pressA(), HasSubstr("full of sand"));
  EXPECT_THAT(talkTo("BEACH_HOUSE_HOST"), HasSubstr("dentist"));
  Save(save()).party().at(1).moves().set(1, MoveSlot::make("SURF", 15));
  EXPECT_THAT(talkTo("BEACH_HOUSE_HOST", "n"), HasSubstr("Whoa!"));
  EXPECT_THAT(pressA(), Not(HasSubstr("best score")));
  EXPECT_THAT(talkTo("BEACH_HOUSE_HOST"), HasSubstr("Another go?"));
  EXPECT_GT(save().get("surfingHighScore"_n).integer(), 0);
  EXPECT_THAT(pressA("n"), HasSubstr("best score"));
  // The high score stays in the save, but a new visit has to forget that there was a ride.
  visit();
  EXPECT_THAT(pressA(), Not(HasSubstr("best score")));
}

TEST_F(ThirdEdition, TheFollowerStepsOutOfTheInventorsWay) {
  setFlags({"EVENT_HAS_PARTNER", "EVENT_LAB_BATTLE_FOUGHT", "EVENT_PARTNER_IS_BRAMBLIT"});
  enter("TAVISHS_HOUSE", {6, 4}, down);
  const Entity follower = world.following().follower();
  ASSERT_FALSE(follower.absent());
  // The follower is the one with the emote as soon as the player has come in.
  EXPECT_TRUE(world.face().table("emote"_n).get("npc"_n).is(follower));
  playOn();
  pressA();
  // The player came in on 6,4, so the follower ends on the cell to the left.
  EXPECT_EQ(follower.cell(), (Cell{5, 4}));
}

struct FirstEdition : StoryTest {};

// Uses the same cell and fossil flag that bring the duo in the third edition, so the silence here
// is due to the edition and not to a missing condition.
TEST_F(FirstEdition, HasNoneOfThis) {
  for (const char* map : {"BEACH_HOUSE", "MERROW_GIFT_HOUSE"}) EXPECT_TRUE(MapScripts::get(data(), map).absent());
  setFlags({"EVENT_FROND_FOSSIL_TAKEN"});
  enter("CORRIE_DEEPS", {3, 4});
  EXPECT_EQ(stepTo(down), "");
}

}  // namespace
}  // namespace kirvane
