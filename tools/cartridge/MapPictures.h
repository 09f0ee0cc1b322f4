// Whole maps as pictures, in the ADVANCED colours and with their people, for whoever draws them. Warps are framed in
// red, signs in blue and hidden items in yellow; who is hidden at first is pale.
#pragma once
#include "art/Art.h"
#include "host/graphics/PixelData.h"

namespace kirvane::cartridge {

class MapPictures {
 public:
  explicit MapPictures(const Sources& sources) : sources_(sources), art_(readArt(sources)) {}
  std::vector<std::string> ids() const;
  PixelData of(const std::string& id) const;
  // All species from both sides, in the order of the catalogue.
  PixelData ofSpecies() const;

 private:
  void drawGround(PixelData& picture, const MapLayout& map) const;
  void drawObject(PixelData& picture, const MapObject& object) const;

  const Sources& sources_;
  Art art_;
};

}  // namespace kirvane::cartridge
