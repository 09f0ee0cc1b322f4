// Whole maps as pictures, framed and peopled as the first generation's are. Who has a flag is pale, triggers are green.
#pragma once
#include "gen2/tables/DrawnMap.h"
#include "host/graphics/PixelData.h"

namespace kirvane::cartridge::gen2 {

class MapPictures {
 public:
  explicit MapPictures(const Sources& sources);
  std::vector<std::string> ids() const;
  PixelData of(const std::string& id);
  // All species from both sides, then the classes of trainers.
  PixelData ofSpecies();

 private:
  void drawGround(PixelData& picture, const DrawnMap& map);
  void drawObject(PixelData& picture, const Line& object);

  Cartridge cartridge_;
  Build build_;
  Tilesets tilesets_;
  const DrawnMaps maps_;
  const std::vector<Section> colors_;
};

}  // namespace kirvane::cartridge::gen2
