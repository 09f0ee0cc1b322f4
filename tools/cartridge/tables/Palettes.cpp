// The colours of data/palettes.txt.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t SHADES = 4;

// RRGGBB, brought down to 5 bits a channel with red lowest.
int colorWord(const Line& row, size_t at) {
  int color = row.numberIn("$" + row.word(at), 0, 0xFFFFFF);
  auto channel = [&](int shift) { return ((color >> shift & 0xFF) * 31 + 127) / 255; };
  return channel(16) | channel(8) << 5 | channel(0) << 10;
}

}  // namespace

void writePalettes(Build& build) {
  std::vector<Section> rows = rowsOf(sectionNamed(build.sources.read("data/palettes.txt"), "palettes"));
  Bank& bank = build.cartridge.bank(banks::RULES).table(tables::COLOR_PALETTES);
  for (const Section* palette : build.ids.palettes.match(rows)) {
    for (size_t shade = 1; shade <= SHADES; shade++) bank.word(colorWord(palette->heading, shade));
  }
  build.manifest.set("paletteOrder"_n, listOf(build.ids.palettes.names()));
}

}  // namespace kirvane::cartridge
