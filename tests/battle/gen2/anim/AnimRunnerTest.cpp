/*
 * Runs small hand-written scripts through the animation runner and checks how long they last, what
 * they load, which sprites they show and which sounds they play. Stagehand wraps the script in a
 * tiny dataset, starts it at once and records the sounds through a hook. Tests then either step
 * the runner and look at each frame or let length() play it to the end.
 */
#include "battle/gen2/anim/AnimRunner.h"

#include <gmock/gmock.h>

#include "base/text/Format.h"
#include "support/Lua.h"
#include "support/Raised.h"

namespace kirvane::gen2 {
namespace {

// Object DOT shows the frameset F; ROW has five sprites. Sheets are named after their number of tiles.
struct Stagehand {
  // The hook captures this, so a Stagehand must stay where it was built. The script starts in the
  // body because the hook also asks runner for its frame, which needs a finished runner.
  explicit Stagehand(const std::string& scripts, int turn = 0, int param = 0, const std::string& frames = "")
      : runner({.data = literal("{scripts = {" + scripts + "}, framesets = {F = {" +
                                (frames.empty() ? "{'frame', 'A', 8}, {'end'}" : frames) + R"(},
                    R = {{'frame', 'FIVE', 8}, {'end'}}},
                  oamsets = {A = {vtile = 1, sprites = {{x = 0xF8, y = 0, tile = 0, attr = 0x17}}},
                             B = {vtile = 2, sprites = {{x = 0, y = 0, tile = 0}}}, FIVE = {sprites = {{}, {}, {}, {}, {}}}},
                  objects = {DOT = {frameset = 'F', flags = 0x21, fixY = 0x90, gfx = 'T50'},
                             ROW = {frameset = 'R', func = 'BATTLE_ANIM_FUNC_AGILITY'},
                             BATTLE_ANIM_OBJ_ENEMYFEET_1ROW = {frameset = 'F'}},
                  gfx = {T40 = {tiles = 40}, T50 = {tiles = 50}}})"),
                .constants = literal("{battleAnimFramesetOrder = {'F', 'R'}, battleAnimGfxOrder = {'T40', 'T50'}}"),
                .sfxOrder = literal("{'First'}"),
                .env = {.battleTurn = turn},
                .param = param,
                .hooks = {.sound =
                              [this](const std::string& name, int panning, int duration, int) {
                                heard += formatText("%s %x %d@%d ", name, panning, duration, runner.frames());
                              },
                          .voskballWobble = [] { return 2; }}}) {
    runner.start("main");
  }
  // Returns 1000 for a script that doesn't end, which the endless loop case expects.
  int length() {
    while (runner.step() && runner.frames() < 1000) continue;
    return runner.frames();
  }

  // Declared before runner so that it exists before, and outlives, the hook that appends to it.
  std::string heard;
  AnimRunner runner;
};

TEST(AnimRunner, FollowsItsScript) {
  std::string rows511;
  for (int row = 0; row < 511; row++) rows511 += "{'oamon'},";
  // A wait of n lasts n + 1 frames and the end takes one more: 'wait' 3 and 'wait' 0 make 4 + 1 +
  // 1 = 6. At most 512 commands run within a frame; one more ends the script. 'loop' 2 jumps back
  // twice, so its body runs three times. Calls don't nest: after b returns, the 'ret' in a ends
  // the script, and 'wait' 50 isn't reached.
  const struct {
    std::string scripts;
    int frames;
  } cases[] = {
      {"", 1},
      {"main = {{'ret'}, {'wait', 9}}", 1},
      {"main = {{'wait', 3}, {'nonsense'}, {'wait', 0}}", 6},
      {"main = {" + rows511 + "{'wait', 0}}", 2},
      {"main = {" + rows511 + "{'oamon'}, {'wait', 0}}", 1},
      {"main = {{'wait', 0}, {'loop', 2, 'main'}}", 4},
      {"main = {{'wait', 0}, {'loop', 0, 'main'}}", 1000},
      {"main = {{'wait', 0}, {'jumpuntil', 'main'}}", 5},
      {"main = {{'call', 'a'}, {'wait', 50}}, a = {{'call', 'b'}, {'wait', 2}, {'ret'}}, b = {{'ret'}}", 4},
      {"main = {{'if_param_and', 4, 'a'}, {'if_param_equal', 3, 'b'}}, a = {{'wait', 9}}, b = {{'wait', 1}}", 3},
      {"main = {{'checkvoskball'}, {'incvar'}, {'if_var_equal', 3, 'a'}}, a = {{'wait', 5}}", 7},
  };
  for (const auto& [scripts, frames] : cases)
    EXPECT_EQ(Stagehand(scripts, 0, 3).length(), frames) << scripts.substr(0, 120);
}

TEST(AnimRunner, LaysSheetsOneBehindTheOtherWhileThereIsRoom) {
  Stagehand show(
      "main = {{'3gfx', 0, 1, 0}, {'battlergfx_1row'}, {'battlergfx_2row'}, {'obj', 'DOT', 0, 0, 0}, {'wait', 0}}");
  show.runner.step();
  std::string loads;
  for (const AnimRunner::Load& load : show.runner.loaded()) loads += formatText("%d+%d ", load.tile, load.tiles);
  // Sheet numbers count from 0. The third sheet would reach from tile 90 to 130 and leaves no
  // load. The battler rows have a place of their own, starting at 53 and 67.
  EXPECT_EQ(loads, "0+40 40+50 53+14 67+12 ");
  EXPECT_EQ(show.runner.loaded()[2].battler, Camp::enemy);
  // T50 starts at tile 40, and the vtile of A adds 1.
  EXPECT_EQ(show.runner.oam().at(0).tile, 41);
}

