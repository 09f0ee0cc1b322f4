/*
 * Checks how colours are chosen for screens, monsters, map tiles and sprites, by display mode,
 * game edition and custom ramp. Most lookups go through palette tables that carry a number as
 * their mark: a test ships a pack, builds the game's own data as a second table, and reads from
 * the mark which of them answered. Mode, edition, shade map, pass and darkness are shared state,
 * so the order of the calls within a test matters.
 */
#include "core/StateStack.h"
#include "support/RenderTest.h"

namespace kirvane {
namespace {

using FX = PaletteFX;
using Colors = RenderTest;
constexpr ShadePalette SOME{{{1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12}}};
constexpr ShadePalette RAMP{{{40, 0, 0}, {30, 0, 0}, {20, 0, 0}, {10, 0, 0}}};

// Takes its argument by value, so the caller's palette is left as it was.
ShadePalette reversed(ShadePalette colors) {
  std::ranges::reverse(colors);
  return colors;
}

TEST_F(Colors, CycleThroughEveryModeWithItsTransformAndItsForcedZone) {
  struct Case {
    std::string_view id, label;
    ShadePalette shown;
    bool forcesZone;
  };
  // The rows stand in cycling order, since each turn of the loop advances the mode by one step;
  // the last comes round to gbc.
  for (const Case& c :
       {Case{"oxapp", "ADVANCED", SOME, false}, Case{"og", "OG", FX::GRAYS, true},
        Case{"og_inv", "OG INV", reversed(FX::GRAYS), true}, Case{"gbc_inv", "SGB INV", reversed(SOME), false},
        Case{"classic", "CLASSIC", FX::CLASSIC, true}, Case{"ogoxa", "OG OXA", SOME, false},
        Case{"gbc", "SGB", SOME, false}}) {
    SCOPED_TRACE(c.id);
    EXPECT_EQ(FX::cycleMode(), c.id);
    EXPECT_EQ(FX::modeLabel(), c.label);
    EXPECT_EQ(FX::effectiveColors(SOME), c.shown);
    EXPECT_EQ(FX::ensureZones(std::nullopt).has_value(), c.forcesZone);
    // An empty list stays empty unless the mode forces a zone over the whole screen.
    EXPECT_EQ(FX::ensureZones(PaletteZones{})->size(), c.forcesZone ? 1u : 0u);
    // Zones that exist already keep their raw colours here; the mode's transform is not baked into
    // them.
    EXPECT_EQ(FX::ensureZones(PaletteZones{FX::whole(SOME)})->at(0).colors, SOME);
    FX::setShadeMap(FX::DARK_BGP);
    // The dark map sends shades 0, 1, 2, 3 to 2, 3, 3, 3 and works on the mode's result, not on
    // the input. In gbc_inv the first shade is therefore reversed(SOME)[2], which is {4, 5, 6}.
    EXPECT_EQ(FX::effectiveColors(SOME), (ShadePalette{c.shown[2], c.shown[3], c.shown[3], c.shown[3]}));
    // Without this reset the next row's undarkened comparison would fail.
    FX::setShadeMap(std::nullopt);
  }
  // An unknown id has a label of its own, distinct from the SGB of the gbc mode.
  EXPECT_EQ(FX::modeLabel("x"), "GBC");
  GameVersion::set("corsel");
  EXPECT_EQ(FX::modeLabel("ogoxa"), "OG CORSEL");
}

TEST_F(Colors, AreBakedAnewOnlyAfterARealChange) {
  // Each call compares with the state the previous one left, so the expectations below can't be
  // reordered.
  const auto changes = [](const std::string& options) {
    const unsigned before = FX::colorsRevision();
    FX::applyOptions(record(options));
    return FX::colorsRevision() != before;
  };
  EXPECT_FALSE(changes(R"(colors = "unheard of", palette = "p:no/such")"));
  EXPECT_TRUE(changes(R"(colors = "og")"));
  EXPECT_TRUE(changes(R"(colors = "og", palette = "m:9bbc0f")"));
  // The hex digits differ only in case, so they name the same colour and nothing needs baking
  // again.
  EXPECT_FALSE(changes(R"(colors = "og", palette = "m:9BBC0F")"));
  EXPECT_TRUE(changes(R"(colors = "og", palette = "")"));
}

TEST_F(Colors, YieldToTheCustomRampExceptUnderThePicker) {
  StateStack stack;
  // PaletteFX needs the stack to notice that the picker is open; the state pushed below is
  // recognised by its screenId.
  FX::beginSession(stack);
  FX::setCustomRamp(RAMP);
  EXPECT_EQ(FX::effectiveColors(SOME), RAMP);
  EXPECT_EQ(FX::paperShade({}), drawColor(RAMP[0]));
  EXPECT_TRUE(FX::ensureZones(std::nullopt));
  stack.push(record(R"(screenId = "PaletteScreen")"));
  // With the picker on the stack the ramp is set aside but not removed, and the zone that it
  // forced goes with it.
  EXPECT_EQ(FX::effectiveColors(SOME), SOME);
  EXPECT_FALSE(FX::ensureZones(std::nullopt));
  EXPECT_TRUE(FX::forcesRawGrays());
}

// Which table an answer came from.
enum Source { OWN = 1, OWN_BASE, ADVANCED, THIRD, THIRD_BASE, NONE = -1 };

// Writes a table in which all the names share one marked palette, so the mark identifies the table
// and not the entry.
std::string named(const std::vector<std::string>& names, int mark) {
  std::string fields;
  for (const std::string& name : names) fields += name + " = " + marked(mark) + ",";
  return "{" + fields + "}";
}

TEST_F(Colors, FindANamedPaletteWhereEditionAndModeSay) {
  ship("palettes_gbc", "palettes = " + named({"ALL", "LOGO1"}, ADVANCED));
  ship("palettes_corsel", "palettes = " + named({"ALL", "SHIPPED", "PLAIN"}, THIRD) +
                              ", cgbBase = " + named({"ALL", "SHIPPED"}, THIRD_BASE));
  const Table data = record("palettes = {palettes = " + named({"ALL", "LOGO1", "MODDED"}, OWN) +
                            ", cgbBase = " + named({"ALL"}, OWN_BASE) + "}");
  struct Case {
    const char *edition, *mode, *name;
    int expected;
  };
  // Outside the corsel edition, gbc reads the game's own table, while oxapp asks the shipped pack
  // first and falls back to the own table for names it lacks. LOGO1 is an exception in tulm, which
  // keeps its own. Corsel never reaches the advanced pack here: it uses its own pack, with cgbBase
  // before palettes in oxapp, and then the game's table. Its ogoxa mode takes the game's cgbBase.
  for (const Case& c : {Case{"oxa", "gbc", "ALL", OWN}, Case{"oxa", "classic", "NOWHERE", NONE},
                        Case{"oxa", "oxapp", "LOGO1", ADVANCED}, Case{"oxa", "oxapp", "MODDED", OWN},
                        Case{"tulm", "oxapp", "LOGO1", OWN}, Case{"tulm", "oxapp", "ALL", ADVANCED},
                        Case{"corsel", "ogoxa", "ALL", OWN_BASE}, Case{"corsel", "oxapp", "SHIPPED", THIRD_BASE},
                        Case{"corsel", "oxapp", "PLAIN", THIRD}, Case{"corsel", "oxapp", "LOGO1", OWN},
                        Case{"corsel", "gbc", "ALL", THIRD}, Case{"corsel", "gbc", "MODDED", OWN}}) {
    GameVersion::set(c.edition);
    FX::setMode(c.mode);
    EXPECT_EQ(markOf(FX::pal(data, c.name)), c.expected) << c.edition << " " << c.mode << " " << c.name;
  }
  // This mode has a fixed background palette for each edition, so even a missing name gets
  // colours, where classic gave none.
  FX::setMode("ogoxa");
  GameVersion::set("oxa");
  EXPECT_EQ(FX::pal({}, "NOWHERE"), FX::GBC_BG);
  GameVersion::set("tulm");
  EXPECT_EQ(FX::monPal({}, "ANY", true), FX::GBC_BG_TULM);
}

TEST_F(Colors, FallBackToTheImportedTableWhenAPackIsDamaged) {
  // The text doesn't parse. The pack must then count as absent instead of making the lookup fail.
  ship("palettes_gbc", "palettes = {{{");
  FX::setMode("oxapp");
  EXPECT_EQ(markOf(FX::pal(record("palettes = {palettes = " + named({"ALL"}, OWN) + "}"), "ALL")), OWN);
  EXPECT_FALSE(FX::wholeNamed({}, "ALL"));
}

TEST_F(Colors, DressASpeciesByFormOverrideAndPack) {
  ship("palettes_gbc",
       formatText(R"(palettes = {ZEZADIR = %s, PECKIT = %s}, kirvane = {PECKIT = "PECKIT", QUIB = "LOST"})", marked(20),
                  marked(21)));
  // MODDED and TYPO name a palette in their own record, while PECKIT and QUIB are assigned one in
  // a separate list. RDE exists nowhere, which tests the fallback to ZEZADIR.
  const Table data = record(formatText(R"(kirvane = {MODDED = {palette = "RED"}, TYPO = {palette = "RDE"}},
      palettes = {palettes = {ZEZADIR = %s, GRAYMON = %s, RED = %s}, kirvane = {PECKIT = "RED", QUIB = "RED"}})",
                                       marked(10), marked(11), marked(12)));
  struct Case {
    const char *mode, *species;
    bool transformed;
    int mark;
    const char* name;
  };
  // A transformed monster is GRAYMON whatever its species; the pack lacks that palette, so mark 11
  // comes from the game's data. For QUIB the pack names LOST but has no such palette: the name
  // stays LOST, while the colours come from the game's own choice, RED with mark 12.
  for (const Case& c : {Case{"gbc", "PECKIT", false, 12, "RED"}, Case{"gbc", "TYPO", false, 10, "ZEZADIR"},
                        Case{"oxapp", "PECKIT", false, 21, "PECKIT"}, Case{"oxapp", "PECKIT", true, 11, "GRAYMON"},
                        Case{"oxapp", "MODDED", false, 12, "RED"}, Case{"oxapp", "QUIB", false, 12, "LOST"},
                        Case{"oxapp", "UNLISTED", false, 20, "ZEZADIR"}}) {
    SCOPED_TRACE(std::string(c.mode) + " " + c.species);
    FX::setMode(c.mode);
    EXPECT_EQ(markOf(FX::monPal(data, c.species, c.transformed)), c.mark);
    EXPECT_EQ(FX::monPalName(data, c.species, c.transformed), c.name);
  }
}

TEST_F(Colors, NameTheBarByItsLength) {
  for (const auto& [hp, name] : {std::pair{57, "GREENBAR"}, {56, "YELLOWBAR"}, {21, "YELLOWBAR"}, {20, "REDBAR"}})
    EXPECT_EQ(FX::barPalName(hp, 100), name);
  // A maximum of zero has no ratio to work out and counts as an empty bar, as does a length of
  // zero below.
  EXPECT_EQ(FX::barPalName(5, 0), "REDBAR");
  EXPECT_EQ(FX::barPalName(100, 100, 0), "REDBAR");
}

TEST_F(Colors, CutTheShadesAlikeInShaderAndBakeWhateverTheDrawColour) {
  // Columns 0 to 255 hold each gray level once, so a column number is also its level. The extra
  // column takes a pure red.
  PixelData grays = painted(257, 1, [](int x, int) {
    const auto level = static_cast<uint8_t>(x);
    return Pixel{level, level, level};
  });
  grays.set(256, 0, {255, 0, 0});
  const auto through = [&](const Shader& shader, void (*send)(Shader, const ShadePalette&)) {
    return TestWindow::draw(
        [&] {
          // A tint that would spoil the result if the shader multiplied by it.
          Graphics::setColor({0.5, 0.1, 0.1, 1});
          Graphics::setShader(shader);
          send(shader, SOME);
          Graphics::draw(Image(grays));
        },
        {257, 1});
  };
  FX::setMode("gbc_inv");
  // sendShades passes the colours on as they are, so SOME arrives unreversed although the mode
  // inverts.
  const PixelData plain = through(FX::shader(), FX::sendShades);
  EXPECT_TRUE(samePixels(plain, recolored(grays, SOME)));
  for (const auto& [level, shade] : {std::pair{212, 0}, {211, 1}, {128, 1}, {127, 2}, {44, 2}, {43, 3}})
    EXPECT_EQ(plain.at(level, 0), pixelOf(SOME[shade]));
  // sendColors does apply the mode, so level 211, shade 1, shows reversed(SOME)[1], which is
  // SOME[2]. Shade 0 is cut out for grays, yet the red pixel, also shade 0 by its red channel,
  // remains and shows SOME[3].
  const PixelData keyed = through(FX::keyedShader(), FX::sendColors);
  EXPECT_EQ(keyed.at(212, 0), CLEAR);
  EXPECT_EQ(keyed.at(211, 0), pixelOf(SOME[2]));
  EXPECT_EQ(keyed.at(256, 0), pixelOf(SOME[3]));
}

TEST_F(Colors, KeepEachMarkWithThePassItWasMadeIn) {
  // The offset moves marks made in the ui pass only: 1 + 72 = 73 and 6 + 72 = 78, while world
  // marks stay at 1 and 5. Marks made outside both passes are dropped, and so is the rectangle of
  // width zero.
  FX::setMarkOffset(72);
  for (const Pass pass : {Pass::none, Pass::ui, Pass::world}) {
    FX::setPass(pass);
    FX::markTrueColor(1, 2, 3, 4);
    FX::markTrueColor(1, 2, 0, 4);
    FX::markSpriteRedraw({.x = 5});
    FX::markUiSpriteRedraw({}, {}, 6, 0);
  }
  using testing::ElementsAre, testing::Field;
  EXPECT_THAT(FX::trueColorRects(Pass::ui), ElementsAre(Field(&PaletteZone::x, 73)));
  EXPECT_THAT(FX::trueColorRects(Pass::world), ElementsAre(Field(&PaletteZone::x, 1)));
  EXPECT_THAT(FX::spriteRedraws(), ElementsAre(Field(&SpriteRedraw::x, 5)));
  EXPECT_THAT(FX::uiSpriteRedraws(), ElementsAre(Field(&SpriteRedraw::x, 78)));
}

TEST_F(Colors, MakeZonesOfTilesWithBothEndsIncluded) {
  // Columns 2 to 2 and rows 3 to 4 make one tile by two. With tiles of 8 pixels that is 8 by 16,
  // starting at (16, 24).
  const PaletteZone zone = FX::zone(SOME, 2, 3, 2, 4);
  EXPECT_EQ((Rect{zone.x, zone.y, zone.width, zone.height}), (Rect{16, 24, 8, 16}));
  EXPECT_FALSE(FX::zone(std::nullopt, 0, 0, 1, 1));
}

class WorldColors : public RenderTest {
 protected:
  WorldColors() {
    // Marks count up from the given number: group 6 carries 16, and sprite palettes 0 to 3 carry
    // 20 to 23. The corsel pack below is partial on purpose, to show which lookups fall through to
    // this one.
    ship("palettes_gbc", formatText(R"(world = {
        tileGroups = {TOWN = {[0] = 2, [0x37] = 1}, CEMETERY = {[0x22] = 4}}, groupColors = {TOWN = %s},
        roofGroup = {TOWN = true}, roofByMapIndex = {[0] = {{1, 1, 1}, {2, 2, 2}}},
        spriteAssignment = {[0] = 3, [1] = "random", [60] = 1}, spritePalettes = {[0] = %s, %s, %s, %s}})",
                                    markedGroups(10), marked(20), marked(21), marked(22), marked(23)));
    ship("palettes_gbc_corsel", formatText(R"(world = {tileGroups = {BEACH = {[0] = 5}},
        spriteAssignment = {[0] = 1, [60] = 4}, spritePalettes = {[4] = %s}})",
                                           marked(24)));
  }
  static int spriteMark(const std::string& fields, const char* seed = "") {
    const auto palette = FX::spriteObp(record(fields), seed);
    return palette ? markOf(palette->colors) : NONE;
  }
  const Table data = record("maps = {OSTMERE_CITY = {index = 0}, OSTMERE_SOUTH_ROAD = {index = 1}}");
};

