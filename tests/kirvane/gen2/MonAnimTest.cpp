/*
 * Plays picture animations step by step and compares the frame shown after each update, for
 * battles and for menus. A helper runs a player to its end and collects those frames, so a case is
 * a script and the list it should give. The tile maps and the arithmetic of durations are checked
 * apart from the player.
 */
#include "kirvane/gen2/MonAnim.h"

#include <gmock/gmock.h>

#include <numeric>

#include "support/Lua.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;

// The frame that each step shows, until the animation is over.
std::vector<int> shown(const std::string& data, MonAnim::Scene scene = MonAnim::Scene::battle) {
  std::vector<int> frames;
  auto player = MonAnim::make(literal(data), scene);
  // The bound of 1000 keeps a script that never ends from hanging the test.
  while (!player->finished() && frames.size() < 1000) {
    player->update();
    frames.push_back(player->currentFrame());
  }
  return frames;
}

TEST(MonAnim, ShowsEachFrameForItsTimeAndEndsAtRest) {
  // The first step still shows rest, and two more at rest follow the script. 0xFF ends it early,
  // so the row after it is never shown.
  EXPECT_THAT(shown("{play = {{1, 1}}}"), ElementsAre(0, 1, 0, 0));
  EXPECT_THAT(shown("{play = {{1, 2}, {2, 1}, {0xFF, 0}, {3, 1}}}"), ElementsAre(0, 1, 1, 2, 0, 0));
  // Slow battles stretch 8 steps to 10. In the next case a duration of 0 lasts 256 steps, as a
  // byte counted down from 0 would.
  EXPECT_THAT(shown("{play = {{1, 8}}}", MonAnim::Scene::battleSlow), testing::SizeIs(1 + 10 + 2));
  EXPECT_THAT(shown("{play = {{1, 0}}}"), testing::SizeIs(1 + 256 + 2));
  EXPECT_FALSE(MonAnim::make(literal("{play = {}}")));
}

TEST(MonAnim, RepeatsItsRows) {
  // 0xFE sets how many rounds there are, and 0xFD jumps to a row counted from 0. With 2 rounds,
  // rows 1 and 2 are shown twice. A count of 0 still shows them once, without a jump back.
  struct Case {
    const char* rows;
    std::vector<int> frames;
  };
  // The last round's jump takes a step in which nothing changes.
  for (const Case& c : {Case{"{0xFE, 2}, {1, 1}, {2, 1}, {0xFD, 1}, {3, 1}", {0, 1, 2, 1, 2, 2, 3, 0, 0}},
                        {"{0xFE, 0}, {1, 1}, {0xFD, 1}", {0, 1, 1, 0, 0}},
                        {"{0xFE, 9}, {0xFD, 0}", {0, 0, 0}}}) {  // goes round without a frame
    SCOPED_TRACE(c.rows);
    EXPECT_EQ(shown("{play = {" + std::string(c.rows) + "}}"), c.frames);
  }
}

TEST(MonAnim, MenusPlayBothScriptsWithAPauseBetween) {
  const auto frames = shown("{play = {{1, 1}}, idle = {{2, 1}}}", MonAnim::Scene::menu);
  // Each script takes three steps, rest, frame, rest, with 18 between them and one at the end. So
  // the second script's frame is at 3 + 18 + 1.
  EXPECT_EQ(frames.size(), 3 + 18 + 3 + 1);
  EXPECT_EQ(frames[1], 1);
  EXPECT_EQ(frames[3 + 18 + 1], 2);
}

TEST(MonAnim, AFrameReplacesTheTilesOfItsBitmask) {
  // Bit 0 of the mask puts tile 40 in the first place. Bit 7 of the fifth byte would be place 39,
  // beyond the 36 of a 6 by 6 picture, and is ignored. Frame 2 lacks a tile, frame 3 names no
  // existing mask, and frame 4 does not exist.
  const Table data = literal(
      "{tiles = 6, bitmasks = {{1, 0, 0, 0, 0x80}, {0, 2}}, frames = {{bitmask = 1, tiles = {40, 41}}, "
      "{bitmask = 2, tiles = {}}, {bitmask = 3, tiles = {40}}}}");
  std::vector<int> rest(36);
  std::iota(rest.begin(), rest.end(), 0);
  EXPECT_EQ(MonAnim::tileMap(data, 0), rest);
  rest[0] = 40;
  EXPECT_EQ(MonAnim::tileMap(data, 1), rest);
  for (int damaged : {2, 3, 4}) EXPECT_FALSE(MonAnim::tileMap(data, damaged)) << damaged;
}

TEST(MonAnim, DurationsStayInAByte) {
  EXPECT_EQ(MonAnim::duration(200, 4), 250);
  // A quarter is added, 240 + 60 = 300, and only the low byte is kept: 300 - 256 = 44.
  EXPECT_EQ(MonAnim::duration(240, 4), 44);
}

}  // namespace
}  // namespace kirvane::gen2
