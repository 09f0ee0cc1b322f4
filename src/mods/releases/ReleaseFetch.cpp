/*
 * Gets release lists and archives over the network, in a blocking form and in one that is pumped
 * once a frame. Both forms of the list request ask releasesAtHand first and, if it has no answer,
 * send the reply through releasesOf, so they share the same cache rules. The cache lies in the
 * options under the repository's name and is read and written through readCache and writeCache.
 * Archives are not cached but go straight into the save folder.
 */
#include <algorithm>

#include "base/Logger.h"
#include "base/Tables.h"
#include "host/DiskFiles.h"
#include "host/Files.h"
#include "mods/releases/ModUpdate.h"
#include "save/OptionsFile.h"

namespace kirvane {

namespace {

constexpr Name RELEASE_CACHE{"modUpdateCache"};
constexpr const char *API_ACCEPT = "application/vnd.github+json", *DOWNLOAD_FAILED = "download failed";
constexpr const char* NO_DOWNLOAD_URL = "missing download url";

// What can be said without asking anybody.
std::optional<ReleaseFetch::Answer> releasesAtHand(const std::string& repo, bool force) {
  if (repo.empty()) return Failure{"missing github repo"};
  const auto entry = force ? std::nullopt : ModUpdate::readCache(repo);
  if (!entry || !ModUpdate::cacheFresh(*entry) || !ModUpdate::cacheUsable(*entry)) return std::nullopt;
  return Fetched<Releases>{entry->releases, true, false, entry->checkedAt};
}

ReleaseFetch::Answer releasesOf(const Result<std::string>& body, const std::string& repo, const std::string& modId) {
  // When the request fails, a stored list of whatever age stands in, marked by the second flag
  // being true.
  if (!body) {
    const auto entry = ModUpdate::readCache(repo);
    if (!entry) return body.failure();
    return Fetched<Releases>{entry->releases, true, true, entry->checkedAt};
  }
  const Result<Releases> releases = ModUpdate::parseReleases(*body, modId);
  // An answer that arrived but can't be read is reported as it is, and the stored list stays
  // untouched.
  if (!releases) return releases.failure();
  // The result is ignored on purpose: a list that couldn't be stored is still good for this call.
  ModUpdate::writeCache(repo, *releases);
  return Fetched<Releases>{*releases, false, false, static_cast<double>(wallClockSeconds())};
}

// The name is later joined to the save folder, where a slash would point into another folder:
// "a/b.zip" becomes "a_b.zip".
std::string downloadName(std::string name) {
  if (name.empty()) return "mod_update_" + std::to_string(wallClockSeconds()) + ".zip";
  std::ranges::replace_if(
      name, [](char c) { return c == '/' || c == '\\' || c == 0; }, '_');
  return name;
}

}  // namespace

std::optional<ModUpdate::CacheEntry> ModUpdate::readCache(const std::string& repo) {
  const Table stored = OptionsFile().load().table(RELEASE_CACHE).table(repo);
  const ListOf<Table> releases(stored.get("releases"_n));
  // Without a time or a list the entry counts as missing, as its age or content couldn't be told.
  if (stored.get("checkedAt"_n).kind() != Kind::number || releases.absent()) return std::nullopt;
  CacheEntry entry{stored.get("checkedAt"_n).number(), {}};
  // The stored addresses pass through the same test as those of a new answer, so editing the
  // options doesn't get round it.
  const std::string listAddress = apiReleasesUrl(repo);
  for (const Table& release : releases) entry.releases.push_back(ReleaseRecord::from(release, listAddress));
  return entry;
}

bool ModUpdate::writeCache(const std::string& repo, const Releases& releases) {
  if (repo.empty()) return false;
  // record() leaves out the notes and the count, so they are added here. An unknown count is
  // stored as 0, because cacheUsable would turn down a list in which no release has one.
  const auto kept = [](const ReleaseRecord& release) {
    return with(release.record(), {{"body"_n, release.body}, {"downloads"_n, release.downloads.value_or(0)}});
  };
  const auto best = pickBest(releases);
  Options options = OptionsFile().load();
  options.ensure(RELEASE_CACHE)
      .set(repo, Table::make({{"checkedAt"_n, wallClockSeconds()},
                              {"latest"_n, best ? Value(best->version) : Value()},
                              {"releases"_n, listFrom(releases, kept)}}));
  return static_cast<bool>(OptionsFile().save(options));
}

// Asks whether a count exists, not how large it is: a total of 0 is usable. An empty list has
// nothing to count and is usable too.
bool ModUpdate::cacheUsable(const CacheEntry& entry) {
  return entry.releases.empty() || totalDownloads(entry.releases);
}

Result<Fetched<Releases>> ModUpdate::fetchReleases(const std::string& repo, const std::string& modId, bool force) {
  if (const auto answer = releasesAtHand(repo, force)) return *answer;
  const HttpOptions options{.userAgent = USER_AGENT, .accept = API_ACCEPT, .maxBytes = LARGEST_LIST};
  return releasesOf(getBlocking(apiReleasesUrl(repo), options), repo, modId);
}

// The first call either answers from what is at hand or starts the request and returns null; later
// calls poll it. Once answer_ is set it blocks a second request, and the returned pointer leads
// into this object, so it must not outlive it.
const ReleaseFetch::Answer* ReleaseFetch::pump() {
  if (job_.running()) {
    const FetchJob job = job_.poll();
    if (!job.pending()) answer_ = releasesOf(bodyOf(job, "release check failed"), repo_, modId_);
  } else if (!answer_ && !(answer_ = releasesAtHand(repo_, force_))) {
    job_ = AwaitedJob(Fetch::get(ModUpdate::apiReleasesUrl(repo_),
                                 {.userAgent = ModUpdate::USER_AGENT, .accept = API_ACCEPT, .maxBytes = LARGEST_LIST}));
  }
  return answer_ ? &*answer_ : nullptr;
}

Result<std::string> ModUpdate::downloadZip(const std::string& url, const std::string& given) {
  if (url.empty()) return Failure{NO_DOWNLOAD_URL};
  if (!HostHttp::canFetch()) return Failure{NO_TRANSPORT};
  if (!Files::game().isOpen() || Files::game().saveFolder().empty()) return Failure{"no save directory"};
  DiskFiles saves(Files::game().saveFolder());
  const std::string name = downloadName(given);
  const auto done = HostHttp::httpDownload(url, {.path = saves.folder() + "/" + name}, {.userAgent = USER_AGENT});
  // A transfer may succeed and still leave an empty file, so the size is checked as well.
  if (done && saves.info(name).value_or(FileInfo()).size > 0) return name;
  // The cause goes to the log, while the caller gets one general message.
  if (!done) Logger::warn("%s", done.message());
  static_cast<void>(saves.remove(name));  // an empty one, or one from an earlier try
  return Failure{DOWNLOAD_FAILED};
}

ZipDownload::ZipDownload(const std::string& url, const std::string& name, ModUpdate::Count size) {
  // A negative size is raised to 0 first, since as size_t it would become a huge number. An
  // unknown size is 0 as well.
  const size_t expected = std::max(0, Value(size.value_or(0)).integer());
  if (url.empty())
    answer_ = Failure{NO_DOWNLOAD_URL};
  else
    job_ = AwaitedJob(Fetch::download(url, downloadName(name), {.userAgent = ModUpdate::USER_AGENT, .size = expected}));
}

// An answer, including the one for an empty address set by the constructor, is returned before the
// job is touched. Progress is taken over before the pending test, so the last value of an ended
// job is kept too.
const ZipDownload::Answer* ZipDownload::pump() {
  if (answer_) return &*answer_;
  const FetchJob job = job_.poll();
  progress_ = job.progress;
  if (job.pending()) return nullptr;
  return &answer_.emplace(job.ok() ? Answer(job.path) : Failure{job.err.empty() ? DOWNLOAD_FAILED : job.err});
}

}  // namespace kirvane
