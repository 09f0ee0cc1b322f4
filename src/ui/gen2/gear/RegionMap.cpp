/*
 * Draws the map of one of two regions and tells where its landmarks lie. The player's place is
 * worked out once, as a landmark number, and decides the region shown first. Turning changes only
 * region_, which then filters the list of landmarks and settles whether the player is drawn.
 */
#include "ui/gen2/gear/RegionMap.h"

#include <set>

#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "map/gen2/Overworld.h"
#include "save/gen2/HallOfFame.h"
#include "ui/gen2/show/PlayerPicture.h"

namespace kirvane::gen2 {

// numberOf reads data_, so data_ has to stay declared ahead of here_ in the class.
RegionMap::RegionMap(Game& game, const Save& save, const Value& here)
    : data_(game.data()), save_(save), art_(data_, save), here_(numberOf(here)) {
  if (const Overworld* world = Overworld::of(game); world && here_ == 0) here_ = world->landmark();
  region_ = Nests::regionOf(here_).value_or(Region::nevra);
}

int RegionMap::numberOf(const Value& landmark) const {
  return landmark.integer(Data(data_).landmarks().table("landmarks"_n).table(landmark).get("index"_n).integer());
}

std::string RegionMap::nameOf(int landmark) const {
  return Nests::landmark(data_, landmark).get("name"_n).text();
}

std::string RegionMap::regionName() const {
  return region_ == Region::nevra ? Strings::get("NEVRA") : Strings::get("AMBREL");
}

void RegionMap::turnTo(int landmark) {
  region_ = Nests::regionOf(landmark).value_or(region_);
}

bool RegionMap::turnOver() {
  const Region other = region_ == Region::nevra ? Region::ambrel : Region::nevra;
  // Going back to nevra is never refused. Ambrel opens to a save in the Hall of Fame, or while
  // here_ lies in it.
  if (!HallOfFame::hasEntered(save_) && other == Region::ambrel && Nests::regionOf(here_) != other) return false;
  region_ = other;
  return true;
}

std::vector<int> RegionMap::landmarks() const {
  // Several maps can share a landmark; the set lists it once and keeps the numbers ascending.
  std::set<int> found;
  const auto add = [&](int landmark) {
    if (Nests::regionOf(landmark) == region_ && !nameOf(landmark).empty()) found.insert(landmark);
  };
  for (const auto& [id, map] : Data(data_).maps().entries()) add(Table(map).get("landmark"_n).integer());
  // Those of mods need no map, and are in no order of the cartridge's.
  const Table all = Data(data_).landmarks();
  // The order table counts from 1, so number 5 is looked up at 6. A landmark that stands there
  // under its own id is left to the loop over the maps; the others are added without one.
  for (const auto& [id, record] : all.table("landmarks"_n).entries())
    if (const int number = numberOf(id); !all.table("order"_n).get(Value(number + 1.)).is(id)) add(number);
  return {found.begin(), found.end()};
}

Point RegionMap::placeOf(int landmark) const {
  const Table record = Nests::landmark(data_, landmark);
  return {record.get("x"_n).finite(), record.get("y"_n).finite()};
}

void RegionMap::draw(const std::string& header, int frame) const {
  art_.drawRegion(region_ == Region::nevra ? "nevra"_n : "ambrel"_n);
  if (here_ > 0 && Nests::regionOf(here_).value_or(region_) == region_) drawPlayer(frame);
  art_.drawHeader(header);
}

// The frames of a walker stand below one another; the fourth is a step towards us.
void RegionMap::drawPlayer(int frame) const {
  const TileSheet sheet = WalkingSheet::ofPlayer(data_, save_).tiles;
  const Point place = placeOf(here_);
  // The walk repeats after 64 frames: 16 on row 0, 16 on row 3, then the same again with the last
  // argument on. The picture is 16 wide and centred on the place, reaching 12 pixels above it and
  // 4 below.
  drawObject(sheet, cellOf(0, frame / 16 % 2 * 3, 16, 16), {place.x - 8, place.y - 12},
             PlayerPicture::colorsOf(data_, save_.isFemale()), frame / 32 % 2);
}

void RegionMap::drawMark(GearArt::Mark mark, int landmark) const {
  const Point place = placeOf(landmark);
  const double half = mark == GearArt::PLACE ? 8 : 4;
  art_.drawMark(mark, {place.x - half, place.y - half});
}

}  // namespace kirvane::gen2
