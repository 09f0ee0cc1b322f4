/*
 * Asks the player whether things stored under an early id belong to the saved game, and after a
 * yes copies them to that game's folder. findStray decides if there is anything to ask and settles
 * both folders; the answer then arrives in a callback, which calls goOn. The files under the early
 * id are only read and stay where they are.
 */
#include "mods/services/StrayStorage.h"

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

// Text that can't be decoded is taken as an empty save, so it looks the same as one without an id.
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
  for (const std::string& path : Storage::filesUnder(files(), scope.folder()))
    if (idIn(files().read(path).valueOr("")) == noted) return std::nullopt;

  const Save save(stored.table);
  Playthrough::identify(save, stored.text);
  const std::string& edition = GameVersion::active().id;
  Stray stray{scope, slot, Storage::folderOf(edition, noted), Storage::folderOf(edition, Playthrough(save).ensureId())};
  return Storage::filesUnder(files(), stray.from).empty() ? std::nullopt : std::optional(stray);
}

}  // namespace

void claimStrayStorage(Game& game, const std::function<void()>& goOn) {
  const auto stray = findStray();
  if (!stray) return goOn();
  const Function answered = boundTo(game.face(), [stray, goOn](const Values& given) {
    // A no counts as a copy that went well, so the early id is forgotten and not asked about
    // again. After a failed copy it stays noted, for findStray to find another time.
    const auto copied = given[1].truthy() ? Storage::copyAll(files(), stray->from, stray->to) : Result<void>();
    if (copied)
      EarlyIds::forget(SaveState::shared(), stray->scope, stray->slot);
    else
      Logger::error("what mods have stored could not be copied: %s", copied.message());
    // This goes on after a failed copy too, but not when the game is gone by the time of the
    // answer.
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
