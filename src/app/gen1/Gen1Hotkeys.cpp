/*
 * Fills the key table of the first generation and carries out what those keys, the wheel and touch
 * skins ask for. Before it acts, a method asks one of two gates: overworldBusy() for speed and
 * colours, roamsFreely() for zoom and tilt. A new setting is handed to keep() together with its
 * option's name. Zoom steps and speed go to a mod first, if one has its own version.
 */
#include "app/gen1/Gen1Hotkeys.h"

#include "app/aids/DevConsole.h"
#include "app/gen1/Gen1Game.h"
#include "app/gen1/StackQueries.h"
#include "core/GameSpeed.h"
#include "core/Strings.h"
#include "display/Tilt.h"
#include "input/skins/SkinBinds.h"
#include "mods/manager/ManagerState.h"
#include "render/color/PaletteFX.h"
#include "ui/Screens.h"

namespace kirvane {

Gen1Hotkeys::Gen1Hotkeys(Gen1Game& game) : Hotkeys(game), game_(game) {
  keys_["-"] = [this] { zoomStep(-1); };
  keys_["="] = [this] { zoomStep(1); };
  keys_["4"] = [this] { cycleZoom(); };
  keys_["f10"] = [this] { toggleManager(); };
  // The entries below exist only in a developer's game; for others these keys stay without a
  // meaning here.
  if (!game.isDeveloper()) return;
  keys_[DevConsole::KEY] = [this] { game_.stack().push(Held<DevConsole>::make(game_).face()); };
  // hotReload() runs first and its answer picks the text, so a refusal is told to the player too.
  keys_["f5"] = [this] { game_.notice().show(Strings::get(game_.hotReload() ? "Reloaded." : "Can't reload now.")); };
}

// Not every scene has a runner: a talk that is a function, a blackout or an item's use goes on when its menu or text
// closes.
bool Gen1Hotkeys::maySaveNow() const {
  const Table stack = game_.stack().face();
  return !game_.inOpening() && !game_.world().inScene() && !battleInStack(stack) && !textBoxInStack(stack) &&
         !unfinishedInStack(stack);
}

void Gen1Hotkeys::quickLoad() {
  // A registered online game must not be replaced by the stored save, so the key does nothing
  // there.
  if (!game_.onlinePlay().isRegistered()) game_.continueGame();
}

void Gen1Hotkeys::toggleManager() {
  if (game_.stack().top().get("screenId"_n).text() == ManagerState::ID)
    game_.stack().pop();
  else
    Screens::push(game_, ManagerState::ID);
}

void Gen1Hotkeys::zoomStep(int delta) {
  // Any answer from a mod ends the matter, and the zoom here stays untouched.
  if (game_.byMod("zoomStep"_n, delta)) return;
  if (roamsFreely()) keep("zoom", Zoom::step(delta, game_.renderer().fitScale()));
}

void Gen1Hotkeys::cycleSpeed(int direction) {
  if (game_.byMod("_cycleSpeed"_n, direction)) return;
  if (overworldBusy()) return;
  // The screens on the stack decide which option is turned, so a change made in one category
  // leaves the speeds of the others alone.
  const Value option = GameSpeed::optionKey(speedCategoryInStack(game_.stack().face()));
  keep(option, GameSpeed::cycle(game_.options().get(option), direction));
}

void Gen1Hotkeys::touchSkinHotkey(const std::string& action, bool pressed) {
  // The one action that needs the release as well as the press. The rest act on the press, or they
  // would run twice for each touch.
  if (action == skinAction::HOLD_FAST_FORWARD) return holdFastForward(pressed);
  if (!pressed) return;
  if (action == skinAction::TOGGLE_FAST_FORWARD) cycleSpeed(1);
  if (action == skinAction::SOFT_RESET) game_.softReset();
  if (action == skinAction::MENU) openSkinMenu();
}

void Gen1Hotkeys::holdFastForward(bool held) {
  constexpr int SKIN_FAST_FORWARD = 4;
  constexpr Name OVERRIDE{"speedOverride"}, SAVED{"skinSpeedSaved"};
  // A repeated press or release changes nothing. Otherwise a second press would store the fast
  // speed as the one to go back to. With an override of 2, a press saves 2 and sets 4; the release
  // sets 2 again and empties the saved field.
  if (std::exchange(fastForwardHeld_, held) == held) return;
  Table game = game_.face();
  const Value before = game.get(OVERRIDE);
  game.set(OVERRIDE, held ? SKIN_FAST_FORWARD : game.get(SAVED));
  game.set(SAVED, held ? before : Value());
}

void Gen1Hotkeys::openSkinMenu() {
  const Table top = game_.stack().top();
  // The mark is set on the menu below, so a second touch while it is on top doesn't stack another.
  if (top.absent() || flag(top, "isTouchSkinMenu"_n)) return;
  Table menu = Screens::build(game_, "OptionsMenu");
  menu.set("isTouchSkinMenu"_n, true);
  game_.stack().push(menu);
}

void Gen1Hotkeys::cycleColors() {
  // Without options it stops before the ramp is cleared, so a custom ramp isn't lost with nothing
  // stored in its stead.
  if (overworldBusy() || game_.options().absent()) return;
  PaletteFX::setCustomRamp({});  // it would hide the mode
  game_.options().set("palette"_n, "");
  keep("colors", PaletteFX::cycleMode());
}

void Gen1Hotkeys::cycleTilt() {
  if (roamsFreely()) keep("tilt", Tilt::cycle());
}

void Gen1Hotkeys::cycleZoom() {
  if (roamsFreely()) keep("zoom", Zoom::cycle(game_.renderer().fitScale()));
}

Hotkeys::Gate Gen1Hotkeys::pipelineGate() const {
  return {game_.stack().top(), game_.overworld().face()};
}

bool Gen1Hotkeys::overworldBusy() const {
  const Table overworld = game_.overworld().face();
  // A transition counts whatever is on top. Other business of the world counts only while the map
  // is the top screen, so a battle or menu over a scene can still change its speed.
  return flag(overworld, "transitioning"_n) || (game_.stack().top().is(overworld) && game_.world().isBusy());
}

bool Gen1Hotkeys::roamsFreely() const {
  return Zoom::gateOK(game_.stack().top(), game_.overworld().face());
}

}  // namespace kirvane
