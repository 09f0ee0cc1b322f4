#include "mods/services/StrayStorage.h"

#include <algorithm>
#include <set>

#include "base/Logger.h"
#include "base/text/SaveSerializer.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "mods/manifest/Manifest.h"
#include "mods/services/Storage.h"
#include "save/EarlyIds.h"
#include "save/Slots.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

FileStore& files() {
  return SaveState::shared().files();
}

std::vector<std::string> filesUnder(FileStore& files, const std::string& folder) {
  std::vector<std::string> paths;
  for (const std::string& name : files.list(folder)) {
    const std::string path = folder + "/" + name;
    if (const auto found = files.info(path); found && found->type == FileInfo::Type::folder)
      std::ranges::move(filesUnder(files, path), back_inserter(paths));
    else
      paths.push_back(path);
  }
  return paths;
}

std::string idIn(const std::string& text) {
  return Save(SaveSerializer::decode(text).valueOr({})).stamp().get("playthroughId"_n).text();
}

struct Stray {
  SaveScope scope;
  std::string slot, from, to;
};

// Nothing when the saved game has an id of its own, or any save has the early one.
std::optional<Stray> findStray() {
  const SaveScope scope = SaveScope::inPlay(SaveState::shared());
  const Slots slots(scope);
  const std::string slot = slots.active().value_or(""), noted = EarlyIds::idOf(OptionsFile().load(), scope, slot);
  const auto file = slots.fileInUse();
  if (!file || !Manifest::isId(noted)) return std::nullopt;
  const GuardedFile::Content stored = file->read();
  if (stored.table.absent() || !idIn(stored.text).empty()) return std::nullopt;
  for (const std::string& path : filesUnder(files(), scope.folder()))
    if (idIn(files().read(path).valueOr("")) == noted) return std::nullopt;

  const Save save(stored.table);
  Playthrough::identify(save, stored.text);
  const std::string& edition = GameVersion::active().id;
  Stray stray{scope, slot, Storage::folderOf(edition, noted), Storage::folderOf(edition, Playthrough(save).ensureId())};
  return filesUnder(files(), stray.from).empty() ? std::nullopt : std::optional(stray);
}

}  // namespace

Result<void> copyStorage(FileStore& files, const std::string& from, const std::string& to) {
  // One key may have several copies.
  const auto keyOf = [](const std::string& path, const std::string& folder) {
    return path.substr(folder.size(), path.find('.', path.rfind('/')) - folder.size());
  };
  std::set<std::string> taken;
  for (const std::string& path : filesUnder(files, to)) taken.insert(keyOf(path, to));
  for (const std::string& path : filesUnder(files, from)) {
    if (taken.contains(keyOf(path, from))) continue;
    const std::string target = to + path.substr(from.size());
    const auto bytes = files.read(path);
    if (!bytes) return bytes.failure();
    if (auto made = files.createFolder(parentOf(target)); !made) return made;
    if (auto written = files.write(target, *bytes); !written) return written;
  }
  return {};
}

void claimStrayStorage(Game& game, const std::function<void()>& goOn) {
  const auto stray = findStray();
  if (!stray) return goOn();
  const Function answered = boundTo(game.face(), [stray, goOn](const Values& given) {
    const auto copied = given[1].truthy() ? copyStorage(files(), stray->from, stray->to) : Result<void>();
    if (copied)
      EarlyIds::forget(SaveState::shared(), stray->scope, stray->slot);
    else
      Logger::error("what mods have stored could not be copied: %s", copied.message());
    if (objectOf<Game>(given[0])) goOn();
    return Values{};
  });
  TextBox::ask(
      game,
      Strings::get(
          "Mods have stored\nthings for a game\fthat has not been\nsaved since.\fDo they belong to\nthe saved game?"),
      answered);
}

}  // namespace kirvane
