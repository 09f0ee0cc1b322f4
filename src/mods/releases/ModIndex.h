#pragma once
#include <set>

#include "host/Clock.h"
#include "mods/releases/IndexEntry.h"
#include "mods/releases/Transfers.h"

namespace kirvane {

struct IndexSource {
  std::string url = {};       // as the player typed it
  std::string feed = {};      // the address of "index.json", by which a source is known
  std::string base = {};      // of the feed's relative addresses; ends with a slash
  std::string fallback = {};  // a second address of the same feed, or empty
  std::string label = {};
};

struct CommunityIndex {
  std::string generatedAt;
  IndexEntry::Texts categories, baseGames;  // in the order that the feed declares
  std::vector<IndexEntry> mods, carts;      // an id may repeat
};

// Published lists of mods and carts that lie in their authors' own repositories. There is none until the player adds
// one. The sources are kept in the options, and so is each one's last list, which is fresh for a day. Main thread only.
class ModIndex {
 public:
  static constexpr double CACHE_TTL = 24 * 60 * 60;
  static constexpr int SCHEMA_VERSION = 1, CACHE_VERSION = 3;
  static constexpr const char* USER_AGENT = "dravelin-mod-index";

  // IndexSources.cpp
  static Result<IndexSource> resolveSource(std::string_view typed);
  static std::string labelFor(std::string_view address);
  static std::string joinUrl(const std::string& base, const std::string& path);  // empty for nothing
  static std::vector<IndexSource> sources();
  static Result<IndexSource> addSource(std::string_view typed);
  static Result<void> removeSource(const std::string& feed);  // and its list

  // ModIndex.cpp, which touches no file and no network
  static Result<CommunityIndex> parse(std::string_view body, std::string_view feed);  // and where that came from
  static std::optional<ReleaseDates> releaseDates(const IndexEntry& entry);
  static Result<std::string> installUrl(const IndexEntry& entry);
  static bool canInstall(const IndexEntry& entry) { return static_cast<bool>(installUrl(entry)); }
  static std::string displayVersion(const IndexEntry& entry);
  static Result<ReleaseRecord> releaseFor(const IndexEntry& entry);
  struct Context {
    std::optional<int> modApi = {};
    std::string engineVersion = {};  // what is not given is not tested
    std::set<std::string> installed = {};
  };
  static std::vector<std::string> compatIssues(const IndexEntry& entry, const Context& context);  // warnings only

  static bool matches(const IndexEntry& entry, std::string_view query);
  struct Filter {
    std::string query = {}, category = {}, base = {}, tag = {};
  };
  static std::vector<IndexEntry> filter(std::vector<IndexEntry> entries, const Filter& wanted);
  static IndexEntry::Texts categoriesIn(const CommunityIndex& index);  // those in use, the declared ones first
  static IndexEntry::Texts baseGamesIn(const CommunityIndex& index);

  // IndexFetch.cpp. From `httpGet` on they block; a frame takes the class below.
  struct CacheEntry {
    double checkedAt = 0;
    int version = CACHE_VERSION;
    CommunityIndex index = {};
  };
  static std::optional<CacheEntry> readCache(const std::string& feed);
  static bool writeCache(const std::string& feed, const CommunityIndex& index);
  static bool cacheFresh(const CacheEntry& entry, double now = wallClockSeconds(), double ttl = CACHE_TTL) {
    return entry.version == CACHE_VERSION && now - entry.checkedAt < ttl;
  }
  static std::vector<IndexEntry> cachedMods();  // of all sources, in their order

  static Result<std::string> httpGet(const std::string& url);
  static Result<Fetched<CommunityIndex>> fetch(const IndexSource& source, bool force = false);
  static Result<std::string> fetchText(const std::string& url);  // a description, for ModUpdate::cleanBody
  static Result<std::string> downloadThumbnail(const std::string& url, const std::string& modId);
  static std::string thumbnailName(std::string_view url, std::string modId);  // in the save folder

 private:
  static constexpr Name SOURCES{"modIndexes"}, CACHE{"modIndexCache"};
  static CommunityIndex listingsOf(const Table& index, std::string_view feed);
};

// Pumped once a frame. It gives null until its work has ended, and from then on always the same.
class IndexFetch {
 public:
  using Answer = Result<Fetched<CommunityIndex>>;
  explicit IndexFetch(IndexSource source, bool force = false) : source_(std::move(source)), force_(force) {}
  const Answer* pump();
  const IndexSource& source() const { return source_; }

 private:
  void ask(const std::string& url);
  void take(const FetchJob& ended);

  IndexSource source_;
  bool force_;
  bool onFallback_ = false;
  AwaitedJob job_;
  std::optional<Failure> unreadable_;
  std::optional<Answer> answer_;
};

}  // namespace kirvane
