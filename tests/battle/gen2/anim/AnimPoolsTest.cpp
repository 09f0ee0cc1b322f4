/*
 * Plays battle animation motions and background effects frame by frame: first singly against
 * tables of expected values, then fed with random bytes, then through the scripts of the dataset.
 * The fixture holds one object pool and one effect pool built on the same environment. A test puts
 * a motion into slot 0 or queues an effect, advances it and reads back the fields it wrote. Loops
 * that might not finish have a cap, and the later tests check the dataset's orders and counts
 * along with the code.
 */
#include <gmock/gmock.h>

#include <random>

#include "base/Tables.h"
#include "battle/gen2/anim/AnimRunner.h"
#include "battle/gen2/anim/Motions.h"
#include "support/Practice.h"

namespace kirvane::gen2 {
namespace {

class AnimPools : public testing::Test {
 protected:
  // Overwrites slot 0 and returns a reference to it. A reference kept from an earlier launch
  // therefore names the new object from then on.
  AnimObject& launch(const std::string& motion, AnimObject start) {
    start.index = 1;
    start.func = motionNamed("BATTLE_ANIM_FUNC_" + motion);
    return objects.structs[0] = start;
  }
  // Calls the motion directly, without the pool's playFrame(), and ignores index: a caller that
  // cares about the end has to check it.
  void move(AnimObject& it, int frames = 1) {
    while (frames-- > 0) it.func(objects, it);
  }
  // Resets the pool first so that table rows don't build on each other. State a test sets on bg by
  // hand must come after this call.
  void begin(const std::string& effect, int phase, int turn, int param) {
    bg.reset();
    bg.queue("BATTLE_BG_EFFECT_" + effect, phase, turn, param);
  }

