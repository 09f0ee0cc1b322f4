/*
 * Keeps mods' values as files in a folder made of the edition, the playthrough and the mod's id.
 * An operation first turns the game's save and the key into a path, or into a refusal that becomes
 * its answer, and then works on the StoredValue files there. A key is meant for either a table or
 * bytes, so writing and reading look for the other kind first. The face for the title screen runs
 * the same operations, with a made-up save of the selected slot in place of the game's.
 */
#include "mods/services/Storage.h"

#include <algorithm>
#include <set>

#include "base/Merge.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/Version.h"
#include "mods/manifest/Manifest.h"
#include "mods/services/Lend.h"

namespace kirvane {

namespace {

constexpr const char *NOT_IN_PLAYTHROUGH = "not_in_playthrough", *ENCODE_FAILED = "encode_failed",
                     *TYPE_CONFLICT = "type_conflict", *KEY_NOT_FOUND = "not_found";

// The key becomes part of a path, so each piece between slashes has to pass as a name by itself:
// "a/b/c" is tried as a, b and c. A slash at the end leaves an empty last piece, which is put to
// isId too.
bool validKey(std::string_view key) {
  for (size_t slash; (slash = key.find('/')) != key.npos; key.remove_prefix(slash + 1))
    if (!Manifest::isId(key.substr(0, slash))) return false;
  return Manifest::isId(key);
}

// For operations that answer with a value, where nil means there is none. Those that answer true
// when done use notDone.
Values unanswered(const Refusal& refusal) {
  return {Value(), refusal.code, refusal.message};
}

Values notDone(const Refusal& refusal) {
  return {false, refusal.code, refusal.message};
}

FileStore& storageFiles() {
  return SaveState::shared().files();
}

// Of a table that has been encoded, and so ends. A face would be written as if it were an empty table.
bool holdsAnObject(const Table& table) {
  return Object::of(table) || std::ranges::any_of(table.entries(), [](const auto& entry) {
           return entry.second.kind() == Kind::table && holdsAnObject(Table(entry.second));
         });
}

Table contextRecord(const Save& save) {
  return Table::make({{"engineVersion"_n, Version::ENGINE},
                      {"gameVersion"_n, save.version()},
                      {"playthroughId"_n, save.stamp().get("playthroughId"_n)}});
}

// Path and key grow together on the way down: in the folder of the key "a", the file "b.lua" gives
// "a/b". Files with other endings are passed over. The set sorts the keys and keeps one where both
// a .lua and a .bin file exist.
void collectKeys(const std::string& path, const std::string& key, std::set<std::string>& keys) {
  const auto found = storageFiles().info(path);
  if (found && found->type == FileInfo::Type::folder) {
    for (const std::string& name : storageFiles().list(path))
      collectKeys(path + "/" + name, key.empty() ? name : key + "/" + name, keys);
  } else if (key.ends_with(".lua") || key.ends_with(".bin")) {
    keys.insert(key.substr(0, key.rfind('.')));
  }
}

}  // namespace

Storage::Storage(std::string modId) : modId_(std::move(modId)) {
  if (!Manifest::isId(modId_)) throw Error("Storage.new needs a safe mod id");
}

std::string Storage::folderOf(const std::string& edition, const std::string& playthrough) {
  return "mod_storage/" + edition + "/" + playthrough;
}

// Copies depth first and stops at the first failure; what was copied until then stays. Folders
// without files are not made at the target.
Result<void> Storage::copyAll(FileStore& files, const std::string& from, const std::string& to) {
  for (const std::string& name : files.list(from)) {
    const std::string source = from + "/" + name, target = to + "/" + name;
    if (const auto found = files.info(source); found && found->type == FileInfo::Type::folder) {
      if (auto copied = copyAll(files, source, target); !copied) return copied;
      continue;
    }
    const auto bytes = files.read(source);
    if (!bytes) return bytes.failure();
    // This runs for each file, so it has to succeed for a folder that is already there. Where the
    // files lie only in deeper folders, it has to make the parents as well.
    if (auto made = files.createFolder(to); !made) return made;
    if (auto written = files.write(target, *bytes); !written) return written;
  }
  return {};
}

// A shared_ptr must own the Storage before this is called, or shared_from_this throws.
Table Storage::face() {
  const auto self = shared_from_this();
  return Table::make({{"context"_n, lend(self, &Storage::context)},
                      {"selected"_n, lend(self, &Storage::selected)},
                      {"write"_n, lend(self, &Storage::write)},
                      {"read"_n, lend(self, &Storage::read)},
                      {"writeBytes"_n, lend(self, &Storage::writeBytes)},
                      {"readBytes"_n, lend(self, &Storage::readBytes)},
                      {"list"_n, lend(self, &Storage::list)},
                      {"delete"_n, lend(self, &Storage::remove)}});
}

// May give the save a playthrough id by way of ensureId. The version is checked before that, so a
// save without a usable one is refused and left as it is.
std::variant<std::string, Refusal> Storage::folderFor(const Table& game) const {
  const Save save(game.get("save"_n));
  if (!Manifest::isId(save.version()))
    return Refusal{NOT_IN_PLAYTHROUGH, "Storage is available only inside an identified playthrough."};
  const std::string playthrough = Playthrough(save).ensureId();
  if (!Manifest::isId(playthrough))
    return Refusal{NOT_IN_PLAYTHROUGH, "Storage could not identify the active playthrough."};
  return folderOf(save.version(), playthrough) + "/" + modId_;
}

// The path has no ending yet: StoredValue adds the one for tables or bytes. A bad key is refused
// before folderFor gets to ensure an id.
std::variant<std::string, Refusal> Storage::pathFor(const Table& game, const Value& key) const {
  if (!validKey(key.text()))
    return Refusal{"invalid_key", "Storage keys use nonempty letters, numbers, underscore, dash and slash segments."};
  auto path = folderFor(game);
  if (auto* folder = std::get_if<std::string>(&path)) *folder += "/" + key.text();
  return path;
}

Values Storage::context(const Table& game) {
  const auto folder = folderFor(game);
  if (const auto* refusal = std::get_if<Refusal>(&folder)) return unanswered(*refusal);
  // The folder is asked for first because ensureId runs there. The record only reads the id from
  // the save's stamp and would not make one.
  return {contextRecord(Save(game.get("save"_n)))};
}

Values Storage::selected(const Table& game) {
  const auto isTitle = [](const Table& screen) { return screen.get("screenId"_n).is("TitleState"); };
  if (std::ranges::none_of(recordsOf(game.table("stack"_n).table("states"_n)), isTitle))
    return unanswered({"not_at_title", "Selected playthrough storage is available only from the title session."});
  const Save save(game.get("save"_n));
  if (!Manifest::isId(save.version()))
    return unanswered({NOT_IN_PLAYTHROUGH, "The title session has no selected game version."});
  const auto found = Playthrough(save).selected();
  if (const auto* refusal = std::get_if<Refusal>(&found)) return unanswered(*refusal);
  const auto& [id, savedAt] = std::get<Playthrough::Stored>(found);

  // To find a folder, folderFor asks a save for its version and, through Playthrough, for its id.
  // These two are enough to lead the operations to the selected slot.
  const Save chosen(Table::make({{"version"_n, save.version()}, {"meta"_n, Table::make({{"playthroughId"_n, id}})}}));
  Table record = contextRecord(chosen);
  record.set("normalSavedAt"_n, orAbsent(savedAt));

  Table facade = face();
  // This goes before the loop, or it would be wrapped too and be given a game that has no title
  // screen on its stack.
  facade.set("selected"_n, {});
  for (const auto& [name, operation] : facade.entries())
    facade.set(name, Function([chosen, operation = Function(operation)](const Values& given) {
                 // The made-up game is put in second place: a call with (first, key, value)
                 // reaches the operation as (first, {save}, key, value).
                 return ModCode::run(operation, {given[0], Table::make({{"save"_n, chosen}}), given[1], given[2]});
               }));
  // This has to follow the loop, as it replaces the wrapped context. Each call answers with a
  // copy, so a mod that changes its answer doesn't change the next one.
  facade.set("context"_n, Function([record](const Values&) { return Values{Merge::shallowCopy(record)}; }));
  return {facade};
}

Values Storage::write(const Table& game, const Value& key, const Value& value) {
  const auto path = pathFor(game, key);
  if (const auto* refusal = std::get_if<Refusal>(&path)) return notDone(*refusal);
  // Checked before anything is written, so a key does not change its kind unnoticed: the mod has
  // to delete the bytes first.
  if (StoredValue(storageFiles(), std::get<std::string>(path), Holds::bytes).exists())
    return notDone({TYPE_CONFLICT, "A byte value already exists for this storage key; delete it first."});
  // The face of an object is of the kind table as well and has to be told apart.
  if (value.kind() != Kind::table || Object::of(value))
    return notDone({ENCODE_FAILED, "Storage values must be data-only tables."});
  auto text = GuardedFile::encode(Table(value));
  // An object deeper inside is turned into a failure of the encoding, so that both cases leave by
  // the same refusal below.
  if (text && holdsAnObject(Table(value))) text = Failure{"cannot serialize userdata"};
  if (!text) return notDone({ENCODE_FAILED, "Storage value is not serializable data: " + text.message()});
  const auto refusal = StoredValue(storageFiles(), std::get<std::string>(path), Holds::table).write(*text);
  return refusal ? notDone(*refusal) : Values{true};
}

Values Storage::writeBytes(const Table& game, const Value& key, const Value& bytes) {
  const auto path = pathFor(game, key);
  if (const auto* refusal = std::get_if<Refusal>(&path)) return notDone(*refusal);
  if (bytes.kind() != Kind::text) return notDone({"invalid_bytes", "Opaque storage values must be strings."});
  const std::string body = bytes.text();
  // A body of exactly 536,870,912 bytes still passes; one byte more is refused before the disk is
  // touched for it.
  if (body.size() > MAX_BYTES)
    return notDone({"size_limit", formatText("Opaque storage values cannot exceed %d bytes.", MAX_BYTES)});
  if (StoredValue(storageFiles(), std::get<std::string>(path), Holds::table).exists())
    return notDone({TYPE_CONFLICT, "A table value already exists for this storage key; delete it first."});
  const auto refusal = StoredValue(storageFiles(), std::get<std::string>(path), Holds::bytes).write(body);
  return refusal ? notDone(*refusal) : Values{true};
}

// Serves both read and readBytes. Where the other kind is stored, the mod is told which call to
// use, rather than that the key is empty.
Values Storage::fetch(const Table& game, const Value& key, Holds holds) const {
  const auto path = pathFor(game, key);
  if (const auto* refusal = std::get_if<Refusal>(&path)) return unanswered(*refusal);
  const bool table = holds == Holds::table;
  if (StoredValue(storageFiles(), std::get<std::string>(path), table ? Holds::bytes : Holds::table).exists())
    return unanswered({"type_mismatch", table ? "This storage key contains opaque bytes; use readBytes instead."
                                              : "This storage key contains table data; use read instead."});
  // A value whose copies are all damaged comes back absent, just like one that was never stored,
  // so both end as not_found.
  const Value value = StoredValue(storageFiles(), std::get<std::string>(path), holds).read();
  if (!value.absent()) return {value};
  return unanswered({KEY_NOT_FOUND, table ? "No valid stored value exists for this key."
                                          : "No valid opaque value exists for this key."});
}

Values Storage::list(const Table& game, const Value& prefix) {
  // Nil and "" ask for all keys of the mod. They can't go through pathFor, which wants a valid
  // key.
  const bool all = prefix.absent() || prefix.is("");
  const auto found = all ? folderFor(game) : pathFor(game, prefix);
  if (const auto* refusal = std::get_if<Refusal>(&found)) return unanswered(*refusal);
  const std::string& path = std::get<std::string>(found);
  // A prefix that is itself a stored key is answered with that key alone, and the folder of the
  // same name is not walked.
  for (const Holds holds : {Holds::table, Holds::bytes})
    if (!all && storageFiles().info(path + StoredValue::ending(holds))) return {Table::list({prefix})};
  std::set<std::string> keys;
  collectKeys(path, prefix.text(), keys);
  return {listFrom(keys)};
}

// Deletes both kinds, whichever is there. If the second can't be deleted, the answer is
// write_failed although the first is gone.
Values Storage::remove(const Table& game, const Value& key) {
  const auto path = pathFor(game, key);
  if (const auto* refusal = std::get_if<Refusal>(&path)) return notDone(*refusal);
  bool existed = false;
  for (const Holds holds : {Holds::table, Holds::bytes}) {
    const StoredValue stored(storageFiles(), std::get<std::string>(path), holds);
    // Asked before the removal, since afterwards there is nothing left to see.
    existed |= stored.exists();
    if (const auto removed = stored.remove(); !removed)
      return notDone({"write_failed", "Could not delete storage data: " + removed.message()});
  }
  return existed ? Values{true} : notDone({KEY_NOT_FOUND, "No stored value exists for this key."});
}

}  // namespace kirvane
