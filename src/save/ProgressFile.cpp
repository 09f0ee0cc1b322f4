#include "save/ProgressFile.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/text/SaveSerializer.h"
#include "save/Migrations.h"
#include "save/Playthrough.h"
#include "save/SaveMeta.h"
#include "save/Slots.h"

namespace kirvane {

namespace {

constexpr Name MOD_DATA{"modData"};

// One mod's mistake must not cost the player a save: what it left there goes back to what it was.
// `progress` is a shallow copy of the live save, which stays as it is.
void takeBackBadBuckets(Save progress, const Save& earlier) {
  Table buckets = Merge::shallowCopy(progress.modData());
  progress.set(MOD_DATA, buckets);
  progress.set("meta"_n, Merge::deepCopy(progress.stamp()));
  for (const auto& [mod, bucket] : buckets.entries()) {
    Table alone = Table::make();
    alone.ensure(MOD_DATA).set(mod, bucket);
    const auto text = GuardedFile::encode(alone);
    if (text) continue;
    Logger::warn("[%s] its data cannot be saved (%s); keeping what it had", mod, text.message());
    buckets.set(mod, earlier.modData().get(mod));
    if (!buckets.get(mod).absent()) rewindModMigrations(progress, mod.text(), earlier);
  }
}

void stamp(Save save, const Table& mods, const SaveState& state) {
  if (!mods.absent() || save.stamp().absent()) save.set("meta"_n, SaveMeta::build(mods, save.stamp()));
  if (!state.cart.empty() && !state.cartHash.empty()) save.stamp().set("cartHash"_n, state.cartHash);
  if (state.sealBroken) save.stamp().set("sealBroken"_n, true);
}

Failure failed(const GuardedFile::Fault& fault) {
  Logger::error("save %s", fault.told());
  return {fault.message};
}

}  // namespace

Table ProgressFile::lastTexts() {
  if (state_.lastTexts.absent()) (state_.lastTexts = Table::make()).meta(Table::make({{"__mode"_n, "k"}}));
  return state_.lastTexts;
}

Result<std::string> ProgressFile::encode(const Save& save) {
  Save progress(Merge::shallowCopy(save));
  progress.set("options"_n, {});
  auto text = GuardedFile::encode(progress);
  if (text || save.modData().absent()) return text;
  takeBackBadBuckets(progress, Save(SaveSerializer::decode(lastTexts().get(save).text()).valueOr({})));
  return GuardedFile::encode(progress);
}

Result<void> ProgressFile::save(Save save, const Table& mods) {
  if (const auto whole = Slots::isProgress(save); !whole) return failed({whole.message()});
  stamp(save, mods, state_);
  const auto text = encode(save);
  if (!text) return failed({text.message()});
  Slots slots(SaveScope::inPlay(state_, save.version()), state_);
  const auto file = slots.fileInUse();
  if (!file) return failed({file.message()});

  Playthrough(save, state_).remember();
  const std::string lastText = lastTexts().get(save).text();
  if (const auto fault = file->write(*text, GuardedFile::Backup::previous, lastText)) return failed(*fault);
  lastTexts().set(save, *text);
  slots.keepFlatFileListed();
  if (const auto slot = slots.active(); slot && !state_.cart.empty() && !state_.cartHash.empty())
    static_cast<void>(slots.setCartHash(*slot, state_.cartHash));  // only a hint for the launcher
  Logger::info("saved game");
  return {};
}

std::optional<ProgressFile::Loaded> ProgressFile::load(const std::string& edition) {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  if (!file) return std::nullopt;
  const GuardedFile::Content content = file->read();
  if (content.table.absent()) {
    if (content.damage) Logger::error("load failed: %s", *content.damage);
    return std::nullopt;
  }
  file->heal(content, "save.lua");
  Save save(content.table);
  lastTexts().set(save, content.text);
  runCoreMigrations(save, state_);
  save.set("options"_n, OptionsFile(state_).load());
  Logger::info("loaded save");
  return Loaded{save, content.recovered};
}

Save ProgressFile::peek(const std::string& edition) const {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  return file ? Save(file->read().table) : Save();
}

bool ProgressFile::exists(const std::string& edition) const {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  return file && file->exists();
}

bool ProgressFile::holdsAnotherGame(const Save& save) const {
  const Save stored = peek();
  return stored.absent() ? exists() : stored.player().id() != save.player().id();
}

std::string ProgressFile::filename(const std::string& edition) const {
  const auto file = Slots(SaveScope::inPlay(state_, edition), state_).fileInUse();
  return file ? file->name() : "";
}

}  // namespace kirvane
