/*
 * Models a lump as a set of pixels and shades it by how its surface falls towards the edge.
 * Silhouette turns outlines and discs into dots, slopeAt weighs the rim around each dot to find
 * the fall, and litShade picks the shade from that and the thickness of the whole lump.
 * Clay::model puts the results over what was there, while stroke draws lines without shading.
 * Pictures are square, so the width serves for both axes.
 */
#include "Clay.h"

#include <algorithm>
#include <cmath>

namespace kirvane::cartridge {
namespace {

constexpr int WHITE_CLAY = 0, DARK_CLAY = 2, BLACK_CLAY = 3;
// How a slope must face the light to be bright, half in shadow, and in shadow.
constexpr double BRIGHT_ABOVE = 0.62, DUSK_BELOW = -0.3, SHADOW_BELOW = -0.52;
constexpr double THINNEST_TO_SHINE = 3.5, THINNEST_TO_SHADE = 1.9;

struct Dot {
  int x, y;
};

// The pixels of a lump. It reaches beyond the picture, so that a lump which the edge cuts off is not rounded there.
class Silhouette {
 public:
  // side_ has to be declared before inside_ because its value sets the size of the grid. A picture
  // of 56 pixels gets a grid of 88, for coordinates from -16 to 71.
  Silhouette(const Lump& lump, int side) : side_(side + 2 * MARGIN), inside_(side_ * side_) {
    for (const std::vector<Spot>& outline : lump.outlines) fill(outline);
    for (const Spot& disc : lump.discs) {
      for (int y = std::floor(disc.y - disc.radius); y <= disc.y + disc.radius; y++) {
        const double rise = y + 0.5 - disc.y, squared = disc.radius * disc.radius - rise * rise;
        if (squared >= 0) fillRow(y, disc.x - std::sqrt(squared), disc.x + std::sqrt(squared));
      }
      // A disc too small to reach the centre of a pixel still leaves one dot: at 3.1, 3.1 with
      // radius 0.1 no row is filled, but 3, 3 is set.
      add(std::floor(disc.x), std::floor(disc.y));
    }
  }

  bool has(int x, int y) const { return holds(x, y) && inside_[(y + MARGIN) * side_ + x + MARGIN]; }
  const std::vector<Dot>& dots() const { return dots_; }

  // What lies next to it on the outside; a dot may come twice.
  std::vector<Dot> rim() const {
    // A neighbour beyond the grid counts as outside, so a lump with any dots has a rim.
    std::vector<Dot> around;
    for (const auto [x, y] : dots_) {
      for (const Dot next : {Dot{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}}) {
        if (!has(next.x, next.y)) around.push_back(next);
      }
    }
    return around;
  }

 private:
  static constexpr int MARGIN = 16;
  bool holds(int x, int y) const { return std::min(x, y) >= -MARGIN && std::max(x, y) < side_ - MARGIN; }

  void add(int x, int y) {
    if (!holds(x, y) || has(x, y)) return;
    inside_[(y + MARGIN) * side_ + x + MARGIN] = true;
    dots_.push_back({x, y});
  }

  void fillRow(int y, double from, double to) {
    for (int x = std::ceil(from - 0.5); x + 0.5 <= to; x++) add(x, y);
  }

  void fill(const std::vector<Spot>& outline) {
    std::map<int, std::vector<double>> crossings;
    for (size_t at = 0; at < outline.size(); at++) {
      const Spot &from = outline[at], &to = outline[(at + 1) % outline.size()];
      // Takes a row when its middle lies from the upper end up to, but not including, the lower
      // one. A corner where the outline runs on downwards is thus counted once, and a level edge
      // gives no row and no division by zero.
      for (int y = std::ceil(std::min(from.y, to.y) - 0.5); y + 0.5 < std::max(from.y, to.y); y++)
        crossings[y].push_back(from.x + (to.x - from.x) * (y + 0.5 - from.y) / (to.y - from.y));
    }
    for (auto& [y, xs] : crossings) {
      std::ranges::sort(xs);
      for (size_t at = 1; at < xs.size(); at += 2) fillRow(y, xs[at - 1], xs[at]);
    }
  }

