// The builder and the import were written from two ends: each picture that one stores, the other must find.
#include <gmock/gmock.h>

#include "Imported.h"
#include "base/text/Ascii.h"
#include "gen2/Gallery.h"
#include "host/graphics/PixelData.h"

namespace kirvane::cartridge::gen2 {
namespace {

// Both sides are brought to shades from 0 for white to 3 for black: the gallery draws from the
// sources, and greyFile() reads what the import wrote.
class PicturesComeBack : public EachEdition {
 protected:
  // Empty when there is no such file. What is transparent counts as white.
  Picture greyFile(const std::string& name) const {
    const Result<PixelData> image = PixelData::decode(imported.file("assets/generated/" + name + ".png"));
    if (!image) return {};
    Picture picture{image->width(), image->height()};
    for (Pixel pixel : image->pixels()) picture.shades.push_back(pixel.alpha == 0 ? 0 : 3 - pixel.red / 85);
    return picture;
  }

  // Replaces each shade by the entry at its index, so {0, 2, 1, 3} swaps the two middle ones and
  // {0, 0, 3, 3} leaves only white and black.
  static Picture reshaded(Picture picture, std::array<uint8_t, 4> shades) {
    for (uint8_t& shade : picture.shades) shade = shades[shade];
    return picture;
  }

