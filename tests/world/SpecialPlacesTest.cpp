// What only some maps have: card doors, holes and currents, the park's and the tower's battles, and lifts.
#include <gmock/gmock.h>

#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "support/Practice.h"
#include "support/TestWorld.h"
#include "world/ElevatorShake.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// Gives the player a monster that knows SURF and the badge, which the tests on water rely on.
// Field and flags are the game's own tables under shorter names, so writing to them changes the
// game directly.
struct SpecialPlaces : testing::Test, TestWorld {
  SpecialPlaces() {
    practice::mount();
    lua(R"(game.save.party = {{species = 'OX', nickname = 'OX', hp = 9, level = 9, stats = {hp = 9}, moves = {{id = 'SURF'}}}}
           game.save.inventory = {SOULBADGE = 1}
           field, flags = game.data.field, game.save.flags)");
  }
  std::string shown(const std::string& expression) { return lua("return " + expression).shown(); }
};

TEST_F(SpecialPlaces, ACardDoorOpensForTheCardAndIsShutAgainForASaveThatNeverHadIt) {
  // Block 3,1 covers the cells from 6,2 to 7,3, so the player on 6,1 faces the door's upper left
  // cell.
  lua("local blocks = game.data.maps.TOWN.blocks "
      "field.cardKeyDoors = {TOWN = {{bx = 3, by = 1, closed = blocks[1], open = blocks[9], flag = 'DOOR'}}}");
  enter("TOWN", {6, 1});
  press(Button::a);
  EXPECT_THAT(read(), HasSubstr("slot"));
  EXPECT_FALSE(world.map().isWalkableCell({6, 2}));
  lua("game.save.inventory.DOOR_CARD = 1");
  press(Button::a);
  read();
  enter("TOWN", {6, 1});
  EXPECT_TRUE(world.map().isWalkableCell({6, 2}));
  // The door's state follows the flag on each entry. Once the flag is gone the door is shut again,
  // even though the card is still in the bag.
  lua("flags.DOOR = nil");
  enter("TOWN", {6, 1});
  EXPECT_FALSE(world.map().isWalkableCell({6, 2}));
}

TEST_F(SpecialPlaces, AHoleTakesOneBoulderToTheFloorBelow) {
  addObject("TOWN", "name = 'STONE', sprite = 'SPRITE_BOULDER', x = 3, y = 3");
  addObject("HOUSE", "name = 'FALLEN', sprite = 'SPRITE_BOULDER', x = 3, y = 3, hidden = true");
  lua("field.wavrel = {TOWN = {holes = {{x = 4, y = 3, flag = 'FELL', toMap = 'HOUSE', object = 'FALLEN'}}}}");
  enter("TOWN", {2, 3}, Direction::right);
  // The boulder can be pushed only with strength active. It goes from 3,3 into the hole at 4,3 and
  // leaves this map, and the flag then shows the hidden boulder on the floor below.
  lua("ow.strengthActive = true");
  walk("r");
  EXPECT_EQ(world.npcs().length(), 0);
  EXPECT_EQ(shown("flags.FELL"), "true");
  enter("HOUSE", {2, 3});
  EXPECT_EQ(world.npcs().length(), 1);
}

TEST_F(SpecialPlaces, ACurrentCarriesWhoeverFloatsOrFallsOntoItUntilItIsPlugged) {
  // A move without a count goes one cell, so the ride leads from 6,4 over 7,4 to 7,6. The current
  // stops only when both flags are set, and ONE alone isn't enough.
  lua("field.wavrel = {TOWN = {currents = {{x = 6, y = 4, moves = {{dir = 'right'}, {dir = 'down', cells = 2}},"
      "                                    pluggedBy = {'ONE', 'TWO'}}}}} flags.ONE = true");
  enter("TOWN", {5, 4}, Direction::right);
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "current");
  // Arriving by warp sets the player down on the current itself, as a fall would. It carries them
  // at once, and they aren't surfing when it lets go.
  world.startWarpTo("TOWN", {6, 4});
  settle();
  EXPECT_EQ(where(), "TOWN 7,6 down");
  EXPECT_FALSE(world.player().surfing());
  enter("TOWN", {6, 5}, Direction::up);
  walk("u");
  EXPECT_EQ(where(), "TOWN 7,6 down");

  lua("flags.TWO = true");
  enter("TOWN", {5, 4}, Direction::right);
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "ok");
}

