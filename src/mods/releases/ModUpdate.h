#pragma once
#include "host/Clock.h"
#include "mods/releases/ReleaseRecord.h"
#include "mods/releases/Transfers.h"

namespace kirvane {

// What is known of a mod's releases, by the "owner/name" of its repository. Each list is kept in the options for six
// hours, and after that still stands in for one that can't be had. Main thread only.
class ModUpdate {
 public:
  static constexpr double CACHE_TTL = 6 * 60 * 60;
  static constexpr const char *NO_COUNT = "?", *USER_AGENT = "dravelin-mod-updater";
  using Count = std::optional<double>;  // nothing is not the same as 0

  // ModUpdate.cpp, which touches no file and no network
  static std::string apiReleasesUrl(const std::string& repo);
  static std::optional<ReleaseArchive> pickZipAsset(const Table& assets, const std::string& modId,
                                                    const std::string& version);
  static Result<ReleaseRecord> parseRelease(const Table& release, const std::string& modId);
  static Result<Releases> parseReleases(std::string_view body, const std::string& modId);  // those with an archive

  static bool isNewer(std::string_view installed, std::string_view candidate);
  static std::optional<ReleaseRecord> pickBest(const Releases& releases);  // a pre-release only when all are
  struct Status {
    enum { unknown, current, available } verdict = unknown;
    std::optional<ReleaseRecord> best = {};
  };
  static Status statusFor(std::string_view installed, const Releases& releases);
  static Count totalDownloads(const Releases& releases);
  static std::optional<ReleaseDates> releaseDates(const Releases& releases);
  struct Stats {
    Count total;
    ReleaseDates dates;
  };
  static std::optional<Stats> statsForReleases(const Releases& releases);

  // ReleaseTexts.cpp. A line with nothing to tell is empty.
  static std::string formatCount(Count count);  // "12,345"
  static std::string abbrevCount(Count count);  // "12.3k"
  static std::string downloadsLine(Count total);
  static std::string downloadsShort(Count total);
  static std::string trendingLine(Count recent, Count days);
  static std::string datesLine(const ReleaseDates& dates);
  static std::string statsLine(Count total, const ReleaseDates& dates);
  // Notes without their markup, cut to so many bytes and "..." unless the budget is 0.
  static std::string cleanBody(std::string_view markdown, size_t budget = 0);
  static std::string previewLine(std::string_view markdown, size_t budget = 80);

  // ReleaseFetch.cpp. The last two block; a frame takes the classes below.
  struct CacheEntry {
    double checkedAt = 0;
    Releases releases;
  };
  static std::optional<CacheEntry> readCache(const std::string& repo);
  static bool writeCache(const std::string& repo, const Releases& releases);
  static bool cacheFresh(const CacheEntry& entry, double now = wallClockSeconds(), double ttl = CACHE_TTL) {
    return now - entry.checkedAt < ttl;
  }
  static bool cacheUsable(const CacheEntry& entry);  // not one from before downloads were counted
  static Result<Fetched<Releases>> fetchReleases(const std::string& repo, const std::string& modId, bool force = false);
  static Result<std::string> downloadZip(const std::string& url, const std::string& name = "");  // into the save folder
};

// These two are pumped once a frame. Each gives null until its work has ended, and from then on always the same.

class ReleaseFetch {
 public:
  using Answer = Result<Fetched<Releases>>;
  ReleaseFetch(std::string repo, std::string modId, bool force = false)
      : repo_(std::move(repo)), modId_(std::move(modId)), force_(force) {}
  const Answer* pump();

 private:
  std::string repo_, modId_;
  bool force_;
  AwaitedJob job_;
  std::optional<Answer> answer_;
};

class ZipDownload {
 public:
  using Answer = Result<std::string>;  // the file's name in the save folder
  explicit ZipDownload(const std::string& url, const std::string& name = "", ModUpdate::Count size = {});
  const Answer* pump();
  double progress() const { return progress_; }  // from 0 to 1

 private:
  AwaitedJob job_;
  double progress_ = 0;
  std::optional<Answer> answer_;
};

}  // namespace kirvane
