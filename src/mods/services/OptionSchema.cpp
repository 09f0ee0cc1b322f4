/*
 * Runs a mod's schema file on a worker under a 5 second budget and turns its answer into a table.
 * The constructor starts the run and `poll` fetches the outcome. Stop polling once it has
 * answered: the run hands over its outcome once, and further polls would in the end count the file
 * as too slow.
 */
#include "mods/services/OptionSchema.h"

#include <set>

#include "base/Logger.h"
#include "core/ProcessTrust.h"
#include "mods/installed/BundledMods.h"

namespace kirvane {

namespace {

constexpr double SECONDS = 5;

// Holds the text too, so an edited file gets another try.
std::set<std::string> tooSlow;  // their paths and texts

}  // namespace

OptionSchema::OptionSchema(FileStore& files, const ModManifest& manifest) : modId_(manifest.id) {
  if (!BundledMods::shipped().isReviewedSource(manifest.id)) ProcessTrust::markUnreviewedMod();
  const std::string path = manifest.path + "/" + manifest.optionsSchema;
  const auto source = files.read(path);
  text_ = path + "\n" + source.valueOr("");
  if (!tooSlow.contains(text_))
    run_ = ScriptRun::start({.modId = modId_, .path = path, .source = source, .describes = true}, SECONDS);
}

std::optional<Table> OptionSchema::poll() {
  // There is no run when the file is known as slow or the thread did not start.
  if (!run_) return Table();
  const auto outcome = run_->poll();
  if (!outcome) return std::nullopt;
  if (!outcome->err.empty()) Logger::warn("[%s] no option rows: %s", modId_, outcome->err);
  if (outcome->late) tooSlow.insert(text_);
  return Table(outcome->result.value());
}

}  // namespace kirvane
