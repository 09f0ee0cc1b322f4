#include "app/Sessions.h"
#include "app/gen1/Gen1Game.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "carts/CartSession.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "display/GameViewport.h"
#include "display/Pipelines.h"
#include "hooks/Runtime.h"
#include "host/Window.h"
#include "host/system/HostShell.h"
#include "import/DatasetLoader.h"
#include "kirvane/rules/TypeChart.h"
#include "mods/loader/Loader.h"
#include "mods/manager/ManagerState.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "script/MapScripts.h"
#include "services/presence/DiscordPresence.h"
#include "story/BaseScripts.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

// Takes off what mods have put in the place of an object's methods.
static void restoreMethods(Table face) {
  const auto above = [](const Table& table) { return table.meta().table("__index"_n); };
  for (Table methods = above(face); !methods.absent(); methods = above(methods))
    for (const auto& [name, ours] : methods.entries())
      if (face.get(name).kind() == Kind::function) face.set(name, {});
}

static Function skinHotkeysOf(Game& game) {
  return Function([&game](const Values& given) { return game.face().call("touchSkinHotkey"_n, given); });
}

Gen1Game::Gen1Game(bool developer, bool withoutOpening)
    : GameOwner(type()), developer_(developer), withoutOpening_(withoutOpening) {
  input_ = &ownInput_;
  renderer_ = &ownRenderer_;
  stack_ = &ownStack_;
  overworld_ = &world_;
}

Gen1Game::~Gen1Game() = default;

void Gen1Game::load(const Table& data) {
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
  DiscordPresence::shared().init(*this);
  Runtime::emit("game.ready"_n, Table::make({{"game"_n, face()}}));
  withoutOpening_ ? enterWorld({}) : pushFirstScreen();

  const Size units = Window::size(), pixels = Window::pixelSize();
  Logger::info("game loaded");
  Logger::info("display: %dx%d units, %dx%d px, fit scale %d px/GB px", units.width, units.height, pixels.width,
               pixels.height, renderer().fitScale());
}

void Gen1Game::layModsOver(const Table& data) {
  registerBaseScripts();
  loadMods();  // all below reads the dataset as they have left it
  Pipelines::install(data);
  TypeChart::load(data);
}

void Gen1Game::loadMods() {
  ManagerState::provide();
  mods_ =
      std::make_unique<Loader>(LoaderOptions{.game = this, .developer = developer_, .readCart = CartSession::pinsOf});
  face().set("mods"_n, mods_->face());
  mods_->load(data());
  face().set("modStatus"_n, mods_->status());
}

void Gen1Game::startServices() {
  input().init();
  input().serve(face());
  face().set("input"_n, input().face());
  touchControls_.init(*this);
  touchControls_.setHotkeyHandler(skinHotkeysOf(*this));
  renderer().init(this);
  face().set("renderer"_n, renderer().face());
  readLooksAndWords();
  face().set("stack"_n, stack().face());
  PaletteFX::beginSession(stack());
}

void Gen1Game::readLooksAndWords() {
  Font::load(data());
  Theme::load(data());
  Strings::load(data());
}

bool Gen1Game::hotReload() {
  if (!playing_ || stack().count() != 1 || !world_.isFree() || world_.inScene() || world_.player().moving())
    return false;
  const Save live = capturedSave();
  playing_ = false;
  stack().clear();
  Music::stop();
  mods_->releaseModInput();
  forgetMods();
  Runtime::reset();
  Assets::installLoader();
  for (const Table& held :
       {face(), input().face(), touchControls_.face(), renderer().face(), stack().face(), world_.face()})
    restoreMethods(held);
  touchControls_.setHotkeyHandler(skinHotkeysOf(*this));

  DatasetLoader::reloadGenerated(data());
  layModsOver(data());
  readLooksAndWords();
  adoptSave(live, true);
  Runtime::emit("game.ready"_n, Table::make({{"game"_n, face()}}));
  // As a continue: what the new content no longer knows is set aside.
  restoreSave({live}, false);
  Logger::info("reloaded the dataset and the mods");
  return true;
}

Table Gen1Game::bootConfig() const {
  if (const auto answer = byMod<Table>("bootConfig"_n)) return *answer;
  Table boot = Data(data()).boot();
  if (!boot.absent()) boot.set("version"_n, GameVersion::active().id);
  return boot;
}

void Gen1Game::restartWithMods() {
  if (byMod("restartWithMods"_n)) return;
  HostShell::restart();
}

void Gen1Game::forgetMods() {
  Music::reload();  // a song that failed as one mod had it may be sound in the next session
  Sound::invalidate();
  Pipelines::install({});
  TypeChart::load({});
  Strings::load({});
  MapScripts::clear();
  mods_.reset();
}

void Gen1Game::reset() {
  despiteFailure("letting go of the pad", [this] { touchControls_.end(); });
  // One by one: a screen whose exit fails has left the stack all the same.
  for (int left = stack().count(); left > 0; left--) despiteFailure("leaving a screen", [this] { stack().pop(); });
  despiteFailure("releasing the canvases", [this] { renderer().releaseCanvases(); });
  input().reset();
  Music::follow(nullptr);
  GameViewport::reset();
  playing_ = false;
  SaveSync::end();
  forgetMods();
  for (const auto& [field, value] : face().entries()) face().set(field, {});
}

}  // namespace kirvane
