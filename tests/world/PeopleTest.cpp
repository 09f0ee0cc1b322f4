/*
 * Checks which of a map's people are present and where wanderers may go. Tests add objects, enter
 * the map and either read the npc list at once or let haunts() gather the cells of each person
 * over 24,000 frames. Wandering is random, so the long run is what makes the exact sets of cells
 * dependable.
 */
#include <gtest/gtest.h>

#include "support/TestWorld.h"

namespace kirvane {
namespace {

struct PeopleTest : testing::Test, TestWorld {
  // The cells on which each of the map's people stood over a long time.
  std::vector<std::set<std::pair<int, int>>> haunts() {
    std::vector<std::set<std::pair<int, int>>> all(world.npcs().length());
    for (int i = 0; i < 1500; i++) {
      step(16);
      for (size_t at = 0; at < all.size(); at++) {
        // The npc list counts from one, while the vector of cells counts from zero.
        const Cell cell = Entity(world.npcs().get(static_cast<int>(at) + 1)).cell();
        all[at].insert({cell.x, cell.y});
      }
    }
    return all;
  }
  using Cells = std::set<std::pair<int, int>>;
};

TEST_F(PeopleTest, AreThereByTheMapsDefaultsAndWhatTheSaveKnows) {
  for (const char* fields : {"name = 'A'", "name = 'B', hidden = true", "name = 'C'", "name = 'D', hidden = true",
                             "name = 'E', item = 'POTION'"})
    addObject("TOWN", fields);
  lua("game.save.objectToggles = {TOWN = {C = false, D = true}} game.save.itemsTaken = {TOWN_obj_5 = true}");
  enter("TOWN", {1, 1});
  lua("for _, npc in ipairs(ow.npcs) do tell(ow.npcPool[npc.id].def.name) end tell(#ow.entities) "
      "tell(ow:npcByIndex(2))");
  // The save overrules the map both ways: C goes and D appears. E was already taken. The three
  // entities are A, D and the player.
  EXPECT_EQ(told(), "A D 3 nil");
}

TEST_F(PeopleTest, WanderersKeepToTheirRangeAndAwayFromDoors) {
  addObject("TOWN", "x = 1, y = 1, movement = 'WALK', range = 'LEFT_RIGHT'");
  addObject("TOWN", "x = 5, y = 3, movement = 'WALK', range = 'LEFT_RIGHT'");
  addObject("TOWN", "x = 4, y = 6, range = 'NONE'");
  enter("TOWN", {8, 6});
  const auto all = haunts();
  EXPECT_EQ(all[0], (Cells{{1, 1}, {2, 1}, {3, 1}, {4, 1}}));
  // The second wanderer doesn't go left to 4,3, the cell before the door.
  EXPECT_EQ(all[1], (Cells{{5, 3}, {6, 3}, {7, 3}, {8, 3}}));
  EXPECT_EQ(all[2], (Cells{{4, 6}}));
}

TEST_F(PeopleTest, NobodyTakesThePlayersLastWayOut) {
  addObject("ROUTE", "x = 1, y = 2");
  addObject("ROUTE", "x = 4, y = 1, movement = 'WALK', range = 'LEFT_RIGHT'");
  enter("ROUTE", {1, 1});
  // With someone on 1,2, the player's way out of 1,1 leads over 2,1, so the wanderer must stop at
  // 3,1.
  EXPECT_EQ(haunts()[1], (Cells{{3, 1}, {4, 1}}));
}

TEST_F(PeopleTest, AWandererOnWhosePlaceTheGameWasSavedComesBackBesideIt) {
  addObject("TOWN", "x = 1, y = 1, movement = 'WALK', range = 'LEFT_RIGHT'");
  enter("TOWN", {1, 1});
  EXPECT_EQ(world.npcByIndex(1).cell(), (Cell{2, 1}));
}

}  // namespace
}  // namespace kirvane
