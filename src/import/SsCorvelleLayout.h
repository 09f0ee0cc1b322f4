#pragma once
#include "base/Value.h"

namespace kirvane {

// The cabins of the cruise ship's first deck all lie on one map, in another order than their doors in the corridor,
// which shows as soon as more of a map is in view than the handheld had room for.
class SsCorvelleLayout {
 public:
  // Joins the doors, from left to right, to the cabins, row by row. Maps without the ship stay as they are.
  static void apply(const Table& maps);
};

}  // namespace kirvane
