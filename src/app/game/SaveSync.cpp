/*
 * Passes the moments of a running game on to the process's shared sync engine. Updates, writes and
 * resumes reach it through engine(), which names the current save anew at each call, so that a
 * change of version or id gets through without a step of its own. end() goes to the shared engine
 * directly, since no save is being played any more.
 */
#include "app/game/SaveSync.h"

#include "base/Logger.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "mods/services/Storage.h"
#include "save/Playthrough.h"
#include "sync/SyncEngine.h"

namespace kirvane {

void SaveSync::prepare() try { SyncState::prepare(); } catch (const std::exception& failure) {
  Logger::warn("cloud sync credential migration failed: %s", failure.what());
}

SyncEngine* SaveSync::engine() const {
  SyncEngine* engine = SyncEngine::shared();
  if (!engine) return nullptr;
  const Save save(game_.save());
  // Only a game in play with a linked engine is asked for an id; else ensureId stays uncalled.
  const std::string id = playing_ && engine->linked() ? Playthrough(save).ensureId() : "";
  engine->protectPlaythrough(save.version().empty() ? GameVersion::active().id : save.version(), id);
  return engine;
}

void SaveSync::update(double realSeconds) const {
  if (SyncEngine* sync = engine(); sync && (sync->runsByItself() || sync->busy())) sync->update(realSeconds);
}

// What mods have stored for this game goes with it.
void SaveSync::beforeWrite() const {
  const Save save(game_.save());
  const auto folder = [&] { return Storage::folderOf(save.version(), save.stamp().get("playthroughId"_n).text()); };
  // Taken before leaveNameToOther, which can change the playthroughId that folder() reads. The
  // later calls give the new folder, and the copy runs only if the two differ.
  const std::string before = folder();
  Playthrough(save).leaveNameToOther();
  if (folder() != before)
    if (const auto copied = Storage::copyAll(SaveState::shared().files(), before, folder()); !copied)
      Logger::warn("this game goes on without some of what mods have stored for it: %s", copied.message());
  // Called for its effect alone: the engine learns the id as it stands after the renaming, ahead
  // of the write.
  engine();
}

void SaveSync::afterWrite() const {
  if (SyncEngine* sync = engine()) sync->noteSaveWritten();
}

void SaveSync::resumed() const {
  if (SyncEngine* sync = engine()) sync->noteResumed();
}

void SaveSync::end() {
  if (SyncEngine* sync = SyncEngine::shared()) sync->protectPlaythrough("", "");
}

}  // namespace kirvane
