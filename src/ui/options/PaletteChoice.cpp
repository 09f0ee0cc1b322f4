#include "ui/options/PaletteChoice.h"

#include "core/Game.h"
#include "render/color/Palette.h"
#include "render/color/PaletteFX.h"
#include "render/color/PaletteFace.h"
#include "ui/widgets/Callback.h"

namespace kirvane {

namespace {

constexpr const char* PLAIN_MODE = "gbc";

void dropBakedMode(Game& game) {
  if (!PaletteFX::usesGbcPack() && !PaletteFX::usesSpriteObp()) return;
  game.options().set("colors"_n, PLAIN_MODE);
  PaletteFX::setMode(PLAIN_MODE);
}

Values setPalette(Game& game, const std::string& id) {
  game.options().set("palette"_n, id);
  if (!id.empty()) dropBakedMode(game);
  PaletteFX::setCustomRamp(Palette::ramp(id));
  return {game.writeOptions()};
}

Values setMode(Game& game, const std::string& id) {
  game.options().set("colors"_n, id);
  PaletteFX::setMode(id);
  return {game.writeOptions()};
}

Function accessor(Game& game, Values (*run)(Game&, const std::string& id)) {
  return boundTo(game.face(), [run](const Values& given) {
    Game* live = objectOf<Game>(given[0]);
    return live ? run(*live, given[1].text()) : Values{};
  });
}

}  // namespace

Table livePaletteChoice(Game& game) {
  dropBakedMode(game);
  Table modes = Table::make();
  for (const std::string_view id : PaletteFX::MODES) modes.append(Table::list({PaletteFX::modeLabel(id), id}));
  const auto palette = [](Game& live, const std::string&) { return Values{live.options().get("palette"_n).text()}; };
  const auto mode = [](Game& live, const std::string&) {
    return Values{live.options().get("colors"_n).text(PLAIN_MODE)};
  };
  return Table::make({{"palette"_n, paletteFace()},
                      {"get"_n, accessor(game, palette)},
                      {"set"_n, accessor(game, setPalette)},
                      {"modes"_n, modes},
                      {"getMode"_n, accessor(game, mode)},
                      {"setMode"_n, accessor(game, setMode)}});
}

}  // namespace kirvane
