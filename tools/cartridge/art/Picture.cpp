/*
 * Reads drawn rows of characters into shades and cuts rectangles out of pictures. readPicture
 * collects pixel rows into a band, and appendFrames lays the frames of each band below what is
 * there already. The first row sets the width, which all later rows and bands must match.
 */
#include "Picture.h"

#include <algorithm>
#include <utility>

namespace kirvane::cartridge {
namespace {

constexpr std::string_view SHADES = ".:+#";

bool isPixelRow(const Line& line) {
  return std::ranges::all_of(line.text,
                             [](char letter) { return letter == ' ' || SHADES.find(letter) != SHADES.npos; });
}

// Goes through the rows once for each frame: 16 rows with two frames of 16 pixels become a picture
// 16 wide and 32 high.
void appendFrames(Picture& picture, const std::vector<Line>& rows, size_t frames) {
  for (size_t frame = 0; frame < frames; frame++) {
    for (const Line& row : rows) {
      if (row.size() != frames) row.fail("expected " + std::to_string(frames) + " frames side by side");
      const std::string& pixels = row.words[frame];
      if (picture.width == 0) picture.width = pixels.size();
      if (std::ssize(pixels) != picture.width) row.fail("expected " + std::to_string(picture.width) + " pixels");
      for (char pixel : pixels) picture.shades.push_back(SHADES.find(pixel));
      picture.height++;
    }
  }
}

}  // namespace

// The rectangle must lie within the picture; nothing checks it here.
Picture Picture::part(int x, int y, int partWidth, int partHeight) const {
  Picture cut{partWidth, partHeight, {}};
  for (int row = y; row < y + partHeight; row++) {
    auto start = shades.begin() + row * width + x;
    cut.shades.insert(cut.shades.end(), start, start + partWidth);
  }
  return cut;
}

Picture readPicture(const Section& section, std::vector<std::string> otherKeys) {
  otherKeys.push_back("frames");
  Picture picture;
  std::vector<Line> band;
  size_t frames = 1;
  for (const Line& line : section.lines) {
    if (isPixelRow(line)) {
      band.push_back(line);
    } else if (otherKeys[line.choice(0, otherKeys)] == "frames") {
      // The band above this line still has the old number of frames, so it is laid down before the
      // number changes.
      appendFrames(picture, std::exchange(band, {}), frames);
      frames = line.size() - 1;
    }
  }
  // No line "frames" follows the last band, so it is laid down here.
  appendFrames(picture, band, frames);
  if (picture.shades.empty() || picture.width % TILE_PIXELS != 0 || picture.height % TILE_PIXELS != 0) {
    section.heading.fail("a picture is made of whole tiles, 8 pixels each way");
  }
  return picture;
}

}  // namespace kirvane::cartridge
