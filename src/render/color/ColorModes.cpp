/*
 * Holds the choice of colour mode and turns palettes into what that mode shows. Options set the
 * mode and a custom ramp in the one ColorState; a real change raises its revision and empties the
 * sprite caches, so that sprites are coloured anew. Palettes pass through effectiveColors, which
 * applies the ramp or mode first and the passing shade map after it.
 */
#include <algorithm>

#include "core/Assets.h"
#include "core/GameVersion.h"
#include "core/Ladder.h"
#include "core/StateStack.h"
#include "render/SpriteRenderer.h"
#include "render/color/ColorState.h"
#include "render/color/GbcPalette.h"
#include "render/color/Palette.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr std::array<std::string_view, PaletteFX::MODES.size()> MODE_LABELS{"OG OXA", "SGB",     "ADVANCED", "OG",
                                                                            "OG INV", "SGB INV", "CLASSIC"};

std::optional<ColorMode> modeNamed(std::string_view id) {
  const auto found = std::ranges::find(PaletteFX::MODES, id);
  if (found == PaletteFX::MODES.end()) return std::nullopt;
  // The position in MODES is the enum's value, so both, and MODE_LABELS, must keep the same order.
  return static_cast<ColorMode>(found - PaletteFX::MODES.begin());
}

// The revision makes holders of a palette look it up again. The sprite caches must go too, as not
// every bake's key names the mode.
void flushBakedColors() {
  ++ColorState::now().revision;
  SpriteRenderer::invalidate();
}

// A ramp in force goes before the mode and replaces the palette whole. The grey and classic modes
// ignore the given colours as well; modes not listed show them unchanged.
ShadePalette inMode(const ShadePalette& colors) {
  const ColorState& state = ColorState::now();
  if (state.rampInForce()) return *state.customRamp;
  switch (state.mode) {
    case ColorMode::grays:
      return PaletteFX::GRAYS;
    case ColorMode::graysInverted:
      return PaletteFX::permute(PaletteFX::GRAYS, PaletteFX::INV_MAP);
    case ColorMode::classic:
      return PaletteFX::CLASSIC;
    case ColorMode::regionsInverted:
      return PaletteFX::permute(colors, PaletteFX::INV_MAP);
    default:
      return colors;
  }
}

const ActsOnSettings COLORS{
    {.keys = {"colors"_n},
     .apply = PaletteFX::applyOptions,
     .steps = {[](const Value& mode) { return PaletteFX::modeLabel(mode.text("gbc")); },
               [](const Value& mode, int direction) { return nextOn(PaletteFX::MODES, mode, direction); }}}};

}  // namespace

ColorState& ColorState::now() {
  // The first call registers the clean-up, once for the whole run.
  static ColorState state = [] {
    Assets::registerCache({.release = PaletteFX::endSession});
    return ColorState();
  }();
  return state;
}

bool onSecondEdition() {
  return GameVersion::active().id == "tulm";
}

bool onThirdEdition() {
  return GameVersion::isCorsel();
}

void PaletteFX::beginSession(const StateStack& stack) {
  ColorState::now().stack = stack.face();
}

// Clears what belongs to a running game. The mode and the custom ramp come from the options and
// stay.
void PaletteFX::endSession() {
  ColorState& state = ColorState::now();
  state.stack = {};
  state.marks = {};
  state.shadeMap.reset();
  setDarkWorld(false);
}

std::string_view PaletteFX::mode() {
  return MODES[static_cast<size_t>(ColorState::now().mode)];
}

void PaletteFX::setMode(std::string_view id) {
  const ColorMode wanted = modeNamed(id).value_or(ColorMode::regions);
  // Flushes only on a real change, so that applying the same options again costs no bakes.
  if (std::exchange(ColorState::now().mode, wanted) != wanted) flushBakedColors();
}

std::string_view PaletteFX::cycleMode() {
  // The remainder leads from the last mode back to the first.
  setMode(MODES[(static_cast<size_t>(ColorState::now().mode) + 1) % MODES.size()]);
  return mode();
}

std::string PaletteFX::modeLabel(std::string_view id) {
  const auto named = modeNamed(id);
  if (!named) return "GBC";
  if (named == ColorMode::hardware && onSecondEdition()) return "OG TULM";
  if (named == ColorMode::hardware && onThirdEdition()) return "OG CORSEL";
  return std::string(MODE_LABELS[static_cast<size_t>(*named)]);
}

bool PaletteFX::usesGbcPack(std::string_view id) {
  // An unknown id gives no mode, which equals none, so the answer is false.
  return modeNamed(id) == ColorMode::advanced;
}

bool PaletteFX::usesCorselCgb(std::string_view id) {
  return modeNamed(id) == ColorMode::hardware && onThirdEdition();
}

bool PaletteFX::usesSpriteObp(std::string_view id) {
  return modeNamed(id) == ColorMode::hardware && !onThirdEdition();
}

bool PaletteFX::honorsTrueColor() {
  return GameVersion::active().generation == 1 ? usesGbcPack() : GbcPalette::showsTrueColor();
}

void PaletteFX::applyOptions(const Table& options) {
  setMode(options.get("colors"_n).text());
  setCustomRamp(Palette::ramp(options.get("palette"_n).text()));
}

std::optional<ShadePalette> PaletteFX::customRamp() {
  return ColorState::now().customRamp;
}

void PaletteFX::setCustomRamp(const std::optional<ShadePalette>& ramp) {
  if (std::exchange(ColorState::now().customRamp, ramp) != ramp) flushBakedColors();
}

bool PaletteFX::forcesRawGrays() {
  return ColorState::now().customRamp.has_value();
}

bool PaletteFX::pickerActive() {
  const Table screens = ColorState::now().stack.table("states"_n);
  // The last state in the list is the one on top.
  return screens.table(screens.length()).get("screenId"_n).text() == "PaletteScreen";
}

unsigned PaletteFX::colorsRevision() {
  return ColorState::now().revision;
}

// The shade map comes last, so it also shifts a custom ramp or the greys.
ShadePalette PaletteFX::effectiveColors(const ShadePalette& colors) {
  return permute(inMode(colors), shadeMap());
}

ShadePalette PaletteFX::permute(const ShadePalette& colors, const std::optional<ShadeMap>& map) {
  if (!map) return colors;
  ShadePalette permuted;
  // The map says where each shade comes from: with 3, 2, 1, 0 the lightest place gets the darkest
  // colour. An entry past the palette's end raises.
  for (size_t shade = 0; shade < permuted.size(); ++shade) permuted[shade] = colors.at((*map)[shade]);
  return permuted;
}

// Raises no revision: bakes stay as they are, and effectiveColors reads the map afresh at each
// call.
void PaletteFX::setShadeMap(const std::optional<ShadeMap>& map) {
  ColorState::now().shadeMap = map;
}

std::optional<ShadeMap> PaletteFX::shadeMap() {
  return ColorState::now().shadeMap;
}

Color PaletteFX::paperShade(const Table& data) {
  return drawColor(effectiveColors(pal(data, "GREENBAR").value_or(GRAYS))[0]);
}

}  // namespace kirvane
