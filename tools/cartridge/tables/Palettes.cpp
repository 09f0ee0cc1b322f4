// The colours of data/palettes.txt.
#include "Build.h"
#include "PictureFormats.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t PALETTE_SHADES = 4;

}  // namespace

void writePalettes(Build& build) {
  std::vector<Section> rows = rowsOf(sectionNamed(build.sources.read("data/palettes.txt"), "palettes"));
  Bank& bank = build.cartridge.bank(banks::RULES).table(tables::COLOR_PALETTES);
  // The rows of the file may stand in any order, for match puts them in the order of the numbers.
  // The manifest's list has that order too.
  for (const Section* palette : build.ids.palettes.match(rows)) {
    // Word 0 is the palette's name, so the four colours are words 1 to 4, and a palette takes four
    // words in the table.
    for (size_t shade = 1; shade <= PALETTE_SHADES; shade++) bank.word(colorWord(palette->heading, shade));
  }
  build.manifest.set("paletteOrder"_n, listOf(build.ids.palettes.names()));
}

}  // namespace kirvane::cartridge
