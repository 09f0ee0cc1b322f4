#pragma once
#include <optional>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "host/graphics/Image.h"

namespace kirvane {

// How a canvas in four greys reaches the target in colour: once for each zone, through that zone's palette. Without
// zones all of it is drawn as it is; with some, only what they cover.
struct ZoneBlit {
  Point origin;           // of the canvas and its zones
  Point scale{1, 1};      // of the canvas
  Point zoneScale{1, 1};  // of the zones
  Rect box;               // nothing is drawn outside
  Point dpi{1, 1};        // of the target

  void draw(const Image& canvas, const std::optional<PaletteZones>& zones) const;
};

// Draws again, over a coloured canvas that lies at this place, what keeps colours of its own.
struct SpriteRedraw;
void drawSpriteRedraws(const std::vector<SpriteRedraw>& sprites, const Placement& canvas, const Rect& box);

// Zones as mods write them: a list of {colors, x, y, w, h}, where colors is false for true colour. None for what is no
// list.
std::optional<PaletteZones> readZones(const Value& list, Size whenAbsent = {});
Value zonesRecord(const std::optional<PaletteZones>& zones);

}  // namespace kirvane