  // Members are built from top to bottom. The two tables come out of data, and both pools take the
  // tables and env, so this order has to stay.
  Table data = practice::dataset("orvo");
  Table constants = data.table("gen2Constants"_n), animations = data.table("gen2BattleAnims"_n);
  AnimEnv env;
  AnimObjects objects{animations, constants, env};
  BgEffects bg{constants, env};
};

TEST_F(AnimPools, MotionsEndOnTheirFrame) {
  const struct {
    const char* motion;
    AnimObject start;
    int frames;  // 0 for never
  } cases[] = {
      {"THROW_TO_TARGET_DISAPPEAR", {.x = 0x87}, 2},
      {"DROP", {.param = 0x48}, 16},
      {"DROP", {}, 0},
      {"RECOVER", {.param = 0x05}, 1},
      {"RECOVER", {.param = 0x10}, 33},
      {"SOLAR_BEAM", {}, 81},
      {"POWDER", {}, 113},
      {"MOVE_UP", {}, 0},
      {"ROCK_SMASH", {}, 18},
      {"SOUND", {}, 10},
      {"VOSKBALL", {.jt = 10, .var1 = 0xF0}, 16},
      {"USER_TO_TARGET_SPIN", {.x = 0x80, .param = 0x18}, 24},
      {"SPIRAL_DESCENT", {}, 328},
      {"PETAL_DANCE", {}, 164},
      {"SMOKE_FLAME_WHEEL", {}, 100},
      {"SACRED_FIRE", {.param = 1}, 0},
      {"LOCK_ON_MIND_READER", {}, 57},
      {"HEAL_BELL_NOTES", {}, 57},
      {"CONVERSION", {}, 129},
      {"HIDDEN_POWER", {.jt = 1}, 14},
      {"HORN", {.param = 2}, 6},
      {"ANCIENT_POWER", {}, 33},
  };
  for (const auto& [motion, start, frames] : cases) {
    AnimObject& it = launch(motion, start);
    int lived = 0;
    // A motion ends by setting its index to 0, and the frame on which it does so is counted.
    for (; it.index != 0 && lived < 600; lived++) move(it);
    // A motion still alive at the cap gives 600 % 600 = 0, which matches the rows marked 0. The
    // longest finite row, 328, stays below the cap.
    EXPECT_EQ(lived % 600, frames) << motion;
  }
}

TEST_F(AnimPools, MotionsGoTheirWays) {
  // Values are compared as signed bytes, so a yOffset of 0xE0 appears as -32. In the SHAKE and
  // RAZOR_WIND rows the swing equals the low nibble of param: 0x23 gives 3, 0x8A gives 10.
  // RAIN_SANDSTORM goes from 0x68 to 0x6C, and the next step, which would be 0x70, is expected as
  // 0.
  const struct {
    const char* motion;
    AnimObject start;
    uint8_t AnimObject::*field;
    std::vector<int> values;
  } cases[] = {
      {"USER_TO_TARGET", {.x = 0x70, .y = 20, .param = 0x1F}, &AnimObject::y, {13, 6, 6}},
      {"SHAKE", {.param = 0x23}, &AnimObject::xOffset, {-3, -3, -3, 3, 3, 3, -3}},
      {"PARALYZED", {.param = 0x83}, &AnimObject::xOffset, {-3, 3, -3, 3}},
      {"FLOAT_UP", {}, &AnimObject::yOffset, {-1, -1, -2, -2, -2, -3}},
      {"BITE", {.param = 0x90}, &AnimObject::jt, {1, 1, 1, 1, 1, 1, 1, 2, 3, 4, 5, 6, 1}},
      {"RAIN_SANDSTORM", {.yOffset = 0x68, .jt = 1}, &AnimObject::yOffset, {0x6C, 0, 4}},
      {"STRENGTH_SEISMIC_TOSS", {.yOffset = 0xE0}, &AnimObject::yOffset, {-32, -34, -34, -34, -34, -34, -32}},
      {"BATTLE_ANIM_OBJ_B0", {.param = 0x28}, &AnimObject::x, {0x22, 0x45, 0x67}},
      {"RAZOR_WIND", {.param = 0x8A}, &AnimObject::xOffset, {-10, 0, 10, 0}},
      {"GUST", {}, &AnimObject::yOffset, {0, -2, -3, -4, -4}},
  };
  for (const auto& [motion, start, field, values] : cases) {
    AnimObject& it = launch(motion, start);
    std::vector<int> seen;
    while (seen.size() < values.size()) move(it), seen.push_back(s8(it.*field));
    EXPECT_EQ(seen, values) << motion;
  }
}

TEST_F(AnimPools, SomeMotionsReachBeyondTheirObject) {
  AnimObject& ball = launch("VOSKBALL", {.jt = 3});
  // Within these 127 frames jt moves on to 4. The next frame runs that new step, which has to
  // leave the fourth frameset behind.
  move(ball, 127);
  EXPECT_EQ(ball.jt, 4);
  move(ball);
  EXPECT_EQ(ball.framesetId, objects.framesetId("BATTLE_ANIM_FRAMESET_VOSK_BALL_4"));

  env.battleTurn = 1;
  AnimObject& bird = launch("SKY_ATTACK", {});
  // An empty obp0 is recorded as 0, as expected on the first frame.
  std::vector<int> palettes;
  while (palettes.size() < 7) move(bird), palettes.push_back(objects.obp0.value_or(0));
  EXPECT_THAT(palettes, testing::ElementsAre(0, 0xCC, 0xCC, 0x88, 0x88, 0x44, 0x44));

  AnimObject& wave = launch("SURF", {.y = 0x68, .param = 0x60});
  move(wave, 2);
  EXPECT_EQ(objects.lyOverride->first, 0x57);
  // Writing jt by hand jumps to a later step instead of playing up to it. Within six frames the
  // line override has to be empty again.
  wave.jt = 3;
  move(wave, 6);
  EXPECT_FALSE(objects.lyOverride);
}

TEST_F(AnimPools, EffectsWriteTheirValuesAndEndOnTheirPass) {
  using Read = int (*)(const BgEffects&);
  // A captureless lambda converts to Read only if it returns exactly int, hence the spelled-out
  // return type on some of these.
  const Read bgp = [](const BgEffects& pool) -> int { return pool.bgp; };
  const Read scx = [](const BgEffects& pool) { return s8(pool.scx); };
  const Read playerLine = [](const BgEffects& pool) { return s8(pool.row(0x5E)); };
  const Read enemyShade = [](const BgEffects& pool) -> int { return pool.monShade.enemy; };
  // Folds two fields into one number: -1 while the picture is hidden, whatever its size, and 9
  // while no size is set.
  const Read enemySize = [](const BgEffects& pool) { return pool.hidden.enemy ? -1 : pool.picSize.enemy.value_or(9); };
  const struct {
    const char* effect;
    // The meaning of turn depends on the effect. FLASH_INVERTED with turn 1 and param 4 shows four
    // shades for two passes each and ends on the ninth; FLASH_WHITE with turn 0 and param 3 shows
    // three for one pass each and ends on the fourth.
    int phase, turn, param;
    Read read;
    std::vector<int> values;  // of its first passes
    int passes;               // 0 where only the script ends it
  } cases[] = {
      {"FLASH_INVERTED", 0, 1, 4, bgp, {0x1B, 0x1B, 0xE4, 0xE4, 0x1B, 0x1B, 0xE4, 0xE4}, 9},
      {"FLASH_WHITE", 0, 0, 3, bgp, {0xE4, 0x00, 0xE4}, 4},
      {"WHITE_HUES", 0, 2, 0, bgp, {0xE4, 0xE0, 0xE0, 0xE0, 0xD0, 0xD0, 0xD0, 0xD0}, 8},
      {"CYCLE_BGPALS_INVERTED", 0, 0, 0, bgp, {0x1B, 0x63, 0x87, 0x1B, 0x1B, 0x63}, 0},
      {"SHAKE_SCREEN_X", 8, 2, 0x11, scx, {2, -2, -2, 2, 2, -2, -2, 2, 0}, 9},
      {"TACKLE", 0, 1, 0, playerLine, {0, 0, -2, -4, -6, -8, -10, -8, -6, -4, -2, 0}, 13},
      {"VITAL_THROW", 0, 1, 0, playerLine, {0, 0, 2, 4, 6, 8, 8, 8}, 0},
      {"VIBRATE_MON", 0, 1, 0, playerLine, {0, 0, -1, -1, 1, 1}, 34},
      {"DIG", 0, 1, 0, playerLine, {0, 0, -3, -5, -7, -9, -9}, 0},
      {"DOUBLE_TEAM", 0, 1, 0, playerLine, {0, 0, -1, -2}, 0},
      {"FADE_MON_TO_LIGHT", 0, 0, 0x21, enemyShade, {0xE4, 0xE4, 0xE4, 0xE4, 0xE4, 0x90, 0x90, 0x90, 0x40}, 13},
      {"FADE_MON_TO_WHITE_WAIT_FADE_BACK", 0, 0, 0, enemyShade, {0xE4, 0xE4, 0x90, 0x40, 0}, 20},
      {"HIDE_MON", 0, 0, 0, enemySize, {-1, -1, -1, -1, 9}, 5},
      {"ENTER_MON", 0, 0, 0, enemySize, {5, 5, 5, 5, 4, 4, 4, 4, 3, 3, 3, 3, 9}, 13},
      {"RETURN_MON", 0, 0, 2, enemySize, {5, 5, 5, 5, -1}, 9},
      {"REMOVE_MON", 0, 0, 0, [](const BgEffects& pool) { return pool.slide.enemy; }, {0, 8, 8, 8, 8, 16}, 33},
      {"REMOVE_MON", 0, 1, 0, bgp, {}, 37},
      {"WATER", 0, 0, 0, bgp, {}, 17},
      {"WOBBLE_PLAYER", 0, 0, 0, bgp, {}, 34},
      {"BETA_SEND_OUT_MON2", 0, 0, 0, bgp, {}, 66},
      {"BATTLEROBJ_2ROW", 0, 0, 0, bgp, {}, 6},
      {"UNHEARD_OF", 0, 0, 0, bgp, {}, 1},
  };
  for (const auto& [effect, phase, turn, param, read, values, passes] : cases) {
    begin(effect, phase, turn, param);
    std::vector<int> seen;
    while (bg.activeCount() > 0 && seen.size() < 300) bg.playFrame(), seen.push_back(read(bg));
    // An effect still active after 300 passes gives 0 here, as the endless rows expect.
    EXPECT_EQ(seen.size() % 300, passes) << effect;
    // Only the listed passes are compared, so a row with no values checks the length alone. Too
    // short a run would be padded with zeros.
    seen.resize(values.size());
    EXPECT_EQ(seen, values) << effect;
  }
}

TEST_F(AnimPools, LinesAreWrittenWithinTheirWindow) {
  bg.setWindow(BgState::Register::SCY, 0x2F, 0x5F);
  bg.displaceLY(3);
  EXPECT_THAT((std::array{bg.row(0x2E), bg.row(0x31), bg.row(0x32), bg.row(0x5E), bg.row(0x5F)}),
              testing::ElementsAre(0, 0x90, 0xFC, 0xFC, 0));
  // An empty window is not a no-op: the fill still writes 0x91 - 0x20 = 113 entries.
  bg.setWindow(BgState::Register::SCY, 0x20, 0x20);
  bg.fillLY(7);
  EXPECT_EQ(std::ranges::count(bg.lyBackup, 7), 0x91 - 0x20);

  bg.clearLYOverrides(1);
  bg.setWindow(BgState::Register::SCX, 0, 2);
  bg.deformScreen(6, 16);
  bg.wavyScreenFX();
  EXPECT_THAT(std::span(bg.lyBackup).first(4), testing::ElementsAre(6, 0, 1, 1));

  // An enemy in flight must stay hidden, and the effect still has to end on its first pass.
  env.flying.enemy = true;
  begin("SHOW_MON", 0, 0, 0);
  bg.hidden.enemy = true;
  bg.playFrame();
  EXPECT_TRUE(bg.hidden.enemy && bg.activeCount() == 0);
}

TEST_F(AnimPools, EveryMotionAndEffectOfTheCartridgeTakesAnyBytes) {
  // The fixed seed makes a failing round repeatable.
  std::mt19937 luck(29);
  const auto byte = [&] { return u8(luck()); };
  const ListOf<Value> motions(constants.get("battleAnimFuncOrder"_n)), effects(constants.get("battleBgEffectOrder"_n));
  EXPECT_EQ(motions.length(), 80);
  EXPECT_EQ(effects.length(), 53);
  for (int round = 0; round < 32; round++) {
    env.battleTurn = round % 2;
    // Rounds 0 to 25 give each phase from 0 to 12 twice, once per side, since battleTurn
    // alternates. The last six rounds take random phases.
    const uint8_t phase = round < 26 ? round / 2 : byte();
    for (const Value& id : motions) {
      objects.clear();
      AnimObject& it = objects.structs[0] = {1,      byte(), byte(), byte(), byte(), byte(), byte(), byte(),
                                             byte(), byte(), byte(), byte(), phase,  byte(), byte()};
      ASSERT_TRUE(it.func = motionNamed(id.text())) << id.text();
      // Frames 0 and 40 go through the whole pool, the others through the motion alone. Nothing
      // stops when index falls to 0.
      for (int frame = 0; frame < 80; frame++) frame % 40 == 0 ? void(objects.playFrame()) : move(it);
    }
    for (int number = 0; number < effects.length(); number++) {
      bg.setWindow(BgState::Register::SCY, byte(), byte());
      // Only the effect slots are emptied; other state in bg carries over into the next effect.
      bg.effects.fill({});
      // Effects are queued by a number counted from 0, while the list counts from 1.
      ASSERT_TRUE(bg.queue(number, phase % 7, byte(), byte())->run) << effects.at(number + 1).text();
      for (int frame = 0; frame < 40; frame++) bg.playFrame();
    }
  }
}

// Numbered framesets must have consecutive ids, so that adding 2 to the id of the first gives the
// third.
TEST_F(AnimPools, TheCartridgeKeepsItsRunsOfFramesetsInOrder) {
  for (const std::string run : {"MUSIC_NOTE_", "SOUND_", "AMNESIA_", "STRING_SHOT_", "SPEED_LINE_"})
    for (const int place : {2, 3})
      EXPECT_EQ(objects.framesetId("BATTLE_ANIM_FRAMESET_" + run + std::to_string(place)),
                objects.framesetId("BATTLE_ANIM_FRAMESET_" + run + "1") + place - 1);
}

// A script that forgets a sheet, or loads too many, would show another's tiles.
TEST_F(AnimPools, EveryAnimationOfTheCartridgeEndsAndHasItsSheets) {
  std::set<std::string> played;
  for (const Name& list : {"moves"_n, "ids"_n}) {
    for (const auto& [id, script] : sortedEntries(animations.table(list))) {
      // The four ways combine both sides with param 0 and 1. Only way 0 tries the insert, so a
      // script shared by several ids is played once, and ways 1 to 3 aren't mistaken for repeats.
      for (int way = 0; way < 4 && (way > 0 || played.insert(script.text()).second); way++) {
        AnimRunner runner({.data = animations,
                           .constants = constants,
                           .env = {.battleTurn = way % 2},
                           .param = way / 2,
                           .hooks = {.voskballWobble = [&] { return 1 + way % 2; }}});
        for (runner.start(script); runner.step();) {
          // Turns a script that never ends into a failure instead of a hang.
          ASSERT_LT(runner.frames(), 240) << id.text();
          for (const AnimObject& it : runner.objects.structs) {
            if (it.index == 0 || it.frame > 0) continue;
            const std::string sheet = animations.table("objects"_n).table(Value(it.objectId)).get("gfx"_n).text();
            const auto own = std::ranges::find(runner.loaded(), sheet, &AnimRunner::Load::gfx);
            ASSERT_NE(own, runner.loaded().end()) << id.text() << " lacks " << sheet;
            // A later sheet may start only behind the last tile of this one: after 40 tiles from
            // 0, tile 40 is the first allowed. Battler sheets are exempt.
            for (auto later = own + 1; later != runner.loaded().end(); ++later)
              ASSERT_TRUE(own->battler || later->tile >= own->tile + own->tiles) << id.text() << " covers " << sheet;
          }
        }
      }
    }
  }
  // Keeps the test from passing on empty or truncated lists.
  EXPECT_GT(played.size(), 100u);
}

}  // namespace
}  // namespace kirvane::gen2
