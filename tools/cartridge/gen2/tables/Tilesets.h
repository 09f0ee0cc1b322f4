#pragma once
#include "art/TileCutter.h"
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {

// The tilesets of gen2/tilesets.txt. They gain blocks while the maps are cut, and are written after those.
class Tilesets {
 public:
  explicit Tilesets(Build& build);
  TileCutter& cutter(const Line& user, size_t word) { return cutters_[build_.number("tilesets", user, word) - 1]; }
  const std::map<std::string, int>& namedBlocks() const { return namedBlocks_; }
  // Puts the roof of a group of maps into the sheet, as the game will.
  void layRoof(Tileset& tileset, const std::string& group) const;
  void write();

 private:
  std::vector<Section> piecesOf(const Section& entry) const;
  void fixBlocks(const Section& entry, TileCutter& cutter);
  void writeGraphics(const Tileset& tileset);
  void writePaletteMap(const Tileset& tileset);
  void writeAnimation(const Section& entry);
  void writeRoofs();

  Build& build_;
  const std::vector<Section> source_;
  std::vector<const Section*> entries_;
  std::vector<TileCutter> cutters_;
  std::map<std::string, int> namedBlocks_;
};

// The background's palettes, in their order.
inline const std::vector<std::string> TILE_COLORS{"GRAY", "RED", "GREEN", "WATER", "YELLOW", "BROWN", "ROOF", "TEXT"};
inline const std::vector<std::string> SPRITE_COLORS{"RED", "BLUE", "GREEN", "BROWN", "PINK", "EMOTE", "TREE", "ROCK"};

}  // namespace kirvane::cartridge::gen2
