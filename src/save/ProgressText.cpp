#include "save/ProgressText.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "host/Sha1.h"
#include "save/Migrations.h"
#include "save/Playthrough.h"
#include "save/SaveMeta.h"

namespace kirvane {

namespace {

constexpr Name MOD_DATA{"modData"};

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

// A table of the save, as it lies in the copy that is written.
struct Part {
  Table data, earlier;  // as it was in the last save
  std::string path;     // with a dot behind it
  size_t level = 0;
  Table met;  // the live tables that were looked at below the same key of the save
};

Result<std::string> textAt(size_t level, const Value& key, const Value& value) {
  Table whole = Table::make();
  whole.set(key, value);
  for (; level > 0; level--) whole = Table::list({whole});
  return GuardedFile::encode(whole);
}

// What else cannot be written, from a not-a-number to a whole battle, goes back to what it was in the last save.
// `progress` is a shallow copy of the live save. Tables may lead to one another in any number of ways, so each is
// looked at once, where it lies nearest to the top.
void takeBackBadValues(const Table& progress, const Table& live, const Table& earlier) {
  constexpr int MOST_TOLD = 20;
  int taken = 0;
  std::vector<Part> parts{{progress, earlier}};
  for (size_t at = 0; at < parts.size(); at++) {
    Part part = parts[at];
    for (const auto& [key, value] : part.data.entries()) {
      const auto text = textAt(part.level, key, value);
      if (text) continue;
      if (part.level == 0) (part.met = Table::make()).set(live, true);
      const Table inner(value);
      const bool isObject = !inner.meta().absent();
      if (inner.absent() || isObject || key.kind() == Kind::table || part.met.get(inner).truthy() ||
          part.level + 2 > SerializerLimits().maxDepth) {
        if (taken++ < MOST_TOLD)
          Logger::error("%s%s cannot be saved (%s); keeping what it was. A mod may have left it there", part.path,
                        key.shown(), text.message());
        part.data.set(key, part.earlier.get(key));
        continue;
      }
      part.met.set(inner, true);
      const Table copy = Merge::shallowCopy(inner);
      part.data.set(key, copy);
      parts.push_back({copy, part.earlier.table(key), part.path + key.shown() + ".", part.level + 1, part.met});
    }
  }
}

bool playsKnownCart(const SaveState& state) {
  return !state.cart.empty() && !state.cartHash.empty();
}

}  // namespace

Result<void> isOfGeneration(int generation, const Table& save) {
  const EditionRecord* edition = GameVersion::info(Save(save).version());
  if (edition && edition->generation != generation) return Failure{"it is a save of " + edition->id};
  return {};
}

Table ProgressText::lastTexts() {
  if (state_.lastTexts.absent()) (state_.lastTexts = Table::make()).meta(Table::make({{"__mode"_n, "k"}}));
  return state_.lastTexts;
}

void ProgressText::isAsIn(const std::string& text) {
  lastTexts().set(save_, text);
}

void ProgressText::wasReadFrom(const GuardedFile::Content& file) {
  isAsIn(file.text);
  if (file.recovered == "bak") save_.ensure("meta"_n).set(SaveMeta::RESUMED_FROM, sha1(file.text));
}

Result<std::string> ProgressText::encode(WithOptions options, Repair repair) {
  Playthrough(save_, state_).ensureId();
  if (playsKnownCart(state_)) save_.ensure("meta"_n).set("cartHash"_n, state_.cartHash);
  if (state_.sealBroken) save_.ensure("meta"_n).set("sealBroken"_n, true);
  const auto copied = [&] {
    Save copy(Merge::shallowCopy(save_));
    if (options == WithOptions::no) copy.set("options"_n, {});
    return copy;
  };
  const Save progress = copied();
  if (auto text = GuardedFile::encode(progress)) {
    if (!repair) return text;
    repair(save_);
    return GuardedFile::encode(copied());
  }
  const Save earlier(SaveSerializer::decode(lastTexts().get(save_).text()).valueOr({}));
  if (!progress.modData().absent()) takeBackBadBuckets(progress, earlier);
  takeBackBadValues(progress, save_, earlier);
  if (repair) repair(progress);
  return GuardedFile::encode(progress);
}

std::optional<GuardedFile::Fault> ProgressText::write(const std::string& text, Slots& slots, const GuardedFile& file) {
  if (auto fault = file.write(text, GuardedFile::Backup::previous, lastTexts().get(save_).text())) return fault;
  isAsIn(text);
  slots.keepListed();
  Playthrough(save_, state_).bind();
  if (const auto slot = slots.active(); slot && playsKnownCart(state_))
    static_cast<void>(slots.setCartHash(*slot, state_.cartHash));  // only a hint for the launcher
  return std::nullopt;
}

}  // namespace kirvane
