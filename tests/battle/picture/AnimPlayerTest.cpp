/*
 * Tests how animation data turns into sprites, events and timing. start() writes one animation and
 * its subanimation into the table that the player was built on, and starts it; played() then
 * updates the player to its end and spells the run as a string. Other tests look at the final
 * sprites, the emitted steps, the drawn pixels or the log. Most expected frame counts rest on the
 * delay of 2 in PLAY.
 */
#include "battle/picture/AnimPlayer.h"

#include "battle/picture/AnimEmitters.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Raised.h"
#include "support/RenderTest.h"

namespace kirvane {
namespace {

// Block 0 is one tile and block 1 two; a sheet takes one frame to load. Tile 0 has a corner of each visible shade.
class Animations : public RenderTest {
 protected:
  Animations() {
    // The quadrants are gray 1 and 2 above, 3 and clear below, so a single pixel tells which
    // corner it came from and how the tile was flipped.
    put("sheet.png",
        painted(8, 8, [](int x, int y) { return x >= 4 && y >= 4 ? CLEAR : gray(1 + x / 4 + y / 4 * 2); }));
  }

  // One animation, whose rows play this subanimation as number 0.
  void start(const std::string& id, const std::string& rows, const std::string& subanimation = "", bool byPlayer = true,
             const AnimOptions& options = {}) {
    // Both tables are replaced whole, so nothing of the animation before can be found. An empty
    // `subanimation` leaves number 0 present but without blocks.
    data.set("moveAnims"_n, literal("{" + id + " = {seq = {" + rows + "}}}"));
    data.set("subanims"_n, literal("{[0] = {" + subanimation + "}}"));
    player.start(id, byPlayer, options);
  }

  static std::string blocks(int count, int mode) {
    std::string list;
    for (int i = 0; i < count; i++) list += formatText("{block = 0, coord = 0, mode = %d},", mode);
    return "blocks = {" + list + "}";
  }

  // Each stretch of frames that look alike as "frames:x,x", by the sprites' x; events stand between as a letter.
  std::string played() {
    std::string all, last;
    int frames = 0;
    // Writes the stretch with the look held in `last`, so it has to run before `last` is replaced.
    // With no frames counted it adds nothing.
    const auto endStretch = [&] { all += frames ? formatText("%d:%s ", std::exchange(frames, 0), last) : ""; };
    for (;; player.update()) {
      // Polled before isDone() is asked, so that events of the last update are still written. An
      // event ends the stretch even where the sprites stay the same, as in "2:10 F 6:10".
      for (const AnimEvent& event : player.pollEffects()) {
        endStretch();
        all += letterOf(event) + " ";
      }
      if (player.isDone()) break;
      std::string now;
      for (const AnimSprite& sprite : player.sprites())
        now += formatText("%s%d%s", now.empty() ? "" : ",", +sprite.x, sprite.obp == Obp::f0x ? "x" : "");
      if (now != last) endStretch();
      last = now;
      frames++;
    }
    endStretch();
    // Drops the trailing space. If nothing was played, size() - 1 wraps round to npos and the
    // result is empty.
    return all.substr(0, all.size() - 1);
  }

  static std::string letterOf(const AnimEvent& event) {
    // An event without an effect is spelled by its sound, hence the one-letter sounds in the rows;
    // an effect not listed here becomes "E".
    const std::map<AnimEffect, std::string> LETTERS{{AnimEffect::none, event.sound},
                                                    {AnimEffect::darkScreenFlash, "F"},
                                                    {AnimEffect::tink, "T"},
                                                    {AnimEffect::rumble, "R"},
                                                    {AnimEffect::hideAttackerPic, "H"}};
    return LETTERS.contains(event.effect) ? LETTERS.at(event.effect) : "E";
  }

