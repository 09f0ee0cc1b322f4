/*
 * Frees the two lowest rows of each pose by deleting one row at a time and moving what lies below
 * it up. Rows are judged over all poses at once and deleted from all alike, so the poses keep
 * lining up.
 */
#include "Feet.h"

#include <algorithm>

namespace kirvane::cartridge {
namespace {

constexpr int FREE_ROWS = 2;

// In all poses together.
int pixelsThat(const Picture& poses, int row, bool (*holds)(const Picture& poses, int x, int y)) {
  int found = 0;
  for (int y = row; y < poses.height; y += poses.width)
    for (int x = 0; x < poses.width; x++) found += holds(poses, x, y);
  return found;
}

bool isFree(const Picture& poses, int row) {
  return pixelsThat(poses, row, [](const Picture& drawn, int x, int y) { return drawn.at(x, y) != 0; }) == 0;
}

int changesAt(const Picture& poses, int row) {
  return pixelsThat(poses, row,
                    [](const Picture& drawn, int x, int y) { return drawn.at(x, y) != drawn.at(x, y - 1); });
}

int spareRow(const Picture& poses) {
  if (isFree(poses, 0)) return 0;
  // The top row has none above it to compare with, so the search starts at the second. Of equal
  // rows the uppermost is taken.
  int spare = 1;
  for (int row = 2; row < poses.width; row++)
    if (changesAt(poses, row) < changesAt(poses, spare)) spare = row;
  return spare;
}

}  // namespace

void liftFeet(Picture& poses) {
  const int side = poses.width;
  for (int free = 0; free < FREE_ROWS; free++) {
    if (isFree(poses, side - 1 - free)) continue;
    const int spare = spareRow(poses);
    for (auto pose = poses.shades.begin(); pose != poses.shades.end(); pose += side * side) {
      const auto last = pose + side * (side - 1);
      // The rows overlap, but the target begins before the source, so a forward copy reads each
      // row before overwriting it.
      std::copy(pose + side * (spare + 1), last + side, pose + side * spare);
      std::fill_n(last, side, 0);
    }
  }
}

}  // namespace kirvane::cartridge
