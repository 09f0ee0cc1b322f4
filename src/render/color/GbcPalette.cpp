/*
 * Colours grey sheets while they are drawn, through a shader that holds four colours. A palette
 * passes through `resolve`, where the player's ramp or the mode may replace it, then through
 * `remap`, where the palette byte reorders its shades, and `sendPalette` hands the result to the
 * shader; `useRaw` skips the first two steps. A second shader does the byte's work on a finished
 * picture, from pairs of colours that `remapTable` collects. Mode, ramp, byte and the colours last
 * sent lie in one state that lasts for the process.
 */
#include "render/color/GbcPalette.h"

#include <algorithm>

#include "base/Numbers.h"
#include "core/Ladder.h"
#include "core/Strings.h"
#include "render/LazyShader.h"
#include "render/SpriteRenderer.h"
#include "render/color/Palette.h"
#include "save/Setting.h"

namespace kirvane {

namespace {

// Red alone picks the shade: 255 gives 0, 170 gives floor(0.33 * 3 + 0.5) = 1, 85 gives 2 and 0
// gives 3.
constexpr const char* GBC_PALETTE_EFFECT = R"(
uniform vec3 pal0, pal1, pal2, pal3;
vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords) {
  vec4 texel = texture2D(image, texture_coords);
  float shade = floor((1.0 - texel.r) * 3.0 + 0.5);
  vec3 shown = shade > 2.5 ? pal3 : shade > 1.5 ? pal2 : shade > 0.5 ? pal1 : pal0;
  return vec4(shown, texel.a) * color;
})";

// Phones index an array of uniforms by the counter of a loop alone, and that loop needs a constant bound.
constexpr const char* GBC_REMAP_EFFECT = R"(
uniform int remapCount;
uniform float remapTol;
uniform vec3 remapSrc[32];
uniform vec3 remapDst[32];
vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords) {
  vec4 texel = texture2D(image, texture_coords);
  vec3 mapped = texel.rgb;
  float best = remapTol;
  for (int i = 0; i < 32; i++) {
    if (i >= remapCount) break;
    vec3 apart = texel.rgb - remapSrc[i];
    float distance = dot(apart, apart);
    if (distance < best) {
      best = distance;
      mapped = remapDst[i];
    }
  }
  return vec4(mapped, texel.a) * color;
})";

struct GbcState {
  std::string_view mode = GbcPalette::MODES[0];
  std::optional<ShadePalette> ramp;
  uint8_t bgp = GbcPalette::BGP_IDENTITY;
  unsigned revision = 0;
  LazyShader paletteShader{GBC_PALETTE_EFFECT}, remapShader{GBC_REMAP_EFFECT};
  // Once true it stays true: `useRemap` then gives up without asking for the shader again.
  bool remapRefused = false;
  // What the shader holds. A uniform that is set ends a run of gathered draws, so equal colours are not sent again.
  Shader sentTo;
  // Describes `sentTo` alone; for another shader all four colours go out again.
  ShadePalette sent;
};

GbcState& gbc() {
  static GbcState only;
  return only;
}

template <size_t Count>
std::array<float, 3 * Count> asFractions(const std::array<Rgb, Count>& colors) {
  std::array<float, 3 * Count> parts;
  for (size_t i = 0; i < Count; i++) {
    const Color color = drawColor(colors[i]);
    parts[3 * i] = color.red, parts[3 * i + 1] = color.green, parts[3 * i + 2] = color.blue;
  }
  return parts;
}

void sendPalette(Shader shader, const ShadePalette& palette) {
  static const std::string UNIFORMS[] = {"pal0", "pal1", "pal2", "pal3"};
  GbcState& state = gbc();
  const auto parts = asFractions(palette);
  // The floats of a colour start at 3 * shade, so shade 2 takes floats 6 to 8.
  for (size_t shade = 0; shade < palette.size(); shade++)
    if (shader != state.sentTo || palette[shade] != state.sent[shade])
      shader.set(UNIFORMS[shade], std::span(parts).subspan(3 * shade, 3));
  state.sentTo = shader;
  state.sent = palette;
}

const ActsOnSettings COLOR{
    {.keys = {"color"_n},
     .apply = GbcPalette::applyOptions,
     .steps = {[](const Value& mode) { return Strings::get(GbcPalette::modeLabel(mode.text())); },
               [](const Value& mode, int direction) { return nextOn(GbcPalette::MODES, mode, direction); }}}};

}  // namespace

std::string_view GbcPalette::mode() {
  return gbc().mode;
}

std::string_view GbcPalette::setMode(std::string_view id) {
  const auto known = std::ranges::find(MODES, id);
  // Stores one of the class's own constants and never `id` itself, whose text may be gone before
  // the next read.
  const std::string_view next = id == CUSTOM_MODE ? CUSTOM_MODE : known == MODES.end() ? MODES[0] : *known;
  if (std::exchange(gbc().mode, next) != next) gbc().revision++;
  return next;
}

std::string_view GbcPalette::cycle(int step) {
  // "custom" has no place in the cycle and counts as the first mode, so a step of 1 leads from it
  // to "dmg".
  const int place = mode() == CUSTOM_MODE ? 0 : std::ranges::find(MODES, mode()) - MODES.begin();
  setCustomRamp({});
  return setMode(MODES[flooredMod(place + step, int(MODES.size()))]);
}

std::string_view GbcPalette::modeLabel(std::string_view id) {
  return id == "dmg" ? "DMG" : id == "classic" ? "CLASSIC" : id == CUSTOM_MODE ? "GBC" : "GEN 2";
}

