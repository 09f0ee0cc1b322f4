/*
 * Holds the small tools by which scenes place pictures, blend colours and time movements. A scene
 * typically turns its frame number into a share from 0 to 1, may smooth it, and uses the share for
 * a place or a blend. Apart from the fade, which changes the global palette register and puts it
 * back when it ends, the functions keep no state.
 */
#include "ui/gen2/show/Staging.h"

#include <algorithm>

#include "base/Record.h"
#include "core/gen2/Wave.h"

namespace kirvane::gen2 {

std::vector<ShadePalette> palettesOf(const Table& list) {
  std::vector<ShadePalette> palettes;
  for (const Value& colors : ListOf<Value>(list)) palettes.push_back(Chrome::palette(colors));
  return palettes;
}

// The reference points into the given list, so it lasts no longer than that list stays unchanged.
const ShadePalette& paletteAt(const std::vector<ShadePalette>& palettes, int index) {
  return index >= 0 && index < std::ssize(palettes) ? palettes[index] : Chrome::DEFAULT_BOX_PALETTE;
}

// Part 0 gives `from` and part 1 gives `to`: a channel going from 200 to 100 is 175 at 0.25.
ShadePalette blended(const ShadePalette& from, const ShadePalette& to, double part) {
  ShadePalette between;
  for (size_t shade = 0; shade < between.size(); shade++)
    for (uint8_t Rgb::*channel : {&Rgb::red, &Rgb::green, &Rgb::blue})
      between[shade].*channel = std::lround(from[shade].*channel + (to[shade].*channel - from[shade].*channel) * part);
  return between;
}

void drawObject(const TileSheet& sheet, const Rect& part, Point at, const ShadePalette& colors, bool mirrored) {
  const Rect shown = sheet ? intersection(part, Rect::of(sheet.image().size())) : Rect{};
  if (shown.empty()) return;
  const Chrome::Colors bound(colors);
  // A mirrored picture extends to the left of its origin, so that is moved right by the width: 16
  // pixels at x 10 start from 26 and reach back to 10.
  Graphics::draw(sheet.image(), shown,
                 {std::floor(at.x) + (mirrored ? part.width : 0), std::floor(at.y), mirrored ? -1. : 1.});
}

void drawObject(const TileSheet& sheet, Point at, const ShadePalette& colors) {
  if (sheet) drawObject(sheet, Rect::of(sheet.image().size()), at, colors);
}

Rect cellOf(int column, int row, double width, double height) {
  return {column * width, row * height, width, height};
}

// `to` must differ from `from`, as their difference is the divisor.
double progress(int frame, int from, int to) {
  return std::clamp(static_cast<double>(frame - from) / (to - from), 0., 1.);
}

double eased(double part) {
  return part * part * (3 - 2 * part);
}

int swing(int angle, int distance) {
  return s8(sine(angle, distance));
}

Faded::Faded(int shades) {
  constexpr uint8_t BYTES[] = {0xFF, 0xFE, 0xF9, GbcPalette::BGP_IDENTITY, 0x90, 0x40, 0x00};
  // Adding 3 turns the range -3 to 3 into the indexes 0 to 6. What setBgp returns is kept for the
  // destructor, so nested fades have to end in reverse order.
  before_ = GbcPalette::setBgp(BYTES[std::clamp(shades, -3, 3) + 3]);
}

int Faded::atEnds(int frame, int length, int framesPerShade) {
  // The nearer end counts. With 100 frames and 6 per shade, frame 0 gives 3, frame 6 gives 2,
  // frames 18 to 81 give 0, and frame 99 gives 3 again.
  return std::clamp(3 - std::min(frame, length - 1 - frame) / framesPerShade, 0, 3);
}

}  // namespace kirvane::gen2
