/*
 * Composes one frame from the stack of screens. drawFrame() first settles the surface size and the
 * renderer's flags, then finds the screen whose zones colour the frame, and draws upward from the
 * lowest screen needed. The zones go through the mods' hook and into endFrame(), whose geometry
 * the mods' HUD needs. One horizontal offset, nonzero only beside a wide battle, links the steps:
 * screens, notice and zones must all use the same one, or colours and picture would part.
 */
#include "app/gen1/Frame.h"

#include "app/game/Notice.h"
#include "app/gen1/StackQueries.h"
#include "base/Method.h"
#include "battle/BattleState.h"
#include "battle/picture/ZoneColors.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "display/GameViewport.h"
#include "display/Renderer.h"
#include "display/ZoneBlit.h"
#include "hooks/Runtime.h"
#include "map/Overworld.h"
#include "render/color/PaletteFX.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

namespace {

// Gives how far classic screens move to the right to stay in the middle.
int sizeSurface(Renderer& renderer, const Table& top, const Table& wideBattle) {
  // A wide battle's size wins over that of the top screen, so a text box above the battle doesn't
  // shrink the surface. With a WIDTH of 160 and a battle of 240, the offset is (240 - 160) / 2 =
  // 40.
  const auto wide = ask(wideBattle, "uiSize"_n);
  const Values size = (wide ? wide : ask(top, "uiSize"_n)).value_or(Values{});
  renderer.setUISize(size[0].number(Renderer::WIDTH), size[1].number(Renderer::HEIGHT));
  return wide ? (renderer.uiSize().width - Renderer::WIDTH) / 2 : 0;
}

FrameFlags flagsOf(const Table& stack, const Table& save) {
  // One answer serves two flags: the strength of the dimming, and, by its mere presence, that the
  // world is held.
  const auto dim = worldBgBattleDim(stack);
  return {.uiFill = fillScaleInStack(stack),
          .battleDim = dim,
          .extendedWorldBand = extendedWorldHUDInStack(stack),
          .uiWorldHold = dim.has_value(),
          .uiCentered = !dynamicUI(save),
          .uiAnchorHold = uiAnchorsHeldInStack(stack),
          .vrBattleState = spatialBattleInStack(stack)};
}

template <class Drawing>
void shifted(int offset, Drawing drawing) {
  if (offset == 0) return drawing();
  const Graphics::Scope scope;
  Graphics::translate(offset, 0);
  // The graphics scope ends the translation by itself, but the palette marks have an offset of
  // their own, which is set and put back by hand.
  PaletteFX::setMarkOffset(offset);
  drawing();
  PaletteFX::setMarkOffset(0);
}

Screen* ownZones(const Table& screen) {
  // Null as well for a screen that has the method but no zones at present, so that the search can
  // go on below it.
  Screen* own = ownScreen(screen, "sgbPalettes"_n);
  return own && own->hasZones() ? own : nullptr;
}

// The highest screen that has zones colours the frame, so a text box takes the colours of what it stands on.
Table zoneOwner(const StateStack& stack) {
  // Counted from 1, so the search starts at count(), the top. Screens made in C++ are asked
  // through ownZones(), those of scripts by a function on their table. A hidden screen can't
  // colour the frame.
  for (int at = stack.count(); at >= 1; at--) {
    const Table screen = stack.at(at);
    if ((ownZones(screen) || screen.look("sgbPalettes"_n).kind() == Kind::function) && stack.renderVisible(screen))
      return screen;
  }
  return {};
}

// A classic battle colours itself and leaves the frame without zones. Our boxes above it take its paper as they draw,
// but a name is asked for on white.
std::optional<ZoneColors> colorsLentBy(const Table& owner) {
  auto* battle = objectOf<BattleState>(owner);
  // The object must be a battle, have zones, not be wide, and not have its scenery blanked for a
  // name. If one of these fails, the boxes above keep their own colours.
  const bool isColored = battle && ownZones(owner) && !isWideBattle(owner) && !battle->scenery().blankForAskName();
  return isColored ? ZoneColors::sgbBattlePals(*battle) : std::nullopt;
}

void drawScreens(const StateStack& stack, int from, int classicOffset, const Table& owner) {
  // Empty until the owner has been drawn, so screens below it are never painted with its colours.
  std::optional<ZoneColors> lent;
  for (int at = from; at <= stack.count(); at++) {
    const Table screen = stack.at(at);
    if (!stack.renderVisible(screen)) continue;
    // Lives until the end of this turn of the loop, so the lent paint covers this one screen and
    // is gone before the next.
    std::optional<Graphics::Scope> scope;
    if (lent && objectOf<Widget>(screen) && ownScreen(screen, "draw"_n)) {
      scope.emplace();
      lent->paintWith((*lent)[ZoneColors::playerMon], std::nullopt);
    }
    // The map has a canvas of its own, which fills the view whatever the surface.
    const bool moves = classicOffset != 0 && !isWideBattle(screen) && !flag(screen, "isOverworld"_n);
    // Wide battles and the map fill the surface already; a shift would push them off to the right.
    shifted(moves ? classicOffset : 0, [&] { drawScreen(screen); });
    if (at < stack.count() && screen.is(owner)) lent = colorsLentBy(owner);
  }
}

std::optional<PaletteZones> zonesOf(const Table& owner, Game& game, int classicOffset) {
  if (owner.absent()) return std::nullopt;
  Screen* own = ownZones(owner);
  // A script's screen answers with a table, which readZones() turns into the same form as a C++
  // screen's zones.
  auto zones = own ? own->sgbPalettes(game) : readZones(owner.call("sgbPalettes"_n, {game.face()})[0]);
  if (zones && classicOffset != 0 && !isWideBattle(owner)) return centerClassicZones(std::move(*zones), classicOffset);
  return zones;
}

std::optional<PaletteZones> asModsHaveThem(std::optional<PaletteZones> zones, const Game& game) {
  if (!Runtime::wantsHook("render.zones"_n)) return zones;
  // The hook's arguments are the game and the zones. Passing on the second leaves the zones as
  // they were when no mod changes them.
  const auto unchanged = [](const Values& given) { return Values{given[1]}; };
  return readZones(Runtime::call("render.zones"_n, unchanged, {game.face(), zonesRecord(zones)})[0]);
}

void drawHudOfMods(const Game& game, const FrameGeometry& geometry) {
  if (!Runtime::wantsHook("render.hud"_n)) return;
  const Graphics::Scope scope;
  Runtime::call("render.hud"_n, [](const Values&) { return Values{}; }, {game.face(), geometry.record()});
}

}  // namespace