std::string_view GbcPalette::applyOptions(const Table& options) {
  setCustomRamp(Palette::ramp(options.get("palette"_n).text()));
  return setMode(options.get("color"_n).text());
}

const std::optional<ShadePalette>& GbcPalette::customRamp() {
  return gbc().ramp;
}

void GbcPalette::setCustomRamp(const std::optional<ShadePalette>& ramp) {
  // Setting an equal ramp again must change nothing, or baked colours and sprites would be thrown
  // away for no reason.
  if (std::exchange(gbc().ramp, ramp) == ramp) return;
  gbc().revision++;
  SpriteRenderer::invalidate();
}

unsigned GbcPalette::revision() {
  return gbc().revision;
}

ShadePalette GbcPalette::resolve(const ShadePalette& palette) {
  // The ramp wins in every mode. Without one, any mode but "gbc" draws in plain greys; "classic"
  // gets its greens later, when the finished frame goes through `presentColors`.
  return gbc().ramp.value_or(showsTrueColor() ? palette : DMG_SHADES);
}

std::optional<ShadePalette> GbcPalette::presentColors() {
  return mode() == "classic" ? std::optional(CLASSIC_SHADES) : std::nullopt;
}

ShadeMap GbcPalette::bgpShades(uint8_t byte) {
  // 0xE4 is 11 10 01 00 in bits and gives {0, 1, 2, 3}; 0x1B is 00 01 10 11 and gives {3, 2, 1,
  // 0}.
  return {uint8_t(byte & 3), uint8_t(byte >> 2 & 3), uint8_t(byte >> 4 & 3), uint8_t(byte >> 6)};
}

ShadePalette GbcPalette::remap(const ShadePalette& palette, uint8_t byte) {
  return PaletteFX::permute(palette, bgpShades(byte));
}

uint8_t GbcPalette::setBgp(uint8_t byte) {
  return std::exchange(gbc().bgp, byte);
}

Rgb GbcPalette::color(const ShadePalette& palette, int shade) {
  // Takes the same steps in the same order as `use`, so that a fill matches the sheets beside it.
  // A shade outside 0 to 3 throws.
  return remap(resolve(palette), gbc().bgp).at(shade);
}

bool GbcPalette::available() {
  return bool(gbc().paletteShader.get());
}

bool GbcPalette::use(const ShadePalette& palette) {
  return useRaw(remap(resolve(palette), gbc().bgp));
}

bool GbcPalette::useRaw(const ShadePalette& palette) {
  const Shader shader = gbc().paletteShader.get();
  if (!shader) return false;
  sendPalette(shader, palette);
  Graphics::setShader(shader);
  return true;
}

void GbcPalette::clear() {
  Graphics::setShader({});
}

// Remembers the colours as well as the shader, because a scope inside another usually binds the
// same shader and overwrites its uniforms.
GbcPalette::With::With(const ShadePalette& palette, Kind kind)
    : before_(Graphics::shader()), colorsBefore_(gbc().sent) {
  kind == raw ? useRaw(palette) : use(palette);
}

GbcPalette::With::~With() {
  if (!Graphics::ready()) return;
  // Colours need to go back only if the shader before was the palette shader; another one has kept
  // its own uniforms.
  if (before_ && before_ == gbc().sentTo) sendPalette(before_, colorsBefore_);
  Graphics::setShader(before_);
}

GbcPalette::RemapTable GbcPalette::remapTable(Palettes backgrounds, uint8_t byte, Palettes objects) {
  RemapTable table;
  const auto offer = [&](const ShadePalette& palette, uint8_t by) {
    // The picture was drawn with resolved colours, so those are what has to be looked up in it.
    const ShadePalette from = resolve(palette), to = remap(from, by);
    for (size_t shade = 0; shade < from.size() && table.count < int(REMAP_MAX); shade++) {
      const int at = std::find(table.from.begin(), table.from.begin() + table.count, from[shade]) - table.from.begin();
      if (at < table.count) {
        // A repeated colour counts only if its new target differs; the first pair stays in force
        // either way.
        table.ambiguous += table.to[at] != to[shade];
        continue;
      }
      table.from[table.count] = from[shade];
      table.to[table.count++] = to[shade];
    }
  };
  for (const ShadePalette& palette : backgrounds) offer(palette, byte);
  // Objects map to themselves, yet need their rows: an exact match at distance 0 beats a
  // background colour that lies within the tolerance.
  for (const ShadePalette& palette : objects) offer(palette, BGP_IDENTITY);
  std::fill(table.from.begin() + table.count, table.from.end(), Rgb(table.from[0]));
  std::fill(table.to.begin() + table.count, table.to.end(), Rgb(table.to[0]));
  return table;
}

std::optional<int> GbcPalette::useRemap(Palettes backgrounds, uint8_t byte, Palettes objects) {
  Shader shader = gbc().remapRefused ? Shader() : gbc().remapShader.get();
  const RemapTable table = remapTable(backgrounds, byte, objects);
  if (!shader || table.count == 0) return std::nullopt;
  // The tolerance is a squared distance. A texel that is off by 2 in two channels matches (4 + 4 <
  // 9), one off by 2 in all three (12) keeps its colour. The first uniform refused ends the chain.
  gbc().remapRefused = !shader.set("remapCount", table.count) || !shader.set("remapTol", REMAP_TOLERANCE) ||
                       !shader.set("remapSrc", asFractions(table.from)) ||
                       !shader.set("remapDst", asFractions(table.to));
  if (gbc().remapRefused) return std::nullopt;
  Graphics::setShader(shader);
  // 0 is a success here, so callers must tell it apart from an empty result, which means that no
  // shader was bound.
  return table.ambiguous;
}

}  // namespace kirvane
