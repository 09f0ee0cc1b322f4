// The first generation's picture format: two planes of one bit a pixel, each told as its changes of colour and stored
// in columns two pixels wide, with the runs of nothing left out.
#include "base/text/Format.h"
#include "import/Rom.h"

namespace kirvane {

namespace {

constexpr int LONGEST_RUN_PREFIX = 15;

class BitReader {
 public:
  explicit BitReader(ByteView bytes) : bytes_(bytes) {}
  int read(int count) {
    int value = 0;
    for (; count > 0; count--, at_++) {
      if (at_ / 8 >= bytes_.size()) throw Error("compressed picture ended unexpectedly");
      value = value << 1 | (bytes_[at_ / 8] >> (7 - at_ % 8) & 1);
    }
    return value;
  }

 private:
  ByteView bytes_;
  size_t at_ = 0;
};

// Counts the 1 bits before the first 0, then reads one bit more than that as a number to add to a
// base. The bits 1 0 0 1 give ones = 1, so 3 + 1 = 4 groups; the shortest run, 0 0, is 1. The
// limit on the prefix keeps the shift and the sum within an int.
int zeroRun(BitReader& bits) {
  int ones = 0;
  while (bits.read(1))
    if (++ones > LONGEST_RUN_PREFIX) throw Error("invalid compressed picture zero run");
  return (2 << ones) - 1 + bits.read(ones + 1);
}

// A plane lies in strips eight pixels wide, each from top to bottom.
Bytes fillPicPlane(BitReader& bits, int side) {
  const int rows = 8 * side, groups = 4 * side * rows;
  Bytes plane(side * rows);
  int group = 0;
  // The first bit tells whether the plane opens with data or with a run; after that they take
  // turns. A run may count past the end, which just ends the loop.
  for (bool data = bits.read(1); group < groups; data = !data) {
    if (!data) {
      group += zeroRun(bits);
      continue;
    }
    for (; group < groups; group++) {
      const int pair = bits.read(2), column = group / rows;
      // A pair of zeros ends the data and is not itself a group: the run that follows counts all
      // the empty ones.
      if (pair == 0) break;
      // With side 5 there are 40 rows, so group 170 is column 4, row 10: strip 1, byte 50, the top
      // two bits.
      plane[column / 4 * rows + group % rows] |= pair << (6 - 2 * (column % 4));
    }
  }
  return plane;
}

// A set bit means that the colour changes at this pixel, so 0x48 becomes 0x70. The colour starts
// at 0 in each row and is carried from strip to strip, which is why the strips are the inner loop.
void unfilterPicPlane(Bytes& plane, int side) {
  for (int row = 0; row < 8 * side; row++) {
    int colour = 0;
    for (int strip = 0; strip < side; strip++) {
      uint8_t& changes = plane[strip * 8 * side + row];
      int pixels = 0;
      for (int bit = 7; bit >= 0; bit--) {
        colour ^= changes >> bit & 1;
        pixels |= colour << bit;
      }
      changes = static_cast<uint8_t>(pixels);
    }
  }
}

// The planes hold their tiles column by column, the result has them row by row, each as eight
// pairs of a low and a high byte.
Bytes tilesInRows(const Bytes& low, const Bytes& high, int side) {
  Bytes tiles;
  for (int y = 0; y < side; y++)
    for (int x = 0; x < side; x++)
      for (int row = 0; row < 8; row++) {
        const int at = (x * side + y) * 8 + row;
        tiles.insert(tiles.end(), {low[at], high[at]});
      }
  return tiles;
}

}  // namespace

Rom::Picture Rom::decompressPic(ByteView stream) {
  BitReader bits(stream);
  const int side = bits.read(4), height = bits.read(4);
  if (side == 0 || side != height)
    throw Error(formatText("compressed picture is not a non-empty square (%dx%d)", side, height));
  const bool highFirst = bits.read(1);
  Bytes first = fillPicPlane(bits, side);
  // The mode lies between the two planes, and its second bit is there only if the first is set, so
  // the reads must keep this order.
  const int mode = bits.read(1) ? 1 + bits.read(1) : 0;
  Bytes second = fillPicPlane(bits, side);

  unfilterPicPlane(first, side);
  if (mode != 1) unfilterPicPlane(second, side);
  // In modes 1 and 2 the second plane holds differences from the first one's finished pixels, so
  // the first must be unfiltered by now.
  if (mode != 0)
    for (size_t at = 0; at < second.size(); at++) second[at] ^= first[at];
  return {highFirst ? tilesInRows(second, first, side) : tilesInRows(first, second, side), side};
}

}  // namespace kirvane
