/*
 * Draws a cartridge from flat polygons that are turned in space and projected onto the window.
 * Nothing here sorts by depth, so whatever is nearer must be drawn later. The shell is two boxes,
 * a narrower cap on a main block, and project carries their corners into the window. drawBody
 * paints the walls, then the face in view and its details; the label is a mesh of its own, meant
 * to follow when showsFront is true.
 */
#include "launcher/view/CartridgeShape.h"

#include <numbers>

#include "host/graphics/Smooth.h"

namespace kirvane::launcher {

using kit::Rgb, kit::Theme;

// The cap starts at the left edge and is 5/57 narrower, which leaves a notch at the top right. At
// 57 by 65 the cap is 52 by 3 and the main block 57 by 62. depth_ is half the thickness. The later
// members are computed from w_, h_ and cap_, so their order in the class matters.
CartridgeShape::CartridgeShape(const Pose& pose, Rgb shell)
    : pose_(pose),
      w_(pose.width),
      h_(pose.height),
      depth_(std::max(6.0, 0.1 * w_)),
      cap_{-w_ / 2, -h_ / 2, w_ - w_ * 5 / 57, h_ * 3 / 65},
      main_{-w_ / 2, cap_.bottom(), w_, h_ - cap_.height},
      shell_(shell),
      side_(shell.shaded(0.54)) {}

// Turns by yaw, then by pitch, and then applies perspective for an eye in front of the middle;
// roll and the move to the centre follow in the plane. At a theme scale of 1, a point with z2 of
// 62 grows by 620 / 558, about 1.11. z2 has to stay below eye, or the division breaks down.
Point CartridgeShape::project(Spot spot) const {
  const double eye = 620 * Theme::scale();
  const double x = spot.x * pose_.scale, y = spot.y * pose_.scale, z = spot.z * pose_.scale;
  const double x1 = x * std::cos(pose_.yaw) + z * std::sin(pose_.yaw),
               z1 = z * std::cos(pose_.yaw) - x * std::sin(pose_.yaw);
  const double y1 = y * std::cos(pose_.pitch) - z1 * std::sin(pose_.pitch),
               z2 = y * std::sin(pose_.pitch) + z1 * std::cos(pose_.pitch);
  const double factor = eye / (eye - z2);
  return Transform().translated(pose_.centre.x, pose_.centre.y).turned(pose_.roll)({x1 * factor, y1 * factor});
}

// The corners run clockwise from the top left as seen from the front. signedArea relies on this:
// it is positive while the face looks at the viewer and negative once it has turned away.
std::array<Point, 4> CartridgeShape::faceAt(const Rect& rect, double z) const {
  return {project({rect.x, rect.y, z}), project({rect.right(), rect.y, z}), project({rect.right(), rect.bottom(), z}),
          project({rect.x, rect.bottom(), z})};
}

bool CartridgeShape::showsFront() const {
  return signedArea(faceAt(main_, depth_)) > 0;
}

void CartridgeShape::fill(std::initializer_list<Spot> corners, Rgb color, double alpha) const {
  std::vector<Point> projected;
  for (const Spot& corner : corners) projected.push_back(project(corner));
  Smooth::fill(projected, color.at(alpha), 1 / Theme::density(), alpha == 1);
}

void CartridgeShape::plate(const Rect& rect, double z, double radius, Rgb color, double alpha) const {
  std::vector<Point> corners = roundedRectangle(rect, radius);
  for (Point& corner : corners) corner = project({corner.x, corner.y, z});
  Smooth::fill(corners, color.at(alpha), 1 / Theme::density(), alpha == 1);
}

// Only those that face the viewer, each a little lighter or darker, so that their edges show.
void CartridgeShape::drawWalls(const Rect& part) const {
  constexpr double LIGHT[] = {1.25, 1, 0.8, 1};  // top, right, bottom, left
  const std::array<Point, 4> front = faceAt(part, depth_), back = faceAt(part, -depth_);
  for (int from = 0; from < 4; from++) {
    const int to = (from + 1) % 4;
    // Seen from outside, this order also runs clockwise, so the same test of the sign works for
    // walls.
    const std::array wall{back[from], back[to], front[to], front[from]};
    if (signedArea(wall) > 0) Smooth::fill(wall, side_.shaded(LIGHT[from]).at(), 1 / Theme::density(), true);
  }
}

// From above the cap is nearer than the main block, from below it is farther, so the farther
// part's walls go first and the nearer ones cover them.
void CartridgeShape::drawBody() const {
  const bool fromAbove = pose_.pitch < 0, front = showsFront();
  drawWalls(fromAbove ? main_ : cap_);
  drawWalls(fromAbove ? cap_ : main_);
  for (const Rect& part : {cap_, main_}) plate(part, front ? depth_ : -depth_, 0, front ? shell_ : side_.shaded(1.12));
  front ? drawFront() : drawScrew();
}

// The small steps in z only shift the pieces in the projection; what covers what is decided by the
// order of the calls.
void CartridgeShape::drawFront() const {
  constexpr double GROOVES[] = {1.22, 1.1, 1, 1, 1.1, 1.22};
  const double f = depth_ + 0.8, top = main_.y, half = std::max(0.6, 0.004 * h_);
  for (const int side : {-1, 1}) {
    for (int index = 0; index < 6; index++) {
      // At a width of 100 the first groove is 14.03 long and spans -48 to -33.97 on the left,
      // 33.97 to 48 on the right.
      const double length = 0.115 * w_ * GROOVES[index], outer = side * 0.48 * w_;
      plate({side < 0 ? outer : outer - length, top + (0.014 + 0.021 * index) * h_, length, std::max(1.0, 0.009 * h_)},
            f, 0, side_, 0.7);
    }
    const double fromX = side * 0.494 * w_, toX = side * 0.415 * w_, fromY = top + 0.25 * h_, toY = fromY + 0.038 * h_;
    fill({{fromX, fromY - half, f}, {toX, toY - half, f}, {toX, toY + half, f}, {fromX, fromY + half, f}}, side_, 0.7);
  }
  const Rect recess{-0.31 * w_, top + 0.015 * h_, 0.62 * w_, 0.115 * h_};
  plate(recess, f + 0.5, recess.height, side_, 0.55);
  plate(kit::inset(recess, 0.008 * w_), f + 0.8, recess.height, shell_.shaded(0.92));
  // The negative inset makes this larger than the label, so a dark rim shows around it.
  plate(kit::inset(labelArea(), -2 * Theme::scale()), f + 0.8, 0.03 * w_, side_, 0.95);
  fill({{-0.07 * w_, 0.385 * h_, f + 1}, {0.07 * w_, 0.385 * h_, f + 1}, {0, 0.445 * h_, f + 1}}, side_, 0.7);
}

// The back lies at negative z, so a piece is raised towards whoever looks at it by subtracting.
void CartridgeShape::drawScrew() const {
  const double u = 0.11 * std::min(w_, h_), z = -depth_ - 0.8;
  const auto disc = [&](double across, double nearer, Rgb color, double alpha) {
    plate({-across / 2, -across / 2, across, across}, z - nearer, across, color, alpha);
  };
  disc(1.24 * u, 0, shell_.shaded(0.4), 0.9);
  disc(u, 0.4, {196, 186, 148}, 1);
  disc(0.64 * u, 0.6, {220, 212, 178}, 0.8);
  // Three wedges, 120 degrees apart, that widen outwards. Lengths are in radii of the second disc,
  // so 0.82 stops short of its rim.
  for (const int degrees : {-90, 30, 150}) {
    const Transform turned = Transform().turned(degrees * std::numbers::pi / 180).scaled(u / 2, u / 2);
    const auto at = [&](double along, double aside) {
      return Spot{turned({along, aside}).x, turned({along, aside}).y, z - 0.8};
    };
    fill({at(0.16, -0.13), at(0.82, -0.3), at(0.82, 0.3), at(0.16, 0.13)}, {112, 104, 76});
  }
}

// Asks for 15% more than the flat size, as perspective and scale can enlarge the label. At density
// 1, an area of 50 by 70 gives 57 by 80, with fractions cut off.
Size CartridgeShape::labelPixels() const {
  constexpr double NEARER = 1.15;
  const double pixels = NEARER * Theme::density();
  return {static_cast<int>(labelArea().width * pixels), static_cast<int>(labelArea().height * pixels)};
}

// As a grid, since two triangles would bend it along their diagonal. A ring of cells around it fades out.
void CartridgeShape::drawLabel(Mesh& mesh, const Image& label) const {
  constexpr int CELLS = 8;
  const Rect area = labelArea();
  const double fringe = 1 / Theme::density();
  std::vector<float> numbers;
  // Indices outside 0 to 8 take the place and image coordinates of the nearest edge, then move one
  // screen pixel outwards with alpha 0. At across -1, u is 0 and x is area.x - fringe.
  const auto add = [&](int across, int down) {
    const int column = std::clamp(across, 0, CELLS), row = std::clamp(down, 0, CELLS);
    const double u = 1.0 * column / CELLS, v = 1.0 * row / CELLS;
    const Point at = project({area.x + u * area.width + (across - column) * fringe,
                              area.y + v * area.height + (down - row) * fringe, depth_ + 2});
    for (const double number : {at.x, at.y, u, v, 1.0, 1.0, 1.0, across == column && down == row ? 1.0 : 0.0})
      numbers.push_back(static_cast<float>(number));
  };
  // Ten cells each way, with the ring, at two triangles a cell make 600 vertices on each call, so
  // a mesh made once can be refilled.
  for (int down = -1; down <= CELLS; down++)
    for (int across = -1; across <= CELLS; across++)
      for (const auto& [right, lower] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}})
        add(across + right, down + lower);
  if (!mesh) mesh = Mesh({{"VertexPosition", 2}, {"VertexCoordinate", 2}, {"VertexColor", 4}}, Mesh::Form::triangles);
  mesh.setVertices(numbers);
  mesh.setImage(label);
  Graphics::draw(mesh);
}

}  // namespace kirvane::launcher
