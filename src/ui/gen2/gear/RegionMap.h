#pragma once
#include "core/Game.h"
#include "systems/gen2/wild/Nests.h"
#include "ui/gen2/gear/GearArt.h"

namespace kirvane::gen2 {

// The map of a region, for the gear's card, a wall, a flight and the catalogue's nests. Landmarks go by their number.
class RegionMap {
 public:
  using Region = Nests::Region;
  // It begins with the region of `here`, a landmark's id or number; without one, of where the player stands.
  RegionMap(Game& game, const Save& save, const Value& here = {});

  int numberOf(const Value& landmark) const;  // 0 for none
  std::string nameOf(int landmark) const;
  Point placeOf(int landmark) const;
  int here() const { return here_; }

  Region region() const { return region_; }
  std::string regionName() const;
  void turnTo(int landmark);
  // Only a champion sees the region in which they are not. False when it stays.
  bool turnOver();
  std::vector<int> landmarks() const;  // those of this region at which a map lies, ascending

  const GearArt& art() const { return art_; }
  void draw(const std::string& header, int frame) const;  // with the player, where they are in view
  void drawMark(GearArt::Mark mark, int landmark) const;

 private:
  void drawPlayer(int frame) const;

  Table data_;
  Save save_;
  GearArt art_;
  int here_;
  Region region_;
};

}  // namespace kirvane::gen2
