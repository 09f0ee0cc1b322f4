#pragma once
#include <vector>

#include "host/Geometry.h"

namespace kirvane {

// The triangles, three corners each, of a line of some width through these points. They don't overlap at its bends,
// so a translucent line is even.
std::vector<Point> stroke(std::vector<Point> points, double width, bool closed);

}  // namespace kirvane
