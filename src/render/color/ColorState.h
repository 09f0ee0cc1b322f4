#pragma once
#include "render/color/PaletteFX.h"

namespace kirvane {

// What the files of PaletteFX share. Nobody else includes it.

enum class ColorMode { hardware, regions, advanced, grays, graysInverted, regionsInverted, classic };  // as MODES

struct FrameMarks {
  Pass pass = Pass::none;
  double offset = 0;
  PaletteZones uiRects, worldRects;
  std::vector<SpriteRedraw> uiRedraws, worldRedraws;
};

struct ColorState {
  ColorMode mode = ColorMode::regions;
  std::optional<ShadePalette> customRamp;
  std::optional<ShadeMap> shadeMap;
  bool dark = false;
  unsigned revision = 0;
  Table stack;  // the face of the session's screen stack
  FrameMarks marks;

  static ColorState& now();
  bool rampInForce() const { return customRamp && !PaletteFX::pickerActive(); }
};

bool onSecondEdition();
bool onThirdEdition();

}  // namespace kirvane
