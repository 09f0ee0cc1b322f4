/*
 * Looks up the GitHub releases of installed mods, as a batch over the whole list or as a single
 * check that the player asks for. syncModUpdateInfo() and modGithubAction() only start the
 * lookups; update() has to be called again and again to move them on and collect the answers. Both
 * kinds keep what they find in infos_ under the mod's id, from which statusOf() judges an
 * installed version. A single check goes on to a question or to the list of versions, and the
 * download itself is left to Installs.
 */
#include "launcher/mods/ModReleases.h"

#include "core/Strings.h"
#include "host/system/Platform.h"

namespace kirvane::launcher {

const ModReleases::Info* ModReleases::info(const std::string& id) const {
  const auto found = infos_.find(id);
  return found == infos_.end() ? nullptr : &found->second;
}

ModUpdate::Status ModReleases::statusOf(const ModManifest& installed) const {
  const Info* known = info(installed.id);
  return known ? ModUpdate::statusFor(installed.version, known->releases) : ModUpdate::Status{};
}

void ModReleases::syncModUpdateInfo() {
  lookups_.clear();
  for (const ModRow& row : uses_.mods.ensureMods()) {
    const ModManifest& mod = row.manifest;
    // A mod that no longer names a repository loses what was known of it. The others keep their
    // old figures until a new answer replaces them.
    if (mod.github.empty())
      infos_.erase(mod.id);
    else
      lookups_.try_emplace(mod.id, mod.github, mod.id, true);
  }
  revision_++;
}

void ModReleases::store(const std::string& id, const ReleaseFetch::Answer& answer) {
  // Replaces the whole entry, so a failed lookup in the batch also drops the releases found
  // before.
  Info& info = infos_[id] = {.failed = !answer};
  // Moves on for a failure too, since the figures have gone.
  revision_++;
  if (!answer) return;
  info.releases = answer->list;
  if (const auto stats = ModUpdate::statsForReleases(info.releases))
    info.stats = {.total = stats->total, .dates = stats->dates};
}

void ModReleases::update() {
  for (auto lookup = lookups_.begin(); lookup != lookups_.end();) {
    const ReleaseFetch::Answer* answer = lookup->second.pump();
    // Stored before the lookup is erased, because pump() hands out only a pointer to the answer.
    if (answer) store(lookup->first, *answer);
    lookup = answer ? lookups_.erase(lookup) : std::next(lookup);
  }
  if (const ReleaseFetch::Answer* answer = check_ ? check_->fetch.pump() : nullptr) {
    // The wait ends before finishCheck() puts a question or opens the list. check_ goes last, as
    // finishCheck() works on references to it.
    wait_.reset();
    finishCheck(*check_, *answer);
    check_.reset();
  }
}

void ModReleases::modGithubAction(const std::string& id, Wish wish) {
  const ModRow* row = uses_.mods.row(id);
  if (!Platform::canFetchRemote()) {
    tell({false, "Remote mod download is unavailable on this platform. Install a mod .zip from storage instead."});
  } else if (!row || row->manifest.github.empty()) {
    // An update that is already known is offered at once, without another fetch. Otherwise a check
    // is started, unless one is still running; then the request is dropped.
    tell({false, "This mod has no github field"});
  } else if (const auto status = statusOf(row->manifest); wish == Wish::update && status.verdict == status.available) {
    offerUpdate(row->manifest, *status.best);
  } else if (!check_) {
    check_.emplace(row->manifest, wish, ReleaseFetch(row->manifest.github, id, wish == Wish::update));
    wait_ = uses_.waits.begin(
        {Strings::get(wish == Wish::versions ? "Loading versions" : "Checking for updates"), row->manifest.name});
  }
}

void ModReleases::finishCheck(const Check& check, const ReleaseFetch::Answer& answer) {
  // Returns before store(), so here, unlike in the batch, a failed or empty answer leaves the
  // earlier figures alone.
  if (!answer || answer->list.empty()) return tell({false, answer ? "No .zip releases found" : answer.message()});
  store(check.mod.id, answer);
  const ModUpdate::Status status = statusOf(check.mod);
  if (check.wish == Wish::versions) {
    tell({});
    versionsOfMod = check.mod.id;
    uses_.pages.erase("versions");
  } else if (status.verdict == status.available) {
    tell({true, check.mod.name + ": new version available (v" + status.best->version + ")"});
    offerUpdate(check.mod, *status.best);
  } else {
    tell({true, check.mod.name + " is up to date (v" + check.mod.version + ")"});
  }
}

void ModReleases::offerUpdate(const ModManifest& mod, const ReleaseRecord& release) {
  uses_.questions.ask({"Update available",
                       {"Update " + mod.name + "?", "Installed v" + mod.version, "Latest v" + release.version},
                       "Update",
                       [this, id = mod.id, name = mod.name, release] {
                         // Holds copies, since the check that the manifest belongs to is gone by
                         // the time the player answers.
                         uses_.installs.beginModInstall({id, name, release, "Updated"});
                       }});
}

void ModReleases::installModVersion(const std::string& id, const ReleaseRecord& release) {
  versionsOfMod.clear();
  uses_.installs.beginModInstall({id, id, release});
}

}  // namespace kirvane::launcher
