#pragma once
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

// The woven ground on which the windows of a page stand, in the middle two colours of a palette.
struct Backdrop {
  static constexpr ShadePalette PC{{{255, 255, 255}, {148, 189, 230}, {107, 156, 214}, {0, 0, 0}}};
  static constexpr ShadePalette SHOP{{{255, 255, 255}, {181, 222, 165}, {140, 197, 132}, {0, 0, 0}}};
  static void draw(const ShadePalette& colors);
  static void drawWindow(const Rect& inside);  // white, with a thin line around it
};

}  // namespace kirvane::gen2