  static constexpr const char* PLAY = "{subanim = 0, tileset = 0, delay = 2}";
  // Entries after [0] count from 1, so {x = 50, y = 60} is coord 1 and the last block is number 3.
  // The x of 250 is there to wrap: 10 + 250 = 260 comes out as 4.
  Table data = literal(R"({
    tilesheets = {[0] = {path = 'sheet.png', width = 8, height = 8, tiles = 1}, [1] = {path = 'gone.png', tiles = 1}},
    baseCoords = {[0] = {x = 10, y = 20}, {x = 50, y = 60}},
    frameBlocks = {[0] = {{x = 0, y = 0, tile = 0}}, {{x = 1, y = 0, tile = 0}, {x = 2, y = 0, tile = 0}},
                   {{x = 250, y = 4, tile = 0, xflip = true}}, {{x = 0, y = 0, tile = 0, xflip = true, pal1 = true}}}})");
  // Has to stay below `data`, as members are initialised in the order of their declaration.
  AnimPlayer player{data};
};

TEST_F(Animations, MirrorTheirTilesForTheSideThatAttacks) {
  struct Case {
    std::string type;
    bool byPlayer;
    int block;
    AnimSprite expected;
  };
  // Block 2 at coord 0 lies at 4,24 unmirrored. HVFLIP gives 168 - 4 = 164 and 136 - 24 = 112,
  // while HFLIP mirrors x alone and moves y down by 40 to 64. COORDFLIP mirrors only the base
  // coordinate: 168 - 10 + 250 wraps to 152, and 136 - 20 + 4 is 120, with the tile's own flip
  // kept. ENEMY is the one type here that mirrors for the player.
  for (const Case& c : {
           Case{"HVFLIP", true, 2, {4, 24, 0, 0, true, false}},
           Case{"HVFLIP", false, 2, {164, 112, 0, 0, false, true}},
           Case{"HVFLIP", false, 3, {158, 116, 0, 0, false, false, Obp::obp1}},
           Case{"HFLIP", false, 2, {164, 64, 0, 0, false, false}},
           Case{"COORDFLIP", false, 2, {152, 120, 0, 0, true, false}},
           Case{"ENEMY", true, 2, {164, 64, 0, 0, false, false}},
           Case{"ENEMY", false, 2, {4, 24, 0, 0, true, false}},
           Case{"SIDEWAYS", false, 2, {4, 24, 0, 0, true, false}},
       }) {
    start("M", PLAY, formatText("type = '%s', blocks = {{block = %d, coord = 0, mode = 0}}", c.type, c.block),
          c.byPlayer);
    EXPECT_EQ(player.finalSprites(), AnimSprites{c.expected}) << c.type << " " << c.byPlayer << " " << c.block;
  }
}

TEST_F(Animations, KeepTheirSpritesAsTheModeOfEachBlockSays) {
  const auto two = [](int firstMode, const char* type = "NORMAL") {
    return formatText("type = '%s', blocks = {{block = 1, coord = 0, mode = %d}, {block = 0, coord = 1, mode = 0}}",
                      type, firstMode);
  };
  // Modes 0 and 1 clear the sprites after 3 frames. Mode 2 takes no frames and lets the next block
  // add to it; mode 3 does the same but is shown for 2 frames. Mode 4 keeps the sprites and has
  // the next block write from the start of the list, so 50 replaces 11 and 12 remains.
  for (const auto& [mode, expected] : {std::pair{0, "1: 3:11,12 3:50"},
                                       {1, "1: 3:11,12 3:50"},
                                       {2, "1: 3:11,12,50"},
                                       {3, "1: 2:11,12 3:11,12,50"},
                                       {4, "1: 2:11,12 3:50,12"}}) {
    start("M", PLAY, two(mode));
    EXPECT_EQ(played(), expected) << mode;
  }
  start("M", PLAY, two(0, "REVERSE"), false);
  EXPECT_EQ(played(), "1: 3:50 3:11,12");
  // Under GROWL even mode 0 keeps its sprites: 50 is written over 11 as in mode 4, and the 11,12
  // of the block before follow.
  start("GROWL", PLAY, two(0));
  EXPECT_EQ(played(), "1: 2:11,12 2:50,12,11,12");
}

TEST_F(Animations, TimeTheirEffectsAndSounds) {
  // Neither effect takes a frame, so the player is done at once, yet its events wait to be polled.
  // A row's sound comes before its effect.
  start("M", "{effect = 'SE_DARK_SCREEN_PALETTE', sound = 'A'}, {effect = 'SE_RESET_SCREEN_PALETTE'}");
  EXPECT_TRUE(player.isDone());
  EXPECT_EQ(played(), "A E E");

  start("M", R"({effect = 'SE_BOUNCE_UP_AND_DOWN'}, {subanim = 0, tileset = 2, delay = 1, sound = 'B'},
                {effect = 'SE_NEW'}, {effect = 'SE_RESET_SCREEN_PALETTE'})",
        blocks(1, 3));
  // Mode 3 keeps the sprite at 10 after its block, which is why it still shows during the 8 frames
  // that follow SE_NEW.
  EXPECT_EQ(played(), "E 118: B 1:10 E 8:10 E");
  EXPECT_TRUE(player.pollEffects().empty());
}

