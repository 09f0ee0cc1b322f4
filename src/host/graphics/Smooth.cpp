/*
 * Draws shapes as triangles with a colour at each corner, so that an edge fades from the full
 * colour to the same one at alpha 0. `jointsOf` gives each point a step to the left,
 * `Joint::moved` goes along it, and `fill` and `line` join the moved corners through a TintedRun.
 * The joints lie in one static list, so two threads must not draw at once.
 */
#include "host/graphics/Smooth.h"

#include "host/gl/DrawContext.h"

namespace kirvane {

namespace {

struct Tinted {
  Point at;
  Color color;
};

// Triangles with a colour at each corner.
class TintedRun {
 public:
  TintedRun() { Graphics::fill(Rect{}); }  // what follows it is gathered as plain colour
  // The run changes the colour of the shared state at each corner; this puts the earlier one back.
  ~TintedRun() { context_.state.color = before_; }
  void triangle(const Tinted& a, const Tinted& b, const Tinted& c) {
    for (const Tinted* tinted : {&a, &b, &c}) {
      context_.state.color = tinted->color;
      const Corner corner{context_.state.transform(tinted->at), {}};
      context_.add({&corner, 1});
    }
  }
  void quad(const Tinted& a, const Tinted& b, const Tinted& c, const Tinted& d) {
    triangle(a, b, c);
    triangle(a, c, d);
  }

 private:
  DrawContext& context_ = DrawContext::current();
  Color before_ = context_.state.color;
};

struct Joint {
  Point at, outward;
  Tinted moved(double distance, const Color& color) const {
    return {{at.x + outward.x * distance, at.y + outward.y * distance}, color};
  }
};

Point leftOf(Point from, Point to) {
  const double x = to.x - from.x, y = to.y - from.y, length = std::sqrt(x * x + y * y);
  return {y / length, -x / length};
}

// Each point with the step that moves both of its edges one unit to the left. The list holds until the next call.
const std::vector<Joint>& jointsOf(std::span<const Point> points, bool closed) {
  constexpr double LONGEST_MITRE = 4, SAME_PLACE = 1e-6;
  static std::vector<Joint> joints;
  const auto same = [](Point a, Point b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) < SAME_PLACE; };
  joints.clear();
  // Neighbours in the same place are dropped, because `leftOf` divides by the distance between two
  // points.
  for (const Point& point : points)
    if (joints.empty() || !same(joints.back().at, point)) joints.push_back({point, {}});
  if (closed && joints.size() > 1 && same(joints.back().at, joints[0].at)) joints.pop_back();
  const size_t count = joints.size();
  if (count < 2) joints.clear();
  for (size_t index = 0; index < joints.size(); index++) {
    const Point at = joints[index].at, last = joints[(index + count - 1) % count].at;
    const Point next = joints[(index + 1) % count].at;
    const Point in = !closed && index == 0 ? leftOf(at, next) : leftOf(last, at);
    const Point out = !closed && index + 1 == count ? in : leftOf(at, next);
    const Point mean{(in.x + out.x) / 2, (in.y + out.y) / 2};
    // Dividing by the squared length of the mean keeps both edges one unit away. At a right angle
    // (0, -1) and (1, 0) have the mean (0.5, -0.5), which gives stretch 2 and the step (1, -1).
    // The cap of 4 limits a step to 2 units at sharp points and prevents a division by zero where
    // the line turns straight back.
    const double stretch = 1 / std::max(mean.x * mean.x + mean.y * mean.y, 1 / LONGEST_MITRE);
    joints[index].outward = {mean.x * stretch, mean.y * stretch};
  }
  return joints;
}

Color unseen(Color color) {
  color.alpha = 0;
  return color;
}

}  // namespace

void Smooth::fill(std::span<const Point> corners, const Color& color, double pixel, bool outwards) {
  const std::vector<Joint>& joints = jointsOf(corners, true);
  if (joints.size() < 3) return;
  // Left is outside for corners that run clockwise on the screen; for the other order the sign
  // turns round. With `pixel` 1 the fade runs from -0.5 to 0.5 across the edge, or from 0 to 1
  // with `outwards`.
  const double side = signedArea(corners) < 0 ? -pixel : pixel;
  const double inner = outwards ? 0 : -side / 2, outer = inner + side;
  const Color clear = unseen(color);
  const Tinted first = joints[0].moved(inner, color);
  TintedRun run;
  for (size_t index = 0; index < joints.size(); index++) {
    const Joint &from = joints[index], &to = joints[(index + 1) % joints.size()];
    const Tinted a = from.moved(inner, color), b = to.moved(inner, color);
    if (index > 0 && index + 1 < joints.size()) run.triangle(first, a, b);
    run.quad(a, b, to.moved(outer, clear), from.moved(outer, clear));
  }
}

void Smooth::line(std::span<const Point> points, double width, const Color& color, double pixel, bool closed) {
  const std::vector<Joint>& joints = jointsOf(points, closed);
  // Width 3 with `pixel` 1 gives core 1 and rim 2, so the fade is centred on the true edge at 1.5.
  // Up to a width of one pixel the core is 0 and the two fades meet in the middle.
  const double core = std::max(0.0, width - pixel) / 2, rim = core + pixel;
  const Color clear = unseen(color);
  TintedRun run;
  for (size_t index = closed ? 0 : 1; index < joints.size(); index++) {
    const Joint &from = joints[(index + joints.size() - 1) % joints.size()], &to = joints[index];
    if (core > 0)
      run.quad(from.moved(-core, color), to.moved(-core, color), to.moved(core, color), from.moved(core, color));
    for (const double side : {-1, 1})
      run.quad(from.moved(side * core, color), to.moved(side * core, color), to.moved(side * rim, clear),
               from.moved(side * rim, clear));
  }
}

void Smooth::gradient(const Rect& rect, const Color& top, const Color& bottom) {
  // The temporary run lives to the end of the statement, so the colour is restored after the quad.
  TintedRun().quad({{rect.x, rect.y}, top}, {{rect.right(), rect.y}, top}, {{rect.right(), rect.bottom()}, bottom},
                   {{rect.x, rect.bottom()}, bottom});
}

// Half the sum of the cross products: (0, 0), (1, 0), (1, 1), (0, 1) sum to 2 and give 1.
double signedArea(std::span<const Point> corners) {
  double twice = 0;
  for (size_t index = 0; index < corners.size(); index++) {
    const Point &from = corners[index], &to = corners[(index + 1) % corners.size()];
    twice += from.x * to.y - to.x * from.y;
  }
  return twice / 2;
}

}  // namespace kirvane
