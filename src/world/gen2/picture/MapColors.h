#pragma once
#include "core/gen2/Daytime.h"
#include "map/gen2/MapDef.h"
#include "render/color/PaletteFX.h"

namespace kirvane::gen2 {

// The colours of the overworld at one time of day, as the dataset has them. Greys stand in for what it lacks.
class MapColors {
 public:
  static constexpr int SLOTS = 8, WATER_SLOT = 3, YELLOW_SLOT = 4, ROOF_SLOT = 6;  // of tiles
  static constexpr int EMOTE_PALETTE = 5, TREE_PALETTE = 6;                        // of objects
  using Backgrounds = std::array<ShadePalette, SLOTS>;

  MapColors(const Table& data, Daytime daytime) : palettes_(data.table("gen2Palettes"_n)), daytime_(daytime) {}
  Daytime daytime() const { return daytime_; }
  Backgrounds backgrounds(const MapDef& map) const;  // by its environment, with its group's roof
  ObjectPalette object(int paletteId) const;

  // What one of the backgrounds draws as. A colour mode that has one ramp for all shows the dark by darker shades.
  ShadePalette shown(const ShadePalette& palette, int slot) const;

 private:
  Table palettes_;
  Daytime daytime_;
};

}  // namespace kirvane::gen2
