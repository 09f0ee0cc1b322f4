#pragma once
#include <string>

#include "host/Geometry.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// A few words across the whole window, for the moments in which there is no game to say them.
class Placard {
 public:
  static constexpr Size SMALLEST_PAGE{480, 360};  // the font is enlarged as often as this fits the window

  struct Words {
    std::string headline, text;
    std::string smallPrint;  // as much of it as there is room for
    std::string footer;
  };

  Placard();  // raises Error when the package has no font
  void draw(const Words& words) const;
  void drawCentred(const std::string& text, Size page, double partDown, const Color& color) const;

 private:
  TrueTypeFont font_;
};

}  // namespace kirvane
