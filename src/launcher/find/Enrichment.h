#pragma once
#include <map>

#include "launcher/find/Listing.h"
#include "launcher/kit/Picture.h"
#include "launcher/mods/ListOrder.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane::launcher {

// Thumbnails and figures for the entries that the player sees, and for no others. Reading them starts nothing.
class Enrichment {
 public:
  std::vector<ListedEntry> visibleEntries;  // the draw says which, and the next update takes them
  void update(double now);

  kit::Picture* thumbOf(const std::string& id);
  bool thumbPending(const std::string& id) const { return thumbFetches_.contains(id); }
  const ReleaseStats* statsOf(const IndexEntry& entry);  // those that the feed publishes win over a lookup
  bool statsPending(const std::string& id) const { return lookups_.contains(id); }
  size_t lookupsPending() const { return lookups_.size(); }
  int revision() const { return revision_; }

 private:
  bool startThumb(const Listing& entry);
  bool requestStats(const IndexEntry& entry, double now);
  void collectThumbs();
  void collectStats(double now);

  std::map<std::string, kit::Picture> thumbs_;  // an empty one for what has none
  std::map<std::string, AwaitedJob> thumbFetches_;
  std::map<std::string, ReleaseStats> stats_;
  std::map<std::string, ReleaseFetch> lookups_;
  std::map<std::string, double> retryAt_;
  int revision_ = 0;
};

}  // namespace kirvane::launcher