PaletteZones centerClassicZones(PaletteZones zones, int offset) {
  for (PaletteZone& zone : zones) {
    // With a WIDTH of 160 and an offset of 40, a zone from 0 that is 160 wide becomes 240 wide and
    // still starts at 0. One at 16 moves to 56 and keeps its width.
    if (zone.x == 0 && zone.width == Renderer::WIDTH)
      zone.width += 2 * offset;
    else
      zone.x += offset;
  }
  return zones;
}

void drawFrame(Game& game, const Notice& notice, const std::function<void()>& drawChat) {
  const StateStack& stack = game.stack();
  Renderer& renderer = game.renderer();
  const Table overworld = game.overworld().face(), wideBattle = wideBattleInStack(stack.face());
  GameViewport::begin(game.generation());
  // Drawing may start at another screen than the visible base, so the map is looked for at both
  // places. Its own zones are fetched only if drawing starts with it.
  const int base = stack.visibleBase(), from = drawBaseInStack(stack.face(), base);
  const bool worldBelow = stack.at(base).is(overworld), worldDrawn = stack.at(from).is(overworld);

  const int classicOffset = sizeSurface(renderer, stack.top(), wideBattle);
  renderer.setFlags(flagsOf(stack.face(), game.save()));
  renderer.beginFrame(uiCanvasTransparent(worldBelow, worldDrawn, wideBattle));
  const Table owner = zoneOwner(stack);
  drawScreens(stack, from, classicOffset, owner);
  shifted(classicOffset, [&] { notice.draw(); });

  // Asked for after the screens have drawn, and moved into endFrame() below, so neither set of
  // zones can be used past that call.
  auto zones = asModsHaveThem(zonesOf(owner, game, classicOffset), game);
  auto worldZones = worldDrawn ? game.overworld().sgbWorldZones() : std::nullopt;
  const FrameGeometry geometry = renderer.endFrame(std::move(zones), std::move(worldZones));
  if (drawChat) drawChat();
  drawHudOfMods(game, geometry);
  GameViewport::finish(game);
}

}  // namespace kirvane
