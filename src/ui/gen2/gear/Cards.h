#pragma once
#include <memory>

#include "ui/gen2/gear/RegionMap.h"

namespace kirvane::gen2 {

class Dozirive;

// One face of the gear. It has all buttons but B, left and right, and all of the screen but the tabs.
class GearCard {
 public:
  explicit GearCard(Dozirive& gear) : gear(gear) {}
  virtual ~GearCard() = default;
  virtual void open() {}
  virtual void close() {}
  virtual bool busy() const { return false; }  // then it has those three as well
  virtual void update() {}
  virtual void draw() const = 0;

 protected:
  Dozirive& gear;
};

std::unique_ptr<GearCard> makeClockCard(Dozirive& gear);
std::unique_ptr<GearCard> makeMapCard(Dozirive& gear);
std::unique_ptr<GearCard> makePhoneCard(Dozirive& gear);
std::unique_ptr<GearCard> makeRadioCard(Dozirive& gear);
// These two stand alone.
std::unique_ptr<GearCard> makeWallMap(Dozirive& gear);
std::unique_ptr<GearCard> makeFlyPicker(Dozirive& gear);

}  // namespace kirvane::gen2
