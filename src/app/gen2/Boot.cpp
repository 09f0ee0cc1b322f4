/*
 * Starts a second generation game and looks after its world and options. load reads the tables,
 * lays the mods over them, sets the fixed step going and then leads to the online session, the
 * world or the opening. If the mods fail, the tables are read afresh and loading goes on without
 * them. The world passes through world_ and dropped_: startWorld or showOnlineWorld makes it,
 * dropWorld sets it aside, and endOwnServices destroys it.
 */
#include "app/Sessions.h"
#include "app/gen2/Game2.h"
#include "audio/Music.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "battle/gen2/screen/Provided.h"
#include "core/Assets.h"
#include "display/Performance.h"
#include "display/Pipelines.h"
#include "display/ShaderFX.h"
#include "display/headset/OpenXR.h"
#include "hooks/Runtime.h"
#include "import/Gen2Dataset.h"
#include "kirvane/gen2/ItemEffects.h"
#include "mods/loader/Loader.h"
#include "render/color/GbcPalette.h"
#include "render/font/Font.h"
#include "save/Setting.h"
#include "save/gen2/NewGame.h"
#include "systems/gen2/AutoInput.h"
#include "ui/options/BindingsMenu.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

Game2::Game2(bool developer, bool withoutOpening) : GameOwner(type(), developer), withoutOpening_(withoutOpening) {
  with(face(), {{"phase"_n, BOOT}, {"stack"_n, stack().face()}, {"fixedStep"_n, fixedStep_.face()}});
}

Game2::~Game2() = default;

// Older mods know it by this name.
bool Game2::writeOptions() {
  // A mod that answers to the older name has done the writing, and the owner's own way is then not
  // taken.
  return byMod("persistOptions"_n) || GameOwner::writeOptions();
}

void Game2::load(const Table& data) {
  onlinePlay_.begin();
  face().set("data"_n, data);
  SaveSync::prepare();
  face().set("options"_n, OptionsBlock::loadOptions());
  takeSave(gen2::newGame());
  if (!isOnlineLaunch()) anchorNewGameClock(save());
  startInput();
  context().autoInput();
  applyOptions();

  provideBattleScreens();
  provideModules();
  readTables(data);
  layModsOver(data);
  Pipelines::install(data);
  // The options were applied above, but before the pipelines were installed from the finished
  // tables, so these need them once more.
  Pipelines::applyOptions(options());
  face().set("fontData"_n, data.get("font"_n));
  despiteFailure("reading the font", [this] { readLooksAndWords(); });
  Music::follow(this);

  fixedStep_.init([this](double seconds) { tick(seconds); });
  // Online the save is only what screens read of the player: no mod hears of a new game.
  if (!isOnlineLaunch()) announceCreated(true);
  announceReady();
  if (isOnlineLaunch()) return onlinePlay_.start();
  withoutOpening_ ? void(startWorld()) : showCopyright();
}

void Game2::readTables(Table data) {
  // Each entry is emptied first, as this also runs after failed mods, whose rows would otherwise
  // outlast the second reading. The table itself stays the same one, so whoever holds it sees the
  // new rows.
  for (const auto& [key, table] : data.entries()) data.set(key, {});
  Gen2Dataset::load(data);
  for (const auto& [field, module] : {std::pair{"titleData"_n, "title"}, {"tobrinSpeechData"_n, "tobrin_speech"}})
    face().set(field, Gen2Dataset::loadGenerated(module));
}

void Game2::layModsOver(const Table& data) try {
  // Has to be taken before the mods load, since afterwards the data no longer shows what the held
  // items were without them.
  const Table unmodded = ItemEffects::heldSnapshot(Data(data).heldItems());
  loadMods();
  ItemEffects::applyHeldItems(data, unmodded);
} catch (const std::exception& failure) {
  Logger::error("mods failed to load, continuing without them: %s", failure.what());
  // Their hooks and their rows would be in force as far as they had come.
  mods_.reset();
  with(face(), {{"mods"_n, {}}, {"modStatus"_n, {}}});
  Runtime::reset();
  Assets::installLoader();
  readTables(data);
}

bool Game2::startWorld() {
  if (const auto answer = byMod<bool>("startWorld"_n)) return *answer;
  if (isOnlineLaunch()) return false;
  if (!standingWorld()) {
    dropWorld();
    world_ = std::make_unique<World>(*this);
    face().set("world"_n, world_->face());
    // A scene that begins with the map may save, or end the game.
    World& world = *world_;
    // Set before load, as a scene may run inside it. Should that scene drop the world, world_ is
    // empty by the time load returns, but the reference still holds because dropped_ keeps the
    // object.
    playing_ = true;
    face().set("phase"_n, PLAY);
    if (world.load()) return true;
    playing_ = false;
    with(face(), {{"status"_n, world.status()}, {"phase"_n, FAILED}});
    return false;
  }
  playing_ = true;
  face().set("phase"_n, PLAY);
  return true;
}

// Unlike startWorld it doesn't load the world, and playing_ stays false as dropWorld has left it.
// The caller gets the bare world to fill.
World& Game2::showOnlineWorld() {
  dropWorld();
  world_ = std::make_unique<World>(*this);
  with(face(), {{"world"_n, world_->face()}, {"phase"_n, PLAY}});
  return *world_;
}

World* Game2::standingWorld() const {
  // A world without a map counts as none, so startWorld replaces it and doesn't take it up again.
  return world_ && !world_->map().absent() ? world_.get() : nullptr;
}

void Game2::dropWorld() {
  playing_ = false;
  context().autoInput().stop();
  notice().hide();
  with(face(), {{"world"_n, {}}, {"joyLatch"_n, {}}});
  if (!world_) return;
  // Not destroyed here, because the call may come from inside the world's own code. It waits in
  // dropped_ until endOwnServices.
  dropped_.push_back(std::move(world_));
  despiteFailure("releasing the world", [this] { dropped_.back()->release(); });
}

void Game2::endOwnServices() {
  dropWorld();
  dropped_.clear();
  frame_.release();
  GbcPalette::setBgp(GbcPalette::BGP_IDENTITY);
  Font::setFrame(1);
}

// The first generation's screens take keys; here only the one that binds them does.
bool Game2::handsKeysTo(const Table& screen) const {
  return objectOf<BindingsMenu>(screen);
}

void Game2::applyOptions() {
  if (byMod("applyOptions"_n)) return;
  const Table options = context().options();
  Setting::applyAll(options, 2);
  Pipelines::applyOptions(options);  // after the tilt, which a world pipeline switches off
  input().applyBindings(options.table("bindings"_n));
  touchControls_.applyOptions(options);
  headset().applyOptions(options);
  ShaderFX::applyOptions(options);  // what it changes is written with the next option that is
  Performance::enforce(Performance::applyOptions(options));
}

// An absent table leaves the present options in place, and they are still applied and written.
void Game2::adoptOptions(const Table& options) {
  if (!options.absent()) face().set("options"_n, options);
  takeSave(save());
  applyOptions();
  writeOptions();
}

bool Game2::storeOptions() {
  return bool(context().options().saveOptions());
}

}  // namespace kirvane::gen2
