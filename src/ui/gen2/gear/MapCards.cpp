// The three ways in which the gear shows a region.
#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/gear/Dozirive.h"

namespace kirvane::gen2 {

namespace {

// Up and down go through the places, and SELECT turns the map over.
class MapCard : public GearCard {
 public:
  using GearCard::GearCard;

  void open() override {
    // Comes back to the player's own region on each opening, before findPlaces asks the map for
    // its landmarks.
    gear.map().turnTo(gear.map().here());
    findPlaces();
  }

  void update() override {
    if (gear.pressed(Button::select) && gear.map().turnOver()) findPlaces();
    // Up adds one and down takes one away, round the ends: down at 0 gives -1, which wraps to the
    // last place. An empty list is left out, as there is no remainder by 0.
    if (!places_.empty()) at_ = flooredMod(at_ - gear.pressedDown(), places_.size());
  }

  void draw() const override {
    gear.map().draw(places_.empty() ? gear.map().regionName() : gear.map().nameOf(places_[at_]), gear.frame());
    if (!places_.empty()) gear.map().drawMark(GearArt::PLACE, places_[at_]);
  }

 private:
  void findPlaces() {
    places_ = gear.map().landmarks();
    const auto here = std::ranges::find(places_, gear.map().here());
    // When the player's place is not in the list, the first place is chosen.
    at_ = here == places_.end() ? 0 : here - places_.begin();
  }

  std::vector<int> places_;
  int at_ = 0;
};

class WallMap : public GearCard {
 public:
  using GearCard::GearCard;

  void update() override {
    // B closes the gear without this card, in Dozirive::update; here A does the same.
    if (gear.pressed(Button::a)) gear.tell("onClose"_n);
  }

  void draw() const override {
    gear.map().draw(gear.map().nameOf(gear.map().here()), gear.frame());
    gear.art().drawTitle(gear.map().regionName());
  }
};

// The map follows the row, into whichever region.
class FlyPicker : public GearCard {
 public:
  // Needs the gear's map already made, for landmarkOf and for turning it to the row where the
  // player is, or to the first row when none matches.
  explicit FlyPicker(Dozirive& gear) : GearCard(gear), rows_(recordsOf(gear.face().table("fly"_n))) {
    const auto here = std::ranges::find(rows_, gear.map().here(), [&](const Table& row) { return landmarkOf(row); });
    moveTo(here == rows_.end() ? 0 : here - rows_.begin());
  }

  void update() override {
    if (rows_.empty()) return;
    // Left and right arrive here because the gear has a single tab and finds no neighbour to turn
    // to.
    moveTo(at_ - gear.pressedDown() + gear.pressed(Button::right) - gear.pressed(Button::left));
    if (!gear.pressed(Button::a)) return;
    gear.beep();
    gear.tell("onFly"_n, {rows_[at_].get("spawn"_n)});
  }

  void draw() const override {
    // 0 stands for no rows, and ends the drawing before the mark and the flier.
    const int goal = rows_.empty() ? 0 : landmarkOf(rows_[at_]);
    gear.map().draw(gear.map().nameOf(goal), gear.frame());
    gear.art().drawTitle(Strings::get("FLY TO"));
    if (goal == 0) return;
    gear.map().drawMark(GearArt::PLACE, goal);
    const Point place = gear.map().placeOf(goal);
    // The flier hovers 20 pixels over the place, but from 18 downwards before its swing, under the
    // 16 of the title: a place at 30 gives 18 instead of 10.
    if (const Monster flier(gear.face().get("flyMon"_n)); !flier.absent())
      MonIcon::draw(gear.game().data(), flier, {place.x - 8, std::max(place.y - 20, 18.) + swing(gear.frame(), 2)},
                    gear.frame() / 8 % 2);
  }

 private:
  int landmarkOf(const Table& row) const { return gear.map().numberOf(row.get("landmark"_n)); }
  void moveTo(int row) {
    if (rows_.empty()) return;
    at_ = flooredMod(row, rows_.size());
    gear.map().turnTo(landmarkOf(rows_[at_]));
  }

  std::vector<Table> rows_;
  int at_ = 0;
};

}  // namespace

std::unique_ptr<GearCard> makeMapCard(Dozirive& gear) {
  return std::make_unique<MapCard>(gear);
}

std::unique_ptr<GearCard> makeWallMap(Dozirive& gear) {
  return std::make_unique<WallMap>(gear);
}

std::unique_ptr<GearCard> makeFlyPicker(Dozirive& gear) {
  return std::make_unique<FlyPicker>(gear);
}

}  // namespace kirvane::gen2
