/*
 * Checks the conversion of tile bytes into pixels and the drawing steps that work on them.
 * Pictures are mostly spelled as rows of characters, so that expected results can be read
 * directly.
 */
#include "import/ImageWriter.h"

#include <gtest/gtest.h>

#include "support/Raised.h"

namespace kirvane {
namespace {

using Backdrop = ImageWriter::Backdrop;

// A digit is an index into SHADES and a space is a clear pixel. The first row sets the width for
// the rest.
PixelData drawn(const std::vector<std::string>& rows) {
  PixelData image(rows[0].size(), rows.size());
  for (int y = 0; y < image.height(); y++)
    for (int x = 0; x < image.width(); x++)
      image.set(x, y, rows[y][x] == ' ' ? ImageWriter::CLEAR : ImageWriter::SHADES[rows[y][x] - '0']);
  return image;
}

TEST(ImageWriter, DecodesTilesIntoExactGreys) {
  Bytes tiles(64);
  // The two bytes are the low and high bit of each pixel: 1010 and 1100 give 3, 2, 1, 0 from the
  // left.
  tiles[16 + 2] = 0b1010'0000;  // the second row of the upper right tile
  tiles[16 + 3] = 0b1100'0000;
  const PixelData image = ImageWriter::decode2bpp(tiles, 16, 16, Backdrop::transparent);
  const Pixel expected[] = {{0, 0, 0, 255}, {85, 85, 85, 255}, {170, 170, 170, 255}, {255, 255, 255, 0}};
  for (int x = 0; x < 4; x++) EXPECT_EQ(image.at(8 + x, 1), expected[x]);
  EXPECT_EQ(ImageWriter::decode2bpp(tiles, 16, 16).at(0, 0), ImageWriter::WHITE);
  EXPECT_EQ(ImageWriter::decode1bpp(tiles, 32, 16).at(18, 2), ImageWriter::BLACK);
  EXPECT_EQ(raised([] { ImageWriter::decode2bpp(Bytes(31), 16, 8); }), "2bpp payload is 31 bytes, expected 32");
  EXPECT_EQ(raised([] { ImageWriter::decode1bpp(Bytes(12), 12, 8); }), "1bpp dimensions must be tile-aligned: 12x8");
}

// The 0 enclosed by 3, 3, 3 and 1 stays, although white touches it diagonally.
TEST(ImageWriter, ClearsOnlyTheWhiteThatReachesTheBorder) {
  EXPECT_EQ(ImageWriter::matteColor0(drawn({"003000", "030301", "001000"})), drawn({"  3   ", " 303 1", "  1   "}));
}

// Mirrored, "1 2" is "2 1". Blitting copies its gap too; stamping skips the gap and drops what
// passes the edge.
TEST(ImageWriter, BlitsEverythingAndStampsOnlyWhatShows) {
  PixelData blitted = drawn({"3333"}), stamped = blitted;
  ImageWriter::blit(blitted, drawn({"1 2"}), 1, 0, ImageWriter::Mirror::yes);
  ImageWriter::stamp(stamped, drawn({"1 2"}), 2, 0, ImageWriter::Mirror::yes);
  EXPECT_EQ(blitted, drawn({"32 1"}));
  EXPECT_EQ(stamped, drawn({"3323"}));
  EXPECT_NE(raised([&] { ImageWriter::blit(blitted, drawn({"1 2"}), 2, 0); }), "");
  EXPECT_EQ(ImageWriter::applyTitleObp0(drawn({"0123 "})), drawn({"0003 "}));
}

TEST(ImageWriter, PutsTilesIntoRows) {
  EXPECT_EQ(ImageWriter::columnsToRows(Bytes{0, 1, 2, 3, 4, 5}, 3, 2, 1), (Bytes{0, 2, 4, 1, 3, 5}));
  EXPECT_EQ(ImageWriter::deinterleave(Bytes{0, 1, 2, 3, 4, 5, 6, 7}, 16, 1), (Bytes{0, 2, 1, 3, 4, 6, 5, 7}));
}

}  // namespace
}  // namespace kirvane
