/*
 * Gives the palette picker a table of functions that read and change the options of a running
 * game. Each function finds the game through its first argument, works on its options and then has
 * the colours applied from them, so a choice is visible at once.
 */
#include "ui/gen2/system/PaletteChoice.h"

#include "base/BoundTo.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "render/color/GbcPalette.h"
#include "render/color/PaletteFace.h"

namespace kirvane::gen2 {

Table livePaletteChoice(Game& game) {
  const auto accessor = [&](Value (*run)(Table options, const std::string& id)) {
    return boundTo(game.face(), [run](const Values& given) {
      const Game* live = objectOf<Game>(given[0]);
      // The game may have ended while the picker's table was still held; the call then has no
      // result.
      if (!live) return Values{};
      const Value answer = run(live->options(), given[1].text());
      GbcPalette::applyOptions(live->options());
      return Values{answer};
    });
  };
  const auto setPalette = [](Table options, const std::string& id) -> Value {
    // Palette and mode are written together so that they agree: an empty id returns to the first
    // mode, another id sets the custom one.
    return with(options, {{"palette"_n, id}, {"color"_n, id.empty() ? GbcPalette::MODES[0] : GbcPalette::CUSTOM_MODE}});
  };
  Table modes = Table::make();
  // Label first, then id.
  for (const std::string_view id : GbcPalette::MODES) modes.append(Table::list({GbcPalette::modeLabel(id), id}));
  return Table::make({{"palette"_n, paletteFace()},
                      {"modes"_n, modes},
                      {"get"_n, accessor([](Table options, const std::string&) { return options.get("palette"_n); })},
                      {"set"_n, accessor(setPalette)},
                      {"getMode"_n, accessor([](Table options, const std::string&) { return options.get("color"_n); })},
                      {"setMode"_n, accessor([](Table options, const std::string& id) -> Value {
                         return with(options, {{"color"_n, id}});
                       })}});
}

}  // namespace kirvane::gen2
