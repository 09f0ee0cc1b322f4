/*
 * Loads thumbnails and release figures for the entries that were last drawn. Each update takes
 * visibleEntries, starts a few requests for what is neither known nor under way, and collects the
 * finished ones into thumbs_ and stats_. A thumbnail that fails is recorded and not tried again,
 * while a failed lookup is repeated after a delay, unless the answer was "Not Found".
 */
#include "launcher/find/Enrichment.h"

#include "host/Files.h"
#include "mods/releases/ModIndex.h"

namespace kirvane::launcher {

void Enrichment::update(double now) {
  constexpr int FIND_ENRICH_PER_FRAME = 2;
  int thumbs = 0, lookups = 0;
  // Taking the list also empties it, so an entry that is no longer drawn starts nothing more.
  for (const ListedEntry& entry : std::exchange(visibleEntries, {})) {
    // The result counts as 0 or 1, so entries that need nothing use up none of the frame's
    // allowance.
    if (thumbs < FIND_ENRICH_PER_FRAME) thumbs += startThumb(*entry);
    if (lookups < FIND_ENRICH_PER_FRAME) lookups += requestStats(*entry, now);
  }
  collectStats(now);
  collectThumbs();
}

kit::Picture* Enrichment::thumbOf(const std::string& id) {
  const auto found = thumbs_.find(id);
  return found != thumbs_.end() && found->second ? &found->second : nullptr;
}

bool Enrichment::startThumb(const Listing& entry) {
  constexpr size_t LARGEST_THUMBNAIL = 2 << 20;
  constexpr double THUMBNAIL_SECONDS = 15;
  if (thumbs_.contains(entry.id) || thumbPending(entry.id)) return false;
  const std::string address = ModIndex::joinUrl(entry.sourceBase, entry.thumbnail);
  // The empty picture records that there is nothing to fetch, or the entry would be looked at anew
  // whenever it is drawn.
  if (address.empty()) return thumbs_[entry.id] = {}, false;
  thumbFetches_[entry.id] = AwaitedJob(Fetch::download(
      address, ModIndex::thumbnailName(address, entry.id),
      {.userAgent = ModIndex::USER_AGENT, .maxSeconds = THUMBNAIL_SECONDS, .maxBytes = LARGEST_THUMBNAIL}));
  return true;
}

void Enrichment::collectThumbs() {
  constexpr int THUMB_DECODES_PER_FRAME = 2;
  int decoded = 0;
  for (auto fetch = thumbFetches_.begin(); fetch != thumbFetches_.end() && decoded < THUMB_DECODES_PER_FRAME;) {
    const FetchJob job = fetch->second.poll();
    // A failed download has nothing to decode and so doesn't count toward the limit.
    decoded += job.ok();
    if (!job.pending())
      thumbs_[fetch->first] = kit::Picture::decodeForeign(job.ok() ? Files::game().read(job.path).valueOr("") : "");
    fetch = job.pending() ? std::next(fetch) : thumbFetches_.erase(fetch);
  }
}

// Null means that only a lookup can tell: the feed gives neither downloads nor dates, and there is
// a github to ask. In all other cases figures are stored, even blank ones, so an entry with
// nothing to ask starts no lookup.
const ReleaseStats* Enrichment::statsOf(const IndexEntry& entry) {
  if (const auto known = stats_.find(entry.id); known != stats_.end()) return &known->second;
  const auto dates = ModIndex::releaseDates(entry);
  if (!entry.downloads && !dates && !entry.github.empty()) return nullptr;
  const DownloadStats published = entry.downloads.value_or(DownloadStats{});
  return &(stats_[entry.id] = {published.total, published.recent, published.windowDays, published.asOf,
                               dates.value_or(ReleaseDates{})});
}

bool Enrichment::requestStats(const IndexEntry& entry, double now) {
  // An id that has not failed before reads as 0 in retryAt_ and may go at once. try_emplace says
  // false for a lookup that already runs, which keeps it from being counted as started.
  return !statsOf(entry) && now >= retryAt_[entry.id] && lookups_.try_emplace(entry.id, entry.github, entry.id).second;
}

void Enrichment::collectStats(double now) {
  constexpr double RETRY_SECONDS = 60;
  for (auto lookup = lookups_.begin(); lookup != lookups_.end();) {
    const std::string& id = lookup->first;
    const ReleaseFetch::Answer* answer = lookup->second.pump();
    if (!answer) {
      ++lookup;
      continue;
    }
    if (const auto figures = *answer ? ModUpdate::statsForReleases((*answer)->list) : std::nullopt)
      stats_[id] = {.total = figures->total, .dates = figures->dates};
    else if (answer->message().find("Not Found") != std::string::npos)
      stats_[id] = {};
    else
      retryAt_[id] = now + RETRY_SECONDS;
    revision_++;
    // Erasing comes last, as id and answer both belong to this lookup.
    lookup = lookups_.erase(lookup);
  }
}

}  // namespace kirvane::launcher