  Gallery gallery{sources};
};

TEST_P(PicturesComeBack, UnderTheirOwnNames) {
  std::set<std::string> names;
  for (const Section& section : sources.readAll("gen2/pictures")) {
    // A section is usually named after its picture. A shared one holds a picture per line, so its
    // lines supply the names, and the set drops those that occur twice.
    if (section.name() != "shared") names.insert(section.name());
    for (const Line& line : section.name() == "shared" ? section.lines : std::vector<Line>())
      names.insert(section.heading.size() == 1 ? line.word(0) : "battle/back/" + lowerCase(line.word(0)));
  }
  // These come back only as a part of something, or in colour.
  const auto isPart = testing::MatchesRegex(
      "(title|scenes|parts|footprints|moves|battle/anim)/.*|trade/arrow_.*|.*/glyphid|tilesets/lava|fonts/"
      "(font_extra|solid|up_arrow|phone)");
  for (const std::string& name : names) {
    if (testing::Value(name, isPart)) continue;
    // Two of the editions store this picture under another file name; belmire keeps the name from
    // the sources.
    const bool isDovin = name == "intro/toval" && GetParam() != std::string("belmire");
    // Cutting off five characters keeps the slash, so "icons/bug" becomes "icons/gen2/bug".
    const Picture found = greyFile(isDovin                      ? "intro/dovin"
                                   : name.starts_with("icons/") ? "icons/gen2" + name.substr(5)
                                                                : name);
    // Reported without ending the test, so that the remaining names are still compared.
    if (found.width == 0) {
      ADD_FAILURE() << "there is no " << name;
      continue;
    }
    const bool isRoof = name.starts_with("tilesets/roofs/");
    // A sheet can be laid out in various widths, so the gallery is asked for as many tiles across
    // and down as the file has.
    Picture drawn =
        isRoof ? gallery.drawn(name) : gallery.sheet(name, found.width / TILE_PIXELS, found.height / TILE_PIXELS);
    if (isRoof) {
      // A roof is drawn as a square but comes back as a single row of tiles. The copy of the found
      // picture only supplies the size; the drawn rows are then pasted over it side by side. With
      // a square 24 pixels wide, they land at 0, 24 and 48.
      const Picture square = std::exchange(drawn, found);
      for (int row = 0; row < 3; row++)
        paste(drawn, square.part(0, row * TILE_PIXELS, square.width, TILE_PIXELS), row * square.width, 0);
    }
    // Letters have only two shades in the file, so the drawn ones are reduced to white and black
    // first.
    const bool isInk = name.starts_with("fonts/font");
    EXPECT_TRUE(found == (isInk ? reshaded(drawn, {0, 0, 3, 3}) : drawn)) << name;
  }
}

TEST_P(PicturesComeBack, AsLettersCarvedIntoOneBody) {
  const Picture body = gallery.drawn("battle/front/glyphid");
  std::set<std::vector<uint8_t>> forms;
  for (char letter = 'a'; letter <= 'z'; letter++) {
    const Picture front = greyFile(std::string("battle/front/glyphid_") + letter);
    // Has to come before the comparison, which cuts a part as wide as the body out of the front.
    ASSERT_EQ(front.width, body.width) << letter;
    // Only the top 16 rows are shared by all the letters; below them each has its own shape.
    EXPECT_TRUE(front.part(0, 0, body.width, 16) == body.part(0, 0, body.width, 16)) << letter;
    forms.insert(front.shades);
    forms.insert(greyFile(std::string("battle/back/glyphid_") + letter).shades);
  }
  // The set keeps equal pictures once, so 52 entries mean that no two of the 26 fronts and 26
  // backs are alike.
  EXPECT_EQ(forms.size(), 2u * 26);
}

// Letters stand right beside a frame's sides, and right below its top.
TEST_P(PicturesComeBack, AsFramesThatLeaveLettersRoom) {
  // Each style takes one row of tiles in the sheet, and these are columns within that row.
  constexpr int TOP = 1, SIDE = 3, STYLES = 8;  // of the tiles of each frame
  const Picture frames = greyFile("fonts/frames");
  for (int style = 0; style < STYLES; style++)
    for (int along = 0; along < TILE_PIXELS; along++)
      for (const int free : {0, 1, TILE_PIXELS - 2, TILE_PIXELS - 1}) {
        // In the top tile, pixel rows 0, 1, 6 and 7 must be white, which leaves rows 2 to 5 for
        // the line. The side tile is checked the same way by columns.
        EXPECT_EQ(frames.at(TOP * TILE_PIXELS + along, style * TILE_PIXELS + free), 0) << "frame " << style + 1;
        EXPECT_EQ(frames.at(SIDE * TILE_PIXELS + free, style * TILE_PIXELS + along), 0) << "frame " << style + 1;
      }
}

TEST_P(PicturesComeBack, AsTitles) {
  const std::string edition = GetParam();
  // Puts the numbered files of an animation, counted from 1, below one another, as the drawing has
  // them. Shades are stored row by row, so appending them is enough as long as all the frames are
  // equally wide.
  const auto frames = [&](const std::string& stem, int count) {
    Picture all;
    for (int frame = 1; frame <= count; frame++) {
      const Picture one = greyFile("title/" + stem + std::to_string(frame) + "_gray");
      all = {one.width, all.height + one.height, all.shades};
      all.shades.insert(all.shades.end(), one.shades.begin(), one.shades.end());
    }
    return all;
  };
  if (edition == "belmire") {
    // The logo is only a part of the screen, a strip 56 pixels high that starts 24 pixels from the
    // top.
    EXPECT_TRUE(greyFile("title/belmire_screen_gray").part(0, 24, 160, 56) == gallery.drawn("title/belmire_logo"));
    EXPECT_TRUE(greyFile("title/belmire_gem_gray") == gallery.drawn("title/belmire_gem"));
    EXPECT_TRUE(frames("belmire_nymbrel_", 4) == gallery.drawn("title/belmire_nymbrel"));
    return;
  }
  // The middle shades are swapped between the drawing and the file.
  EXPECT_TRUE(greyFile("title/title_screen_gray") == reshaded(gallery.drawn("title/screen"), {0, 2, 1, 3}));
  EXPECT_TRUE(frames("pyrrow_", edition == "orvo" ? 5 : 4) == reshaded(gallery.drawn("title/creature"), {0, 0, 3, 3}));
}

TEST_P(PicturesComeBack, AsScenesOfTilesAndTheirMaps) {
  for (auto [scene, sheet, map] : {std::tuple{"scenes/cabinet", "slots/orvo_slots_1", "slots/orvo_slots"},
                                   {"scenes/card_table", "card_flip/card_flip_1", "card_flip/card_flip"}}) {
    const Picture drawn = gallery.drawn(scene), tiles = greyFile(sheet);
    // One byte for each cell of the scene, which is the number of a tile in the sheet.
    const std::string cells = imported.file(std::string("assets/generated/") + map + ".tilemap");
    const int across = drawn.width / TILE_PIXELS, sheetAcross = tiles.width / TILE_PIXELS;
    // Starts out white in the size of the drawing, so cells that the map does not fill stay white
    // and show up as a difference.
    Picture laid{drawn.width, drawn.height, std::vector<uint8_t>(drawn.shades.size())};
    // The place in the map gives the target and the byte gives the source. In a scene 20 tiles
    // wide, entry 45 goes to column 5 of row 2; in a sheet 16 tiles wide, byte 18 is taken from
    // column 2 of row 1.
    for (size_t at = 0; at < cells.size(); at++) {
      const Picture tile = tiles.part(cells[at] % sheetAcross * TILE_PIXELS, cells[at] / sheetAcross * TILE_PIXELS,
                                      TILE_PIXELS, TILE_PIXELS);
      paste(laid, tile, at % across * TILE_PIXELS, at / across * TILE_PIXELS);
    }
    EXPECT_TRUE(laid == drawn) << scene;
  }
  const Picture symbols = gallery.drawn("parts/symbols");
  EXPECT_TRUE(greyFile("slots/orvo_slots_2").part(0, 0, symbols.width, symbols.height) == symbols);
}

TEST_P(PicturesComeBack, AsPosesWhereFrontsMove) {
  for (const std::string species : {"bramblit", "fernyx", "glubbo"}) {
    const Picture sheet = greyFile("battle/anim/" + species);
    // Checks both directions: belmire must have the file, and the other editions must not.
    ASSERT_EQ(sheet.width > 0, GetParam() == std::string("belmire")) << species;
    if (sheet.width == 0) continue;
    // The sheet begins with a square that is not among the drawn poses. If it is 40 wide and 160
    // high, the 120 rows from 40 on are compared.
    EXPECT_TRUE(sheet.part(0, sheet.width, sheet.width, sheet.height - sheet.width) ==
                gallery.drawn("battle/anim/" + species))
        << species;
  }
}

// Numbered tiles show whether both ends agree on the order in which a sheet is stored.
TEST_P(PicturesComeBack, NumberedInTheirOrderWhereNobodyHasDrawnThem) {
  for (auto [name, file] : {std::pair{"voskdex/question_mark", ""},
                            {"pack/pack", ""},
                            {"trade/scene", ""},
                            {"battle/trainers/mellis", ""},
                            {"menu/stats_tiles", ""}}) {
    const Picture found = greyFile(*file ? file : name);
    // The expected sheet takes its size from the found file, so a missing one must be caught
    // before that.
    ASSERT_GT(found.width, 0) << name;
    EXPECT_TRUE(found == gallery.sheet(name, found.width / TILE_PIXELS, found.height / TILE_PIXELS)) << name;
  }
}

// Runs each test above once per edition, with the name of the edition as its parameter.
INSTANTIATE_TEST_SUITE_P(, PicturesComeBack, SECOND_GENERATION);

}  // namespace
}  // namespace kirvane::cartridge::gen2
