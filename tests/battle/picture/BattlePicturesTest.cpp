/*
 * Colours a tiny picture through palettes and reads single pixels back, to pin down what a loaded
 * battle picture keeps and when it is made anew. The fixture writes the file, getImage() gives a
 * handle to it in a palette, of() finds the record behind the handle, and the gray, faded and
 * black variants are asked for from that record. The tests without the fixture feed small Lua
 * tables to the functions that choose a trainer's picture and place a picture on the field.
 */
#include "battle/picture/BattlePictures.h"

#include "battle/picture/FixedSheets.h"
#include "battle/picture/PicPlacement.h"
#include "render/ImageHandle.h"
#include "support/Logged.h"
#include "support/RenderTest.h"

namespace kirvane {
namespace {

// A picture of 8 by 8 with one pixel of shade 1, two columns in and three rows up.
class Baking : public RenderTest {
 protected:
  Baking() { put(PATH, DOT); }
  // Every palette here is called "P" and differs only in the mark of its colours, so anything kept
  // by name alone would mix them up.
  static PicPalette palette(int mark) { return {"P", *readPalette(record(marked(mark)).get(1))}; }
  static Pixel dotOf(const BattlePictures::Picture& picture) {
    return TestWindow::draw([&] { Graphics::draw(picture->image); }).at(2, 4);
  }
  static BattlePictures::Picture get(int mark, bool trueColor = false) {
    return BattlePictures::of(BattlePictures::getImage(PATH, palette(mark), trueColor));
  }

