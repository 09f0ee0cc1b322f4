/*
 * Turns a release into an installed mod: an index entry is resolved to its release, the release's
 * archive is downloaded, and installDownloadedZip puts it in place. Whether a bundled mod refuses
 * the update is asked before the download, so nothing is fetched in vain.
 */
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "mods/releases/ModIndex.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane {

Result<std::string> LauncherMods::installFromRelease(const std::string& modId, const ReleaseRecord& release) {
  if (modId.empty()) return Failure{"missing mod id"};
  if (!release.hasArchive()) return Failure{"release has no downloadable .zip"};
  if (const auto refusal = BundledMods::shipped().upstreamUpdateError(OptionsFile().load(), modId))
    return Failure{*refusal};
  // Without a version the clock supplies the part of the file name that tells downloads apart.
  const std::string mark = release.version.empty() ? std::to_string(wallClockSeconds()) : release.version;
  const auto download = ModUpdate::downloadZip(release.zip->url, "mod_update_" + modId + "_" + mark + ".zip");
  return download ? installDownloadedZip(modId, *download, release.version) : download;
}

Result<std::string> LauncherMods::installFromIndex(const IndexEntry& entry) {
  if (entry.id.empty()) return Failure{"index entry has no mod id"};
  const Result<ReleaseRecord> release = ModIndex::releaseFor(entry);
  return release ? installFromRelease(entry.id, *release) : release.failure();
}

}  // namespace kirvane
