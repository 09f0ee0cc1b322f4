#include "mods/manager/ManagedMods.h"

#include <algorithm>

#include "core/Game.h"
#include "core/GameVersion.h"
#include "hooks/EventBus.h"
#include "hooks/Runtime.h"
#include "mods/loader/Loader.h"

namespace kirvane {

const char* ListedMod::mark() const {
  if (staged()) return enabled ? "ON…" : "OFF…";
  if (!enabled || otherGame()) return "OFF";
  if (state == ModState::blockedDependency) return "?";
  return failure.empty() ? "" : "!";
}

Loader* ManagedMods::loader() const {
  return Loader::of(game_);
}

void ManagedMods::refresh() {
  mods_.clear();
  const Loader* from = loader();
  target_ = from ? from->target() : ModTarget{GameVersion::active().id, game_.generation()};
  if (from)
    for (const auto& [id, mod] : from->roster().all()) mods_.push_back({mod, from->isGen2Forced(id)});
  for (ListedMod& mod : mods_) mod.supported = ModTargets::supports(mod.manifest, target_);

  ModProfiles profiles(options_);
  if (const auto name = profiles.active(); name && !matches(profiles.find(*name))) {
    profiles.activate(std::nullopt);
    writeOptions();
  }
}

bool ManagedMods::matches(const ModProfile& profile) const {
  const auto agrees = [&](const ListedMod& mod) { return mod.enabled != profile.enabled().get(mod.id()).isFalse(); };
  return !profile.absent() && std::ranges::all_of(mods_, agrees) && profile.matchesVersions(options_);
}

const ListedMod* ManagedMods::find(const std::string& id) const {
  const auto found = std::ranges::find(mods_, id, &ListedMod::id);
  return found == mods_.end() ? nullptr : &*found;
}

std::string ManagedMods::nameOf(const std::string& id) const {
  const ListedMod* mod = find(id);
  return mod ? mod->name() : id;
}

std::set<std::string> ManagedMods::enabledSet() const {
  std::set<std::string> ids;
  for (const ListedMod& mod : mods_)
    if (mod.enabled) ids.insert(mod.id());
  return ids;
}

ModProfile::Answers ManagedMods::answers() const {
  ModProfile::Answers answers;
  for (const ListedMod& mod : mods_) answers[mod.id()] = mod.enabled;
  return answers;
}

std::vector<const ListedMod*> ManagedMods::staged() const {
  std::vector<const ListedMod*> found;
  for (const ListedMod& mod : mods_)
    if (mod.staged()) found.push_back(&mod);
  return found;
}

Table ManagedMods::errors() const {
  return loader() ? loader()->errors() : Table();
}

ToggleResolution ManagedMods::resolve(const std::string& id, bool want, const std::set<std::string>& enabled) const {
  ManifestsById manifests;
  std::set<std::string> forced;
  for (const ListedMod& mod : mods_) {
    manifests[mod.id()] = &mod.manifest;
    if (mod.forced) forced.insert(mod.id());
  }
  return resolveToggle(manifests, id, want, enabled, target_, forced);
}

bool ManagedMods::inCart() const {
  return loader() && loader()->cartStatus();
}

bool ManagedMods::cartDecidesAbout(const std::string& id) const {
  return !loader()->mayBeSwitched(id);
}

// The loader knows which answers are a cart's.
bool ManagedMods::commit(const ModProfile::Answers& flips) {
  bool stored = true;
  for (const auto& [id, on] : flips) stored &= loader()->setEnabled(id, on) == Loader::Toggled::stored;
  changed();
  return stored;
}

bool ManagedMods::force(const std::string& id, bool on) {
  const bool stored = loader()->setGen2Forced(id, on) == Loader::Toggled::stored;
  overridden_ |= stored;
  changed();
  return stored;
}

void ManagedMods::changed() {
  options_ = OptionsFile().load();
  if (loader()) game_.face().set("modStatus"_n, loader()->status());
  refresh();
}

void ManagedMods::writeOptions() const {
  static_cast<void>(OptionsFile().save(options_));  // a failure is in the log
}

Table ManagedMods::schemaFor(const std::string& id) const {
  return loader()->optionSchemaFor(id);
}

Value ManagedMods::option(const std::string& id, const std::string& key) const {
  return loader()->modOptions().table(id).get(key);
}

void ManagedMods::setOption(const std::string& id, const std::string& key, const Value& value) {
  // One such value among the options would fail every write of them from then on.
  if (!GuardedFile::encode(Table::make({{"value"_n, value}})))
    return Runtime::reportError(id, "option value can't be stored: " + key);
  options_.ensure("modOptions"_n).ensure(id).set(key, value);
  loader()->modOptions().ensure(id).set(key, value);
  writeOptions();
  loader()->events().emit("mod.options_changed"_n, Table::make({{"mod"_n, id}, {"key"_n, key}, {"value"_n, value}}));
}

}  // namespace kirvane