TEST_F(Animations, OfSomeMovesFlashAndRumbleByTheBlocksThatAreLeft) {
  // Each block lasts 2 frames and each flash holds 4 more, so HUSH shows 2, then 4 + 2, then 4. A
  // rumble holds 15: in PEBBLE_SHOT 15 + 2 make 17, and the last one with seven blocks makes 29.
  for (const auto& [id, count, expected] : {
           std::tuple{"HUSH", 2, "1: 2:10 F 6:10 F 4:10"},
           {"BLIZZARD", 17, "1: 10:10 F 12:10 F 12:10 F 12:10 F 4:10"},
           {"ALL_OUT", 9, "1: 4:10 F 12:10 F 10:10"},
           {"THUNDERBOLT", 9, "1: 4:10 F 18:10"},
           {"GO_TO_BITS", 4, "1: 2:10 F 10:10 H"},
           {"PEBBLE_SHOT", 12, "1: 4:10 R 17:10 R 17:10 R 17:10 R 29:10 F 4:10"},
       }) {
    // In mode 4 each block writes over the one before, so the look stays "10" and only the events
    // divide the stretches.
    start(id, PLAY, blocks(count, 4));
    EXPECT_EQ(played(), expected) << id;
  }
}

TEST_F(Animations, OfABallShakeAndFlicker) {
  start("SHAKE_ANIM", PLAY, blocks(1, 4), true, {.shakes = 2});
  // Each shake is a tink, 40 frames of waiting and the block's 2 frames. The first wait is blank;
  // in the second the kept sprite still shows, hence 42. With no shakes the row gives its sound
  // and no block.
  EXPECT_EQ(played(), "1: T 40: 2:10 T 42:10");
  start("SHAKE_ANIM", "{subanim = 0, tileset = 0, delay = 2, sound = 'A'}", blocks(1, 4), true, {.shakes = 0});
  EXPECT_EQ(played(), "1: A");

  const std::string twice = formatText("%s, %s", PLAY, PLAY);
  // The rows are played twice because the first looks plain in every case and the flicker shows in
  // the second. Without a `ballFlicker`, ULTRA_BALL flickers in TOSS_ANIM but not in
  // BLOCKBALL_ANIM; an explicit false turns it off.
  for (const auto& [id, options, flickers] : {std::tuple{"TOSS_ANIM", AnimOptions{.ball = "ULTRA_BALL"}, true},
                                              {"TOSS_ANIM", {.ball = "ULTRA_BALL", .ballFlicker = false}, false},
                                              {"GREATTOSS_ANIM", {.ball = "VOSK_BALL", .ballFlicker = true}, true},
                                              {"BLOCKBALL_ANIM", {.ball = "ULTRA_BALL"}, false}}) {
    start(id, twice, blocks(1, 0), true, options);
    EXPECT_EQ(played(), flickers ? "1: 3:10 1: 3:10x" : "1: 3:10 1: 3:10") << id;
  }
}

TEST_F(Animations, EmitSpritesThatNoDataHolds) {
  struct Case {
    AnimEffect effect;
    bool byPlayer;
    size_t steps, sprites;  // of the second step
    int frames, x, y;       // of its last sprite
  };
  // For the enemy the spiral lies 80 to the right and 40 higher. Leaves and petals have both moved
  // by 13 + 15 in the second step, but in opposite directions: 80 + 28 = 108 and 153 - 28 = 125.
  for (const Case& c : {
           Case{AnimEffect::spiralBallsInward, true, 19, 3, 5, 0x18, 0x60},
           Case{AnimEffect::spiralBallsInward, false, 19, 3, 5, 0x18 + 80, 0x60 - 40},
           Case{AnimEffect::shootBallsUpward, false, 10, 4, 1, 128, 36},
           Case{AnimEffect::shootManyBallsUpward, true, 48, 3, 1, 0x10, 0x50 + 28},
           Case{AnimEffect::leavesFalling, true, 52, 3, 3, 0x50 + 13 + 15, 28},
           Case{AnimEffect::petalsFalling, true, 52, 20, 3, 0x99 - 13 - 15, 160},
       }) {
    const std::vector<AnimStep> steps = emittedSteps(c.effect, c.byPlayer);
    // Asserted, since steps[1] is read next and a shorter list would be read past its end.
    ASSERT_EQ(steps.size(), c.steps);
    const AnimSprite last = steps[1].sprites.back();
    EXPECT_EQ(std::tuple(steps[1].sprites.size(), steps[1].frames, +last.x, +last.y),
              std::tuple(c.sprites, c.frames, c.x, c.y));
  }
  const AnimSprite turned = emittedSteps(AnimEffect::petalsFalling, true)[0].sprites[9];
  EXPECT_EQ(std::pair(+turned.x, turned.xFlip), std::pair(0x4A, false));
  for (const AnimStep& step : emittedSteps(AnimEffect::waterDropletsEverywhere, true))
    EXPECT_TRUE(step.sprites.size() == 37 || step.sprites.size() == 38) << step.sprites.size();

  // What stood before is gone, and the spiral ends in a flash.
  start("M", PLAY + std::string(", {effect = 'SE_SPIRAL_BALLS_INWARD'}"), blocks(1, 3));
  // The kept sprite at 10 is missing from the spiral's first look, 40,24,16. One blank frame
  // precedes the flash, which then holds its 4.
  const std::string spiral = played();
  EXPECT_TRUE(spiral.starts_with("1: 2:10 E 5:40,24,16 ") && spiral.ends_with(" 1: F 4:")) << spiral;
}