  static constexpr const char* PATH = "assets/generated/battle/front/dot.png";
  // The pixel at column 2 leaves two empty columns to its left, and the one at row 4 of 8 leaves
  // rows 5, 6 and 7 empty below it. Hence padLeft 2 and padBottom 3.
  const PixelData DOT = painted(8, 8, [](int x, int y) { return x == 2 && y == 4 ? gray(1) : CLEAR; });
};

TEST_F(Baking, APictureKeepsItsColoursMarginsAndVariantsWhenTheModeChanges) {
  const auto held = get(1);
  // The same request gives the same picture until the mode changes. After that a new one is made,
  // and the one still held keeps its colours and margins.
  EXPECT_EQ(held, get(1));
  PaletteFX::setMode("ogoxa");
  EXPECT_NE(held, get(1));
  EXPECT_EQ(std::tuple(dotOf(held), held->padLeft, held->padBottom), std::tuple(markedPixel(1, 1), 2, 3));
  EXPECT_EQ(dotOf(BattlePictures::grayImage(held)), gray(1));
  // The palette has the same name in the new mode, and must not get the variants of the old one.
  EXPECT_EQ(dotOf(BattlePictures::fadeImage(held, PaletteFX::INV_MAP)), markedPixel(1, 2));
  // INV_MAP takes shade 1 to shade 2, and the second palette must answer in its own colours.
  EXPECT_EQ(dotOf(BattlePictures::fadeImage(get(2), PaletteFX::INV_MAP)), markedPixel(2, 2));

  // Without a BLACK palette in the data the picture given is handed back itself; with one, its
  // shade 1 is drawn in that palette.
  EXPECT_EQ(BattlePictures::blackImage(record("palettes = {palettes = {}}"), held), held);
  PaletteFX::setMode("gbc");
  EXPECT_EQ(dotOf(BattlePictures::blackImage(record("palettes = {palettes = {BLACK = " + marked(7) + "}}"), held)),
            markedPixel(7, 1));
}

TEST_F(Baking, ArtInFullColourIsLeftAloneWhereTheModeHonoursIt) {
  // The mode at the start colours even a picture marked as full colour. Under "oxapp" the mark
  // counts: the art stays gray(1) through a fade that takes the unmarked picture from gray(1) to
  // gray(2).
  EXPECT_EQ(dotOf(get(1, true)), markedPixel(1, 1));
  PaletteFX::setMode("oxapp");
  const auto plain = BattlePictures::grayImage(get(1)), art = get(1, true);
  EXPECT_EQ(dotOf(BattlePictures::fadeImage(art, PaletteFX::INV_MAP)), gray(1));
  EXPECT_EQ(dotOf(BattlePictures::fadeImage(plain, PaletteFX::INV_MAP)), gray(2));
}

TEST_F(Baking, AModsOwnPictureStandsAsItIsDrawn) {
  put("mods/m/overrides/battle/front/dot.png", DOT);
  Assets::installLoader([] { return std::vector<ModFolder>{{"m", "mods/m"}}; });
  // The very same pixels come from the mod's folder here, and their empty edges are not measured:
  // both margins are 0, not 2 and 3.
  EXPECT_EQ(std::pair(get(1)->padLeft, get(1)->padBottom), std::pair(0, 0));
  // A picture that did not come through getImage() has no palette to fade in, so it is returned as
  // it is.
  const auto foreign = BattlePictures::of(ImageHandle::make(Image(DOT)));
  EXPECT_EQ(BattlePictures::fadeImage(foreign, PaletteFX::INV_MAP), foreign);
}

TEST_F(Baking, APictureThatCannotBeReadIsLoggedOnceAndLeftOut) {
  put("broken.png", "no picture");
  // The palette differs between the tries but the log has one line, so a failure is remembered by
  // path and not by palette.
  for (const int mark : {1, 2, 1}) EXPECT_TRUE(BattlePictures::getImage("broken.png", palette(mark)).absent());
  EXPECT_EQ(timesLogged("a battle goes without its picture broken.png"), 1);
}

TEST_F(Baking, AnotherEditionHasItsOwnBalls) {
  EXPECT_FALSE(FixedSheets::balls());
  for (const int width : {32, 40}) {
    // The sheet is kept for the session, so without this the second round would still find the one
    // 32 wide.
    Assets::releaseSession();
    put("assets/generated/battle/balls.png", PixelData(width, 8));
    EXPECT_EQ(FixedSheets::balls().width(), width);
  }
}

TEST(TrainerPictures, ComeFromTheClassItsBaseOrTheDuo) {
  const Table data = record("trainers = {BASE = {pic = 'base', trueColor = true}}");
  struct Case {
    std::string trainer, oppClass;
    int party;
    std::string path;
    bool trueColor;
  };
  // The duo needs both OPP_CORVAX and party 42; party 41 or another class gets the trainer's own
  // picture. A trainer with only basePic takes path and colour mark from the base, but its own
  // trueColor = false wins over the base's true. With neither the path is empty.
  for (const Case& c :
       {Case{"pic = 'own', picVeskaDorrin = 'duo'", "OPP_CORVAX", 41, "own", false},
        Case{"pic = 'own', picVeskaDorrin = 'duo'", "OPP_CORVAX", 42, "duo", false},
        Case{"pic = 'own', picVeskaDorrin = 'duo'", "OPP_RASCAL", 42, "own", false},
        Case{"basePic = 'BASE'", "OPP_CORVAX", 42, "base", true},
        Case{"basePic = 'BASE', trueColor = false", "X", 1, "base", false}, Case{"", "X", 1, "", false}}) {
    EXPECT_EQ(BattlePictures::trainerPicPath(data, record(c.trainer), c.oppClass, c.party).value_or(""), c.path);
    EXPECT_EQ(BattlePictures::trainerTrueColor(data, record(c.trainer)), c.trueColor) << c.trainer;
  }
}

TEST(PicPlacements, KeepToTheGroundAtTheScaleThatModsGive) {
  EXPECT_EQ(PicPlacement::backPlacement(32, 4, 2, 2), (Point{4, 40}));
  // Half of 56 is 28, so the picture moves 14 to the right to stay centred, 96 + 14 = 110, and 28
  // down to stay on the ground.
  EXPECT_EQ(PicPlacement::frontPlacement({96, 0}, {56, 56}, 0.5), (Point{110, 28}));
  // In the box of 56 a picture of 40 is centred with 8 on each side, 96 + 8 = 104, and stands 16
  // lower. One larger than the box stays at its corner and gets no negative shift.
  EXPECT_EQ(PicPlacement::enemyPicXY({40, 40}), (Point{104, 16}));
  EXPECT_EQ(PicPlacement::enemyPicXY({80, 64}), (Point{96, 0}));
  const Table data = record(R"(kirvane = {A = {battleScaleBack = 3, battleScaleFront = -1}},
    battle_sprite_scales = {_owners = {path = 'b', scale = 4}, x = 7, big = {path = 'a', scale = 1.5}})");
  // A scale given for the path comes before the species' own. Path "b" stands only under _owners,
  // which is not read as an entry, so the species' 3 holds. A scale of -1 is refused, which leaves
  // the defaults, 1 for the front and 2 for the back.
  EXPECT_EQ(PicPlacement::resolveBattleScale(data, Side::back, "a", "A"), 1.5);
  EXPECT_EQ(PicPlacement::resolveBattleScale(data, Side::back, "b", "A"), 3);
  EXPECT_EQ(PicPlacement::resolveBattleScale(data, Side::front, "b", "A"), 1);
  EXPECT_EQ(PicPlacement::resolveBattleScale(data, Side::back, "b", ""), 2);
}

}  // namespace
}  // namespace kirvane
