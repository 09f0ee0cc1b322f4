/*
 * Turns pictures into the bytes that a cartridge stores: plain tiles with one or two bits a pixel,
 * colour words, and a compressed form for squares. Compression splits the picture into two planes
 * of bits, may replace the second by its difference from the first, and keeps only changes along
 * the rows, so that even areas become runs of zeros with short codes. Without a given coding all
 * six are tried and the shortest result is kept.
 */
#include "PictureFormats.h"

#include <algorithm>
#include <bit>

namespace kirvane::cartridge {
namespace {

// The side is written into four bits, once for each direction.
constexpr int LARGEST_SIDE = 15;
constexpr int HIGH_BIT = 1;

uint8_t rowOfTile(const Picture& picture, int left, int y, int bit) {
  uint8_t row = 0;
  // The leftmost pixel ends up in the highest bit: ink at both ends of a row gives 0x81.
  for (int x = left; x < left + TILE_PIXELS; x++) row = row << 1 | (picture.at(x, y) >> bit & 1);
  return row;
}

Bytes tilesOf(const Picture& picture, TileOrder order, std::initializer_list<int> bits) {
  int across = picture.width / TILE_PIXELS, down = picture.height / TILE_PIXELS;
  Bytes bytes;
  for (int tile = 0; tile < across * down; tile++) {
    // In a picture of 2 by 3 tiles, tile 4 is the left one of the third row by rows, and the right
    // one of the second row by columns.
    int left = (order == TileOrder::rows ? tile % across : tile / down) * TILE_PIXELS;
    int top = (order == TileOrder::rows ? tile / across : tile % down) * TILE_PIXELS;
    for (int y = top; y < top + TILE_PIXELS; y++) {
      for (int bit : bits) bytes.push_back(rowOfTile(picture, left, y, bit));
    }
  }
  return bytes;
}

class BitWriter {
 public:
  // Writes the highest bit first and opens a new byte after eight, so the last byte is filled up
  // with zeros.
  void put(unsigned value, int count) {
    for (int bit = count - 1; bit >= 0; bit--, written_++) {
      if (written_ % 8 == 0) bytes_.push_back(0);
      bytes_.back() |= (value >> bit & 1) << (7 - written_ % 8);
    }
  }
  const Bytes& bytes() const { return bytes_; }

 private:
  Bytes bytes_;
  size_t written_ = 0;
};

// A plane is a picture whose shades are 0 and 1.
Picture planeOf(Picture picture, int bit) {
  for (uint8_t& shade : picture.shades) shade = shade >> bit & 1;
  return picture;
}

Picture difference(Picture plane, const Picture& other) {
  for (size_t at = 0; at < plane.shades.size(); at++) plane.shades[at] ^= other.shades[at];
  return plane;
}

// Keeps only where the colour changes along each row, which turns areas into zeros.
Picture filtered(const Picture& plane) {
  Picture changes = plane;
  for (int y = 0; y < plane.height; y++) {
    // Compares with the untouched plane, not with the changes made so far: 0 1 1 1 0 becomes 0 1 0
    // 0 1. The first pixel of a row stays as it is.
    for (int x = 1; x < plane.width; x++) changes.shades[y * plane.width + x] ^= plane.at(x - 1, y);
  }
  return changes;
}

// Splits the length plus one into a power of two and a rest. For 5 that is 4 + 2: the width 2 is
// told by "10", the rest by "10" again. The length must be at least 1.
void putZeroRun(BitWriter& out, unsigned length) {
  int width = std::bit_width(length + 1) - 1;
  out.put((1u << width) - 2, width);
  out.put(length + 1 - (1u << width), width);
}

// Goes down strips two pixels wide, over the full height. The first bit tells whether ink or a run
// of zeros comes first; after that the two take turns.
void putPlane(BitWriter& out, const Picture& plane) {
  Bytes pairs;
  for (int x = 0; x < plane.width; x += 2) {
    for (int y = 0; y < plane.height; y++) pairs.push_back(plane.at(x, y) << 1 | plane.at(x + 1, y));
  }
  out.put(pairs.front() != 0, 1);
  for (auto at = pairs.begin(); at != pairs.end();) {
    auto ink = std::find_if(at, pairs.end(), [](uint8_t pair) { return pair != 0; });
    if (ink != at) putZeroRun(out, ink - at);
    for (at = ink; at != pairs.end() && *at != 0; at++) out.put(*at, 2);
    // This empty pair only ends the ink. The run that follows counts it among its zeros again, and
    // at the end of the plane none is written.
    if (at != pairs.end()) out.put(0, 2);
  }
}

}  // namespace

Bytes twoBitTiles(const Picture& picture, TileOrder order) {
  return tilesOf(picture, order, {0, HIGH_BIT});
}

Bytes oneBitTiles(const Picture& picture) {
  return tilesOf(picture, TileOrder::rows, {HIGH_BIT});
}

int colorWord(const Line& row, size_t at) {
  int color = row.numberIn("$" + row.word(at), 0, 0xFFFFFF);
  // Rounds to the nearest step: 0x80 becomes 16. FF8000 thus gives 31 | 16 << 5 = 0x21F.
  auto channel = [&](int shift) { return ((color >> shift & 0xFF) * 31 + 127) / 255; };
  return channel(16) | channel(8) << 5 | channel(0) << 10;
}

Bytes compressPicture(const Picture& picture, PictureCoding coding) {
  int side = picture.width / TILE_PIXELS;
  if (picture.width != picture.height || picture.width % TILE_PIXELS != 0 || side < 1 || side > LARGEST_SIDE) {
    throw Error("only a square of 1 to 15 tiles can be compressed");
  }
  Picture first = planeOf(picture, coding.highPlaneFirst), second = planeOf(picture, !coding.highPlaneFirst);
  if (coding.mode != 0) second = difference(second, first);

  BitWriter out;
  out.put(side << 4 | side, 8);
  out.put(coding.highPlaneFirst, 1);
  putPlane(out, filtered(first));
  // Mode 0 is written as "0", mode 1 as "10" and mode 2 as "11", between the two planes.
  out.put(coding.mode != 0, 1);
  if (coding.mode != 0) out.put(coding.mode == 2, 1);
  putPlane(out, coding.mode == 1 ? second : filtered(second));
  return out.bytes();
}

Bytes compressPicture(const Picture& picture) {
  Bytes shortest;
  for (bool highPlaneFirst : {false, true}) {
    for (int mode : {0, 1, 2}) {
      Bytes bytes = compressPicture(picture, {highPlaneFirst, mode});
      // On a tie the earlier coding stays, which keeps the result the same from run to run.
      if (shortest.empty() || bytes.size() < shortest.size()) shortest = std::move(bytes);
    }
  }
  return shortest;
}

}  // namespace kirvane::cartridge
