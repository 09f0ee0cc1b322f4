/*
 * Makes the check that a session runs on the name of a required module. On the first generation it
 * throws for Gen 2 modules; on others it reports a module that does nothing there, and where
 * scanning is on it logs a warning for an engine module outside the supported ones. Names go
 * through `policyName` first, so the comparisons see one spelling. Except for the throw, the
 * require goes ahead.
 */
#include "mods/services/RequireGate.h"

#include <algorithm>
#include <set>

#include "base/Logger.h"
#include "mods/manifest/ModManifest.h"
#include "mods/sandbox/ModulePolicy.h"

namespace kirvane {

namespace {

constexpr std::string_view SUPPORTED_REQUIRES[] = {"src/mods/semver", "src/audio/chipasm", "src/kirvane/stats"};
constexpr std::string_view ENGINE_ROOT = "src/";
constexpr const char* INTERNALS_PERMISSION = "engine_internals";

// "src/battle/gen2/moves" matches: the slash after the room is at 10 and "/gen2/moves" starts
// there. "src/gen2/moves" does not, since its second slash comes after gen2.
bool isGen2Module(std::string_view canonical) {
  if (!canonical.starts_with(ENGINE_ROOT)) return false;
  const size_t afterRoom = canonical.find('/', ENGINE_ROOT.size());
  return canonical == "src/core/game2" ||
         (afterRoom != canonical.npos && canonical.substr(afterRoom).starts_with("/gen2/"));
}

void scanRequire(const std::string& modId, const std::string& name, const std::string& canonical) {
  static std::set<std::pair<std::string, std::string>> warned;
  if (!canonical.starts_with(ENGINE_ROOT) || std::ranges::count(SUPPORTED_REQUIRES, canonical)) return;
  // `emplace` tells whether the pair is new, so a mod is warned of a module once per process.
  if (warned.emplace(modId, canonical).second)
    Logger::warn("[%s] undeclared %s require: %s", modId, INTERNALS_PERMISSION, name);
}

// A module that loads and does nothing there: who patches it should know.
void tellOfDeadPatch(const std::string& modId, const std::string& name, Table errors) {
  static std::set<std::pair<std::string, std::string>> told;
  if (!told.emplace(modId, policyName(name)).second) return;
  const std::string line = formatText(
      "%s: requires %s, which a Gen 2 game never runs and src/mods/Gen2Compat has no adapter for; take the game from "
      "the game.ready payload and mod.world",
      modId, name);
  errors.append(line);
  Logger::error("%s", line);
}

}  // namespace

std::function<void(const std::string&)> requireGate(const ModManifest& manifest, int generation, bool developer,
                                                    const Table& errors) {
  // A Gen 1 game outside developer mode scans nothing; a Gen 2 game scans unless the mod has the
  // permission.
  const bool scans = (developer || generation != 1) && !manifest.permits(INTERNALS_PERMISSION);
  // Keeps copies, as it outlives this call; the copied `errors` still stands for the same list.
  return [id = manifest.id, generation, scans, errors](const std::string& name) {
    const std::string canonical = policyName(name);
    if (generation == 1 && isGen2Module(canonical))
      throw Error(formatText(
          "[%s] %s is a Gen 2 engine module and this is a Gen 1 game; the structs it reads and writes are not this "
          "game's, so anything it stores lands on the save in the wrong shape. Take the game from mod.game and the "
          "world from mod.world, which resolve per generation",
          id, name));
    if (generation != 1 && canonical == policyName(FIRST_GENERATIONS_VERBS)) tellOfDeadPatch(id, name, errors);
    if (scans) scanRequire(id, name, canonical);
  };
}

}  // namespace kirvane
