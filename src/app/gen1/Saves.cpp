#include "app/Sessions.h"
#include "app/gen1/Gen1Game.h"
#include "base/Logger.h"
#include "hooks/Runtime.h"
#include "host/Clock.h"
#include "mods/loader/Loader.h"
#include "save/Continue.h"
#include "save/NewGame.h"
#include "ui/Screens.h"

namespace kirvane {

// What was set aside or recovered is never kept from the player: without its screen it goes to the log.
static void tell(Game& game, const LoadReport& report) {
  const int screens = game.stack().count();
  try {
    Screens::push(game, "QuarantineReport", {report});
  } catch (const std::exception&) {
    // One that failed as it entered stands there half made.
    if (game.stack().count() > screens) despiteFailure("leaving the report", [&] { game.stack().pop(); });
    Logger::warn("load report: %d mons quarantined, %d items removed, %d maps remapped%s", report.lostMons().length(),
                 report.lostItems().length(), report.remappedMaps().length(),
                 report.recovered() ? ", recovered from " + *report.recovered() : "");
    if (const auto notice = report.modsDiff().notice(Save(game.save()).stamp())) Logger::warn(*notice);
  }
}

void Gen1Game::adoptSave(Table save, bool seedBuckets) const {
  if (byMod("adoptSave"_n, save, seedBuckets)) return;
  const Table buckets = save.ensure("modData"_n);
  if (mods_) mods_->adoptBuckets(buckets, seedBuckets);
}

Table Gen1Game::activeMods() const {
  return face().table("modStatus"_n).table("loaded"_n);
}

void Gen1Game::beginWithBlankSave(bool atBoot) {
  face().set("sessionStartedAt"_n, wallClockSeconds());
  face().set("save"_n, newGame(bootConfig()));
  adoptSave(save(), atBoot);
  Runtime::emit("save.created"_n, Table::make({{"save"_n, save()}}));
  applyOptions();
}

void Gen1Game::enterWorld(const Table& arrival) {
  stack().clear();
  playing_ = true;
  hotkeys_.notice().hide();
  const Player player = Save(save()).player();
  const Spot spot = player.spot();
  stack().push(world_.face(), {spot.map, spot.x, spot.y, directionName(player.facing()), arrival});
}

Save Gen1Game::capturedSave() const {
  Save live(save());
  world_.captureSave(live);
  live.set("meta"_n, SaveMeta::build(activeMods(), live.stamp(), face().get("sessionStartedAt"_n)));
  return live;
}

bool Gen1Game::writeSave() {
  if (const auto answer = byMod<bool>("writeSave"_n)) return *answer;
  if (!playing_) return false;
  if (Runtime::call("save.write"_n, [](const Values&) { return Values{true}; }, {face()})[0].isFalse()) return false;
  saveSync_.beforeWrite();
  const Save live = capturedSave();
  if (Runtime::wants("save.writing"_n))
    Runtime::emit("save.writing"_n, Table::make({{"save"_n, live}, {"meta"_n, live.stamp()}}));
  if (!ProgressFile().save(live)) return false;
  saveSync_.afterWrite();
  return true;
}

void Gen1Game::continueGame() {
  if (const auto loaded = ProgressFile().load()) restoreSave(*loaded, true);
}

void Gen1Game::restoreSave(const ProgressFile::Loaded& loaded, bool freshBoot) {
  if (byMod("restoreSave"_n, loaded.save, loaded.recovered, Table::make({{"freshBoot"_n, freshBoot}}))) return;
  if (loaded.save.absent()) throw Error("a save is needed");
  face().set("sessionStartedAt"_n, wallClockSeconds());
  const LoadReport report = prepareToContinue(loaded, data(), {activeMods(), mods_->migrations()});
  // Before the save changes hands: what screens write as they leave belongs to the game that is given up.
  stack().clear();
  face().set("save"_n, loaded.save);
  adoptSave(loaded.save);
  applyOptions();
  enterWorld(Table::make({{"via"_n, "boot"}, {"freshBoot"_n, freshBoot}}));
  face().set("saveReport"_n, report);
  if (!report.nothingToShow()) tell(*this, report);
  if (Runtime::wants("save.loaded"_n))
    Runtime::emit(
        "save.loaded"_n,
        Table::make({{"save"_n, loaded.save}, {"meta"_n, loaded.save.stamp()}, {"modsDiff"_n, report.modsDiff()}}));
}

void Gen1Game::restoreCheckpointSave(const Table& loaded) {
  if (byMod("restoreCheckpointSave"_n, loaded)) return;
  if (loaded.absent()) throw Error("a save is needed");
  stack().clear();
  face().set("save"_n, loaded);
  adoptSave(loaded);
  enterWorld(Table::make({{"via"_n, "checkpoint"}, {"checkpoint"_n, true}, {"freshBoot"_n, true}}));
}

// It is not pushed: its entry, and all that mods do at one, have happened before the checkpoint.
void Gen1Game::restoreCheckpointBattle(const Table& battle) {
  if (byMod("restoreCheckpointBattle"_n, battle)) return;
  if (!stack().top().is(world_.face())) throw Error("battle checkpoint requires a reconstructed overworld base");
  stack().states().append(battle);
  ask(battle, "resumeCheckpoint"_n);
}

}  // namespace kirvane