TEST_F(SpecialPlaces, ARideThatEndsOnAWarpTakesIt) {
  // Three cells up from 5,3 is 5,0, a warp. The ride has to take it just as a walked step would.
  lua("field.spinners = {HOUSE = {{x = 5, y = 3, moves = {{dir = 'up', cells = 3}}}}}");
  enter("HOUSE", {4, 3}, Direction::right);
  walk("r");
  EXPECT_EQ(world.map().id(), "ATTIC");
}

TEST_F(SpecialPlaces, ALiftBouncesTheMapAfterItsLeadInAndLeavesItStill) {
  enter("HOUSE", {3, 3});
  stack().push(Held<ElevatorShake>::make(*this, world,
                                         Table(lua("return {preFrames = 9, onDone = function() tell(ow.shake) end}"))));
  // The nine frames of lead-in pass without any shake. Then the map moves one way for two frames
  // and the other way for two.
  step(9);
  std::string bounces = shown("ow.shake");
  for (int frame = 0; frame < 4; frame++) step(), bounces += " " + shown("ow.shake");
  EXPECT_EQ(bounces, "nil 1 1 -1 -1");
  EXPECT_EQ(settle(), 197);
  // The callback finds no shake left, so the offset is cleared before it is called.
  EXPECT_EQ(told(), "nil");
}

// Replaces pushBattle, so a battle is caught in the Lua global battle instead of being fought, and
// the tests can look at its fields or end it by calling onFinish. The party needs a monster from
// the practice data.
struct SpecialBattles : testing::Test, TestWorld {
  SpecialBattles() : TestWorld(practice::dataset()) {
    Save(save()).party().append(Kirvane::make(data(), "KINDLET", 5));
    lua("function ow:pushBattle(pushed) battle = pushed end");
    enter("CRESS_LANE", {10, 4});
  }
  // Starts a new wild battle and then evaluates the text after "battle.", so it takes a field name
  // as well as a whole comparison. The battle stays in the global for later lines.
  bool attackIs(const std::string& variant) {
    world.encounters().attack(Table::make({{"species"_n, "NIBBIN"}, {"level"_n, 3}}));
    return lua("return battle." + variant).truthy();
  }
};

TEST_F(SpecialBattles, WildMonstersOfAHauntedTilesetAreGhostsWithoutTheLens) {
  EXPECT_FALSE(attackIs("ghost"));
  lua("game.data.field.ghostBattles.tilesets = {ow.map.def.tileset}");
  EXPECT_TRUE(attackIs("ghost"));
  lua("game.save.inventory.SPIRIT_LENS = 1");
  EXPECT_FALSE(attackIs("ghost"));
}

TEST_F(SpecialBattles, TheParksBattlesUseTheVisitsBallsAndTheLastOneEndsIt) {
  // A visit in the save isn't enough. The map must also be listed among the park's, as the next
  // change shows.
  lua("game.save.safari = {balls = 1, steps = 99}");
  EXPECT_FALSE(attackIs("safari"));
  lua("game.data.field.safari = {stepMaps = {'CRESS_LANE'}, exit = {map = 'WISKET_TOWN', x = 9, y = 7}}");
  // The battle holds the save's own table, not a copy, so the balls thrown in it are gone from the
  // visit too.
  EXPECT_TRUE(attackIs("safari == game.save.safari"));
  lua("battle.onFinish('run')");
  EXPECT_EQ(read(), "");
  // Called for its effect: it starts another battle. Ending that one with no balls left closes the
  // visit and puts the player at the exit, while the one before ended with a ball to spare and
  // said nothing.
  attackIs("safari");
  lua("battle.safari.balls = 0 battle.onFinish('run')");
  EXPECT_THAT(read(), testing::AllOf(HasSubstr("A whistle"), HasSubstr("come again")));
  EXPECT_EQ(where(), "WISKET_TOWN 9,7 down");
}

}  // namespace
}  // namespace kirvane
