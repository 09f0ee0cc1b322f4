#pragma once
#include "base/Value.h"
#include "host/graphics/Image.h"

namespace kirvane {

// The first picture after switching on: whose game this is.
class CopyrightCard {
 public:
  CopyrightCard() = default;
  // Of the dataset's `field.title`, and a record with a picture to show where that lacks the maker's name.
  explicit CopyrightCard(const Table& title, const Table& otherMaker = {});

  // A studio's own lines take the place of the cartridge's. Each of those begins with the years.
  void draw(const Table& studio, const std::function<void(Point)>& years) const;
  void drawNotice(const std::function<void(Point)>& years) const;  // the cartridge's; in words what has no picture
  void drawYears(Point at) const;

 private:
  void drawTiles(int first, int count, Point at) const;
  Image strip_, maker_, nine_;
  bool thirdEdition_ = false;
};

}  // namespace kirvane
