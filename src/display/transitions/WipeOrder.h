#pragma once
#include <string>
#include <vector>

#include "base/Value.h"
#include "host/Geometry.h"

namespace kirvane {

struct WipeCell {
  int x = 0, y = 0;
  bool operator==(const WipeCell&) const = default;
};

// The order in which a battle wipe blackens the tiles of a grid.
class WipeOrder {
 public:
  static constexpr Size CLASSIC_GRID{20, 18};
  // On the classic grid it is the `order` of the style's record, else the cartridge's own walk, which leaves some
  // tiles out. On any other it is that figure over all tiles. Null for styles that are not drawn tile by tile. Good
  // until the next call.
  static const std::vector<WipeCell>* gridOrder(const std::string& style, Size grid, const Table& data = {});
  static void forget();  // whenever the mods go: the records may be others
  static int inwardWalkLength();
};

}  // namespace kirvane
