#pragma once
#include "base/Value.h"
#include "host/Image.h"

namespace kirvane {

// The first picture after switching on: whose game this is.
class CopyrightCard {
 public:
  CopyrightCard() = default;
  explicit CopyrightCard(const Table& title);  // the dataset's `field.title`

  void draw(const Table& studio) const;  // a studio's own lines take the place of the cartridge's

 private:
  void drawYears(Point at) const;
  void drawTiles(int first, int count, Point at) const;
  Image strip_, maker_, nine_;
  bool thirdEdition_ = false;
};

}  // namespace kirvane
