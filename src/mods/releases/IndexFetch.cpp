/*
 * Gets a source's index from the cache or the network, and keeps the cache in the options.
 * `ModIndex::fetch` waits for the network, while `IndexFetch` does the same work in steps, each
 * time `pump` is called. Both take a fresh cached index first, then ask the feed and perhaps its
 * fallback, and on failure fall back on the cached index, however old.
 */
#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "mods/releases/ModIndex.h"
#include "mods/releases/ModUpdate.h"
#include "save/OptionsFile.h"

namespace kirvane {

namespace {

// What can be said without asking anybody.
std::optional<IndexFetch::Answer> indexAtHand(const IndexSource& source, bool force) {
  // A failure is an answer too, and ends the fetch; an empty result means that the network must be
  // asked. `force` passes over the cache but not over this check.
  if (source.feed.empty()) return Failure{"missing index source"};
  const auto entry = force ? std::nullopt : ModIndex::readCache(source.feed);
  if (!entry || !ModIndex::cacheFresh(*entry)) return std::nullopt;
  return Fetched<CommunityIndex>{entry->index, true, false, entry->checkedAt};
}

IndexFetch::Answer newIndex(const IndexSource& source, std::string_view body) {
  const Result<CommunityIndex> index = ModIndex::parse(body, source.feed);
  if (!index) return index.failure();
  // The result is ignored on purpose: an index that can't be stored is still a good answer. It is
  // stored under the feed's address even when the fallback sent it, as that is where `readCache`
  // looks.
  ModIndex::writeCache(source.feed, *index);
  return Fetched<CommunityIndex>{*index, false, false, static_cast<double>(wallClockSeconds())};
}

IndexFetch::Answer staleIndexOr(const Failure& failure, const IndexSource& source) {
  const auto entry = ModIndex::readCache(source.feed);
  if (!entry) return failure;
  // Keeps the time of the last good check and carries the failure's message along, so that the
  // caller can show both.
  return Fetched<CommunityIndex>{entry->index, true, true, entry->checkedAt, failure.message};
}

}  // namespace

std::optional<ModIndex::CacheEntry> ModIndex::readCache(const std::string& feed) {
  const Table stored = OptionsFile().load().table(CACHE).table(feed);
  // Without a time or a list of mods the entry counts as missing. Its age is not judged here, so
  // that `staleIndexOr` can still use an old one.
  if (stored.get("checkedAt"_n).kind() != Kind::number || stored.table("mods"_n).absent()) return std::nullopt;
  CacheEntry entry{stored.get("checkedAt"_n).number(), stored.get("version"_n).integer(), listingsOf(stored, feed)};
  entry.index.generatedAt = stored.get("generatedAt"_n).text();
  entry.index.baseGames = textsIn(stored.get("baseGames"_n));
  return entry;
}

bool ModIndex::writeCache(const std::string& feed, const CommunityIndex& index) {
  if (feed.empty()) return false;
  const auto listing = [](const IndexEntry& entry) { return entry.record(); };
  const Table entry = Table::make({{"checkedAt"_n, wallClockSeconds()},
                                   {"version"_n, CACHE_VERSION},
                                   {"generatedAt"_n, orAbsent(index.generatedAt)},
                                   {"categories"_n, listFrom(index.categories)},
                                   {"baseGames"_n, listFrom(index.baseGames)},
                                   {"mods"_n, listFrom(index.mods, listing)},
                                   {"carts"_n, listFrom(index.carts, listing)}});
  // A feed of bare or deeply nested listings grows manyfold when it is written, and every start would read all that.
  if (const auto text = GuardedFile::encode(entry); !text || text->size() > 2 * LARGEST_LIST) return false;
  // Loaded afresh just before the change, and just this feed's entry is replaced, so that the
  // other sources keep theirs.
  Options options = OptionsFile().load();
  options.ensure(CACHE).set(feed, entry);
  return static_cast<bool>(OptionsFile().save(options));
}

// Takes old entries as well as fresh ones and asks no network. A mod that two sources list appears
// twice.
std::vector<IndexEntry> ModIndex::cachedMods() {
  std::vector<IndexEntry> mods;
  for (const IndexSource& source : sources())
    if (auto entry = readCache(source.feed)) std::ranges::move(entry->index.mods, back_inserter(mods));
  return mods;
}

Result<std::string> ModIndex::httpGet(const std::string& url) {
  return getBlocking(url, {.userAgent = USER_AGENT, .maxBytes = LARGEST_LIST});
}

Result<Fetched<CommunityIndex>> ModIndex::fetch(const IndexSource& source, bool force) {
  if (const auto answer = indexAtHand(source, force)) return *answer;
  const Result<std::string> first = httpGet(source.feed);
  // The fallback is asked when the request fails. A body that arrives but can't be read leads to
  // the cached index.
  const Result<std::string> body = first || source.fallback.empty() ? first : httpGet(source.fallback);
  if (!body) return staleIndexOr(first.failure(), source);
  const IndexFetch::Answer answer = newIndex(source, *body);
  return answer ? answer : staleIndexOr(answer.failure(), source);
}

Result<std::string> ModIndex::fetchText(const std::string& url) {
  if (url.empty()) return Failure{"no description"};
  return httpGet(url);
}

std::string ModIndex::thumbnailName(std::string_view url, std::string modId) {
  // Without a point `rfind` gives the largest number, the minimum is the last index, and the
  // ending is empty. "cover.jpg" gives "jpg", but "cover.jpg?x=1" gives "jpg?x=1", which is no
  // extension and becomes "png".
  const std::string_view ending = url.substr(std::min(url.size() - 1, url.rfind('.')) + 1);
  const bool isExtension = ending.size() >= 2 && ending.size() <= 4 && std::ranges::all_of(ending, isLetter);
  std::ranges::replace_if(
      modId, [](char c) { return !isNamePart(c) && c != '-'; }, '_');
  return "mod_thumb_" + modId + "." + std::string(isExtension ? ending : "png");
}

Result<std::string> ModIndex::downloadThumbnail(const std::string& url, const std::string& modId) {
  if (url.empty()) return Failure{"no thumbnail"};
  return ModUpdate::downloadZip(url, thumbnailName(url, modId));
}

// To be called until it returns an answer; null means that a request is still under way. The first
// call looks at the cache and may start the request. Once there is an answer, later calls return
// the same one.
const IndexFetch::Answer* IndexFetch::pump() {
  if (job_.running()) {
    if (const FetchJob job = job_.poll(); !job.pending()) take(job);
  } else if (!answer_ && !(answer_ = indexAtHand(source_, force_))) {
    ask(source_.feed);
  }
  return answer_ ? &*answer_ : nullptr;
}

void IndexFetch::ask(const std::string& url) {
  job_ = AwaitedJob(Fetch::get(url, {.userAgent = ModIndex::USER_AGENT, .maxBytes = LARGEST_LIST}));
}

void IndexFetch::take(const FetchJob& ended) {
  const Result<std::string> body = bodyOf(ended, "index fetch failed");
  const Answer answer = body ? newIndex(source_, *body) : body.failure();
  // Remembered because it tells more than what may follow: if the feed sends an unreadable index
  // and the fallback can't be reached, the player learns of the unreadable index.
  if (body && !answer) unreadable_ = answer.failure();
  if (answer)
    answer_ = answer;
  else if (!source_.fallback.empty() && !std::exchange(onFallback_, true))
    ask(source_.fallback);
  else
    answer_ = staleIndexOr(unreadable_.value_or(answer.failure()), source_);
}

}  // namespace kirvane
