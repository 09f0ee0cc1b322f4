/*
 * Saves the letters and the text box tiles as two pictures, then writes the module "font" with
 * their paths and the manifest's character map.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

void extractFont(const RomExtractor& in) {
  // At one bit per pixel a letter takes 8 bytes, and 128 letters fill 8 rows of 16.
  const PixelData letters = ImageWriter::decode1bpp(in.table(tables::FONT, 128 * 8), 128, 64);
  const std::string image = in.save(ImageWriter::inked(letters), "fonts/font.png");
  in.tick(1, 2);

  PixelData frames = in.sheet(tables::TEXT_BOX_TILES, 128, 16);
  // Replaces the first two tiles of the sheet, so it has to come before the picture is inked and
  // saved.
  ImageWriter::blit(frames, in.sheet(tables::CATALOGUE_FRAME_TILES, 16, 8), 0, 0);
  const std::string imageExtra = in.save(ImageWriter::inked(frames), "fonts/font_extra.png");
  in.write("font", Table::make({
                       {"source"_n, formatText("ROM:%s, %s, %s", tables::FONT, tables::TEXT_BOX_TILES,
                                               tables::CATALOGUE_FRAME_TILES)},
                       {"image"_n, image},
                       {"imageExtra"_n, imageExtra},
                       {"mainBase"_n, 0x80},
                       {"extraBase"_n, 0x60},
                       {"glyphsPerRow"_n, 16},
                       {"charmap"_n, in.manifest().fontCharmap()},
                   }));
  in.tick(2, 2);
}

}  // namespace kirvane::stages
