#pragma once
#include "base/Record.h"
#include "ui/widgets/Page.h"

namespace kirvane {

// The map of the region, from the dataset's `field.townMap`: a `background` (TilePlan.h), the `locations` {x, y, name}
// of maps on a grid of `gridPixelSize`, and maybe a `nest` {path}. The directions move a cursor through its `places`,
// where it stands at `index`; B closes it. Its options choose what it is for:
//
//   none                    a look at the places of `cursorOrder`; A closes it too
//   nestSpecies             shows where that species lives in the wild; A closes it too
//   fly, onFly(mapId)       A closes it and flies to one of the towns that the player has been to
class TownMap : public Page {
 public:
  TownMap(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  Table record() const;
  Table location(const Value& mapId) const { return record().table("locations"_n).table(mapId); }
  Point middleOf(const Table& location) const;
  Value playersMap() const;
  Table listPlaces() const;
  ListOf<Value> places() const { return ListOf<Value>(get("places"_n)); }
  int index() const;
  bool blinks(int period) const;

  void drawFigure(const Name& role, Point middle, bool walking) const;
  void drawNests() const;
  void drawCursor() const;
  void drawPlate() const;
};

}  // namespace kirvane
