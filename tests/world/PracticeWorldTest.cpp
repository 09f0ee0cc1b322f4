#include <gtest/gtest.h>

#include "base/Random.h"
#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

// The explorer plays by the buttons, and knows of the world only what mods may read.
TEST(PracticeWorld, CanBeWalkedFromTheBedroomToTheFirstCityAndBack) {
  for (uint64_t seed : {1, 2}) {
    gameRandom() = Random(seed);
    TestWorld game(practice::dataset());
    game.lua("game.save.lastOutdoor = {id = 'WISKET_TOWN', x = 5, y = 6}");
    game.enter("OXAS_ATTIC", {3, 6});
    game.lua("explorer = coroutine.wrap(function() return dofile('tests/app/drivers/lib/explorer.lua')(game) end)");
    const Function explorer(game.globals.get("explorer"_n));
    Table visited;
    for (int steps = 0; steps < 100'000 && (visited = Table(explorer({})[0])).absent(); steps++) game.step();
    for (const Value id : {"TULMS_HOUSE", "TOBRINS_LAB", "SORVALE_MART", "SORVALE_SCHOOL", "SORVALE_NICKNAME_HOUSE"})
      EXPECT_TRUE(visited.get(id).truthy()) << id.text();
    EXPECT_TRUE(visited.get("DRIP_HOLLOW"_n).absent());  // that one lies behind a tree
    EXPECT_EQ(game.world.map().id(), "OXAS_ATTIC");
  }
}

}  // namespace
}  // namespace kirvane
