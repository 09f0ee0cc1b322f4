/*
 * Builds the zones that colour a frame, feeds the shaders that do it, and collects what a frame
 * marks to keep its own colours. The marks live in the shared colour state: the pass decides which
 * list a mark joins, and marks made outside both passes are dropped. Rectangles and redraws are
 * cleared separately, so a new frame needs both calls.
 */
#include "base/text/Format.h"
#include "render/LazyShader.h"
#include "render/Tile.h"
#include "render/color/ColorState.h"

namespace kirvane {
namespace {

constexpr int LAST_COLUMN = 19, LAST_ROW = 17;

// Red alone picks the shade, but the keyed variant asks all three channels before it makes a pixel
// see-through. A coloured pixel of 255, 132, 132 thus stays opaque, its green being about 0.52.
constexpr const char* SHADE_REMAP = R"(
uniform vec3 c0, c1, c2, c3;
vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords) {
  vec4 texel = texture2D(image, texture_coords);
  vec3 shade = texel.r > 0.83 ? c0 : texel.r > 0.5 ? c1 : texel.r > 0.17 ? c2 : c3;
#ifdef KEYED
  if (min(texel.r, min(texel.g, texel.b)) > 0.83) return vec4(shade, 0.0);
#endif
  return vec4(shade, texel.a);
}
)";

FrameMarks& marks() {
  return ColorState::now().marks;
}

// Both end tiles are included, hence the added one: columns 0 to 19 and rows 0 to 17 make the 160
// by 144 of a whole screen.
PaletteZone tiles(const std::optional<ShadePalette>& colors, int tx1, int ty1, int tx2, int ty2) {
  return {colors, double{TILE} * tx1, double{TILE} * ty1, TILE * (tx2 - tx1 + 1.0), TILE * (ty2 - ty1 + 1.0)};
}

}  // namespace

bool PaletteFX::forcesMono() {
  const ColorState& state = ColorState::now();
  return state.mode == ColorMode::grays || state.mode == ColorMode::graysInverted || state.mode == ColorMode::classic ||
         state.rampInForce();
}

PaletteZone PaletteFX::zone(const ShadePalette& colors, int tx1, int ty1, int tx2, int ty2) {
  return tiles(colors, tx1, ty1, tx2, ty2);
}

std::optional<PaletteZone> PaletteFX::zone(const std::optional<ShadePalette>& colors, int tx1, int ty1, int tx2,
                                           int ty2) {
  if (!colors) return std::nullopt;
  return tiles(colors, tx1, ty1, tx2, ty2);
}

PaletteZone PaletteFX::trueColorZone(int tx1, int ty1, int tx2, int ty2) {
  return tiles(std::nullopt, tx1, ty1, tx2, ty2);
}

PaletteZone PaletteFX::whole(const ShadePalette& colors) {
  return tiles(colors, 0, 0, LAST_COLUMN, LAST_ROW);
}

std::optional<PaletteZones> PaletteFX::wholeNamed(const Table& data, std::string_view name) {
  const auto colors = pal(data, name);
  if (!colors) return std::nullopt;
  return PaletteZones{whole(*colors)};
}

std::optional<PaletteZones> PaletteFX::ensureZones(std::optional<PaletteZones> zones) {
  // An empty list counts as no zones here, but in the other modes it is handed back as it came.
  if ((zones && !zones->empty()) || !forcesMono()) return zones;
  return PaletteZones{whole(GRAYS)};
}

Shader PaletteFX::shader() {
  static LazyShader plain(SHADE_REMAP);
  return plain.get();
}

Shader PaletteFX::keyedShader() {
  // The define has to stand before the source, whose keyed branch depends on it.
  static LazyShader keyed(formatText("#define KEYED\n%s", SHADE_REMAP));
  return keyed.get();
}

void PaletteFX::sendColors(Shader shader, const ShadePalette& colors) {
  sendShades(std::move(shader), effectiveColors(colors));
}

void PaletteFX::sendShades(Shader shader, const ShadePalette& colors) {
  // The shader is null where none could be built, and there is then nothing to set.
  if (!shader) return;
  constexpr std::array UNIFORMS{"c0", "c1", "c2", "c3"};
  for (size_t shade = 0; shade < colors.size(); ++shade) {
    const Color color = drawColor(colors[shade]);
    shader.set(UNIFORMS[shade], {color.red, color.green, color.blue});
  }
}

void PaletteFX::setPass(Pass pass) {
  marks().pass = pass;
}

void PaletteFX::setMarkOffset(double dx) {
  marks().offset = dx;
}

void PaletteFX::markTrueColor(double x, double y, double width, double height) {
  // Written as a negation so that a NaN size is dropped along with zero and negative ones.
  if (!(width > 0 && height > 0)) return;
  FrameMarks& frame = marks();
  // The offset is added when the mark is made; changing it later does not move earlier marks.
  // World marks ignore it.
  if (frame.pass == Pass::ui) frame.uiRects.push_back({std::nullopt, x + frame.offset, y, width, height});
  if (frame.pass == Pass::world) frame.worldRects.push_back({std::nullopt, x, y, width, height});
}

// Also resets the offset, so a frame has to set its own after this call.
void PaletteFX::clearTrueColor() {
  marks().uiRects.clear();
  marks().worldRects.clear();
  marks().offset = 0;
}

// Returns the live list, which later marks and clears change; the empty static gives Pass::none
// something to refer to.
const PaletteZones& PaletteFX::trueColorRects(Pass pass) {
  static const PaletteZones none;
  return pass == Pass::ui ? marks().uiRects : pass == Pass::world ? marks().worldRects : none;
}

bool PaletteFX::spriteRedrawPassActive() {
  return marks().pass == Pass::world;
}

void PaletteFX::markSpriteRedraw(SpriteRedraw redraw) {
  if (spriteRedrawPassActive()) marks().worldRedraws.push_back(std::move(redraw));
}

void PaletteFX::markUiSpriteRedraw(const Image& image, const std::optional<Rect>& quad, double x, double y) {
  // The remaining fields keep their defaults: not mirrored, not remapped and not keyed.
  if (marks().pass == Pass::ui) marks().uiRedraws.push_back({image, quad, x + marks().offset, y});
}

void PaletteFX::clearSpriteRedraws() {
  marks().uiRedraws.clear();
  marks().worldRedraws.clear();
}

const std::vector<SpriteRedraw>& PaletteFX::spriteRedraws() {
  return marks().worldRedraws;
}

const std::vector<SpriteRedraw>& PaletteFX::uiSpriteRedraws() {
  return marks().uiRedraws;
}

}  // namespace kirvane