TEST_F(WorldColors, GroupATileByItsMapThenItsTilesetThenTheTable) {
  EXPECT_EQ(FX::worldGroupAt("TOWN", "ANY", 0x37), 1);
  // The map's exception gives 5 where the table says 1. In the same way CEMETERY overrides its
  // listed 4 with 0, and a tile that is not listed falls into group 7.
  EXPECT_EQ(FX::worldGroupAt("TOWN", "TESSOCH_STORE_3F", 0x37), 5);
  EXPECT_EQ(FX::worldGroupAt("CEMETERY", "ANY", 0x22), 0);
  EXPECT_EQ(FX::worldGroupAt("TOWN", "ANY", 200), 7);
  // A tileset without any table has no groups at all, and the map's exception does not change
  // that.
  EXPECT_EQ(FX::worldGroupAt("BEACH", "TESSOCH_STORE_3F", 0x37), std::nullopt);
  GameVersion::set("corsel");
  EXPECT_EQ(FX::worldGroupAt("BEACH", "ANY", 0), 5);
  EXPECT_EQ(FX::worldGroupAt("TOWN", "ANY", 0), 2);
}

TEST_F(WorldColors, PaintOnlyTheMiddleOfTheRoofByTown) {
  const GroupColors plain = *FX::worldGroupColors(data, "TOWN", "OSTMERE_SOUTH_ROAD");
  GroupColors roofed = plain;
  // Only entries 1 and 2 of group 6 are the roof's; the lightest and darkest keep the group's own
  // colours.
  roofed[6][1] = {1, 1, 1};
  roofed[6][2] = {2, 2, 2};
  EXPECT_EQ(pixelOf(plain[6][1]), markedPixel(16, 1));
  EXPECT_EQ(FX::worldGroupColors(data, "TOWN", "OSTMERE_CITY"), roofed);
  // The last argument can bring in the roof on a map whose own index has none: 1 finds the entry,
  // 2 does not.
  EXPECT_EQ(FX::worldGroupColors(data, "TOWN", "OSTMERE_SOUTH_ROAD", 1), roofed);
  EXPECT_EQ(FX::worldGroupColors(data, "TOWN", "OSTMERE_SOUTH_ROAD", 2), plain);
  EXPECT_FALSE(FX::worldGroupColors(data, "CEMETERY", "OSTMERE_SOUTH_ROAD"));
}

