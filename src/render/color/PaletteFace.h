#pragma once
#include "base/Value.h"
#include "core/PaletteZone.h"

namespace kirvane {

// The catalogue of render/color/Palette.h as mods and the palette picker hold it. A colour is a list of three numbers,
// a row of MONO_COLOURS the list of its label and those three.
Table paletteFace();
Table paletteRecord(const ShadePalette& colors);

}  // namespace kirvane
