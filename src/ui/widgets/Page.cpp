/*
 * Gives full-screen pages their shared fields, their palette hook for mods and a common way to
 * close.
 */
#include "ui/widgets/Page.h"

#include "core/Game.h"
#include "render/color/PaletteFX.h"

namespace kirvane {

const ObjectClass& Page::type() {
  static thread_local const ObjectClass shown({{"sgbPalettes"_n, method(&Page::zonesForMods)}}, &Screen::type());
  return shown;
}

Page::Page(Game& game, const Value& onDone, const ObjectClass& type) : Widget(game, type) {
  set("isOpaque"_n, true);
  set("onDone"_n, onDone);
}

void Page::finish() {
  // The page goes first, so a screen that `onDone` opens isn't stacked above it.
  leave();
  call(get("onDone"_n));
}

std::optional<PaletteZones> Page::speciesColors(const Game& game, const std::string& species) {
  // A species without a palette gives no zones, not empty ones.
  const auto colors = PaletteFX::monPal(game.data(), species);
  return colors ? std::optional(PaletteZones{PaletteFX::whole(*colors)}) : std::nullopt;
}

}  // namespace kirvane
