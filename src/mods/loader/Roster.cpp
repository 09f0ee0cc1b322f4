/*
 * Keeps one record for each installed mod and narrows down which of them stay active. Discovery
 * fills the map; later checks go through the active mods and mark those that can't run, either as
 * failures with a line in the error feed or as skipped with only a note. Both marks are final, and
 * the first verdict stands, so the order of the checks decides which reason the player sees.
 */
#include "mods/loader/Roster.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/text/Semver.h"
#include "mods/content/Schemas.h"
#include "mods/imports/RequiredImports.h"
#include "mods/manifest/Discovery.h"

namespace kirvane {

// The state's number is the index here, so the names must stay in the order of ModState, and a new
// state needs its name at the same place.
const char* stateName(ModState state) {
  constexpr const char* NAMES[] = {"pending", "disabled",           "loaded",   "failed",
                                   "invalid", "blocked_dependency", "conflict", "wrong_generation"};
  return NAMES[static_cast<int>(state)];
}

// Overwrites the state but leaves the failed mark, so a mod that has failed would not become
// active by this.
void ModRecord::switchTo(bool on) {
  enabled = on;
  state = on ? ModState::pending : ModState::disabled;
}

void Roster::discover(FileStore& files) {
  Discovery found = Discovery::of(files);
  for (const auto& [path, reason] : found.ignored) Logger::warn("mod %s ignored: %s", path, reason);
  // A twin gets no record of its own, only a line in the errors.
  for (const ModManifest& twin : found.duplicates)
    errors_.append(formatText("%s: duplicate mod id (ignored %s)", twin.id, twin.path));
  for (ModManifest& manifest : found.mods) add(std::move(manifest));
}

void Roster::add(ModManifest manifest) {
  // Copied first, because the manifest is moved away in the call that needs the id. If the id is
  // already there, emplace keeps the earlier record.
  const std::string id = manifest.id;
  mods_.emplace(id, ModRecord{std::move(manifest)});
}

// The pointer stays good while other mods are added, since a std::map doesn't move its elements.
ModRecord* Roster::find(const std::string& id) {
  const auto found = mods_.find(id);
  return found == mods_.end() ? nullptr : &found->second;
}

// The map gives the mods by id and the stable sort keeps that among equals: z with priority 0
// comes before a and b with 10. The list is a snapshot, so callers may fail mods while they go
// through it.
std::vector<ModRecord*> Roster::active() {
  std::vector<ModRecord*> mods;
  for (auto& [id, mod] : mods_)
    if (mod.active()) mods.push_back(&mod);
  std::ranges::stable_sort(mods, {}, [](const ModRecord* mod) { return mod->manifest.priority; });
  return mods;
}

void Roster::fail(ModRecord& mod, ModState state, const std::string& reason) {
  if (std::exchange(mod.failed, true)) return;
  mod.state = state;
  mod.failure = reason;
  errors_.append(mod.id() + ": " + reason);
  Logger::error("mod %s failed: %s", mod.id(), reason);
}

// Sets the same mark as a failure, so the mod is no longer active and its dependants notice. The
// state is what tells the two apart.
void Roster::skip(ModRecord& mod, const std::string& reason) {
  if (std::exchange(mod.failed, true)) return;
  mod.state = ModState::wrongGeneration;
  mod.skipReason = reason;
  Logger::info("mod %s skipped: %s", mod.id(), reason);
}

// A forced mod stays active and only carries a note. For the others the first reason that fits is
// given, from the missing mark on a Gen 2 game to the plain text for a target without a version.
void Roster::gateGeneration(const std::set<std::string>& forced) {
  const int generation = target_.generation.value();
  for (ModRecord* mod : active()) {
    if (ModTargets::supports(mod->manifest, target_)) continue;
    if (forced.contains(mod->id())) {
      mod->forcedGen2 = true;
      mod->skipReason = formatText("forced onto this Gen %d game; not verified by its author", generation);
      Logger::warn("mod %s: %s", mod->id(), mod->skipReason);
    } else if (generation == 2 && !mod->manifest.gen2compat) {
      skip(*mod, formatText("not marked gen2compat; this is a Gen %d game", generation));
    } else if (!target_.version.empty()) {
      skip(*mod, ModTargets::detail(mod->manifest, target_.version));
    } else {
      skip(*mod, formatText("not made for a Gen %d game", generation));
    }
  }
}

// Returns the first fault found, or an empty text for a mod that may stay.
std::string Roster::faultOf(const ModManifest& manifest, FileStore& files) const {
  // To undo a mod of this name would be to take the built-in records away.
  if (manifest.id == Schemas::ENGINE) return "this id is the engine's own";
  // A file that the manifest doesn't name isn't lacking; names are taken from the mod's own
  // folder.
  const auto lacks = [&](const std::string& file) { return !file.empty() && !files.info(manifest.path + "/" + file); };
  if (lacks(manifest.entry)) return formatText("entry file missing: %s", manifest.entry);
  if (lacks(manifest.optionsSchema)) return formatText("options_schema file missing: %s", manifest.optionsSchema);
  if (lacks(manifest.assetsTransforms))
    return formatText("assets_transforms file missing: %s", manifest.assetsTransforms);
  for (const ImportSpec& spec : manifest.requiredImports) {
    if (lacks("baseroms/" + spec.file)) return formatText("required import missing: %s", spec.name);
    if (const auto valid = RequiredImports(manifest, files).validateStored(spec); !valid)
      return formatText("required import invalid: %s (%s)", spec.name, valid.message());
  }
  // A mod that names no game version, or a development engine, skips the version check.
  if (manifest.gameVersion.empty() || target_.devEngine()) return "";
  const Result<bool> within = Semver::satisfies(target_.engine, manifest.gameVersion);
  // A check that itself fails counts as not satisfied, and its message is then added in brackets.
  if (within.valueOr(false)) return "";
  return formatText("needs game version %s, engine is %s", manifest.gameVersion, target_.engine) +
         (within ? "" : " (" + within.message() + ")");
}

void Roster::validate(FileStore& files) {
  for (ModRecord* mod : active())
    if (const std::string fault = faultOf(mod->manifest, files); !fault.empty()) fail(*mod, ModState::invalid, fault);
}

}  // namespace kirvane