TEST_F(Animations, GoOnPastWhatTheDataLacksAndTellOfItOnce) {
  const LogWatch log;
  // The second round plays the same and adds no line to the log, although start() puts new tables
  // into the data.
  for (int time = 0; time < 2; time++) {
    player.start("NOTHING", true);
    EXPECT_TRUE(player.isDone());
    start("HUSH", "{subanim = 7, tileset = 0, delay = 1, sound = 'A'}, " + std::string(PLAY),
          "blocks = {{block = 9, coord = 0, mode = 0}, {block = 0, coord = 0, mode = 0}}");
    // The row with the unknown subanimation still gives its sound. The missing block takes no
    // frames, and the flash comes with the last block.
    EXPECT_EQ(played(), "1: A 1: 3:10 F 4:");
    TestWindow::draw([&] { player.drawSprites(AnimSprites{{20, 20, 0, 1}}); });
  }
  EXPECT_EQ(log.lines(), (std::vector<std::string>{"[warn] AnimPlayer: no animation data for move NOTHING",
                                                   "[warn] AnimPlayer: HUSH references unknown subanimation 7",
                                                   "[warn] AnimPlayer: HUSH references missing frame block/coord",
                                                   "[warn] AnimPlayer: battle anim tilesheet gone.png unavailable"}));
}

TEST_F(Animations, ThatMakeNoSenseRaiseAndAreDone) {
  for (const auto& [rows, shakes] : {std::pair<std::string, Value>{"7", {}},
                                     {"{effect = {}}", {}},
                                     {"{subanim = 0, delay = 'long'}", {}},
                                     {"{subanim = 0, delay = 0/0}", {}},
                                     {"{subanim = 0, delay = 17000}", 2},
                                     {PLAY, 1e12},
                                     {PLAY, "three"}}) {
    // A good animation is started first and left running, so isDone() below shows that the failed
    // start ended it.
    start("M", PLAY, blocks(1, 0));
    EXPECT_NE(raised([&] { start("M", rows, blocks(1, 0), true, {.shakes = shakes}); }), "") << rows;
    EXPECT_TRUE(player.isDone());
  }
}

TEST_F(Animations, DrawEachPartOfASpriteInTheColoursOfTheTileItLiesOn) {
  const AnimPlayer::Coloring byColumn = [](const AnimSprite&, int x, int y) -> std::optional<AnimPlayer::SpriteColors> {
    if (y >= 16) return std::nullopt;
    // Adding 8 keeps the mark from going below zero for a tile that begins at -8. The mark is thus
    // 8 for the first column and 24 for the one at 16.
    const uint8_t mark = x + 8;
    return {{{{9, mark, 1}, {9, mark, 2}, {9, mark, 3}}}};
  };
  // A sprite is drawn 8 to the left of its x and 16 above its y, so {5, 16} begins at -3,0 and {0,
  // 40} lies wholly left of the picture.
  const AnimSprites sprites{{5, 16}, {24, 16, 0, 0, true, true}, {8, 32}, {32, 32, 1}, {0, 40}, {40, 160}};
  const PixelData picture = TestWindow::draw([&] { player.drawSprites(sprites, byColumn); });
  EXPECT_EQ(picture.at(0, 0), markedPixel(8, 1));  // begun at -3
  EXPECT_EQ(picture.at(1, 0), markedPixel(8, 2));
  EXPECT_EQ(picture.at(16, 0), CLEAR);
  // Flipped both ways, the sprite at 16 to 23 has its clear corner at the top left, shade 3 at the
  // top right and shade 1 at the bottom right.
  EXPECT_EQ(picture.at(23, 0), markedPixel(24, 3));
  EXPECT_EQ(picture.at(23, 7), markedPixel(24, 1));
  // From y = 16 on the callback gives no colours, and the tile keeps its own gray.
  EXPECT_EQ(picture.at(4, 16), gray(2));
  EXPECT_EQ(picture.at(24, 16), CLEAR);  // the sheet has no such tile
}

}  // namespace
}  // namespace kirvane
