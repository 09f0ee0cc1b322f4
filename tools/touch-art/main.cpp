// touch-art SKIN FOLDER: paints the built-in pad's pictures, and those of the shipped skin whose file is SKIN, at
// the paths that they have in the game's package.
#include <cstdio>

#include "Easel.h"
#include "base/text/Ascii.h"
#include "host/DiskFiles.h"
#include "input/skins/NativeSkin.h"
#include "input/skins/SkinGeometry.h"

namespace kirvane::art {
namespace {

// PAD_SIDE divides evenly by 2 and by 3, so padButton's integer divisions give whole sides of 288
// and 192.
constexpr int PAD_SIDE = 576, PAGE_SIDE = 1800, MARK_SIDE = 192;  // in pixels; the pad's are for three to a unit
// The order has to match Button's: up, down, left, right. y grows downward, so up is negative.
// Each step has length 1, as arrow() needs.
constexpr BySide<Point> WAYS{Point{0, -1}, Point{0, 1}, Point{-1, 0}, Point{1, 0}};

constexpr Pixel IVORY{250, 246, 236}, SHADE{4, 22, 28, 120}, GLEAM{255, 255, 255, 70}, INK{14, 20, 28};
constexpr Pixel AMBER{255, 199, 92}, DEEP_WATER{8, 44, 56};
const Paint SLATE{{66, 78, 96}, {32, 39, 52}}, CORAL{{255, 138, 112}, {222, 78, 76}};
const Paint SEA{{38, 142, 146}, {14, 84, 104}}, SAND{{246, 234, 208}, {214, 194, 160}};

Point middleOf(const Rect& rect) {
  return {rect.x + rect.width / 2, rect.y + rect.height / 2};
}

Point along(Point from, Point way, double length) {
  return {from.x + way.x * length, from.y + way.y * length};
}

Rect square(Point middle, double side) {
  return {middle.x - side / 2, middle.y - side / 2, side, side};
}

// Two bars, each three arms long and one arm thick, share the middle square. The centre of each
// outer square therefore lies exactly one `arm` from `middle`, which markCross relies on.
Shape cross(Point middle, double arm) {
  return box({middle.x - 1.5 * arm, middle.y - arm / 2, 3 * arm, arm}, arm * 0.2)
      .joined(box({middle.x - arm / 2, middle.y - 1.5 * arm, arm, 3 * arm}, arm * 0.2));
}

// The lit square goes down before the arrows, or it would hide its own. An empty `lit` equals no
// side, so every arrow is then ivory.
void markCross(Easel& easel, Point middle, double arm, std::optional<Button> lit) {
  easel.paint(disc(middle, arm * 0.3), {{0, 0, 0, 90}, {255, 255, 255, 36}});
  if (lit) easel.paint(box(square(along(middle, WAYS[*lit], arm), arm * 0.84), arm * 0.13), AMBER);
  for (Button side : PAD_SIDES)
    easel.paint(arrow(along(middle, WAYS[side], arm * 1.02), WAYS[side], arm * 0.42), side == lit ? INK : IVORY);
}

// The pad lies over the game, whatever its colours: a light rim inside a dark one.
void padKey(Easel& easel, const Shape& shape, double rim) {
  // Largest first: each layer covers the middle of the one before and leaves a ring of it. With a
  // rim of 10 that is 10 of ivory inside 6 of ink.
  easel.paint(shape.grown(rim * 1.6), INK);
  easel.paint(shape.grown(rim), IVORY);
  easel.paint(shape, SLATE);
}

PixelData padCross(std::optional<Button> lit) {
  Easel easel(PAD_SIDE, PAD_SIDE);
  const Point middle{PAD_SIDE / 2, PAD_SIDE / 2};
  // The cross spans 3 * 0.313 of the side, about 541 of 576 pixels, which leaves some 17 at each
  // end. The rims need 1.6 * 9.2, about 15, so raising either factor can cut them off.
  padKey(easel, cross(middle, PAD_SIDE * 0.313), PAD_SIDE * 0.016);
  markCross(easel, middle, PAD_SIDE * 0.313, lit);
  return easel.picture;
}

// An empty `button` matches none of the comparisons and leaves a bare key, which is how the blank
// picture is made.
PixelData padButton(std::optional<Button> button) {
  const bool lettered = button == Button::a || button == Button::b;
  const bool small = button == Button::start || button == Button::select;
  const int side = !small ? PAD_SIDE / 2 : PAD_SIDE / 3;
  const Point middle{side / 2.0, side / 2.0};
  Easel easel(side, side);
  // Radius and rims must fit in half the side: 125.3 + 16.1 of 144 for the large key, 78.7 + 15.4
  // of 96 for the small one.
  padKey(easel, disc(middle, side * (small ? 0.41 : 0.435)), side * (small ? 0.05 : 0.035));
  for (Button way : PAD_SIDES)
    if (button == way) easel.paint(arrow(middle, WAYS[way], side * 0.42), IVORY);
  if (lettered) easel.paint(lettering(upperCase(buttonName(*button)), middle, side * 0.38), IVORY);
  if (button == Button::start) easel.paint(arrow(middle, WAYS[Button::right], side * 0.38), IVORY);
  if (button == Button::select)
    easel.paint(stroke({{side * 0.34, middle.y}, {side * 0.66, middle.y}}, side * 0.15), IVORY);
  return easel.picture;
}

// A key of the skin stands in a well of the shell, and catches the light from above.
void raisedKey(Easel& easel, const Shape& shape, const Paint& paint) {
  // The order makes the relief: well, then shadow, then face. A glaze, light above and dark below,
  // covers the whole face, and the face painted again 5 pixels smaller leaves it only as a bevel.
  easel.paint(shape.grown(12), {{4, 40, 52, 110}, {4, 40, 52, 60}}, 2);
  easel.paint(shape.moved(0, 7), SHADE, 10);
  easel.paint(shape, paint);
  easel.paint(shape, {GLEAM, {0, 0, 0, 50}});
  easel.paint(shape.grown(-5), paint, 3);
}

void paintShell(Easel& easel, const Rect& whole) {
  easel.paint(box(whole, 0), SEA);
  for (int number = 0; number < 3; number++) {
    const double top = whole.height - 250 + number * 85;
    // Negative below the wave, so the water under the line counts as inside. The wave rises at
    // most 22 above `top`; bounds that start 24 above it leave 2 pixels for the blurred edge.
    const auto surf = [=](Point point) { return top + 22 * std::sin(point.x / 70 + number * 2.2) - point.y; };
    easel.paint({{0, top - 24, whole.width, whole.height}, surf}, Pixel{4, 46, 74, 52}, 1.5);
  }
}

// Sizes follow the control's height alone, so a wide key gets no larger sign. A spec that matches
// no branch paints nothing, which includes the other three directions.
void paintControl(Easel& easel, const SkinControl& control, const Rect& rect) {
  const Point middle = middleOf(rect);
  const Shape shape = box(rect, rect.height / 2);
  const double unit = rect.height;
  if (control.spec == "a" || control.spec == "b") {
    raisedKey(easel, shape, CORAL);
    easel.paint(lettering(upperCase(control.spec), middle, unit * 0.34), IVORY);
  } else if (control.spec == "start" || control.spec == "select") {
    raisedKey(easel, shape, SAND);
    easel.paint(lettering(upperCase(control.spec), middle, unit * 0.31), DEEP_WATER);
  } else if (control.spec == "menu_toggle") {
    raisedKey(easel, shape, SLATE);
    for (double down : {-0.15, 0.0, 0.15})
      easel.paint(stroke({along(middle, {-0.19, down}, unit), along(middle, {0.19, down}, unit)}, unit * 0.07), IVORY);
  } else if (control.spec == "hold_fast_forward") {
    raisedKey(easel, shape, SLATE);
    for (double right : {-0.11, 0.13}) easel.paint(arrow(along(middle, {right, 0}, unit), {1, 0}, unit * 0.3), IVORY);
  } else if (control.spec == "up") {  // the upper arm tells where the whole cross is
    // The hub lies one height below the centre of `up`, so that control's height has to equal the
    // cross's arm: at 150 high, the cross spans 450.
    const Point hub = along(middle, WAYS[Button::down], unit);
    raisedKey(easel, cross(hub, unit), SLATE);
    markCross(easel, hub, unit, std::nullopt);
  }
}

PixelData skinPage(const SkinPage& page) {
  // The longer side is always PAGE_SIDE: an aspect of 0.5 gives 900 by 1800, and 2 gives 1800 by
  // 900.
  const Rect whole{0, 0, PAGE_SIDE * std::min(1.0, page.aspect), PAGE_SIDE / std::max(1.0, page.aspect)};
  // Every page passed in must have a viewport, as it is read without a check.
  const Rect screen = placedIn(whole, *page.viewport);
  Easel easel(whole.size().width, whole.size().height);
  paintShell(easel, whole);
  // Shifted down by 2 and 3 wider than the frame painted next, the gleam shows 1 pixel above it
  // and 5 below.
  easel.paint(box(screen, 4).grown(31).moved(0, 2), GLEAM, 2);
  easel.paint(box(screen, 4).grown(28), {INK, {22, 32, 44}});
  // After the frame, whose boxes also cover the screen, and before the controls, so that a key
  // overlapping the screen stays whole.
  easel.cutOut(screen);
  for (const SkinControl& control : page.controls) paintControl(easel, control, placedIn(whole, control.bounds()));
  return easel.picture;
}

// What lights a key of the skin while it is held.
PixelData pressedMark(double aspect, double roundness) {
  // Roundness is a share of the height, so 0.5 gives fully round ends at any aspect of 1 or more.
  const Rect whole{0, 0, MARK_SIDE * aspect, MARK_SIDE};
  Easel easel(whole.size().width, MARK_SIDE);
  easel.paint(box(whole, MARK_SIDE * roundness).grown(-3), Pixel{255, 226, 150, 140}, 4);
  return easel.picture;
}

void paintAll(const std::string& skinFile, DiskFiles package) {
  const auto put = [&](const std::string& path, const PixelData& picture) {
    must(package.createFolder(parentOf(path)));
    must(package.append(path, picture.encodePng()));
  };
  const std::string pad = "assets/touch/", skinRoot = "assets/skins/tidepool/";
  put(pad + "dpad.png", padCross(std::nullopt));
  for (Button side : PAD_SIDES) put(pad + "dpad_" + buttonName(side) + ".png", padCross(side));
  // The keys for the directions, and the blank one, are for controls that are made in the studio.
  for (Button button : BUTTONS) put(pad + buttonName(button) + ".png", padButton(button));
  put(pad + "blank.png", padButton(std::nullopt));

  // A failed read passes empty text on to the parser, so any error shown is the parser's. The
  // pad's pictures are already written by then.
  const auto skin = NativeSkin::parseNative(readMachineFile(skinFile).valueOr(""));
  if (!skin) throw std::runtime_error(skin.message());
  for (const SkinPage& page : skin->pages) put(skinRoot + page.imagePath, skinPage(page));
  put(skinRoot + "pressed-round.png", pressedMark(1, 0.5));
  put(skinRoot + "pressed-square.png", pressedMark(1, 0.2));
  put(skinRoot + "pressed-pill.png", pressedMark(2.75, 0.5));
}

}  // namespace
}  // namespace kirvane::art

int main(int count, char** arguments) {
  try {
    // The program's own name counts as one of the three.
    if (count != 3) throw std::runtime_error("usage: touch-art SKIN FOLDER");
    kirvane::art::paintAll(arguments[1], kirvane::DiskFiles(arguments[2]));
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return 1;
  }
}
