/*
 * Keeps a list of a game's mods, filled from the live loader or, where there is none, from the
 * status table that the game holds, and answers questions about it. Switches go through commit and
 * force, which both end in changed: that publishes the loader's status to the game and then
 * rebuilds the list. Since refresh empties and refills the vector, the pointers that find and
 * staged give out hold only until the next refresh. Option tables are fetched from the game at
 * every call instead of being kept.
 */
#include "mods/manager/ManagedMods.h"

#include <algorithm>

#include "core/Game.h"
#include "core/GameVersion.h"
#include "hooks/EventBus.h"
#include "hooks/Runtime.h"
#include "mods/loader/Loader.h"
#include "mods/manifest/Manifest.h"
#include "save/GuardedFile.h"
#include "save/ModSwitches.h"

namespace kirvane {

// The first match wins, so a switch that waits for the next boot hides the other marks: a mod
// turned off since the boot shows "." and not "-".
const char* ListedMod::glyph() const {
  if (staged()) return ".";
  if (!enabled || otherGame()) return "-";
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
  else
    listLastStatus();
  // Neither branch above fills this in, so it has to run after both of them.
  for (ListedMod& mod : mods_) mod.supported = ModTargets::supports(mod.manifest, target_);

  ModProfiles profiles(options());
  // Under safe mode or a cart the list does not show the player's own choices, and comparing it
  // would drop a profile that still holds. A name whose profile no longer exists fails to match
  // too, and is let go.
  if (const auto name = profiles.active(); name && showsOwnSetup() && !matches(profiles.find(*name)))
    profiles.activate(std::nullopt);
}

void ManagedMods::listLastStatus() {
  for (const Table& entry : ListOf<Table>(game_.face().table("modStatus"_n).table("available"_n))) {
    const Result<ModManifest> manifest = Manifest::validate(entry.get("raw"_n), entry.get("path"_n).text());
    if (!manifest) continue;
    ListedMod mod{{*manifest, entry.get("enabled"_n).truthy()}, entry.get("gen2Forced"_n).truthy()};
    // Any other state text leaves the record with its default state.
    for (const ModState state : {ModState::disabled, ModState::blockedDependency, ModState::wrongGeneration})
      if (entry.get("state"_n).text() == stateName(state)) mod.state = state;
    mod.failure = entry.get("error"_n).text();
    mod.skipReason = entry.get("note"_n).text();
    mods_.push_back(std::move(mod));
  }
}

bool ManagedMods::matches(const ModProfile& profile) const {
  const auto agrees = [&](const ListedMod& mod) { return profile.matches(mod.manifest, options(), target_.version); };
  // With no mods at all, every profile that exists matches.
  return !profile.absent() && std::ranges::all_of(mods_, agrees);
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

std::vector<ModManifest> ManagedMods::manifests() const {
  std::vector<ModManifest> all;
  for (const ListedMod& mod : mods_) all.push_back(mod.manifest);
  return all;
}

std::vector<const ListedMod*> ManagedMods::staged() const {
  std::vector<const ListedMod*> found;
  for (const ListedMod& mod : mods_)
    if (mod.staged()) found.push_back(&mod);
  return found;
}

Table ManagedMods::errors() const {
  return loader() ? loader()->errors() : game_.face().table("modStatus"_n).table("errors"_n);
}

// Works from the `enabled` set that is passed in, not from the flags of the list, so a caller can
// try out a set that is not in force.
ToggleResolution ManagedMods::resolve(const std::string& id, bool want, const std::set<std::string>& enabled) const {
  ManifestsById manifests;
  std::set<std::string> forced;
  for (const ListedMod& mod : mods_) {
    manifests[mod.id()] = &mod.manifest;
    if (mod.forced) forced.insert(mod.id());
  }
  return resolveToggle(manifests, id, want, enabled, target_, forced);
}

bool ManagedMods::showsOwnSetup() const {
  return !loader() || !(loader()->safeMode() || loader()->cartStatus());
}

bool ManagedMods::inEnforcedCart() const {
  return loader() && loader()->isCartEnforced();
}

bool ManagedMods::cartDecidesAbout(const std::string& id) const {
  return loader() && !loader()->mayBeSwitched(id);
}

// The loader also gives each answer to the running game's options, and knows which are a cart's.
bool ManagedMods::commit(const ModProfile::Answers& flips) {
  bool stored = true;
  for (const auto& [id, on] : flips) {
    // `&=` still calls setEnabled after an earlier answer failed to be stored, so one failure does
    // not stop the rest.
    if (loader())
      stored &= loader()->setEnabled(id, on) == Loader::Toggled::stored;
    else
      ModSwitches(options()).enable(id, on, target_.version);
  }
  writeOptions();
  changed();
  return stored;
}

bool ManagedMods::force(const std::string& id, bool on) {
  const bool stored = loader() && loader()->setGen2Forced(id, on) == Loader::Toggled::stored;
  // Stays set once an override was stored, even if it is taken back, because staged() compares
  // only switches and would not notice it.
  overridden_ |= stored;
  changed();
  return stored;
}

void ManagedMods::changed() {
  if (loader()) game_.face().set("modStatus"_n, loader()->status());
  refresh();
}

Table ManagedMods::options() const {
  const Table live = game_.options();
  return live.absent() ? Table::make() : live;
}

void ManagedMods::writeOptions() const {
  game_.writeOptions();
}

Table ManagedMods::schemaFor(const std::string& id) const {
  return loader() ? loader()->optionSchemaFor(id) : Table();
}

Value ManagedMods::option(const std::string& id, const std::string& key) const {
  return loader() ? loader()->modOptions().table(id).get(key) : Value();
}

void ManagedMods::setOption(const std::string& id, const std::string& key, const Value& value) {
  // One such value among the options would fail every write of them from then on.
  if (!GuardedFile::encode(Table::make({{"value"_n, value}})))
    return Runtime::reportError(id, "option value can't be stored: " + key);
  // Written twice: into the game's options, which go to disk, and into the loader's, which
  // option() reads. The event comes last, so that listeners find the new value in both.
  options().ensure("modOptions"_n).ensure(id).set(key, value);
  if (loader()) loader()->modOptions().ensure(id).set(key, value);
  writeOptions();
  if (loader())
    loader()->events().emit("mod.options_changed"_n, Table::make({{"mod"_n, id}, {"key"_n, key}, {"value"_n, value}}));
}

}  // namespace kirvane
