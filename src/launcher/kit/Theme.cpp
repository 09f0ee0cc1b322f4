/*
 * Draws the basic shapes in window units, with edges brought to whole pixels where that matters.
 * `begin` must open the frame, as it sets the scale, the density and the lowest clip that the rest
 * relies on. Clips are stacked, and shapes outside the current one are skipped. Rounded shapes and
 * arcs build their outline in one shared path before it is filled or stroked.
 */
#include "launcher/kit/Theme.h"

#include <numbers>

#include "host/Window.h"
#include "host/graphics/Smooth.h"

namespace kirvane::kit {

namespace {

struct Sheet {
  double scale = 1, density = 1;
  // There is a clip from the start, as `clip` reads the last one without asking.
  std::vector<Rect> clips{Rect{}};
  std::vector<Point> path;
} sheet;

void addArc(Point middle, double radius, double from, double to) {
  constexpr double LARGEST_SMOOTH_RADIUS = 8192;  // in pixels; a skin's control may have any size
  // The cap limits the number of chords, not the radius that is drawn: a quarter has 143 at most.
  const double pixels = std::min(radius * sheet.density, LARGEST_SMOOTH_RADIUS);
  // None of them strays from the arc by more than an eighth of a pixel.
  const int chords = std::max(1, static_cast<int>(std::ceil(std::sqrt(pixels) * std::abs(to - from))));
  // Both ends are included: a quarter of 16 pixels radius has 7 chords and so 8 points.
  for (int step = 0; step <= chords; step++) {
    const double angle = from + (to - from) * step / chords;
    sheet.path.push_back({middle.x + radius * std::cos(angle), middle.y + radius * std::sin(angle)});
  }
}

std::span<const Point> roundedPath(const Rect& rect, double radius) {
  constexpr double QUARTER = std::numbers::pi / 2;
  // A radius beyond half the shorter side would make the arcs overlap; 30 by 10 with radius 50
  // gets 5.
  radius = std::clamp(radius, 0.0, std::min(rect.width, rect.height) / 2);
  const Rect middles = inset(rect, radius);
  sheet.path.clear();
  // With y pointing down, the angles run from the right through the bottom, so the corners follow
  // each other around. The straight sides come from joining one arc's end to the next one's start.
  addArc({middles.right(), middles.bottom()}, radius, 0, QUARTER);
  addArc({middles.x, middles.bottom()}, radius, QUARTER, 2 * QUARTER);
  addArc({middles.x, middles.y}, radius, 2 * QUARTER, 3 * QUARTER);
  addArc({middles.right(), middles.y}, radius, 3 * QUARTER, 4 * QUARTER);
  // This is a view of the shared path: use it before another shape is built.
  return sheet.path;
}

Rect squareOf(const Rect& box) {
  const double side = std::min(box.width, box.height);
  return centredIn(box, side, side);
}

Point within(const Rect& box, double across, double down) {
  return {box.x + across * box.width, box.y + down * box.height};
}

}  // namespace

Rgb Rgb::shaded(double part) const {
  // A part above 1 brightens, and stops at 255 instead of wrapping round.
  const auto shade = [=](uint8_t component) { return static_cast<uint8_t>(std::min(255.0, component * part)); };
  return {shade(red), shade(green), shade(blue)};
}

Rgb Rgb::towards(Rgb other, double part) const {
  const auto mix = [=](int from, int to) { return static_cast<uint8_t>(std::lround(from + (to - from) * part)); };
  return {mix(red, other.red), mix(green, other.green), mix(blue, other.blue)};
}

void Theme::begin(double scale) {
  sheet.scale = scale;
  // Pixels for each window unit. The lower bounds avoid a division by 0 when the window has no
  // height.
  sheet.density = 1.0 * std::max(1, Window::pixelSize().height) / std::max(1, Window::size().height);
  sheet.clips.assign(1, Rect::of(Window::size()));
  Graphics::setScissor(std::nullopt);
}

double Theme::scale() {
  return sheet.scale;
}

double Theme::density() {
  return sheet.density;
}

double Theme::snap(double coordinate) {
  // At a density of 1.5, 10.3 becomes 15 pixels, which is 10 units.
  return std::round(coordinate * sheet.density) / sheet.density;
}

Rect Theme::snap(const Rect& rect) {
  const double x = snap(rect.x), y = snap(rect.y);
  // Snaps the edges and not the width, so that neighbours sharing an edge leave no gap or overlap.
  return {x, y, snap(rect.right()) - x, snap(rect.bottom()) - y};
}

void Theme::pushClip(const Rect& rect) {
  // Cut to the clip around it, so an inner region can't show beyond an outer one.
  sheet.clips.push_back(intersection(clip(), rect));
  Graphics::setScissor(clip());
}

void Theme::popClip() {
  // The window's own clip stays, even after one pop too many.
  if (sheet.clips.size() > 1) sheet.clips.pop_back();
  Graphics::setScissor(sheet.clips.size() > 1 ? std::optional(clip()) : std::nullopt);
}

const Rect& Theme::clip() {
  return sheet.clips.back();
}

bool Theme::shows(const Rect& rect) {
  return !intersection(clip(), rect).empty();
}

void Theme::fill(const Rect& rect, Rgb color, double alpha) {
  if (shows(rect)) Graphics::fill(snap(rect), color.at(alpha));
}

void Theme::fillRounded(const Rect& rect, Rgb color, double alpha, double radius) {
  if (alpha <= 0 || !shows(rect)) return;
  Smooth::fill(roundedPath(snap(rect), radius), color.at(alpha), 1 / sheet.density);
}

void Theme::strokeRounded(const Rect& rect, Rgb color, double alpha, double width, double radius) {
  // A thin outline still gets a whole pixel.
  width = std::max(snap(width), 1 / sheet.density);
  // The line runs along its middle, so it moves in by half its width to end at the rectangle's
  // edge. The radius shrinks alike: width 2 and radius 8 give 7.
  const Rect middle = inset(snap(rect), width / 2);
  if (alpha <= 0 || middle.empty() || !shows(rect)) return;
  Smooth::line(roundedPath(middle, radius - width / 2), width, color.at(alpha), 1 / sheet.density, true);
}

void Theme::polygon(std::initializer_list<Point> corners, Rgb color, double alpha) {
  if (!clip().empty()) Smooth::fill(corners, color.at(alpha), 1 / sheet.density);
}

void Theme::line(std::initializer_list<Point> points, Rgb color, double width, double alpha) {
  if (!clip().empty()) Smooth::line(points, width, color.at(alpha), 1 / sheet.density);
}

void Theme::disc(Point middle, double radius, Rgb color, double alpha) {
  const Rect box{middle.x - radius, middle.y - radius, 2 * radius, 2 * radius};
  // With the radius at half the side, the four corners close into a circle.
  if (shows(box)) Smooth::fill(roundedPath(box, radius), color.at(alpha), 1 / sheet.density);
}

void Theme::arc(Point middle, double radius, double from, double to, Rgb color, double width, double alpha) {
  // No box is worked out for an arc, so only an empty clip skips it.
  if (clip().empty()) return;
  sheet.path.clear();
  addArc(middle, radius, from, to);
  Smooth::line(sheet.path, width, color.at(alpha), 1 / sheet.density);
}

void Theme::hairline(double x, double y, double width) {
  fill({x, y, width, 1}, PAL::line, A::hairline);
}

void Theme::versionRail(const Rect& rect) {
  // `fill` snaps the shared edges alike, so the stripes meet at any width.
  const double each = rect.width / PAL::rail.size();
  for (size_t index = 0; index < PAL::rail.size(); index++)
    fill({rect.x + index * each, rect.y, each, rect.height}, PAL::rail[index]);
}

void Theme::field() {
  const Rect window = Rect::of(Window::size());
  Graphics::fill(window, PAL::bg.at());
  Smooth::gradient({0, 0, window.width, 150 * scale()}, PAL::surface.at(0.8), PAL::surface.at(0));
}

void drawCross(const Rect& box, Rgb color, double alpha) {
  const Rect square = squareOf(box);
  // The stroke grows with the box but keeps a least width, so small crosses stay readable.
  const double width = std::max(2.0, 0.16 * square.width);
  Theme::line({within(square, 0, 0), within(square, 1, 1)}, color, width, alpha);
  Theme::line({within(square, 1, 0), within(square, 0, 1)}, color, width, alpha);
}

void drawCheck(const Rect& box, Rgb color) {
  const Rect square = squareOf(box);
  Theme::line({within(square, 0.02, 0.52), within(square, 0.38, 0.8), within(square, 1.015, 0.18)}, color,
              std::max(2.2, 0.17 * square.width));
}

void drawChevron(const Rect& box, int direction, Rgb color) {
  const Rect square = squareOf(box);
  // Direction 1 puts the tip at 0.75 and the back at 0.25, pointing right; -1 swaps them.
  const double tip = 0.5 + 0.25 * direction, back = 0.5 - 0.25 * direction;
  Theme::line({within(square, back, 0), within(square, tip, 0.5), within(square, back, 1)}, color,
              std::max(1.8, 0.16 * square.width));
}

}  // namespace kirvane::kit
