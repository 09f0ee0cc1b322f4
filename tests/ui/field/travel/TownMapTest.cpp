/*
 * Opens the fly list and the town map over a small made-up world and checks which places they
 * offer, where the cursor starts and what choosing or cancelling reports. The fixture's Lua tables
 * supply the order, the visits and the last outdoor map, and each test adds what else it needs.
 */
#include "support/PartyTest.h"
#include "ui/widgets/ListMenu.h"
#include "world/OverworldController.h"

namespace kirvane {
namespace {

class Travel : public PartyTest {
 protected:
  Travel() {
    // SORVALE_CITY stands in the order twice and MERROW_CITY is unvisited, so the list has a
    // duplicate and a gap to deal with. The player is indoors, which leaves lastOutdoor to say
    // where the cursor starts.
    game.lua(R"(game.data.maps.VALDRA_PLATEAU = {index = 10}
      game.data.field.flyOrder = {'SORVALE_CITY', 'CRESS_LANE', 'MERROW_CITY', 'WISKET_TOWN', 'SORVALE_CITY', 'VALDRA_PLATEAU'}
      game.save.visited = {SORVALE_CITY = true, CRESS_LANE = true, WISKET_TOWN = true, VALDRA_PLATEAU = true}
      game.save.lastOutdoor = {id = 'WISKET_TOWN'}
      game.overworld = {map = {id = 'OXAS_ATTIC'}})");
  }
  std::string place() { return top().table("places"_n).get(top().get("index"_n)).text(); }
};

TEST_F(Travel, TheListOffersEachVisitedTownOnce) {
  OverworldController world(game);
  game.use(world, world.face());
  // The stack's height is told with the town, so the expected 0 shows that the list is gone before
  // the flight begins.
  game.lua("function game.overworld:flyTo(id) tell('flown', id, #game.stack.states) end");
  std::string labels;
  for (const ListMenuItem& row : objectOf<ListMenu>(open("FlyMenu"))->items()) labels += row.label() + ";";
  EXPECT_EQ(labels, "SORVALE CITY;WISKET TOWN;VALDRA PLATEAU;");
  press("dA");
  EXPECT_EQ(told(), "Press_AB, flown WISKET_TOWN 0");
}

TEST_F(Travel, TheMapFliesFromWhereThePlayerIsToAVisitedTown) {
  const Table options = Table::make({{"fly"_n, true}, {"onFly"_n, teller("fly")}});
  // Up goes forward: from WISKET_TOWN to VALDRA_PLATEAU, then round the end to SORVALE_CITY.
  for (const auto& [presses, flight] : {std::pair{"A", "fly WISKET_TOWN @0"},
                                        {"uA", "fly VALDRA_PLATEAU @0"},
                                        {"uuA", "fly SORVALE_CITY @0"},
                                        {"dB", "Press_AB"}}) {
    open("TownMap", {options});
    press(presses);
    EXPECT_THAT(told(), testing::EndsWith(flight));
    EXPECT_EQ(game.stack().count(), 0);
  }
  // With no town visited, A still makes its sound but no flight is reported.
  game.save().set("visited"_n, {});
  open("TownMap", {options});
  press("uA");
  EXPECT_EQ(told(), "Press_AB");
}

TEST_F(Travel, TheMapKnowsWhereASpeciesLives) {
  // Two places are expected: QUIB's second slot adds nothing, NOWHERE is not on the map, and water
  // counts like grass.
  game.lua(R"(local here = {slots = {{species = 'QUIB'}, {species = 'QUIB'}}}
    game.data.encounters = {CRESS_LANE = {grass = here}, MERROW_CITY = {water = here}, NOWHERE = {grass = here}, SORVALE_CITY = {}})");
  open("TownMap", {record("nestSpecies = 'QUIB'")});
  EXPECT_EQ(top().table("places"_n).length(), 2);
  EXPECT_EQ(place(), "CRESS_LANE");
  press("r");
  EXPECT_EQ(place(), "MERROW_CITY");
}

TEST_F(Travel, Looks) {
  game.lua("game.data.encounters = {CRESS_LANE = {grass = {slots = {{species = 'PECKIT'}}}}}");
  std::vector<PixelData> pictures;
  for (const auto& [options, presses] :
       {std::pair{"", "uu"}, {"fly = true", "u"}, {"nestSpecies = 'PECKIT'", ""}, {"nestSpecies = 'NOBODY'", ""}}) {
    open("TownMap", {record(options)});
    press(presses);
    pictures.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/town-map"));
}

}  // namespace
}  // namespace kirvane
