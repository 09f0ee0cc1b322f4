/*
 * Reads GitHub's answer about a mod's releases and draws conclusions from it, keeping no state.
 * parseReleases sends each listed release through parseRelease, which has pickZipAsset choose the
 * archive. The resulting list feeds pickBest and statusFor for the update verdict, and
 * totalDownloads and releaseDates for the figures that statsForReleases joins. The order of the
 * list matters to pickBest, so it is kept as received.
 */
#include "mods/releases/ModUpdate.h"

#include <algorithm>

#include "base/Record.h"
#include "base/text/Ascii.h"
#include "base/text/Semver.h"
#include "host/net/Addresses.h"

namespace kirvane {

// One page of up to 100 releases is asked for, so counts and dates derived from the answer cover
// no more than those.
std::string ModUpdate::apiReleasesUrl(const std::string& repo) {
  return Addresses::current().githubApi + "/repos/" + repo + "/releases?per_page=100";
}

// An exact "id-version.zip" wins at once, then the first zip whose name starts with the id in any
// case, then the first zip at all. For "core" and "1.2", the assets "src.zip", "Core-old.zip",
// "core-1.2.zip" give the third, and without it the second.
std::optional<ReleaseArchive> ModUpdate::pickZipAsset(const Table& assets, const std::string& modId,
                                                      const std::string& version) {
  const std::string origin = Addresses::current().githubApi;
  std::optional<ReleaseArchive> first, firstOfMod;
  for (const Table& asset : ListOf<Table>(assets)) {
    const ReleaseArchive archive = ReleaseArchive::from(asset, origin, "browser_download_url"_n);
    const std::string lower = lowerCase(archive.name);
    if (!lower.ends_with(".zip")) continue;
    if (!modId.empty() && !version.empty() && archive.name == modId + "-" + version + ".zip") return archive;
    if (!firstOfMod && lower.starts_with(lowerCase(modId))) firstOfMod = archive;
    if (!first) first = archive;
  }
  return firstOfMod ? firstOfMod : first;
}

Result<ReleaseRecord> ModUpdate::parseRelease(const Table& release, const std::string& modId) {
  if (!release.get("tag_name"_n).truthy()) return Failure{"no tag_name in release"};
  const std::string tag = release.get("tag_name"_n).shown();
  // The comparison adds 0 or 1 to the start, so one leading "v" is dropped: "v1.2" is read as
  // "1.2". The unchanged tag is kept beside it.
  const std::string version(leadingRuns(tag.substr(tag.starts_with('v') || tag.starts_with('V')), '.'));
  if (version.empty()) return Failure{"release tag is not semver-like: " + tag};

  const ListOf<Table> assets(release.get("assets"_n));
  double downloads = 0;
  // Sums over the assets of whatever type, not just the chosen zip. A missing, non-finite or
  // negative count adds 0, so a parsed release has a count even if it is 0.
  for (const Table& asset : assets) downloads += std::max(0.0, finiteNumber(asset.get("download_count"_n)).value_or(0));
  const std::string time = release.get("published_at"_n).text(release.get("created_at"_n).text());
  return ReleaseRecord{.version = version,
                       .tag = tag,
                       .name = release.get("name"_n).text(version),
                       .body = release.get("body"_n).text(),
                       .zip = pickZipAsset(assets, modId, version),
                       .prerelease = release.get("prerelease"_n).isTrue(),
                       .downloads = downloads,
                       .published = std::string(leadingRuns(time, '-'))};
}

Result<Releases> ModUpdate::parseReleases(std::string_view body, const std::string& modId) {
  const Result<Table> answer = decodeList(body, "releases json is not an array");
  if (!answer) return answer.failure();
  // A lone release object is judged strictly: a bad tag or a missing zip is reported as a failure.
  // In a list, further down, such releases are skipped, and the list may end up empty without that
  // being a failure.
  if (answer->get("tag_name"_n).truthy()) {
    const Result<ReleaseRecord> only = parseRelease(*answer, modId);
    if (!only) return only.failure();
    if (!only->zip) return Failure{"latest release has no .zip asset"};
    return Releases{*only};
  }
  // GitHub reports errors as an object with a message, which would otherwise be taken for a list
  // without releases.
  if (const Value message = answer->get("message"_n); message.kind() == Kind::text)
    return Failure{"GitHub: " + message.text()};
  Releases releases;
  for (const Table& each : ListOf<Table>(*answer))
    if (const auto release = parseRelease(each, modId); release && release->zip) releases.push_back(*release);
  return releases;
}

// Versions that can't be compared count as equal, so no update is offered for them.
bool ModUpdate::isNewer(std::string_view installed, std::string_view candidate) {
  return Semver::compare(candidate, installed).value_or(0) > 0;
}

// Relies on the newest release coming first: it takes the first stable one, or the very first when
// there is none.
std::optional<ReleaseRecord> ModUpdate::pickBest(const Releases& releases) {
  if (releases.empty()) return std::nullopt;
  const auto stable = std::ranges::find(releases, false, &ReleaseRecord::prerelease);
  return stable == releases.end() ? releases[0] : *stable;
}

// An empty list leaves the verdict unknown. Otherwise it is current unless the best is newer, also
// when the installed version is ahead of it.
ModUpdate::Status ModUpdate::statusFor(std::string_view installed, const Releases& releases) {
  const auto best = pickBest(releases);
  if (!best) return {};
  return {isNewer(installed, best->version) ? Status::available : Status::current, best};
}

// Adding starts with the first known count, so no counts at all give nothing, while a single count
// of 0 gives 0.
ModUpdate::Count ModUpdate::totalDownloads(const Releases& releases) {
  Count total;
  for (const ReleaseRecord& release : releases)
    if (release.downloads) total = total.value_or(0) + *release.downloads;
  return total;
}

std::optional<ReleaseDates> ModUpdate::releaseDates(const Releases& releases) {
  std::vector<std::string> days;
  for (const ReleaseRecord& release : releases)
    if (!release.published.empty()) days.push_back(release.published);
  if (days.empty()) return std::nullopt;
  // Days written as YYYY-MM-DD sort as text in the order of time. A single dated release is both
  // first and latest.
  return ReleaseDates{std::ranges::min(days), std::ranges::max(days)};
}

std::optional<ModUpdate::Stats> ModUpdate::statsForReleases(const Releases& releases) {
  const Count total = totalDownloads(releases);
  const auto dates = releaseDates(releases);
  if (!total && !dates) return std::nullopt;
  return Stats{total, dates.value_or(ReleaseDates{})};
}

}  // namespace kirvane
