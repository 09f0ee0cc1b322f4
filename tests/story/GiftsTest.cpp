/*
 * Checks that characters who hand out items or monsters wait until there is room, give once and
 * take the right payment. The first two tests run a table of givers through the same sequence:
 * refuse while full, make room, accept, ask again. The last one lets an event handler swap the
 * species and checks that the spoken lines follow the swap.
 */
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using GiftsTest = StoryTest;

TEST_F(GiftsTest, AnItemWaitsForRoomAndIsGivenOnce) {
  struct Case {
    const char *map, *giver, *item;
  };
  const Case cases[] = {
      {"CRESS_LANE", "CRESS_LANE_SAMPLER", "POTION"},
      {"SORVALE_CITY", "SORVALE_FISHER", "TM_DAYDREAM"},
      {"BRACKWELL_MUSEUM", "MUSEUM_KEEPER", "AMBER_LUMP"},
      {"PIER_GATE_2F", "PIER_GATE_GIRL", "TM_FIREFLIES"},
      {"PIER_ROAD_ROD_HOUSE", "PIER_ROAD_ANGLERS_BROTHER", "SUPER_ROD"},
      {"TESSOCH_CITY", "TESSOCH_OLD_MAN", "TM_REST"},
      {"TESSOCH_DINER", "TESSOCH_DINER_LOSER", "COIN_CASE"},
      {"TESSOCH_STORE_3F", "STORE_GAMES_CLERK", "TM_TAKE_AIM"},
      {"MEADOW_HIDDEN_HOUSE", "HIDDEN_HOUSE_GIRL", "HM_FLY"},
      {"PSYCHICS_HOUSE", "OSTMERE_PSYCHIC", "TM_RIDDLE"},
      {"COPYCATS_HOUSE_2F", "COPYCAT", "TM_MIRROR_MOVE"},
      {"STELLICO_2F", "STELLICO_2F_WORKER", "TM_SCARECROW"},
      {"STELLICO_11F", "STELLICO_PRESIDENT", "DIZOZE_VEVE"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.giver);
    enter(c.map, {2, 2});
    // Replaces the inventory so that nothing from the previous giver remains. The dolls must go in
    // before fillBag, and they also show whether a giver takes something in exchange.
    lua("game.save.inventory = {VOSK_DOLL = 2}");
    fillBag();
    talkTo(c.giver);
    EXPECT_EQ(held("VOSK_DOLL"), 2);
    EXPECT_EQ(held(c.item), 0);
    emptyBag();
    talkTo(c.giver);
    talkTo(c.giver);
    EXPECT_EQ(held(c.item), 1);
    // COPYCAT trades her gift for one doll, so 2 becomes 1. With the full bag above she must not
    // have taken it yet.
    EXPECT_EQ(held("VOSK_DOLL"), std::string(c.giver) == "COPYCAT" ? 1 : 2);
  }
}

TEST_F(GiftsTest, AMonsterWaitsForRoomAndIsGivenAndPaidForOnce) {
  struct Case {
    const char *map, *giver, *answers, *monster;
    int price;
  };
  // The dojo's ball gives nothing before its master is beaten; the other three givers do not
  // depend on this test setting it.
  setFlags({"EVENT_DOJO_MASTER_BEATEN"});
  for (const Case& c : {Case{"CORRIE_VOSKCENTER", "CORRIE_SALESMAN", "yn", "FINNOCK 5", 500},
                        Case{"TESSOCH_ROOF_HOUSE", "ROOF_HOUSE_NUBBET", "n", "NUBBET 25", 0},
                        Case{"STELLICO_7F", "STELLICO_7F_KEEPER", "n", "BERGAMUT 15", 0},
                        Case{"OSTMERE_DOJO", "DOJO_MITTOCK_BALL", "y", "MITTOCK 30", 0}}) {
    SCOPED_TRACE(c.giver);
    Save own(save());
    own.money(1000);
    enter(c.map, {2, 2});
    fillPartyAndBoxes();
    EXPECT_THAT(talkTo(c.giver), testing::HasSubstr("every BOX"));
    // Only the party is cut back, so the boxes stay full and the gift must land in position 2.
    lua("game.save.party = {game.save.party[1]}");
    talkTo(c.giver, c.answers);
    // A ball is gone once taken, but a giver who remains is asked again, to show that neither a
    // second monster nor a second payment follows.
    if (present(c.giver)) talkTo(c.giver);
    // Fatal on failure, because the next line reads position 2.
    ASSERT_EQ(own.party().length(), 2);
    EXPECT_EQ(own.party().at(2).species() + " " + std::to_string(own.party().at(2).level()), c.monster);
    EXPECT_EQ(own.money(), 1000 - c.price);
  }
}

TEST_F(GiftsTest, EveryLineNamesTheMonsterThatAModGivesInstead) {
  // The display name differs from the id, so a line that printed the raw id would fail too.
  lua("game.data.kirvane.PECKIT.name = 'FEATHERS'");
  events->on("kirvane.before_give", lua("return function(gift) gift.species = 'PECKIT' end"));
  // A full party sends the gifts to a box, which the \"will wait\" line needs.
  for (int member = 1; member <= Party::MAX; member++) addMonster("NIBBIN", 3);
  for (const auto& [map, giver] : {std::pair{"CORRIE_VOSKCENTER", "CORRIE_SALESMAN"},
                                   {"STELLICO_7F", "STELLICO_7F_KEEPER"},
                                   {"TESSOCH_ROOF_HOUSE", "ROOF_HOUSE_NUBBET"}}) {
    enter(map, {2, 2});
    EXPECT_THAT(talkTo(giver, std::string(giver) == "CORRIE_SALESMAN" ? "yn" : "n"),
                testing::AllOf(testing::HasSubstr("name for FEATHERS?"), testing::HasSubstr("FEATHERS will wait"),
                               testing::ContainsRegex("FEATHERS (joins|has joined) ARLO")));
  }
  setFlags({"EVENT_DOJO_MASTER_BEATEN"});
  enter("OSTMERE_DOJO", {2, 2});
  EXPECT_THAT(talkTo("DOJO_MITTOCK_BALL", "y"), testing::HasSubstr("ARLO got FEATHERS!"));
}

}  // namespace
}  // namespace kirvane