  int side_;
  std::vector<uint8_t> inside_;
  std::vector<Dot> dots_;
};

struct Slope {
  double depth = 0;    // how far the rim is
  double towards = 0;  // 1 where it falls straight towards the light, -1 where away from it
};

// A dot falls towards the rim, the nearest parts of which pull the most.
Slope slopeAt(Dot dot, const std::vector<Dot>& rim) {
  double x = 0, y = 0, weights = 0, nearest = HUGE_VAL;
  for (const Dot *edge = rim.data(), *end = edge + rim.size(); edge != end; edge++) {
    const double right = edge->x - dot.x, down = edge->y - dot.y, squared = right * right + down * down;
    // The rim lies outside the lump, so the distance is at least 1. Dividing by weights below
    // keeps the pull no longer than 1: if it all came from straight above, x and y would be 0 and
    // -1, and towards 0.75.
    const double weight = 1 / (squared * squared);
    x += right * weight;
    y += down * weight;
    weights += weight * std::sqrt(squared);
    if (squared < nearest) nearest = squared;
  }
  return {std::sqrt(nearest), -(0.66 * x + 0.75 * y) / weights};
}

int litShade(int shade, Dot dot, Slope slope, double thickness) {
  if (thickness < THINNEST_TO_SHADE) return shade;
  const bool shines = shade != WHITE_CLAY && thickness >= THINNEST_TO_SHINE && slope.depth > 1.5;
  if (shines && slope.towards > BRIGHT_ABOVE) return shade - 1;
  // Even and odd dots form a checkerboard. On white or light clay a slope of -0.4 darkens the even
  // ones alone, which makes half shadow; -0.6 darkens both.
  const bool even = (dot.x + dot.y) % 2 == 0;
  if (shade >= DARK_CLAY) return shade == DARK_CLAY && even && slope.towards < -0.68 ? BLACK_CLAY : shade;
  return shade + (slope.towards < (even ? DUSK_BELOW : SHADOW_BELOW));
}

}  // namespace

std::vector<Spot> curveThrough(const std::vector<Spot>& spots, bool closed) {
  const int count = spots.size();
  // A closed curve wraps around; an open one repeats its end spots as the missing neighbours.
  // There must be at least one spot.
  const auto spot = [&](int at) { return spots[closed ? (at + count) % count : std::clamp(at, 0, count - 1)]; };
  std::vector<Spot> curve;
  for (int at = 0; at < count - !closed; at++) {
    const Spot before = spot(at - 1), from = spot(at), to = spot(at + 1), after = spot(at + 2);
    const int steps = 1 + 2 * (std::abs(to.x - from.x) + std::abs(to.y - from.y));
    for (int step = 0; step < steps; step++) {
      const double t = double(step) / steps;
      const auto between = [&](double Spot::*part) {
        const double a = before.*part, b = from.*part, c = to.*part, d = after.*part;
        return b + t / 2 * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
      };
      curve.push_back({between(&Spot::x), between(&Spot::y), between(&Spot::radius)});
    }
  }
  if (!closed) curve.push_back(spots.back());
  return curve;
}

void Clay::model(const Lump& lump, int shade, const std::vector<Patch>& patches) {
  const Silhouette body(lump, picture_.width);
  const std::vector<Dot> rim = body.rim();
  std::vector<Silhouette> patched;
  for (const Patch& patch : patches) patched.emplace_back(patch.lump, picture_.width);

  std::vector<Slope> slopes;
  double thickness = 0;
  // All slopes are needed before the first dot is shaded, because the thickness is the largest
  // depth among them. They stay in the order of body.dots().
  for (const Dot dot : body.dots()) thickness = std::max(thickness, slopes.emplace_back(slopeAt(dot, rim)).depth);
  for (const auto [x, y] : rim) put(x, y, BLACK_CLAY);
  for (size_t at = 0; at < slopes.size(); at++) {
    const Dot dot = body.dots()[at];
    int own = shade;
    for (size_t patch = 0; patch < patches.size(); patch++) {
      if (patched[patch].has(dot.x, dot.y)) own = patches[patch].shade;
    }
    const int lit = litShade(own, dot, slopes[at], thickness);
    // A patch may be darkened by shadow but not brightened: a dark one on a bright slope would
    // come out light, and stays dark.
    put(dot.x, dot.y, own == shade ? lit : std::max(own, lit));
  }
}

void Clay::stroke(const std::vector<Spot>& path, int shade) {
  std::vector<Dot> dots;
  for (const Spot& spot : path) {
    const Dot dot{int(std::floor(spot.x)), int(std::floor(spot.y))};
    // A corner that its two neighbours can do without would thicken the line.
    while (dots.size() >= 2 && std::abs(dots.end()[-2].x - dot.x) <= 1 && std::abs(dots.end()[-2].y - dot.y) <= 1)
      dots.pop_back();
    dots.push_back(dot);
  }
  for (const auto [x, y] : dots) put(x, y, shade);
}

void Clay::put(int x, int y, int shade) {
  if (std::min(x, y) >= 0 && std::max(x, y) < picture_.width) picture_.shades[y * picture_.width + x] = shade;
}

}  // namespace kirvane::cartridge
