/*
 * Plays one device in the sync tests: a store of saves, a sync engine over it and a clock that the
 * test sets. Saves written here land in the same state that the engine syncs. The calls that start
 * a pass wait for it to settle and answer with a text to compare, except beginDownload, which
 * leaves the pass under way.
 */
#pragma once
#include "base/Tables.h"
#include "base/text/SaveSerializer.h"
#include "save/SaveMeta.h"
#include "save/Slots.h"
#include "support/Settle.h"
#include "sync/FullStore.h"

namespace kirvane {

// A device that syncs with a service of the test. A save is told from another by its `note`.
struct SyncingDevice {
  explicit SyncingDevice(std::string url) : url(std::move(url)) { restart(); }
  // Builds the engine anew while the files and the credentials stay. Its clock reads `now` through
  // `this`, so a test moves time by setting the field, and the device must stay where it is in
  // memory.
  void restart() {
    saves.reset();
    engine.emplace(SyncStorage(saves, credentials), SyncClient(url), [this] { return now; });
  }
  Slots slots() { return Slots(SaveScope::edition("oxa"), saves); }

  static Table saveOf(const std::string& note, int savedAt, const std::string& id, int played = 0) {
    const Table meta = Table::make({{"savedAt"_n, savedAt}, {"sessionStart"_n, savedAt - 10}, {"playthroughId"_n, id}});
    return Table::make({{"note"_n, note},
                        {"playTime"_n, played},
                        {"player"_n, Table::make({{"name"_n, note.substr(0, 7)}})},
                        {"meta"_n, meta}});
  }
  // Writes over the slot that already holds this playthrough, or makes one. The new save is linked
  // to what it follows: a held backup is named by its digest, otherwise the held save's own link
  // is carried over.
  void save(const std::string& note, int savedAt, const std::string& id = "p", int played = 0) {
    const auto held = SyncSaveStore(saves).find("oxa", id);
    const Table save = saveOf(note, savedAt, id, played);
    if (held)
      save.table("meta"_n).set(SaveMeta::RESUMED_FROM,
                               orAbsent(held->fromBackup ? held->digest() : held->meta.resumedFrom));
    must(slots().write(held ? held->slot : *slots().create(), save));
  }
  std::vector<std::string> notes() {
    std::vector<std::string> all;
    for (const SlotListing& slot : slots().list())
      all.push_back(SaveSerializer::decode(slots().source(slot.id).value_or("")).valueOr({}).get("note"_n).text());
    return all;
  }
  // A start that is refused answers with its message at once, as there is no pass to settle.
  std::string after(const Result<void>& started) {
    if (!started) return started.message();
    settle(*engine);
    return engine->status();
  }
  std::string sync() { return after(engine->syncNow()); }
  std::string choose(SyncEngine::Choice choice) {
    return after(engine->resolveConflict(engine->conflicts().at(0).key(), choice));
  }
  // Goes on until the pass has asked for a download, and no further.
  void beginDownload() {
    must(engine->syncNow());
    const auto asks = [&] { return engine->update(0), engine->phase() == SyncEngine::Phase::downloading; };
    if (!eventually(asks)) throw std::runtime_error("no download began: " + engine->status());
  }

  std::string url;
  FullStore files;
  // Takes the address of `files` and so is declared after it.
  SaveState saves{&files};
  std::shared_ptr<FullStore> credentials = std::make_shared<FullStore>();
  int64_t now = 1000;
  std::optional<SyncEngine> engine;
};

}  // namespace kirvane
