#pragma once
#include "host/graphics/TrueTypeFont.h"

namespace kirvane::kit {

// A translation may need kana and kanji, which the launcher's own faces lack. They come from the game's pixel font.
class UiFont {
 public:
  static TrueTypeFont attach(TrueTypeFont font, double size);  // as it is when the package has no pixel font
  static void clear();
};

}  // namespace kirvane::kit
