/*
 * Turns key names and touch actions into changes of the running game. take() tries the developer's
 * keys, then a fixed table, then the display modes of mods, and stops at the first that accepts.
 * Settings end in keep(), which sets the option and writes the file; pipeline keys write it
 * themselves. overworldBusy() and roamsFreely() hold back changes that the present screen can't
 * bear.
 */
#include "app/gen1/Hotkeys.h"

#include <map>

#include "app/aids/DevConsole.h"
#include "app/gen1/Gen1Game.h"
#include "app/gen1/StackQueries.h"
#include "core/GameSpeed.h"
#include "core/Strings.h"
#include "display/Pipelines.h"
#include "display/Tilt.h"
#include "input/skins/SkinBinds.h"
#include "mods/manager/ManagerState.h"
#include "render/color/PaletteFX.h"
#include "ui/Screens.h"

namespace kirvane {

bool Hotkeys::take(const std::string& key) {
  // Shared by all objects, since the functions capture nothing and get the object as their
  // argument. Being written inside a member, they may still call private methods.
  static const std::map<std::string, void (*)(Hotkeys&)> KEYS{
      {"f1", [](Hotkeys& keys) { keys.quickSave(); }},     {"f2", [](Hotkeys& keys) { keys.game_.continueGame(); }},
      {"-", [](Hotkeys& keys) { keys.zoomStep(-1); }},     {"=", [](Hotkeys& keys) { keys.zoomStep(1); }},
      {"1", [](Hotkeys& keys) { keys.cycleSpeed(1); }},    {"2", [](Hotkeys& keys) { keys.cycleColors(); }},
      {"3", [](Hotkeys& keys) { keys.cycleTilt(); }},      {"4", [](Hotkeys& keys) { keys.cycleZoom(); }},
      {"f10", [](Hotkeys& keys) { keys.toggleManager(); }}};
  // Asked before the table, so a developer's key would win if both had it.
  if (game_.isDeveloper() && takeForDeveloper(key)) return true;
  const auto found = KEYS.find(key);
  // Ours come first, so that no mod can shadow one.
  if (found == KEYS.end()) return takeForPipeline(key);
  // Returns true even if the method then refuses, so a refused key is not offered to the
  // pipelines.
  found->second(*this);
  return true;
}

bool Hotkeys::takeForDeveloper(const std::string& key) {
  if (key == DevConsole::KEY)
    game_.stack().push(Held<DevConsole>::make(game_).face());
  else if (key == "f5")
    notice_.show(Strings::get(game_.hotReload() ? "Reloaded." : "Can't reload now."));
  else
    return false;
  // Reached after either key, also when the reload was refused; the notice tells which it was.
  return true;
}

// A save from the middle of a scene has half of its flags, which can shut the story for good. Not every
// scene has a runner: a talk that is a function, or a blackout, goes on when its menu or text closes.
void Hotkeys::quickSave() {
  const Table stack = game_.stack().face();
  // The checks run from cheap state to the file, and writeSave() is tried last. A file of another
  // game is thus found before anything is written over it. After a success the notice is hidden,
  // so an earlier refusal doesn't stay on view.
  if (game_.inOpening() || game_.world().inScene() || battleInStack(stack) || textBoxInStack(stack))
    notice_.show(Strings::get("Can't save now."));
  else if (ProgressFile().holdsAnotherGame(Save(game_.save())))
    notice_.show(Strings::get("Another game is\nsaved here. Use\nSAVE in the menu."));
  else if (!game_.writeSave())
    notice_.show(Strings::get("The save failed!"));
  else
    notice_.hide();
}

void Hotkeys::toggleManager() {
  // Only a manager on top is closed. With another screen above it, the key pushes a new one.
  if (game_.stack().top().get("screenId"_n).text() == ManagerState::ID)
    game_.stack().pop();
  else
    Screens::push(game_, ManagerState::ID);
}

void Hotkeys::zoomStep(int delta) {
  // A mod that answers replaces the whole step, with its gate and the stored option.
  if (game_.byMod("zoomStep"_n, delta)) return;
  if (roamsFreely()) keep("zoom", Zoom::step(delta, game_.renderer().fitScale()));
}

void Hotkeys::cycleSpeed(int direction) {
  if (game_.byMod("_cycleSpeed"_n, direction)) return;
  if (overworldBusy()) return;
  // The option's name comes from the screens on the stack, and both the reading and the writing
  // below use it. Map, battle and menu so keep their speeds apart.
  const Value option = GameSpeed::optionKey(speedCategoryInStack(game_.stack().face()));
  keep(option, GameSpeed::cycle(game_.options().get(option), direction));
}

void Hotkeys::touchSkinHotkey(const std::string& action, bool pressed) {
  // Handled before the test for a press, because letting go must reach it too.
  if (action == skinAction::HOLD_FAST_FORWARD) return holdFastForward(pressed);
  if (!pressed) return;
  if (action == skinAction::TOGGLE_FAST_FORWARD) cycleSpeed(1);
  if (action == skinAction::SOFT_RESET) game_.softReset();
  if (action == skinAction::MENU) openSkinMenu();
}

void Hotkeys::holdFastForward(bool held) {
  constexpr int SKIN_FAST_FORWARD = 4;
  constexpr Name OVERRIDE{"speedOverride"}, SAVED{"skinSpeedSaved"};
  Table game = game_.face();
  const Value before = game.get(OVERRIDE);
  game.set(OVERRIDE, held ? SKIN_FAST_FORWARD : game.get(SAVED));
  game.set(SAVED, held ? before : Value());
}

void Hotkeys::openSkinMenu() {
  const Table top = game_.stack().top();
  // Looks at the top alone: the menu that this method marks below isn't opened twice in a row.
  if (top.absent() || flag(top, "isTouchSkinMenu"_n)) return;
  Table menu = Screens::build(game_, "OptionsMenu");
  menu.set("isTouchSkinMenu"_n, true);
  game_.stack().push(menu);
}

void Hotkeys::cycleColors() {
  // cycleMode() runs before keep() is entered, so the new mode holds for this session even if
  // there are no options to store it in.
  if (!overworldBusy()) keep("colors", PaletteFX::cycleMode());
}

void Hotkeys::cycleTilt() {
  if (roamsFreely()) keep("tilt", Tilt::cycle());
}

void Hotkeys::cycleZoom() {
  if (roamsFreely()) keep("zoom", Zoom::cycle(game_.renderer().fitScale()));
}

bool Hotkeys::takeForPipeline(const std::string& key) {
  if (!Pipelines::hotkey(key, game_.stack().top(), game_.overworld().face())) return false;
  // The order counts: the options first take over the state that the key has changed, then the
  // tilt is set from them, and last the file is written. Read earlier, the tilt would be the one
  // from before the key.
  Pipelines::syncOptions(game_.options());
  Tilt::setLevel(game_.options().get("tilt"_n).integer());
  game_.writeOptions();
  return true;
}

void Hotkeys::keep(const Value& option, const Value& value) {
  // Options can be absent; then nothing is set and no file is written.
  Table options = game_.options();
  if (options.absent()) return;
  options.set(option, value);
  game_.writeOptions();
}

bool Hotkeys::overworldBusy() const {
  const Table overworld = game_.overworld().face();
  // The world's own business is asked about only while the map is on top, but a transition blocks
  // in any case.
  return flag(overworld, "transitioning"_n) || (game_.stack().top().is(overworld) && game_.world().isBusy());
}

bool Hotkeys::roamsFreely() const {
  return Zoom::gateOK(game_.stack().top(), game_.overworld().face());
}

}  // namespace kirvane
