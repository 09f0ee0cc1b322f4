/*
 * Gives a face a pixel font to fall back on, kept in one store per size that all callers share
 * until clear is called.
 */
#include "launcher/kit/UiFont.h"

#include <map>

#include "host/Files.h"
#include "render/font/Font.h"

namespace kirvane::kit {

namespace {

constexpr int DESIGN_EM = 15;  // its pixels are even only at multiples of this size

std::map<int, TrueTypeFont> fallbacks;
bool fallbackUnavailable = false;

TrueTypeFont fallbackFor(double size) {
  if (fallbackUnavailable) return {};
  // Rounds to the nearest multiple of 15, but at least 15: size 20 gives 15, and 23 gives 30.
  const int snapped = std::max(1, static_cast<int>(std::floor(size / DESIGN_EM + 0.5))) * DESIGN_EM;
  TrueTypeFont& font = fallbacks[snapped];
  if (font) return font;
  const std::string bytes = Files::game().read(kirvane::Font::PLAINPIXEL).valueOr("");
  font = TrueTypeFont::load(bytes, snapped, TrueTypeFont::Hinting::mono).valueOr({});
  // One failed load stops further tries for all sizes until clear.
  fallbackUnavailable = !font;
  return font;
}

}  // namespace

TrueTypeFont UiFont::attach(TrueTypeFont font, double size) {
  // A font is never made its own fallback.
  if (const TrueTypeFont fallback = fallbackFor(size); fallback && fallback != font) font.setFallback(fallback);
  return font;
}

void UiFont::clear() {
  fallbacks.clear();
  fallbackUnavailable = false;
}

}  // namespace kirvane::kit
