#pragma once
#include <unordered_map>

#include "render/color/PaletteFX.h"
#include "render/tiles/TileMap.h"

namespace kirvane {

// The picture that one map's tiles are drawn from: its tileset's in greys, or in ADVANCED a copy in which every tile
// has the colours of its group on that map.
class TileAtlas {
 public:
  // Without a dataset it stays grey. Raises Error when the picture is missing.
  TileAtlas(const TileMap& map, const Table& data);
  TileAtlas(const Image& image, int tilesPerRow);  // over a picture whose owner colours it
  const Image& image() const { return image_; }
  bool baked() const { return colors_.has_value(); }
  const std::string& path() const { return path_; }
  const std::string& colorKey() const { return colorKey_; }  // tells its colours from any other's; empty when grey

  std::optional<Rect> quad(int tile) const;  // none for a tile outside the picture
  std::optional<ShadePalette> colorsOf(int tile) const;
  // The tile that a cell of a block draws in place of its own.
  int aliased(int block, int cell, int tile) const;

  PixelData pixels() const;               // of the whole picture, made anew each time
  PixelData grayTile(int tile) const;     // likewise; raises for a tile outside the picture
  PixelData coloredTile(int tile) const;  // grey where the atlas is
  // A baked tile whose lightest shade is see-through; none when the atlas is grey.
  Image keyedTile(int tile);

  void forgetBake() const;  // the next atlas of this map bakes its own

 private:
  void bake(const GroupColors& colors);

  std::string path_, tilesetId_, mapId_, colorKey_;
  Image image_;
  int perRow_ = 1, slots_ = 0;
  std::optional<GroupColors> colors_;
  std::vector<TileAlias> aliases_;
  std::unordered_map<int, Image> keyed_;
};

// One tile out of a picture, and into one.
PixelData cutTile(const PixelData& picture, const Rect& quad);
void pasteTile(PixelData& picture, const PixelData& tile, const Rect& quad);

}  // namespace kirvane
