#include "import/gen2/scenes/TitleArt.h"

namespace kirvane::gen2::stages {

PixelData colorize(PixelData greys, const std::function<Shades(int column, int row)>& shadesOfCell) {
  for (int y = 0; y < greys.height(); y++)
    for (int x = 0; x < greys.width(); x++) {
      const Pixel grey = greys.at(x, y);
      const int shade = 3 - grey.red / ImageWriter::SHADES[2].red;
      greys.set(x, y, grey.alpha == 0 ? Pixel{0, 0, 0, 0} : shadesOfCell(x / 8, y / 8)[shade]);
    }
  return greys;
}

PixelData colorize(PixelData greys, const Shades& shades) {
  return colorize(std::move(greys), [&](int, int) { return shades; });
}

PixelData cutOut(const PixelData& image, ImageWriter::Area area) {
  PixelData part = ImageWriter::blank(area.width, area.height);
  ImageWriter::blit(part, image, 0, 0, area);
  return part;
}

TitleTwins saveTwins(const RomExtractorGen2& in, const std::string& name, const PixelData& colored,
                     const PixelData& gray) {
  return {in.save(colored, "title/" + name + ".png"), in.save(gray, "title/" + name + "_gray.png")};
}

void extractCopyright(const RomExtractorGen2& in, const CopyrightCard& card, const Table& title) {
  constexpr int FIRST_GLYPH = 0x60, LEFT = 16, TOP = 56;
  const TileSet glyphs(in.table("CopyrightGFX", card.tiles * TILE_BYTES), Backdrop::opaque);
  PixelData screen = ImageWriter::blank(8 * SCREEN_COLUMNS, 8 * SCREEN_ROWS, ImageWriter::WHITE);
  for (int line = 0; line < std::ssize(card.lines); line++)
    for (int at = 0; at < count(card.lines[line]); at++)
      glyphs.draw(screen, card.lines[line][at] - FIRST_GLYPH, LEFT + 8 * at, TOP + 8 * line);
  add(title, {{"copyright"_n, copySheet(in, "CopyrightGFX", {"title/copyright.png", card.tiles, card.tiles})},
              {"copyrightSplash"_n, in.save(colorize(screen, card.shades), "title/copyright_splash.png")}});
}

}  // namespace kirvane::gen2::stages
