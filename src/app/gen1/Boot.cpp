#include "app/Sessions.h"
#include "app/gen1/Gen1Game.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "carts/CartSession.h"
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

Gen1Game::Gen1Game(bool developer) : GameOwner(type()), developer_(developer) {
  input_ = &ownInput_;
  renderer_ = &ownRenderer_;
  stack_ = &ownStack_;
  overworld_ = &world_;
}

Gen1Game::~Gen1Game() = default;

void Gen1Game::load(const Table& data) {
  loadTables(data);
  startServices();
  beginWithBlankSave(true);
  fixedStep_.init([this](double seconds) { step(seconds); });
  face().set("fixedStep"_n, fixedStep_.face());
  face().set("overworld"_n, world_.face());
  Music::follow(this);
  DiscordPresence::shared().init(*this);
  Runtime::emit("game.ready"_n, Table::make({{"game"_n, face()}}));
  pushFirstScreen();

  const Size units = Window::size(), pixels = Window::pixelSize();
  Logger::info("game loaded");
  Logger::info("display: %dx%d units, %dx%d px, fit scale %d px/GB px", units.width, units.height, pixels.width,
               pixels.height, renderer().fitScale());
}

void Gen1Game::loadTables(const Table& data) {
  face().set("data"_n, data);
  DatasetLoader::load(data);
  registerBaseScripts();
  SaveSync::prepare();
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
  renderer().init(this);
  face().set("renderer"_n, renderer().face());
  Font::load(data());
  Theme::load(data());
  Strings::load(data());
  face().set("stack"_n, stack().face());
  PaletteFX::beginSession(stack());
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

void Gen1Game::reset() {
  // One by one: a screen whose exit fails has left the stack all the same.
  for (int left = stack().count(); left > 0; left--) despiteFailure("leaving a screen", [this] { stack().pop(); });
  despiteFailure("releasing the canvases", [this] { renderer().releaseCanvases(); });
  input().reset();
  Music::follow(nullptr);
  Music::reload();  // a song that failed as one mod had it may be sound in the next session
  Sound::invalidate();
  Pipelines::install({});
  TypeChart::load({});
  GameViewport::reset();
  Strings::load({});
  MapScripts::clear();
  playing_ = false;
  SaveSync::end();
  mods_.reset();
  for (const auto& [field, value] : face().entries()) face().set(field, {});
}

}  // namespace kirvane
