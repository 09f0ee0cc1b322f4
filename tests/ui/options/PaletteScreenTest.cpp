/*
 * Checks the palette picker on three levels: the screen inside a game, its cursor alone and the
 * functions that shorten names. The screen has a root list and pages below it, and its position is
 * read as a view name with an index. Given an empty table it works on the game's own options and
 * PaletteFX; given a table with functions it reads and stores through those instead. PaletteFX is
 * shared by all tests, so the fixture sets it back at the end.
 */
#include "ui/options/PaletteScreen.h"

#include "render/color/Palette.h"
#include "render/color/PaletteFX.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/options/PaletteNames.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

class Picker : public WidgetTest {
 protected:
  Picker() { PaletteFX::beginSession(game.stack()); }
  ~Picker() override { PaletteFX::applyOptions({}); }
  void open(const Table& choice = {}) {
    game.stack().init();
    Screens::push(game, "PaletteScreen", {choice});
  }
  std::string place() { return top().get("view"_n).text() + " " + top().get("index"_n).shown(); }
};

TEST_F(Picker, AppliesAChoiceAtOnceAndOpensOnItTheNextTime) {
  open();
  // Three steps down reach root 4, A opens the mono page on its first entry, and two steps right
  // make it entry 3. Lua counts from 1, hence MONO_COLOURS[2] below.
  press("dddArrA");
  const std::string third = Palette::monoId(Palette::MONO_COLOURS[2].color);
  EXPECT_EQ(game.options().get("palette"_n).text(), third);
  EXPECT_EQ(PaletteFX::customRamp(), Palette::ramp(third));
  EXPECT_EQ(told(), "Press_AB");

  open();
  // The stored choice decides where the picker opens, and B then returns to the root row that led
  // there.
  EXPECT_EQ(place(), "mono 3");
  press("B");
  EXPECT_EQ(place(), "root 4");
  press("ddddA");
  EXPECT_EQ(PaletteFX::mode(), "og");
  EXPECT_EQ(PaletteFX::customRamp(), std::nullopt);
  EXPECT_EQ(game.lua("return game.save.options.palette .. game.save.options.colors").text(), "og");
  EXPECT_EQ(game.optionsWritten, 3);
  press("lA");
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Picker, DropsAModeThatWouldHideThePalettes) {
  // The stored palette no longer exists, so the picker opens on the first root row. The mode is
  // changed both in PaletteFX and in the options, but merely opening the screen must not write
  // them.
  game.lua("game.save.options = {colors = 'oxapp', palette = 'p:Gone/Away'}");
  PaletteFX::setMode("oxapp");
  open();
  EXPECT_EQ(place(), "root 1");
  EXPECT_EQ(PaletteFX::mode(), "gbc");
  EXPECT_EQ(game.options().get("colors"_n).text(), "gbc");
  EXPECT_EQ(game.optionsWritten, 0);

  press("ddddddA");
  // Storing no palette must leave the mode alone; only a real palette, taken from the mono page
  // next, moves it back to gbc.
  game.lua("game.stack:top().opts.set('')");
  EXPECT_EQ(PaletteFX::mode(), "oxapp");
  press("uuuAA");
  EXPECT_EQ(PaletteFX::mode(), "gbc") << "once a palette is chosen";
}

TEST_F(Picker, WorksOnACallersOwnSettings) {
  // With modes but no palettes in the caller's table, the row after NIGHT is the one that leaves.
  // The sum below is zero only if the screen is gone and the game's options were never written.
  open(record(
      "modes = {{'DAY', 'day'}, {'NIGHT', 'night'}}, setMode = tell, onChange = function() tell('changed') end"));
  press("dAdA");
  EXPECT_EQ(told(), "night, Press_AB, changed, Press_AB");
  EXPECT_EQ(game.stack().count() + game.optionsWritten, 0);
}

TEST_F(Picker, StandsWhereAModPutsIt) {
  open();
  // picker is a Lua global on purpose, so that the second chunk can reach it again.
  game.lua("picker = game.stack:top() picker.view, picker.index = 'mono', 2");
  press("rA");
  EXPECT_EQ(game.options().get("palette"_n).text(), Palette::monoId(Palette::MONO_COLOURS[2].color));
  // Drawing comes before the press, so the frame itself has to cope with an index and a scroll far
  // out of range.
  game.lua("picker.view, picker.index, picker.scroll = 'tiles', 1e9, -7");
  frame();
  press("u");
  EXPECT_EQ(place(), "tiles 0") << "a grid without a group is empty";
}

