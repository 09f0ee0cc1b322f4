#pragma once
#include "base/Value.h"
#include "host/Image.h"

namespace kirvane {

// The first picture after switching on: whose game this is.
class CopyrightCard {
 public:
  CopyrightCard() = default;
  explicit CopyrightCard(const Table& title);  // the dataset's `field.title`

  // A studio's own lines take the place of the cartridge's. Each of those begins with the years.
  void draw(const Table& studio, const std::function<void(Point)>& years) const;
  void drawYears(Point at) const;

 private:
  void drawTiles(int first, int count, Point at) const;
  Image strip_, maker_, nine_;
  bool thirdEdition_ = false;
};

}  // namespace kirvane
