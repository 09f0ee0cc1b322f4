/*
 * Checks what the world offers to mods, by calling it from Lua as a mod would. The fixture makes
 * two such objects over one world, for the mods demo and other, so that ownership can be told
 * apart. Most cases enter a map, call a method and compare its answer in Lua's spelling, or the
 * reason with which it was refused. Calls that take time, such as warps, moves and scripts, need
 * steps or settle() before their effect can be read.
 */
#include <gmock/gmock.h>

#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestWorld.h"
#include "world/WorldAPI.h"

namespace kirvane {
namespace {

class ModsWorld : public testing::Test, public TestWorld {
 protected:
  ModsWorld() {
    globals.set("world"_n, Held<WorldAPI>::make(*this, "demo").face());
    globals.set("other"_n, Held<WorldAPI>::make(*this, "other").face());
  }
  std::string shown(const std::string& expression) { return spelled(lua("return " + expression)); }
  // A refused call gives its reason as the second return value, which select picks out.
  std::string refusal(const std::string& call) { return lua("return select(2, " + call + ")").shown(); }
};

TEST_F(ModsWorld, TellsWhereThePlayerIsOnceThereIsAMap) {
  EXPECT_EQ(refusal("world:current()"), "no overworld");
  EXPECT_EQ(shown("world:setFlag('MET', true) and world:getFlag('MET') and game.save.flags.MET"), "true");
  addObject("TOWN", "x = 6, y = 1, item = 'POTION'");
  enter("TOWN", {4, 3}, Direction::left);
  EXPECT_EQ(shown("world:current()"), spelled(literal("{mapId = 'TOWN', x = 4, y = 3, facing = 'left'}")));
  // Lua counts the rows from 1, so 3 to 6 are y = 2 to 5, and the plus in the first is the door at
  // 4,2.
  EXPECT_EQ(shown("table.concat(world:mapOverview().rows, ' ', 3, 6)"), "#.##+#...# #........# #.##..~~.# #.....~~.#");
  EXPECT_EQ(shown("world:mapOverview().markers"),
            spelled(literal("{{kind = 'warp', x = 4, y = 2}, {kind = 'item', x = 6, y = 1}}")));
}

TEST_F(ModsWorld, WarpsAndReportsBackAfterTheArrival) {
  enter("TOWN", {4, 3});
  EXPECT_EQ(refusal("world:warpTo('MOON', 1, 1)"), "unknown map: MOON");
  EXPECT_EQ(refusal("world:warpTo('ATTIC', 9, 1)"), "outside the map");
  lua("world:warpTo('ATTIC', 2, 1, 'up', {arrive = 'fly', onDone = function() tell(ow.flyArrive) end})");
  // Stops at the arrival, while the landing still goes on: onDone has not run yet, and when it
  // does, flyArrive is nil again.
  EXPECT_TRUE(stepUntil([&] { return world.face().get("flyArrive"_n).truthy(); }));
  EXPECT_EQ(told(), "");
  settle();
  EXPECT_EQ(where() + " " + told(), "ATTIC 2,1 up nil");
}

TEST_F(ModsWorld, BringsPeopleWhoStayUntilTheirModTakesThemAway) {
  addObject("TOWN", "name = 'GIRL', x = 6, y = 1");
  enter("TOWN", {4, 3});
  // GIRL comes first in the town, so the guide is number 2 and gets the id TOWN_obj_2. The other
  // person waits in HOUSE, out of reach of npc() until that map is entered.
  lua("here = world:spawnNpc('TOWN', {name = 'GUIDE', x = 1, y = 1}) there = world:spawnNpc('HOUSE', {x = 1, y = 1})"
      "guide = world:npc('TOWN', 'GUIDE') guide:scriptMove('right', 2, function() tell((guide:position())) end)");
  settle();
  EXPECT_EQ(told(), "3");
  EXPECT_EQ(shown("world:npc('TOWN', 2).id == here and world:npc('TOWN', here).id"), "TOWN_obj_2");
  EXPECT_EQ(refusal("world:npc('HOUSE', 1)"), "map is not active");
  EXPECT_EQ(refusal("other:removeNpc(here)"), "not this mod's object");
  EXPECT_EQ(refusal("world:removeNpc('TOWN_obj_1')"), "not this mod's object");
  EXPECT_EQ(shown("world:removeNpc(here) and #ow.npcs"), "1");
  EXPECT_EQ(refusal("guide:face('up')"), "no longer on the map");

  enter("HOUSE", {3, 3});
  EXPECT_EQ(shown("ow.npcs[1].id == there and world:toggleObject('TOWN', 'GIRL', false)"), "true");
  enter("TOWN", {4, 3});
  // The removed guide does not return with the new entry, and GIRL stays away because she was
  // switched off from inside the house.
  EXPECT_EQ(shown("#ow.npcs"), "0");
  EXPECT_EQ(shown("world:toggleObject('TOWN', 'GIRL', true) and #ow.npcs"), "1");
}

TEST_F(ModsWorld, LoadsAChangedMapAnewWithoutItsEntryScript) {
  addScripts("TOWN", "onEnter = function() tell('entered') end");
  enter("TOWN", {4, 3});
  // Empties the list of what the first entry told, so that a second run of the script would show
  // below.
  told();
  lua("table.insert(game.data.maps.TOWN.warps, {x = 5, y = 3, destMap = 'ATTIC', destWarp = 1})");
  EXPECT_EQ(shown("world:invalidateMap('TOWN') and world:mapOverview().rows[4]"), "#....+...#");
  EXPECT_EQ(where() + told(), "TOWN 4,3 down");
}

TEST_F(ModsWorld, BringsPeopleWithScriptsOfTheirOwn) {
  enter("TOWN", {4, 3}, Direction::left);
  // The field "mod:met" ends up in the save under the mod that brought the person, as
  // modData.demo.met.
  lua("world:spawnNpc('TOWN', {x = 3, y = 3, scriptKey = {{'show_text', 'Hi!'}, {'set_field', 'mod:met', true}}})");
  press(Button::a);
  EXPECT_EQ(read(), "Hi!");
  EXPECT_EQ(shown("game.save.modData.demo.met and not ow.npcs[1].frozen"), "true");
}

TEST_F(ModsWorld, TellsAtOnceWhatIsWrongWithABroughtScript) {
  enter("TOWN", {4, 3});
  const LogWatch log;
  // Nobody talks to this person, so the misspelt command has to be found while spawning.
  lua("world:spawnNpc('TOWN', {x = 3, y = 3, scriptKey = {{'shw_text', 'Hi!'}}})");
  EXPECT_THAT(log.lines(),
              testing::Contains(testing::AllOf(testing::HasSubstr("[demo] "), testing::HasSubstr("shw_text"))));
}

TEST_F(ModsWorld, BlamesItsScriptsOnItsMod) {
  enter("TOWN", {4, 3});
  // The flag is set before the second command fails on its direction. The error names demo
  // although the call claims another source.
  EXPECT_EQ(
      shown("world:queueScript({{'set_flag', 'RAN'}, {'move_player', 'sideways'}}, {source = {modId = 'other'}})"),
      "true");
  step(2);
  EXPECT_EQ(shown("world:getFlag('RAN')"), "true");
  EXPECT_THAT(modErrors.get(1).text(), testing::StartsWith("demo: "));
}

TEST_F(ModsWorld, OffersWhatAFreePlayerCouldUseHere) {
  // The party and the bag stay the same throughout, so the offers change with what the player
  // faces. GOOD_ROD is known to the data but not carried and must not appear.
  lua(R"(game.save.party = {{species = 'OX', hp = 9, level = 9, stats = {hp = 9},
                             moves = {{id = 'CUT'}, {id = 'SURF'}, {id = 'FLASH'}, {id = 'DIG'}}}}
         game.save.inventory = {TIDEBADGE = 1, SOULBADGE = 1, OLD_ROD = 1}
         game.data.field.rods = {OLD_ROD = {}, GOOD_ROD = {}}
         function offered()
           local ids = {}
           for at, action in ipairs(world:availableFieldActions()) do ids[at] = action.id end
           return table.concat(ids, ' ')
         end)");
  enter("TOWN", {5, 4}, Direction::left);
  EXPECT_EQ(shown("offered()"), "");
  EXPECT_EQ(refusal("world:useFieldAction('surf')"), "field action unavailable");
  enter("TOWN", {5, 4}, Direction::right);
  EXPECT_EQ(shown("offered()"), "surf OLD_ROD");
  // Surfing begins with a text that keeps the player busy, so nothing is offered until it has been
  // read.
  EXPECT_EQ(shown("world:useFieldAction('surf') and offered()"), "");
  read();
  EXPECT_EQ(where(), "TOWN 6,4 right");
}

}  // namespace
}  // namespace kirvane
