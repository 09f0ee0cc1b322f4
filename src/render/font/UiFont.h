#pragma once
#include "host/graphics/TrueTypeFont.h"

namespace kirvane {

// Translations and names may need kana and kanji, which the faces of our own windows lack. They come from the game's
// pixel font.
class UiFont {
 public:
  static TrueTypeFont attach(TrueTypeFont font, double size);  // as it is when the package has no pixel font
  static void clear();
};

}  // namespace kirvane
