/*
 * Paints the built-in pad from a layout and from what the fingers hold. Each control gets a pale
 * disc, then its image, both more opaque while pressed; the labels of start and select come last.
 * The images must have been loaded before drawing, while the label font is loaded on the way,
 * whenever its size in pixels changes.
 */
#include "input/touch/PadPicture.h"

#include <algorithm>

#include "host/Files.h"
#include "host/Window.h"
#include "host/graphics/Smooth.h"
#include "input/skins/SkinFiles.h"
#include "input/touch/PadFingers.h"

namespace kirvane {

namespace {

constexpr const char* IMAGES[] = {"dpad", "dpad_up", "dpad_down", "dpad_left", "dpad_right",
                                  "a",    "b",       "start",     "select"};
constexpr double ALPHA = 0.65, ALPHA_PRESSED = 0.95, BACK = 0.24, BACK_PRESSED = 0.38;
constexpr double DISC_RADIUS = 0.58, LABEL_BELOW = 0.66, LABEL_SIZE = 0.26;  // in widths of the zone
constexpr double SMALLEST_LABEL = 8;
constexpr const char* LABEL_FONT = "assets/fonts/inter/Inter-SemiBold.otf";

double pixelsInUnit() {
  // The window's width may be 0, and the maximum keeps that from being a division by zero.
  return 1.0 * Window::pixelSize().width / std::max(1, Window::size().width);
}

void paintGrey(float grey, double opacity) {
  Graphics::setColor({grey, grey, grey, static_cast<float>(opacity)});
}

}  // namespace

bool PadPicture::loaded() const {
  // One look at the first image is enough, because ensureImages keeps either the full set or
  // nothing.
  return !images_.empty() && *images_.begin()->second;
}

bool PadPicture::ensureImages() {
  if (loaded()) return true;
  for (const std::string name : IMAGES) images_[name] = SkinFiles::resolveImage("assets/touch", name + ".png");
  // A single missing image empties the map, so a later call tries them all again.
  if (std::ranges::any_of(images_, [](const auto& image) { return !image.second; })) images_.clear();
  return loaded();
}

void PadPicture::draw(const PadLayout& layout, const PadFingers& fingers, double opacity) {
  const auto direction = fingers.dpadDirection();
  for (PadControl control : PAD_CONTROLS) {
    const auto& [middle, width] = layout.zones[control];
    const auto button = buttonOf(control);
    const bool pressed = button ? fingers.isHeld(*button) : direction.has_value();
    // The d-pad has no button of its own: while a direction is held, its whole image is swapped,
    // for example for dpad_left. at() throws when the map is empty.
    const Image& image =
        *images_.at(!button && pressed ? std::string("dpad_") + buttonName(*direction) : controlName(control));
    // The width fills the zone and the height follows the image's proportions, centred on the same
    // middle.
    const double scale = width / image.width();
    paintGrey(1, (pressed ? BACK_PRESSED : BACK) * opacity);
    Smooth::fill(ellipse(middle, DISC_RADIUS * width, DISC_RADIUS * width), Graphics::color(), 1 / pixelsInUnit());
    paintGrey(1, (pressed ? ALPHA_PRESSED : ALPHA) * opacity);
    Graphics::draw(image, {middle.x - width / 2, middle.y - image.height() * scale / 2, scale, scale});
  }
  label("START", layout.zones[PadControl::start], opacity);
  label("SELECT", layout.zones[PadControl::select], opacity);
}

// The glyphs are made for the display's own pixels.
void PadPicture::label(const char* text, const PadZone& zone, double opacity) {
  const double size = std::max(SMALLEST_LABEL, std::floor(LABEL_SIZE * zone.width));
  const double pixels = std::round(size * pixelsInUnit());
  // The size is noted even when loading fails, so a missing font is not read again in each frame,
  // only at another size.
  if (std::exchange(fontPixels_, pixels) != pixels)
    labelFont_ = TrueTypeFont::load(Files::game().read(LABEL_FONT).valueOr(""), pixels).valueOr({});
  if (!labelFont_) return;
  // Taken from the rounded pixels, not from pixelsInUnit(), so that glyphs are drawn one to one. A
  // size of 10 at 1.25 pixels to the unit gives 12.5, rounded to 13, and a unit of 1.3.
  const double unit = pixels / size;
  const double x = std::round(zone.middle.x * unit - labelFont_.width(text) / 2);
  const double y = std::round((zone.middle.y + LABEL_BELOW * zone.width) * unit);
  const Graphics::Scope scope;
  Graphics::scale(1 / unit, 1 / unit);
  paintGrey(0, 0.6 * opacity);
  // A dark copy, one unit to the right and below, keeps the pale text readable on a bright
  // picture.
  Graphics::print(labelFont_, text, x + unit, y + unit);
  paintGrey(1, 0.85 * opacity);
  Graphics::print(labelFont_, text, x, y);
}

}  // namespace kirvane