TEST_F(WorldColors, DressASpriteByItsSheetOrItsSeed) {
  const std::string random = R"(source = "ROM:[x]Sheets[1]")", surfing = R"(source = "ROM:SurfingBramblitSprite")";
  // Sheet 1 is assigned "random", so the seed picks among the four palettes, and the same seed
  // gives the same palette again.
  for (const auto& [seed, mark] : {std::pair{"", 20}, {"a", 21}, {"12", 21}, {"7", 23}})
    EXPECT_EQ(spriteMark(random, seed), mark) << seed;
  EXPECT_EQ(spriteMark(random + R"(, paletteSource = "[0]")"), 23);
  EXPECT_EQ(spriteMark(R"(source = "ROM:OxaBikeSprite")"), 23);
  EXPECT_EQ(spriteMark(R"(source = "drawn by a mod")"), NONE);
  // The index is too large for an integer and has to end as no palette, not as a wrapped number.
  EXPECT_EQ(spriteMark(R"(source = "[99999999999999999999]")"), NONE);
  EXPECT_EQ(spriteMark(surfing), 23);
  GameVersion::set("corsel");
  // In corsel this picture goes by sheet 60, which has palette 4 and so mark 24.
  EXPECT_EQ(spriteMark(surfing), 24);
  // Palettes fall through but assignments don't: corsel assigns palette 1, whose colours only the
  // general pack has. Sheet 1 is missing from corsel's assignments, so the random sheet below gets
  // nothing.
  EXPECT_EQ(spriteMark(R"(source = "[0]")"), 21);
  EXPECT_EQ(spriteMark(random), NONE);
}

TEST_F(WorldColors, DarkenUntilTheSessionEnds) {
  EXPECT_TRUE(FX::setDarkWorld(true));
  // The result tells whether anything changed, not whether it is dark.
  EXPECT_FALSE(FX::setDarkWorld(true));
  const ObjectPalette sprite = *FX::spriteObp(record(R"(source = "[0]")"), "");
  EXPECT_EQ(sprite.group, "3dark");
  EXPECT_EQ(pixelOf(sprite.colors[1]), markedPixel(23, 3));
  // Darkening comes after the roof is painted: shade 0 now shows entry 2, which is the roof's {2,
  // 2, 2}.
  EXPECT_EQ((*FX::worldGroupColors(data, "TOWN", "OSTMERE_CITY"))[6][0], (Rgb{2, 2, 2}));
  Assets::releaseSession();
  EXPECT_FALSE(FX::darkWorld());
  EXPECT_EQ(FX::dmgObj().group, "obp0");
}

}  // namespace
}  // namespace kirvane
