#pragma once
#include <map>

#include "world/gen2/picture/MapColors.h"

namespace kirvane::gen2 {

// The tiles of one map in their four greys: its tileset's sheet with its group's roof, and what the tileset's
// animation program makes of them. Each pass of that program is one step, and eight steps are a round.
class TileArt {
 public:
  static constexpr int STEPS = 8;
  TileArt(const Table& data, const MapDef& map, const Table& tileset);  // raises Error when the sheet is missing

  const PixelData& sheet() const { return sheet_; }
  int tilesPerRow() const { return perRow_; }
  int tileCount() const;
  Rect quad(int tile) const;
  int slotOf(int tile) const;  // of the backgrounds
  std::optional<int> waterTile() const { return waterTile_; }

  bool animated() const { return !moving_.empty() || shimmers_ || flickers_; }
  int stepAt(int64_t frame) const { return animated() ? frame / period_ % STEPS : 0; }
  bool moves(int tile) const { return moving_.contains(tile); }
  PixelData sheetAt(int step) const;
  MapColors::Backgrounds colorsAt(int step, MapColors::Backgrounds colors, Daytime daytime) const;

 private:
  using Rows = std::array<int, STEPS>;  // a number for each step
  void readProgram(const Table& tilesets, const Table& program);
  void showFrames(int tile, const Value& strip, const Rows& rows);
  void scroll(int tile, int swing, int right, int down);

  PixelData sheet_;
  int perRow_, period_ = 1;
  std::vector<int> slots_;
  std::map<int, std::array<PixelData, STEPS>> moving_;
  std::optional<int> waterTile_;
  bool shimmers_ = false, flickers_ = false;
};

}  // namespace kirvane::gen2
