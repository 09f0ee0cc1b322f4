/*
 * Keeps the find tab's state in three stages: fetches_ while indexes load, mods_ and carts_ once
 * they are merged, and rows_ with order_ for what passes scope, search and filter. update has to
 * go on running for fetches to finish. prepare has to run before rowCount and row are read, or
 * they still answer for the earlier rows.
 */
#pragma once
#include <list>

#include "host/net/HttpFailures.h"
#include "launcher/find/Enrichment.h"
#include "launcher/mods/CartFill.h"
#include "mods/releases/ModIndex.h"

namespace kirvane::launcher {

// A source without a label goes by its feed address. Either one passes through withoutLogin,
// because the name is shown in notices and waits.
inline std::string sourceName(const IndexSource& source) {
  return withoutLogin(source.label.empty() ? source.feed : source.label);
}

// The find tab: the indexes that the player has added, as one listing of mods and one of carts. Where two list the same
// id, the one that was added first stands.
class Catalogue {
 public:
  // What these refer to has to outlive the catalogue: copying the struct into uses_ copies
  // references, not objects.
  struct Uses {
    const Tabs& tabs;
    Notices& notices;
    Questions& questions;
    Waits& waits;
    TextEntry& text;
    Pages& pages;
    std::optional<LongText>& longText;
    Installs& installs;
    CartFill& fill;
    const ModChanges& modChanges;
    const SortChoice& sort;
  };
  explicit Catalogue(Uses uses);

  void update(double now);
  void prepare(double now);  // for the tab, while it shows
  void refreshFind(bool force);
  bool fetching() const { return !fetches_.empty(); }
  const std::vector<IndexSource>& sources() const { return sources_; }
  void promptAddIndex();
  void removeIndex(const std::string& feed);

  bool findingCarts() const { return findingCarts_; }
  void setFindKind(bool carts);
  size_t countOf(bool carts) const { return half(carts).entries.size(); }
  const std::vector<std::string>& filters() const { return half(findingCarts_).filters; }  // categories, or editions
  const std::string& filter() const { return half(findingCarts_).filter; }
  void setFilter(const std::string& filter);
  TextField searchField();

  size_t rowCount() const { return order_.indices().size(); }
  // The index is a place in the shown order and must be below rowCount(). With rows A, B, C and
  // the order 2, 0, 1, row(0) is C.
  const ListedEntry& row(size_t index) const { return rows_[order_.indices()[index]]; }
  const IndexEntry* listedMod(const std::string& id) const;
  const std::string* installedVersion(const IndexEntry& entry) const;

  void showDetails(const ListedEntry& listed);
  void confirmInstall(const IndexEntry& entry);

  Enrichment enrichment;
  bool filterPopup = false, indexManage = false;
  ListedEntry shownEntry;  // while its modal is open

 private:
  // An empty filter lets everything through. merge clears a filter that is no longer among the new
  // filters.
  struct Half {
    std::vector<ListedEntry> entries;
    std::vector<std::string> filters;
    std::string filter;
  };
  const Half& half(bool carts) const { return carts ? carts_ : mods_; }
  void tell(Notice notice) { uses_.notices.tell(Notices::FIND, std::move(notice)); }
  void merge();
  void rowsChanged();
  bool inScope(const IndexEntry& entry) const;
  void install(const IndexEntry& entry);

  Uses uses_;
  std::vector<IndexSource> sources_;
  std::list<IndexFetch> fetches_;
  bool findingCarts_ = false, rowsStale_ = true;
  Half mods_, carts_;
  std::map<std::string, std::string> installedMods_, installedCarts_;  // their versions
  std::string query_, rowsScope_;
  std::vector<ListedEntry> rows_;
  // Starting below zero makes the first prepare read the installed versions, even when no change
  // has been counted yet.
  int rowsRevision_ = 0, installedAsOf_ = -1;
  ListOrder order_;
  AwaitedJob description_;
  LongText details_;
  Waits::Held refreshing_, describing_;
};

}  // namespace kirvane::launcher
