/*
 * Draws a canvas zone by zone, each in its own palette, and redraws marked sprites in theirs. For
 * each zone the whole canvas is drawn again, with the scissor letting only that zone through. The
 * zones can also be read from a list of records and written back to one.
 */
#include "display/ZoneBlit.h"

#include "display/DisplayMetrics.h"
#include "render/color/PaletteFX.h"
#include "render/color/PaletteFace.h"

namespace kirvane {

void ZoneBlit::draw(const Image& canvas, const std::optional<PaletteZones>& zones) const {
  const Graphics::Scope scope;
  const Placement at{origin.x, origin.y, scale.x, scale.y};
  // Without zones, or without a shader to colour them, the canvas is drawn once as it is.
  const Shader shader = zones && !zones->empty() ? PaletteFX::shader() : Shader();
  if (!shader) {
    Graphics::setScissor(box);
    return Graphics::draw(canvas, at);
  }
  // Later zones are drawn over earlier ones, and what no zone covers is not drawn at all.
  for (const PaletteZone& zone : *zones) {
    const Rect covered = intersection({origin.x + zone.x * zoneScale.x, origin.y + zone.y * zoneScale.y,
                                       zone.width * zoneScale.x, zone.height * zoneScale.y},
                                      box);
    if (covered.empty()) continue;
    if (zone.colors) PaletteFX::sendColors(shader, *zone.colors);
    Graphics::setShader(zone.colors ? shader : Shader());
    // Rounded outward, so that neighbours share a pixel at a broken edge instead of leaving a gap.
    Graphics::setScissor(roundedOutward(covered, dpi));
    Graphics::draw(canvas, at);
  }
}

void drawSpriteRedraws(const std::vector<SpriteRedraw>& sprites, const Placement& canvas, const Rect& box) {
  const Graphics::Scope scope;
  Graphics::setScissor(box);
  // The sprites' places are in the canvas's own pixels, and this carries them to where the canvas
  // was drawn.
  Graphics::setTransform(canvas.within({}));
  for (const SpriteRedraw& sprite : sprites) {
    if (!sprite.image) continue;  // given back since it was marked
    const Shader shader = !sprite.colors ? Shader() : sprite.keyed ? PaletteFX::keyedShader() : PaletteFX::shader();
    // Colours are sent only when there is a shader to take them; a sprite without one is drawn in
    // its own.
    if (shader) PaletteFX::sendColors(shader, *sprite.colors);
    Graphics::setShader(shader);
    Graphics::draw(sprite.image, sprite.quad.value_or(Rect::of(sprite.image.size())),
                   {sprite.x, sprite.y, sprite.scaleX});
  }
}

std::optional<PaletteZones> readZones(const Value& list, Size whenAbsent) {
  const Table records(list);
  // No list and an empty list are different results, and zonesRecord keeps them apart as well.
  if (records.absent()) return std::nullopt;
  PaletteZones zones;
  for (int index = 1; index <= records.length(); index++) {
    const Table zone = records.table(index);
    if (zone.absent()) continue;
    // A zone without a size gets the whole one that the caller names, so colours alone are enough
    // for a zone that covers everything.
    zones.push_back({readPalette(zone.get("colors"_n)), zone.get("x"_n).number(), zone.get("y"_n).number(),
                     zone.get("w"_n).number(whenAbsent.width), zone.get("h"_n).number(whenAbsent.height)});
  }
  return zones;
}

// A zone without colours is written with false for them, so the key is there in each record.
Value zonesRecord(const std::optional<PaletteZones>& zones) {
  if (!zones) return {};
  Table list = Table::make();
  for (const PaletteZone& zone : *zones)
    list.append(Table::make({{"colors"_n, zone.colors ? paletteRecord(*zone.colors) : Value(false)},
                             {"x"_n, zone.x},
                             {"y"_n, zone.y},
                             {"w"_n, zone.width},
                             {"h"_n, zone.height}}));
  return list;
}

}  // namespace kirvane
