/*
 * Carries a save to its file and back, with ProgressText making the text and Slots naming the
 * file. `save` checks, stamps and encodes first, then writes the options and the progress
 * separately; a failure with the options doesn't stop the progress. `load` notes the text it read,
 * mends the main file from a recovered copy, migrates the table and attaches the options last.
 */
#include "save/ProgressFile.h"

#include "base/Logger.h"
#include "core/GameVersion.h"
#include "host/FolderLock.h"
#include "save/Migrations.h"
#include "save/PersistenceRoot.h"
#include "save/ProgressText.h"
#include "save/SaveMeta.h"

namespace kirvane {

namespace {

Failure failed(const GuardedFile::Fault& fault) {
  Logger::error("save %s", fault.told());
  return {fault.message};
}

}  // namespace

Result<void> ProgressFile::save(Save save, const Table& mods) {
  if (const auto whole = Slots::isProgress(save); !whole) return failed({whole.message()});
  if (!mods.absent() || save.stamp().absent()) save.set("meta"_n, SaveMeta::build(mods, save.stamp()));
  ProgressText progress(save, state_);
  const auto text = progress.encode(ProgressText::WithOptions::no);
  if (!text) return failed({text.message()});
  Slots slots(SaveScope::inPlay(state_, save.version()), state_);
  const auto file = slots.fileInUse();
  if (!file) return failed({file.message()});

  if (const Options options = Options::of(save); !options.absent())
    static_cast<void>(OptionsFile(state_).save(options));  // progress is written all the same
  if (const auto fault = progress.write(*text, slots, *file)) return failed(*fault);
  Logger::info("saved game");
  return {};
}

std::optional<ProgressFile::Loaded> ProgressFile::load(const std::string& edition) {
  const FolderLock otherWindowsWait(persistenceFolder());  // or what is mended here might be newer by then
  const SaveScope scope = SaveScope::inPlay(state_, edition);
  const Slots slots(scope, state_);
  const auto file = slots.fileInUse();
  if (!file) return std::nullopt;
  GuardedFile::Content content = file->read();
  if (content.table.absent()) {
    if (content.damage) Logger::error("load failed: %s", *content.damage);
    return std::nullopt;
  }
  // A version that names no known edition passes; only a known edition of another generation is
  // refused. This comes before `heal`, so a refused save is not written back.
  if (const auto ours = isOfGeneration(1, content.table); !ours) {
    Logger::error("load failed: %s", ours.message());
    return std::nullopt;
  }
  Save save(content.table);
  // With no active slot the flat file was read, so its id is noted by scope instead of by slot.
  if (const std::string id = save.stamp().get("playthroughId"_n).text(); !id.empty() && !slots.active())
    state_.flatGame[scope.key()] = id;
  ProgressText progress(save, state_);
  // Noted before the migrations change the table: Playthrough compares this text with the one on
  // disk, and a migrated text would make the player's own file look like another game.
  progress.wasReadFrom(content);
  if (content.recovered) {
    // Must follow `wasReadFrom`, which puts the mark for a "bak" copy into the meta. If encoding
    // fails, the copy's text is used as it was read.
    content.text = GuardedFile::encode(save).valueOr(content.text);  // which tells the next start where it comes from
    file->heal(content, "save.lua");
    // The text may have changed by that mark, so the last known one has to follow what went to the
    // main file.
    progress.isAsIn(content.text);
  }
  runCoreMigrations(save, state_, edition);
  save.set("version"_n, edition.empty() ? GameVersion::active().id : edition);  // a copy belongs to whoever plays it
  // OptionsFile::load locks the same folder while this method still holds it, so the lock has to
  // nest.
  save.set("options"_n, OptionsFile(state_).load());
  Logger::info("loaded save");
  return Loaded{save, content.recovered};
}

Save ProgressFile::peek(const std::string& edition) const {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  const Save save(file ? file->read().table : Table());
  // A save of another generation counts as none here, as in `load`, while `exists` asks only for
  // the file.
  return isOfGeneration(1, save) ? save : Save();
}

bool ProgressFile::exists(const std::string& edition) const {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  return file && file->exists();
}

std::string ProgressFile::filename(const std::string& edition) const {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  return file ? file->name() : "";
}

}  // namespace kirvane
