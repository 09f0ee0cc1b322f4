#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/gear/Cards.h"

namespace kirvane::gen2 {

// The player's gear: a clock, and those cards that they own, side by side under tabs. Options:
//
//   save, currentLandmark, onClose
//   onCall(descriptor)        answers true when the other end's script has begun
//   townMap                   only the map, as it hangs on a wall
//   fly, flyMon, onFly(spawn) only the map, to pick among these rows {landmark, spawn}
class Dozirive : public Page {
 public:
  Dozirive(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  void exit() override;

  // For its cards.
  using Page::beep, Page::game, Page::play, Page::pressed, Page::save, Page::talk, Page::tell;
  RegionMap& map() { return map_; }
  const GearArt& art() const { return map_.art(); }
  int frame() const { return frame_; }
  int pressedDown() const { return pressed(Button::down) - pressed(Button::up); }

 private:
  struct Tab {
    int icon;
    std::unique_ptr<GearCard> card;
  };
  Rgb paper() const override { return GbcPalette::color(art().caseColors(), 0); }
  void drawSurround(double width, double height, const Fit&) override;
  GearCard& card() const { return *tabs_[open_].card; }
  void closeCard();

  RegionMap map_;
  std::vector<Tab> tabs_;
  int open_ = 0, frame_ = 0;
  bool hasTabs_, cardIsOpen_ = true;
};

}  // namespace kirvane::gen2
