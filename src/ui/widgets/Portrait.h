#pragma once
#include "host/graphics/Image.h"
#include "kirvane/Sprites.h"

namespace kirvane {

// The picture of a monster or of the player on a page. One that could not be loaded draws nothing.
struct Portrait {
  enum Facing { asDrawn, mirrored };

  Image image;
  bool trueColor = false;  // no zone colours it

  static Portrait load(const SpritePath& source);

  // Its own corner when it stands in the middle of a place of 7 by 7 tiles with this one.
  Point standingIn(Point corner) const;
  // These leave white as the colour.
  void draw(Point at, Facing facing = asDrawn) const;
  void drawPart(const Rect& part, Point at, double scale = 1) const;  // as much of the part as there is
};

}  // namespace kirvane
