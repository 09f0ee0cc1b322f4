/*
 * Picks palettes from the dataset for a map or an object at one time of day, with greys for the
 * gaps. `backgrounds` and `object` give the colours as stored, and `shown` then fits a background
 * to the colour mode and the darkness.
 */
#include "world/gen2/picture/MapColors.h"

#include "render/color/GbcPalette.h"

namespace kirvane::gen2 {

MapColors::Backgrounds MapColors::backgrounds(const MapDef& map) const {
  const Table choice =
      palettes_.table("environments"_n).table(Value(map.environment())).table(Value(daytimeWord(daytime_)));
  Backgrounds set;
  for (int slot = 0; slot < SLOTS; slot++)
    set[slot] =
        readPalette(palettes_.table("bg"_n).get(choice.get(slot + 1).integer())).value_or(GbcPalette::DMG_SHADES);
  if (!map.isOutdoor() || daytime_ == Daytime::dark) return set;
  const Table roof =
      palettes_.table("roofs"_n).table(map.group()).table(daytime_ == Daytime::night ? "nite"_n : "mornDay"_n);
  // A roof brings only the two middle shades. The lightest and the darkest stay the slot's own,
  // and so does a middle one that cannot be read.
  for (const int shade : {1, 2}) set[ROOF_SLOT][shade] = readRgb(roof.get(shade)).value_or(set[ROOF_SLOT][shade]);
  return set;
}

ObjectPalette MapColors::object(int paletteId) const {
  const Value colors = palettes_.table("objects"_n).table(Value(daytimeWord(daytime_))).get(paletteId + 1);
  return {readPalette(colors).value_or(GbcPalette::DMG_SHADES), daytimeWord(daytime_) + std::to_string(paletteId)};
}

ShadePalette MapColors::shown(const ShadePalette& palette, int slot) const {
  constexpr uint8_t DUSK = 0xE5, BLACKNESS = 0xFF, ONE_GLIMMER = 0xFD;
  const ShadePalette colors = GbcPalette::resolve(palette);
  // With true colours and no custom ramp the palette already tells the time of day, so darkening
  // it again is left out.
  if (GbcPalette::showsTrueColor() && !GbcPalette::customRamp()) return colors;
  if (daytime_ == Daytime::dark) return GbcPalette::remap(colors, slot == YELLOW_SLOT ? ONE_GLIMMER : BLACKNESS);
  return daytime_ == Daytime::night ? GbcPalette::remap(colors, DUSK) : colors;
}

}  // namespace kirvane::gen2
