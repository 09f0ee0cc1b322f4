#include "PictureFormats.h"

#include <gtest/gtest.h>

#include <random>

#include "import/Rom.h"

namespace kirvane::cartridge {
namespace {

// So many pixels of a hundred get a random shade.
Picture speckled(int side, int density, uint8_t ground) {
  std::mt19937 random(side);
  Picture picture{side * TILE_PIXELS, side * TILE_PIXELS};
  for (int left = picture.width * picture.height; left > 0; left--) {
    picture.shades.push_back(static_cast<int>(random() % 100) < density ? random() % 4 : ground);
  }
  return picture;
}

TEST(PictureCompression, IsUndoneByTheImportInEveryCoding) {
  for (const Picture& picture : {speckled(1, 100, 0), speckled(5, 0, 0), speckled(6, 0, 3), speckled(7, 30, 1),
                                 speckled(15, 0, 0), speckled(15, 1, 0), speckled(4, 100, 0)}) {
    for (int coding = 0; coding < 6; coding++) {
      SCOPED_TRACE(std::to_string(picture.width) + " pixels, coding " + std::to_string(coding));
      Rom::Picture read = Rom::decompressPic(compressPicture(picture, {coding >= 3, coding % 3}));
      EXPECT_EQ(read.side * TILE_PIXELS, picture.width);
      EXPECT_TRUE(read.tiles == twoBitTiles(picture));
    }
  }
}

TEST(PictureCompression, StoresTwoEqualPlanesOnce) {
  Picture blackAndWhite = speckled(5, 100, 0);
  for (uint8_t& shade : blackAndWhite.shades) shade = shade % 2 * 3;
  EXPECT_LT(compressPicture(blackAndWhite).size(), compressPicture(blackAndWhite, {}).size() * 6 / 10);
}

TEST(PictureCompression, RefusesWhatTheFormatCannotHold) {
  EXPECT_THROW(compressPicture(speckled(16, 0, 0)), Error);
  EXPECT_THROW(compressPicture(speckled(2, 0, 0).part(0, 0, 16, 8)), Error);
}

}  // namespace
}  // namespace kirvane::cartridge