TEST_F(Picker, OffersWhatTheCatalogueThatItIsGivenHolds) {
  // NONE has no palettes and gets no row, which makes OWN the first one: B from its page leads to
  // root 1, not 2.
  open(record(R"(set = tell, get = function() return 'own:2' end, palette = {categories = function()
    return {{name = 'NONE', palettes = {}}, {name = 'OWN', palettes = {{id = 'own:1'}, {id = 'own:2'}}}} end})"));
  EXPECT_EQ(place(), "tiles 2");
  press("lAB");
  EXPECT_EQ(told(), "own:1, Press_AB");
  EXPECT_EQ(place(), "root 1");
}

TEST_F(Picker, LendsModsItsLetteringAndSwatches) {
  open();
  // "ALPHA INVERTED" has 14 letters and does not fit in 9, so just the last part remains. A width
  // of -1 counts as 1, which breaks ABC into 3 lines.
  game.lua(R"(picker = game.stack:top()
    tell(picker.sanitize(12), picker.packLabel('Alpha/Inverted', 9), unpack(picker.wrap('ABC DEF GHI', 5, 2)))
    tell(#picker.wrap('ABC', -1, 1e9)))");
  EXPECT_EQ(told(), "12 INVERTED ABC DEF., 3");
  // Four colours on 6 pixels meet at 1.5, 3 and 4.5. Rounded down, the bands start at 0, 1, 3 and
  // 4, so pixels 1 and 2 match, as do 4 and 5.
  const PixelData bands = TestWindow::draw(
      [&] { game.lua("picker.drawSwatch(0, 0, 6, 1, {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}, {0, 0, 9}})"); }, {6, 1});
  EXPECT_EQ(bands.at(1, 0), bands.at(2, 0));
  EXPECT_NE(bands.at(2, 0), bands.at(3, 0));
  EXPECT_EQ(bands.at(4, 0), bands.at(5, 0));
}

TEST_F(Picker, LooksRight) {
  open();
  press("l");
  const PixelData root = frame();
  press("dAdrAr");
  const PixelData grid = frame();
  press("BdddAdddd");
  EXPECT_TRUE(looksLike(sheetOf({root, grid, frame()}), "ui/palette-picker"));
}

TEST(PickerCursor, MovesThroughListsAndGrids) {
  using enum Button;
  struct Case {
    PickerCursor from;
    Button direction;
    int index, scroll;
  };
  for (const Case& c : {
           // Grids are 5 wide. Index 0 is the place above the entries and count + 1 the place
           // below, so with 18 entries down from 16 gives 19. Scroll counts entries, in whole
           // rows: a grid shows 20, so reaching 21 scrolls by 5, and down from 0 enters at the
           // first visible entry, 5 + 1 = 6. A list shows 12, so reaching 13 scrolls by 1. Right
           // goes round from the last entry to the first.
           Case{{true, 18, 16}, down, 19, 0},
           Case{{true, 18, 11}, down, 16, 0},
           Case{{true, 18, 19}, up, 18, 0},
           Case{{true, 18, 19}, left, 19, 0},
           Case{{true, 18, 18}, right, 1, 0},
           Case{{true, 18, 6}, left, 0, 0},
           Case{{true, 18, 5}, up, 0, 0},
           Case{{true, 23, 20}, right, 21, 5},
           Case{{true, 23, 21, 5}, down, 24, 0},
           Case{{true, 23, 0, 5}, down, 6, 5},
           Case{{true, 23, 7, 5}, up, 2, 0},
           Case{{false, 14, 12}, down, 13, 1},
           Case{{false, 14, 15, 2}, down, 1, 0},
           Case{{false, 14, 9, 2}, left, 0, 2},
           Case{{false, 14, 0, 2}, right, 1, 0},
           Case{{false, 14, 0}, up, 0, 0},
       }) {
    SCOPED_TRACE(std::to_string(c.from.index) + buttonName(c.direction));
    PickerCursor cursor = c.from;
    cursor.move(c.direction);
    EXPECT_EQ(std::pair(cursor.index, cursor.scroll), std::pair(c.index, c.scroll));
  }
}

TEST(PaletteNames, AreMadeToFit) {
  using namespace paletteNames;
  // Letters become capitals, characters that cannot be shown are dropped, and no spaces are left
  // at either end.
  EXPECT_EQ(sanitize(" Moss_lamp #2 é"), "MOSS'LAMP 2");
  // A dot marks text that was cut off and counts towards the width: ten letters at width 4 leave
  // three and the dot.
  EXPECT_THAT(wrap("ABC DEF GHI", 5, 2), ElementsAre("ABC", "DEF."));
  EXPECT_THAT(wrap("ABCDE FG", 5, 3), ElementsAre("ABCDE", "FG"));
  EXPECT_THAT(wrap("ABCDEFGHIJ", 4, 1), ElementsAre("ABC."));
  EXPECT_EQ(packLabel("Alpha Collection/Inverted", 15), "INVERTED");
  EXPECT_EQ(packLabel("Alpha/Inverted", 15), "ALPHA INVERTED");
}

}  // namespace
}  // namespace kirvane