TEST(AnimRunner, MirrorsTheEnemysTurn) {
  // 'keepsprites' leaves the sprites in place after the script has ended, so they can still be
  // read after length().
  const std::string script =
      "main = {{'obj', 'DOT', 0x30, 0x40, 0}, {'sound', 0x14, 0}, {'transform'}, {'keepsprites'}}";
  Stagehand player(script), enemy(script, 1);
  for (Stagehand* show : {&player, &enemy}) EXPECT_EQ(show->length(), 1);
  // The fields begin with y, x, tile and attributes. The sprite's x of 0xF8 counts as -8, so 0x30
  // becomes 0x28, and the low three bits of 0x17 are dropped.
  EXPECT_THAT(player.runner.oam(), testing::ElementsAre(testing::FieldsAre(0x40, 0x28, 1, 0x10, "")));
  // On the enemy's turn y is taken from fixY, 0x90 - 0x40 = 0x50, and the horizontal flip bit 0x20
  // is toggled.
  EXPECT_THAT(enemy.runner.oam(), testing::ElementsAre(testing::FieldsAre(0x50, 0x84, 1, 0x30, "")));
  EXPECT_EQ(player.heard + enemy.heard, "First f0 5@1 First f 5@1 ");
  EXPECT_EQ(enemy.runner.picOverride().enemy.kind, PicOverride::transform);
  EXPECT_EQ(enemy.runner.picOverride().player.kind, PicOverride::none);
}

TEST(AnimRunner, WalksFramesets) {
  // One character per frame: the tile shown, '-' for an object without sprites, 'x' once it is
  // gone. A duration of 2 shows for three frames. 'end' holds the entry before it, be it a frame
  // or a wait.
  const std::pair<const char*, const char*> cases[] = {
      {"{'frame', 'A', 2}, {'frame', 'B', 0}, {'restart'}", "11121112"},
      {"{'frame', 'B', 0}, {'frame', 'A', 1}, {'end'}", "21111111"},
      {"{'frame', 'A', 1}, {'wait', 4}, {'end'}", "11------"},
      {"{'wait', 1}, {'frame', 'B', 1}, {'delete'}", "--22xxxx"},
  };
  for (const auto& [frames, expected] : cases) {
    Stagehand show("main = {{'obj', 'DOT', 0, 0, 0}, {'wait', 7}}", 0, 0, frames);
    std::string shown;
    while (show.runner.step())
      shown += show.runner.objects.activeCount() == 0 ? 'x'
               : show.runner.oam().empty()            ? '-'
                                                      : '0' + show.runner.oam()[0].tile;
    EXPECT_EQ(shown, expected) << frames;
    EXPECT_TRUE(show.runner.oam().empty());
  }
  // A frameset with nothing to show must raise an error on the first step rather than restart
  // forever.
  Stagehand broken("main = {{'obj', 'DOT', 0, 0, 0}}", 0, 0, "{'restart'}");
  EXPECT_EQ(raised([&] { broken.runner.step(); }), "battle anim frameset never yields a frame: F");
  EXPECT_EQ(raised([&] { broken.runner.objects.framesetId("G"); }), "unknown battle anim frameset: G");
}

TEST(AnimRunner, HasRoomForTenObjectsAndFortySprites) {
  // 'loop' 11 makes twelve attempts, of which ten find a slot. With five sprites each, eight
  // objects fill all 40 sprites. The ninth is moved before its sprites find no room, and the tenth
  // isn't reached.
  Stagehand show("main = {{'obj', 'ROW', 0, 0, 1}, {'loop', 11, 'main'}, {'wait', 0}, {'clearobjs'}, {'wait', 0}}");
  const AnimObjects& pool = show.runner.objects;
  show.runner.step();
  EXPECT_EQ(pool.activeCount(), 10);
  EXPECT_EQ(pool.oam.size(), 40u);
  EXPECT_EQ(pool.structs[8].x, 1) << "the ninth still moves";
  EXPECT_EQ(pool.structs[9].x, 0);
  show.runner.step();
  // 'clearobjs' doesn't empty the whole pool: three of the ten objects remain.
  EXPECT_EQ(pool.activeCount(), 3);
}

TEST(AnimRunner, JoinsItsTwoPoolsWithinAFrame) {
  Stagehand show(R"(main = {{'bgeffect', 'BATTLE_BG_EFFECT_BATTLEROBJ_1ROW', 0, 0, 0},
                            {'bgeffect', 'BATTLE_BG_EFFECT_ROLLOUT', 9, 2, 0x33}, {'wait', 9}})");
  show.runner.step();
  // The background effect has created an object in the other pool, and its sprite shows in the
  // same frame.
  EXPECT_EQ(show.runner.oam().at(0).y, 64);
  show.runner.step();
  // By the second frame the rollout effect has lifted the sprite by two pixels.
  EXPECT_EQ(show.runner.oam().at(0).y, 62);
  // Starting again has to drop the offset left by the previous run.
  EXPECT_FALSE(show.runner.start("main").bg.rolloutYOffset);
}

}  // namespace
}  // namespace kirvane::gen2
