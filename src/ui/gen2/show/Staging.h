#pragma once
#include <vector>

#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"

namespace kirvane::gen2 {

// What movies, games and ceremonies put their pictures on the screen with.

std::vector<ShadePalette> palettesOf(const Table& list);
// Greys where the list has none.
const ShadePalette& paletteAt(const std::vector<ShadePalette>& palettes, int index);
ShadePalette blended(const ShadePalette& from, const ShadePalette& to, double part);

// A part of a sheet, anywhere on the screen, in pixels. What the sheet lacks is left out.
void drawObject(const TileSheet& sheet, const Rect& part, Point at, const ShadePalette& colors, bool mirrored = false);
void drawObject(const TileSheet& sheet, Point at, const ShadePalette& colors);  // all of it
Rect cellOf(int column, int row, double width, double height);

// How far something has come that takes from one frame to another: from 0 to 1.
double progress(int frame, int from, int to);
double eased(double part);           // sets out and arrives gently
int swing(int angle, int distance);  // a turn has 64 steps

// While one lasts, all colours are so many shades lighter, up to 3, or darker, down to -3.
class Faded {
 public:
  explicit Faded(int shades);
  ~Faded() { GbcPalette::setBgp(before_); }
  Faded(const Faded&) = delete;

  // The shades by which a scene of this length is faded in one of its frames, coming in and going out.
  static int atEnds(int frame, int length, int framesPerShade = 6);

 private:
  uint8_t before_;
};

}  // namespace kirvane::gen2
