#pragma once
#include <map>

#include "host/graphics/TrueTypeFont.h"
#include "input/touch/PadLayout.h"

namespace kirvane {

class PadFingers;

// How the built-in pad looks.
class PadPicture {
 public:
  bool ensureImages();  // all nine, or none
  bool loaded() const;
  void draw(const PadLayout& layout, const PadFingers& fingers, double opacity);

 private:
  void label(const char* text, const PadZone& zone, double opacity);

  std::map<std::string, SkinPicture> images_;
  TrueTypeFont labelFont_;
  double fontPixels_ = 0;
};

}  // namespace kirvane
