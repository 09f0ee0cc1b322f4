/*
 * Checks PixelData on three sides: PNG bytes going out and in, broken or oversized pictures being
 * refused, and pasting being clipped. Apart from the round trip, the PNG data is spelled out by
 * hand, so that it can claim or contain what encodePng would not write.
 */
#include "host/graphics/PixelData.h"

#include <gtest/gtest.h>

namespace kirvane {
namespace {

using namespace std::literals;

TEST(PixelData, ComesBackFromPngAsItWas) {
  PixelData picture(3, 2, {1, 2, 3, 0});
  picture.set(2, 1, {200, 100, 50, 128});
  const std::string png = picture.encodePng();
  EXPECT_EQ(PixelData::decode(png).valueOr({}), picture);
  // Signature and header chunk take up 33 bytes, so this cut leaves a whole header and just twelve
  // bytes of what follows.
  EXPECT_FALSE(PixelData::decode(png.substr(0, 45)));
  EXPECT_FALSE(PixelData::decode("no picture at all"));
}

TEST(PixelData, RefusesASizeBeforeItTakesTheMemory) {
  const auto claiming = [](std::string_view header, size_t bytes) {
    const std::string start = "\x89PNG\r\n\x1a\n\0\0\0\x0dIHDR"s + std::string(header) + "\0\0\0\x0bIDAT"s;
    return PixelData::decode(start + std::string(bytes - start.size(), 0)).message();
  };
  const auto colours4096 = "\x00\x00\x10\x00\x00\x00\x10\x00\x08\x06\x00\x00\x00\xf2\xa3\x24\x17"sv;
  const auto ink16384 = "\x00\x00\x40\x00\x00\x00\x40\x00\x01\x00\x00\x00\x00\x81\xb3\x2d\x29"sv;
  // 68 bytes fail because they are too few for the claimed size, 40000 because of the pixel count.
  EXPECT_EQ(claiming(colours4096, 68), "could not decode the picture: the file is too short for its size");
  EXPECT_EQ(claiming(ink16384, 40000), "could not decode the picture: it has too many pixels");
}

TEST(PixelData, KeepsTheShadesOfAGreyPictureWhateverItsGamma) {
  // Four shades at two bits each, with a gamma of 1 and white transparent.
  const auto picture = PixelData::decode(
      "\x89\x50\x4e\x47\x0d\x0a\x1a\x0a\x00\x00\x00\x0d\x49\x48\x44\x52\x00\x00\x00\x04\x00\x00\x00\x01\x02\x00\x00"
      "\x00\x00\x96\xe7\x48\xb0\x00\x00\x00\x04\x67\x41\x4d\x41\x00\x01\x86\xa0\x31\xe8\x96\x5f\x00\x00\x00\x02\x74"
      "\x52\x4e\x53\x00\x03\xef\x9a\x9c\x82\x00\x00\x00\x0a\x49\x44\x41\x54\x78\x9c\x63\x90\x06\x00\x00\x1d\x00\x1c"
      "\x8e\xf4\xf5\x21\x00\x00\x00\x00\x49\x45\x4e\x44\xae\x42\x60\x82"sv);
  ASSERT_TRUE(picture) << picture.message();
  // Two bits give steps of 255 / 3 = 85, so shade 1 must read exactly 85 and shade 3 is the
  // transparent white.
  EXPECT_EQ(picture->at(1, 0), (Pixel{85, 85, 85, 255}));
  EXPECT_EQ(picture->at(3, 0), (Pixel{255, 255, 255, 0}));
}

TEST(PixelData, PastesOnlyWhatLiesInBothPictures) {
  const Pixel red{255, 0, 0}, blue{0, 0, 255};
  PixelData picture(3, 3, blue), expected = picture;
  // Source pixel (x, y) lands on (x - 1, y + 2), so of the four only (1, 0) falls inside, on (0,
  // 2).
  picture.paste(PixelData(2, 2, red), -1, 1, 0, -1, 9, 9);
  expected.set(0, 2, red);
  EXPECT_EQ(picture, expected);
}

}  // namespace
}  // namespace kirvane
