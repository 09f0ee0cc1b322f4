/*
 * Pairs the warps between the two maps by place: both lists are sorted by y, then x, and the warps
 * at the same index get each other's number as `destWarp`.
 */
#include "import/SsCorvelleLayout.h"

namespace kirvane {

namespace {

constexpr auto CORRIDOR = "SS_CORVELLE_CORRIDOR", CABINS = "SS_CORVELLE_CABINS";

struct Door {
  std::pair<int, int> rowAndColumn;
  int number;
  Table warp;
};

std::vector<Door> doors(const Table& maps, const char* from, const char* to) {
  const Table warps = maps.table(Value(from)).table("warps"_n);
  std::vector<Door> found;
  // The number is the warp's place in its map's own list, counted from 1. It is kept before
  // sorting, because `destWarp` refers to that place and not to the sorted one.
  for (int number = 1; number <= warps.length(); number++) {
    const Table warp = warps.table(number);
    if (warp.get("destMap"_n).text() == to)
      found.push_back({{warp.get("y"_n).integer(), warp.get("x"_n).integer()}, number, warp});
  }
  std::ranges::sort(found, {}, &Door::rowAndColumn);
  return found;
}

}  // namespace

void SsCorvelleLayout::apply(const Table& maps) {
  std::vector<Door> outside = doors(maps, CORRIDOR, CABINS), inside = doors(maps, CABINS, CORRIDOR);
  if (outside.size() != inside.size()) return;  // another ship than the one we know
  for (size_t at = 0; at < outside.size(); at++) {
    outside[at].warp.set("destWarp"_n, inside[at].number);
    inside[at].warp.set("destWarp"_n, outside[at].number);
  }
}

}  // namespace kirvane
