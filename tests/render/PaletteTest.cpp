/*
 * Follows palette ids from their text to a label, a ramp and a place in the catalogue. An "m:" id
 * carries one colour to be darkened into four shades, while a "p:" id names a pack and an entry in
 * it. The fixture ships a small table with broken entries among sound ones, and the last test runs
 * the same lookups on the real assets.
 */
#include "host/Files.h"
#include "support/RenderTest.h"

namespace kirvane {
namespace {

class Catalogue : public RenderTest {
 protected:
  Catalogue() {
    // The slash in the first pack's name means an id can't be split at its first slash. SHORT has
    // 23 digits instead of 24, the entry named 7 has no text for a name, and TYPO holds a g.
    ship("gb_palettes", R"(
        {name = "Old/New", palettes = {{"ASH", "000000555555aaaaaaffffff"}, {"FLAG", "0000ffff0000ff0000ffffff"},
                                       {"SHORT", "00000055555aaaaaaffffff"}, {7, "000000555555aaaaaaffffff"}}},
        {name = "More", palettes = {{"SMOKE", "101010555555aaaaaaeeeeee"}, {"TYPO", "00000g555555aaaaaaffffff"}}})");
  }
};

TEST_F(Catalogue, DarkensOneColourIntoARamp) {
  EXPECT_EQ(Palette::monoId({155, 188, 15}), "m:9bbc0f");
  // The shades are about 72, 38 and 12 percent of the colour, rounded to the nearest: 15 gives
  // 10.8, 5.7 and 1.8, so 11, 6 and 2.
  EXPECT_EQ(Palette::ramp("m:9BBC0F"), (ShadePalette{{{155, 188, 15}, {112, 135, 11}, {59, 71, 6}, {19, 23, 2}}}));
}

TEST_F(Catalogue, LabelsAnyIdAndHasARampOnlyForSoundOnes) {
  struct Case {
    const char* id;
    std::optional<std::string> label;
    bool hasRamp;
  };
  // A label is more forgiving than a ramp: one digit too many still reads GREEN, and a pack entry
  // with bad digits keeps its name. Neither can be drawn with.
  for (const Case& c :
       {Case{"m:9bbc0f", "GREEN", true}, Case{"m:123456", "MONO", true}, Case{"m:12345", "MONO", false},
        Case{"m:9bbc0f0", "GREEN", false}, Case{"m:zz", "m:zz", false}, Case{"p:Old/New/ASH", "ASH", true},
        Case{"p:Old/New/SHORT", "SHORT", false}, Case{"p:More/TYPO", "TYPO", false}, Case{"p:More/", "p:More/", false},
        Case{"other", "other", false}, Case{"", {}, false}}) {
    EXPECT_EQ(Palette::label(c.id), c.label) << c.id;
    EXPECT_EQ(Palette::ramp(c.id).has_value(), c.hasRamp) << c.id;
  }
}

TEST_F(Catalogue, ListsWhatParsesInTheOrderOfTheTable) {
  // The table lists dark to light, and a ramp runs light to dark. A swatch keeps the table's
  // order, so it starts with black.
  EXPECT_EQ(Palette::ramp("p:Old/New/ASH"), PaletteFX::GRAYS);
  EXPECT_EQ(Palette::swatch("p:Old/New/ASH")->front(), (Rgb{0, 0, 0}));
  EXPECT_EQ(Palette::category("grey")->palettes.size(), 2u);
  EXPECT_TRUE(Palette::category("single")->palettes.empty());
  // Positions count from one through the category across packs: SMOKE follows ASH in grey, though
  // it is first in its own pack.
  EXPECT_EQ(Palette::locate("p:More/SMOKE")->position, 2);
  EXPECT_EQ(Palette::locate("p:Old/New/FLAG")->category, "full");
  EXPECT_FALSE(Palette::locate("p:More/TYPO"));
  EXPECT_TRUE(Palette::findPack("More", "TYPO"));
}

TEST_F(Catalogue, SortsPalettesByHowColourfulTheyAre) {
  struct Case {
    Rgb one, other;
    std::string_view expected;
  };
  // A colour whose channels differ by 12 or less has no hue that counts. Hues up to 50 degrees
  // apart are still single: {60, 50, 0} lies at 50 and {60, 51, 0} at 51. The distance goes round
  // the circle, so 350 and 20 degrees are 30 apart.
  for (const Case& c : {Case{{112, 100, 100}, {0, 0, 12}, "grey"}, Case{{113, 100, 100}, {0, 0, 12}, "single"},
                        Case{{60, 0, 0}, {60, 50, 0}, "single"}, Case{{60, 0, 0}, {60, 51, 0}, "full"},
                        Case{{60, 0, 10}, {60, 20, 0}, "single"}})
    EXPECT_EQ(Palette::categoryOf({c.one, c.other, Rgb{}, Rgb{255, 255, 255}}), c.expected) << +c.other.green;
}

TEST_F(Catalogue, ShipsOnlySoundPalettesAndTheTwinsOfTheFirstOnes) {
  DiskFiles package("assets");
  Assets::readFrom(&package);
  const std::vector<PaletteCollection>& packs = Palette::packs();
  ASSERT_GE(packs.size(), 3u);
  for (const PaletteCollection& pack : packs)
    for (const PaletteEntry& entry : pack.palettes)
      EXPECT_TRUE(Palette::locate(Palette::packId(pack.name, entry.name))) << entry.name;
  // The second pack holds the first one's palettes in reverse colour order, entry by entry.
  for (size_t at = 0; at < packs[0].palettes.size(); ++at)
    EXPECT_EQ(Palette::ramp(Palette::packId(packs[0].name, packs[0].palettes[at].name)),
              Palette::swatch(Palette::packId(packs[1].name, packs[1].palettes.at(at).name)));
  for (const PaletteCategory& category : Palette::categories()) EXPECT_FALSE(category.palettes.empty()) << category.key;
}

}  // namespace
}  // namespace kirvane
