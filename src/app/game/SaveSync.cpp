#include "app/game/SaveSync.h"

#include "base/Logger.h"
#include "core/Game.h"
#include "core/GameVersion.h"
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
  const std::string id = playing_ && engine->linked() ? Playthrough(save).ensureId() : "";
  engine->protectPlaythrough(save.version().empty() ? GameVersion::active().id : save.version(), id);
  return engine;
}

void SaveSync::update(double realSeconds) const {
  if (SyncEngine* sync = engine(); sync && (sync->runsByItself() || sync->busy())) sync->update(realSeconds);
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
