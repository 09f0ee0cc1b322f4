/*
 * Connects the palette picker to the options of either generation. A ColorSettings holds what
 * differs between them; livePaletteChoice wraps it in functions that look the game up at each
 * call. Choosing a palette stores it, settles the mode and then has both take effect, while
 * choosing a mode skips the settling. Both generations keep the palette under the same key.
 */
#include "ui/options/PaletteChoice.h"

#include "base/BoundTo.h"
#include "core/Game.h"
#include "render/color/GbcPalette.h"
#include "render/color/PaletteFX.h"
#include "render/color/PaletteFace.h"

namespace kirvane {

namespace {

constexpr const char* PLAIN_MODE = "gbc";
constexpr Name PALETTE{"palette"};

// A mode that bakes its colours into the pictures would hide any palette.
void dropBakedMode(Table options, bool opens) {
  // Clearing the palette leaves the mode alone, as there is nothing to hide. On opening, the mode
  // is checked even with no palette chosen.
  if (!opens && options.get(PALETTE).text().empty()) return;
  const std::string mode = options.get(ColorSettings::FIRST.mode).text();
  if (!PaletteFX::usesGbcPack(mode) && !PaletteFX::usesSpriteObp(mode)) return;
  options.set(ColorSettings::FIRST.mode, PLAIN_MODE);
  // On opening, `chosen` isn't called afterwards, so the live mode has to be set here as well.
  PaletteFX::setMode(PLAIN_MODE);
}

// A palette has a mode of its own, which ends with it.
void enterPalettesMode(Table options, bool) {
  // With the palette cleared, only the custom mode falls back to "gbc"; any other stored mode
  // stays.
  const bool chosen = !options.get(PALETTE).text().empty();
  if (chosen || options.get(ColorSettings::SECOND.mode).text() == GbcPalette::CUSTOM_MODE)
    options.set(ColorSettings::SECOND.mode, chosen ? GbcPalette::CUSTOM_MODE : PLAIN_MODE);
}

}  // namespace

const ColorSettings ColorSettings::FIRST{"colors"_n, PaletteFX::MODES, PaletteFX::modeLabel, dropBakedMode,
                                         [](Game& game) {
                                           PaletteFX::applyOptions(game.options());
                                           game.writeOptions();
                                         }};
const ColorSettings ColorSettings::SECOND{
    "color"_n, GbcPalette::MODES, [](std::string_view mode) { return std::string(GbcPalette::modeLabel(mode)); },
    enterPalettesMode, [](Game& game) { GbcPalette::applyOptions(game.options()); }};  // written when the menu ends

Table livePaletteChoice(Game& game, const ColorSettings& settings) {
  const auto reading = [&](const Name& key, const char* usual) {
    return boundTo(game.face(), [=](const Values& given) {
      const Game* live = objectOf<Game>(given[0]);
      return live ? Values{live->options().get(key).text(usual)} : Values{};
    });
  };
  const auto choosing = [&](const Name& key, void (*settle)(Table options, bool opens)) {
    // `settings` is held by reference and must outlive the record, as the static FIRST and SECOND
    // do.
    return boundTo(game.face(), [=, &settings](const Values& given) {
      Game* live = objectOf<Game>(given[0]);
      if (!live) return Values{};
      live->options().set(key, given[1].text());
      if (settle) settle(live->options(), false);
      settings.chosen(*live);
      return Values{};
    });
  };
  Table modes = Table::make();
  // Label first, then id: PaletteScreen reads them by position.
  for (const std::string_view mode : settings.modes) modes.append(Table::list({settings.label(mode), mode}));
  settings.settle(game.options(), true);
  return Table::make({{"palette"_n, paletteFace()},
                      {"get"_n, reading(PALETTE, "")},
                      {"set"_n, choosing(PALETTE, settings.settle)},
                      {"modes"_n, modes},
                      {"getMode"_n, reading(settings.mode, PLAIN_MODE)},
                      {"setMode"_n, choosing(settings.mode, nullptr)}});
}

}  // namespace kirvane
