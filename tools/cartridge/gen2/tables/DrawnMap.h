#pragma once
#include "gen2/tables/Tilesets.h"

namespace kirvane::cartridge::gen2 {

// A map of gen2/maps, cut into the blocks of its tileset.
struct DrawnMap {
  std::vector<Section> source;
  int width = 0, height = 0;  // in blocks
  Bytes blocks;
  int border = 0;

  const Section& head() const { return sectionNamed(source, "map"); }
  const std::string& id() const { return head().line("id").word(1); }
};
using DrawnMaps = std::map<std::string, DrawnMap>;

DrawnMaps cutMaps(const Build& build, Tilesets& tilesets);

}  // namespace kirvane::cartridge::gen2
