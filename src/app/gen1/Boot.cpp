/*
 * Brings a first-generation game up, reloads its content while it runs, and drops its records at
 * the end. load() and hotReload() share layModsOver(), which puts base scripts and mods over the
 * dataset and then builds what is derived from it. At boot the services start after that, then a
 * blank save, then the first screen. A reload keeps the services, empties what the old mods left,
 * and puts the captured save back on top.
 */
#include "app/Sessions.h"
#include "app/gen1/Gen1Game.h"
#include "audio/Music.h"
#include "base/Logger.h"
#include "base/ModCode.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "display/Pipelines.h"
#include "hooks/Runtime.h"
#include "host/Window.h"
#include "import/DatasetLoader.h"
#include "kirvane/rules/TypeChart.h"
#include "link/Fingerprint.h"
#include "link/screens/LinkState.h"
#include "mods/loader/Loader.h"
#include "render/color/PaletteFX.h"
#include "script/MapScripts.h"
#include "services/presence/DiscordPresence.h"
#include "story/BaseScripts.h"

namespace kirvane {

// Takes off what mods have put in the place of an object's methods.
static void restoreMethods(Table face) {
  // Each step goes one `__index` further up, from the object's class to its parents. A function
  // found under a class method's name is cleared on the object itself, so the next lookup reaches
  // the class again. Fields that no class names stay.
  const auto above = [](const Table& table) { return table.meta().table("__index"_n); };
  for (Table methods = above(face); !methods.absent(); methods = above(methods))
    for (const auto& [name, ours] : methods.entries())
      if (face.get(name).kind() == Kind::function) face.set(name, {});
}

Gen1Game::Gen1Game(bool developer, bool withoutOpening)
    : GameOwner(type(), developer), withoutOpening_(withoutOpening) {
  // The base class is built before these members exist, so it gets their addresses here. Both live
  // inside this object and must not outlive it.
  renderer_ = &ownRenderer_;
  overworld_ = &world_;
}

void Gen1Game::load(const Table& data) {
  // First, because isOnlineLaunch() answers from what this finds out.
  onlinePlay_.begin();
  face().set("data"_n, data);
  DatasetLoader::load(data);
  SaveSync::prepare();
  layModsOver(data);
  startServices();
  beginWithBlankSave(true);
  fixedStep_.init([this](double seconds) { step(seconds); });
  face().set("fixedStep"_n, fixedStep_.face());
  face().set("overworld"_n, world_.face());
  Music::follow(this);
  DiscordPresence::shared().init(*this, [this] { return hotkeys_.maySaveNow(); });
  announceReady();
  // An online launch can put up its own first screen, be it a failure or a wait for the
  // connection. When it returns false, the usual way follows: straight into the world, or the
  // first screen.
  if (!onlinePlay_.showFirstScreen()) withoutOpening_ ? enterWorld({}) : pushFirstScreen();
  onlinePlay_.openChat();

  const Size units = Window::size(), pixels = Window::pixelSize();
  Logger::info("game loaded");
  Logger::info("display: %dx%d units, %dx%d px, fit scale %d px/GB px", units.width, units.height, pixels.width,
               pixels.height, renderer().fitScale());
}

void Gen1Game::layModsOver(const Table& data) {
  registerBaseScripts();
  LinkState::provide();
  Fingerprint::forget(data);
  loadMods();  // all below reads the dataset as they have left it
  Pipelines::install(data);
  TypeChart::load(data);
}

void Gen1Game::startServices() {
  startInput();
  lendSkinHotkeys();
  renderer().init(this);
  face().set("renderer"_n, renderer().face());
  readLooksAndWords();
  face().set("stack"_n, stack().face());
  PaletteFX::beginSession(stack());
}

void Gen1Game::lendSkinHotkeys() {
  // The call goes through the face by name at each press, so a function that a mod puts there
  // under that name is the one that runs.
  touchControls_.setHotkeyHandler(
      ModCode::ours([this](const Values& given) { return face().call("touchSkinHotkey"_n, given); }));
}

bool Gen1Game::hotReload() {
  // All of these must hold before anything is touched. With a menu open over the map, for example,
  // the stack counts 2 and the reload is refused.
  if (!playing_ || isOnlineLaunch() || stack().count() != 1 || !world_.isFree() || world_.inScene() ||
      world_.player().moving())
    return false;
  // Captured while the world and the stack still hold the game; the lines below take them apart.
  const Save live(capturedSave());
  playing_ = false;
  stack().clear();
  Music::stop();
  mods_->releaseModInput();
  forgetOwnRecords();
  forgetMods();
  Runtime::reset();
  Assets::installLoader();
  // Must come before the mods load again, or their fresh replacements would be taken off with the
  // old ones.
  for (const Table& held :
       {face(), input().face(), touchControls_.face(), renderer().face(), stack().face(), world_.face()})
    restoreMethods(held);
  lendSkinHotkeys();

  DatasetLoader::reloadGenerated(data());
  layModsOver(data());
  readLooksAndWords();
  // The old save is in place before readiness is announced, so listeners find the player's game.
  // restoreSave then builds the world from the same save.
  adoptSave(live, true);
  announceReady();
  // As a continue: what the new content no longer knows is set aside.
  restoreSave({live}, false);
  Logger::info("reloaded the dataset and the mods");
  return true;
}

Table Gen1Game::bootConfig() const {
  // A mod's answer is returned as it is, without the version that is otherwise written in.
  if (const auto answer = byMod<Table>("bootConfig"_n)) return *answer;
  Table boot = Data(data()).boot();
  if (!boot.absent()) boot.set("version"_n, GameVersion::active().id);
  return boot;
}

void Gen1Game::forgetOwnRecords() {
  // An empty table in place of the dataset; layModsOver() loads the chart again after a reload.
  TypeChart::load({});
  MapScripts::clear();
}

void Gen1Game::endOwnServices() {
  despiteFailure("releasing the canvases", [this] { renderer().releaseCanvases(); });
  forgetOwnRecords();
}

}  // namespace kirvane
