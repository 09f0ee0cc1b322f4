#pragma once
#include <array>

#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

// What the titles of all editions are made with. Their colours go by regions of the screen and not by tiles, so they
// are put together in greys and kept in colour, with a grey twin for the modes without any.
namespace kirvane::gen2::stages {

using Shades = std::array<Pixel, 4>;  // what each of the four becomes
inline constexpr Shades GREYS = std::to_array(ImageWriter::SHADES);

PixelData colorize(PixelData greys, const std::function<Shades(int column, int row)>& shadesOfCell);
PixelData colorize(PixelData greys, const Shades& shades);
PixelData cutOut(const PixelData& image, ImageWriter::Area area);

// Saves "title/NAME.png" and "title/NAME_gray.png", and gives their paths.
struct TitleTwins {
  std::string colored, gray;
};
TitleTwins saveTwins(const RomExtractorGen2& in, const std::string& name, const PixelData& colored,
                     const PixelData& gray);

// Writes the notice's glyphs as they are and as a card, and sets `copyright` and `copyrightSplash`.
struct CopyrightCard {
  int tiles;
  std::vector<int> lines[3];  // the first glyph is 0x60
  Shades shades;
};
void extractCopyright(const RomExtractorGen2& in, const CopyrightCard& card, const Table& title);

}  // namespace kirvane::gen2::stages
