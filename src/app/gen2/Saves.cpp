/*
 * Begins, resumes and captures games. Whatever a mod's hook takes over, and an online launch, ends
 * newGame and continueGame before they touch anything. Otherwise the stack is cleared and the
 * world dropped while the old save is still in place, then takeSave puts the next one in, and only
 * then does a world or the opening speech start. The way out is snapshotSave, which capturedSave
 * stamps.
 */
#include "app/gen2/Game2.h"
#include "base/Logger.h"
#include "core/Version.h"
#include "core/gen2/Clock.h"
#include "hooks/Runtime.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "kirvane/gen2/Mon.h"
#include "mods/loader/Loader.h"
#include "save/Migrations.h"
#include "save/SaveMeta.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"
#include "ui/Screens.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Returns false and changes nothing when the save has a time already. A forced hour that is no
// number gives way to DEFAULT_HOUR.
bool Game2::anchorNewGameClock(const Table& save) {
  if (Clock::isSet(save)) return false;
  const auto forced = Value(environment("OSTREVAN_ORVO_HOUR").value_or("")).numeric();
  return Clock::setTime(save, forced ? Value(*forced).integer(Clock::DEFAULT_HOUR) : Clock::DEFAULT_HOUR,
                        Clock::DEFAULT_MINUTE);
}

// The options file wins over the copy that a save carries.
void Game2::takeSave(const Table& taken) {
  face().set("save"_n, taken);
  save().set("options"_n, context().options());
}

void Game2::beginWithBlankSave() {
  // First: what screens and the world write as they end belongs to the game that is given up.
  stack().clear();
  dropWorld();
  // The name is read from the old save before takeSave replaces it, so it carries over to the new
  // game.
  takeSave(gen2::newGame({.playerName = context().save().player().name()}));
  anchorNewGameClock(save());
  announceCreated(false);
}

void Game2::newGame() {
  if (byMod("newGame"_n) || isOnlineLaunch()) return;
  beginWithBlankSave();
  showTobrinSpeech();
}

// Only an `intro` that is explicitly false skips the speech. When it is left out, the call goes
// through newGame and its hook.
void Game2::startNewGame(const Table& options) {
  if (!options.get("intro"_n).isFalse() || isOnlineLaunch()) return newGame();
  beginWithBlankSave();
  startWorld();
}

void Game2::continueGame(const Table& loaded) {
  if (byMod("continueGame"_n, loaded) || isOnlineLaunch()) return;
  if (loaded.absent()) return newGame();
  if (Runtime::wants("save.loading"_n)) Runtime::emit("save.loading"_n, Table::make({{"raw"_n, loaded}}));
  runCoreMigrations(kirvane::Save(loaded), SaveState::shared());
  runModMigrations(kirvane::Save(loaded), mods_ ? mods_->migrations() : Table(), activeMods());
  // Taken from the migrated save before adoptSave gets it, and kept until the world has started,
  // when the notice and the announcement use it.
  const ModsDiff difference = ModsDiff::of(loaded, activeMods());
  stack().clear();
  dropWorld();
  face().set("sessionStartedAt"_n, wallClockSeconds());
  takeSave(loaded);
  adoptSave(loaded);
  Mon::syncSaveIdentity(context().save(), data());
  applyOptions();
  startWorld();
  if (const auto notice = difference.notice(loaded.table("meta"_n))) Logger::warn("%s", *notice);
  announceLoaded(difference);
}

void Game2::continueStored(const Table& stored, const Table& report) {
  continueGame(stored);
  const World* world = standingWorld();
  // continueGame can return without starting a world, and then there is no map to report on.
  if (!world) return;
  const kirvane::LoadReport told(report.absent() ? kirvane::LoadReport::blank() : report);
  if (const Value lost = world->face().get("lostMap"_n); !lost.absent())
    told.addRemapped(lost, world->map().id(), "player");
  if (!told.nothingToShow()) Screens::push(*this, "QuarantineReport", {told});
}

Table Game2::snapshotSave() const {
  if (const auto answer = byMod<Table>("snapshotSave"_n); answer && !answer->absent()) return *answer;
  Save live(save());
  // Without a world, the save goes out as it stands, with the current options.
  if (const World* world = standingWorld()) world->captureSave(live);
  live.set("options"_n, face().get("options"_n));
  return live;
}

Table Game2::capturedSave() const {
  const Table live = snapshotSave();
  stampMeta(live);
  return live;
}

bool Game2::store(const Table& save) {
  return bool(SaveFile().save(Save(save)));
}

}  // namespace kirvane::gen2
