// How files that no list knows of become slots: the flat file, and slots whose list was lost.
#include <algorithm>
#include <filesystem>
#include <set>

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "host/FolderLock.h"
#include "save/PersistenceRoot.h"
#include "save/Slots.h"

namespace kirvane {

namespace {

constexpr std::string_view PREFIX = "slot";
constexpr size_t MOST_DIGITS = 15;

// Of an id such as "slot12".
std::optional<int64_t> numberOf(std::string_view id) {
  if (!id.starts_with(PREFIX)) return std::nullopt;
  id.remove_prefix(PREFIX.size());
  if (id.empty() || id.size() > MOST_DIGITS || !std::ranges::all_of(id, isDigit)) return std::nullopt;
  return std::stoll(std::string(id));
}

// A link into another folder leads there from its new place too. False when it is none.
bool copyLink(const FileStore& files, const std::string& from, const std::string& to) {
  const std::filesystem::path folder = persistenceFolder();
  std::error_code failed;
  if (&files != &persistenceFs() || !std::filesystem::is_symlink(folder / from, failed)) return false;
  const auto target = std::filesystem::canonical(folder / from, failed);
  if (!failed) std::filesystem::create_symlink(target, folder / to, failed);
  return !failed;
}

// Each copy is read back. The main file goes first: if the power fails, what has arrived is the newest.
Result<void> copyAll(FileStore& files, const GuardedFile& from, const GuardedFile& to) {
  if (auto made = files.createFolder(parentOf(to.name())); !made) return made;
  const auto sources = from.copies(), targets = to.copies();
  for (size_t at = 0; at < sources.size(); at++) {
    const auto bytes = files.read(sources[at]);
    if (!bytes && files.isMissing(sources[at])) continue;
    if (!bytes) return bytes.failure();
    if (!copyLink(files, sources[at], targets[at]))
      if (auto written = files.write(targets[at], *bytes); !written) return written;
    if (const auto copy = files.read(targets[at]); !copy || *copy != *bytes)
      return Failure{targets[at] + " did not land"};
  }
  return {};
}

}  // namespace

// Fails where nothing can be looked at: any name may have a save then.
Result<std::string> Slots::freeId(const SlotRegistry& slots) const {
  int64_t number = 0;
  for (const std::string& id : slots.ids()) number = std::max(number, numberOf(id).value_or(0));
  std::string id;
  do id = std::string(PREFIX) + std::to_string(++number);
  while (std::ranges::any_of(file(id).copies(), [&](const auto& path) { return bool(state_.files().info(path)); }));
  return file(id).exists() ? Result<std::string>(Failure{scope_.folder() + " can't be read"}) : id;
}

std::vector<std::string> Slots::onDisk() const {
  std::set<std::pair<int64_t, std::string>> found;
  for (const std::string& name : state_.files().list(scope_.folder())) {
    const std::string id = name.substr(0, name.find('.'));
    if (const auto number = numberOf(id); number && file(id).exists()) found.emplace(*number, id);
  }
  std::vector<std::string> ids;
  for (const auto& [number, id] : found) ids.push_back(id);
  return ids;
}

void Slots::listAll(const std::vector<std::string>& found, const std::string& selected) const {
  change([&](SlotRegistry slots) {
    for (const std::string& id : found) slots.add(id);
    slots.select(selected);
  });
}

Result<void> Slots::moveFlatFile() const {
  const FolderLock otherWindowsWait(persistenceFolder());  // or a save after the copy would be removed
  const GuardedFile flat(state_.files(), scope_.flatFile());
  if (!flat.exists()) return {};
  const auto slot = freeId(registry());
  if (!slot) return slot.failure();
  if (auto copied = copyAll(state_.files(), flat, file(*slot)); !copied) {
    Logger::error("%s stays in use, as it could not become a slot: %s", flat.name(), copied.message());
    static_cast<void>(file(*slot).remove());  // what stays is listed later, beside the whole copy
    return copied;
  }
  const Table save = file(*slot).read().table;
  if (save.absent()) return {};  // the damaged files stay for whoever can mend them

  OptionsFile(state_).inherit(save);
  listAll(onDisk(), *slot);
  static_cast<void>(bind(*slot, scope_.playthroughIn(SaveScope::FLAT, OptionsFile(state_).load())));
  state_.slotInUse[scope_.key()] = *slot;
  if (const auto removed = flat.remove(); !removed) Logger::warn("the old save file stays: %s", removed.message());
  return {};
}

// Fails when there is a flat file that must stay in use: no list may then be begun.
Result<void> Slots::adoptFiles() const {
  if (registry().inUse()) return {};
  if (auto moved = moveFlatFile(); !moved) return moved;
  const std::vector<std::string> found = onDisk();
  if (registry().inUse() || found.empty()) return {};
  listAll(found, found[0]);
  if (auto& inUse = state_.slotInUse[scope_.key()]; !inUse) inUse = found[0];
  Logger::info("auto-recovered %d save slot(s) for %s from disk", found.size(), scope_.key());
  return {};
}

void Slots::keepListed() {
  const auto slot = active();
  const SlotRegistry known = registry();
  if (!slot) {
    if (known.inUse()) static_cast<void>(moveFlatFile());  // tried again after the next save
  } else if (!known.has(*slot)) {
    change([&](SlotRegistry slots) { slots.add(*slot); });
  }
}

}  // namespace kirvane
