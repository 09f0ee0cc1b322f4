/*
 * Gives a font a second one to fall back on, loaded from the game's files at a suitable size and
 * kept for each size until `clear`.
 */
#include "render/font/UiFont.h"

#include <map>

#include "host/Files.h"
#include "render/font/Font.h"

namespace kirvane {

namespace {

std::map<int, TrueTypeFont> fallbacks;
bool fallbackUnavailable = false;

TrueTypeFont fallbackFor(double size) {
  if (fallbackUnavailable) return {};
  // Its pixels are even only at multiples of the size that it was drawn at.
  const int snapped =
      std::max(1, static_cast<int>(std::floor(size / Font::PLAINPIXEL_SIZE + 0.5))) * Font::PLAINPIXEL_SIZE;
  // Size 20 snaps to 15 and size 24 to 30; nothing goes below 15.
  TrueTypeFont& font = fallbacks[snapped];
  if (font) return font;
  const std::string bytes = Files::game().read(Font::PLAINPIXEL).valueOr("");
  font = TrueTypeFont::load(bytes, snapped, TrueTypeFont::Hinting::mono).valueOr({});
  // One failure stops further attempts at every size until `clear`, so the file is not read again
  // for each font.
  fallbackUnavailable = !font;
  return font;
}

}  // namespace

TrueTypeFont UiFont::attach(TrueTypeFont font, double size) {
  if (const TrueTypeFont fallback = fallbackFor(size); fallback && fallback != font) font.setFallback(fallback);
  return font;
}

void UiFont::clear() {
  fallbacks.clear();
  fallbackUnavailable = false;
}

}  // namespace kirvane
