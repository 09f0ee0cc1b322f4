/*
 * Fetches the mod indexes, merges them into one list of mods and one of carts, and derives from
 * these the rows that the find tab shows. refreshFind starts a fetch for each source, and update
 * pumps them and merges once all have answered. A merge or a changed search, filter, kind or scope
 * only marks the rows stale; prepare then rebuilds and orders them. Descriptions and installs
 * start from an entry and report through the services in uses_.
 */
#include "launcher/find/Catalogue.h"

#include "base/text/Join.h"
#include "core/Strings.h"
#include "core/Version.h"
#include "host/system/Platform.h"
#include "launcher/EditionLook.h"

namespace kirvane::launcher {

Catalogue::Catalogue(Uses uses) : uses_(uses) {
  refreshFind(false);
}

void Catalogue::refreshFind(bool force) {
  sources_ = ModIndex::sources();
  if (!Platform::canFetchRemote()) {
    return tell({false, "Mod indexes cannot be fetched on this platform. Install a mod .zip from storage instead."});
  }
  // One that still runs is stopped, so a source that is gone can't come back with its rows.
  fetches_.clear();
  for (const IndexSource& source : sources_) fetches_.emplace_back(source, force);
  // Holding refreshing_ also marks the refresh as forced, which merge reads to decide what it
  // reports. Without this reset a quiet refresh would inherit the mark, and the wait, from a
  // forced one that it has just stopped.
  refreshing_.reset();
  if (force && fetching())
    refreshing_ = uses_.waits.begin(
        {Strings::get("Fetching mod index"),
         sources_.size() == 1 ? sourceName(sources_[0]) : Strings::get("%d indexes", sources_.size())});
  // Without sources there is no fetch for update to wait on, so the lists are emptied here.
  if (!fetching()) merge();
}

void Catalogue::update(double now) {
  // The count goes through all fetches, so each is pumped on every update. A test that stopped at
  // the first unfinished one would leave those behind it standing.
  if (fetching() && std::ranges::count_if(fetches_, [](IndexFetch& fetch) { return !fetch.pump(); }) == 0) merge();
  enrichment.update(now);
  if (!description_.running()) return;
  const FetchJob job = description_.poll();
  if (job.pending()) return;
  // A failed or empty answer keeps the summary that showDetails has put in, so the text opens
  // either way.
  if (const std::string body = job.ok() ? ModUpdate::cleanBody(job.body) : ""; !body.empty()) details_.body = body;
  describing_.reset();
  uses_.longText = details_;
}

void Catalogue::merge() {
  std::vector<std::string> errors;
  for (const bool carts : {false, true}) {
    Half& merged = carts ? carts_ : mods_;
    merged.entries.clear();
    merged.filters.clear();
    std::set<std::string> ids;
    for (IndexFetch& fetch : fetches_) {
      // Callers come here only when each fetch has its answer, or when there are none, so the
      // pointer from pump() is not null.
      const IndexFetch::Answer& answer = *fetch.pump();
      // An older list stands in for one that can't be had, which only matters to who has asked for a new one.
      const std::string fault = !answer ? answer.message() : refreshing_ ? answer->fault : "";
      // Faults are gathered in the pass for mods alone, or each would be told twice.
      if (!fault.empty() && !carts) errors.push_back(sourceName(fetch.source()) + ": " + fault);
      if (!answer) continue;
      // When the first source lists x and y and the second y and z, the result is x and y from the
      // first and z from the second. The set of ids is new for each half, so a mod and a cart may
      // share an id.
      for (const IndexEntry& entry : carts ? answer->list.carts : answer->list.mods)
        if (ids.insert(entry.id).second)
          merged.entries.push_back(std::make_shared<const Listing>(Listing{entry, fetch.source().base}));
      for (const std::string& name : carts ? ModIndex::baseGamesIn(answer->list) : ModIndex::categoriesIn(answer->list))
        if (!std::ranges::count(merged.filters, name)) merged.filters.push_back(name);
    }
    // Or the list could be filtered to nothing, with no way back to be seen.
    if (!std::ranges::count(merged.filters, merged.filter)) merged.filter.clear();
  }
  // The answers are reached through the fetches, so these go only after the last read. From here
  // on fetching() is false, which keeps update from merging again.
  fetches_.clear();
  rowsChanged();
  // Letting go of the hold ends the wait, and whether there was one tells if the refresh was
  // forced.
  const bool forced = std::exchange(refreshing_, nullptr) != nullptr;
  if (!errors.empty())
    tell({false, joinedBy("  -  ", errors)});
  else if (forced)
    tell({true, countOf(true) ? Strings::get("Refreshed - %d mods and %d carts listed", countOf(false), countOf(true))
                              : Strings::get("Refreshed - %d mods listed", countOf(false))});
}

// Leaves the rebuild to prepare, so several changes before the next one cost a single rebuild.
void Catalogue::rowsChanged() {
  rowsStale_ = true;
  uses_.pages.erase("find");
}

// Without a scope everything passes. A cart has to name the scope's edition as its base, while a
// mod is matched by generation and also passes when its games normalize to no edition at all.
bool Catalogue::inScope(const IndexEntry& entry) const {
  const EditionRecord* scope = GameVersion::info(rowsScope_);
  if (!scope || entry.cart) return !scope || entry.base == scope->id;
  Table named = Table::make();
  for (const std::string& game : entry.games) named.append(game);
  const Editions games = ModTargets::normalize(named).versions;
  return games.empty() || ModTargets::covers(games, scope->generation);
}

void Catalogue::prepare(double now) {
  // The exchange stores the new count and gives back the old one, so the installed versions are
  // read again once after each change and not at every call.
  if (std::exchange(installedAsOf_, uses_.modChanges.count) != uses_.modChanges.count) {
    installedMods_ = LauncherMods::installedVersions();
    installedCarts_.clear();
    for (const Table& cart : CartStore::index())
      installedCarts_[cart.get("id"_n).text()] = cart.get("version"_n).text();
  }
  // This has to come before the rows: a new scope marks them stale, and inScope reads rowsScope_
  // during the rebuild just below.
  if (std::exchange(rowsScope_, uses_.tabs.scope()) != uses_.tabs.scope()) rowsChanged();
  if (std::exchange(rowsStale_, false)) {
    // The single filter is a category for mods and a base game for carts, so it fills one of the
    // two places and the other stays empty.
    const ModIndex::Filter wanted{query_, findingCarts_ ? "" : filter(), findingCarts_ ? filter() : ""};
    rows_.clear();
    // Entries are tested one by one, so that rows_ can share the listed objects, together with
    // their sourceBase.
    for (const ListedEntry& listed : half(findingCarts_).entries)
      if (inScope(*listed) && !ModIndex::filter({*listed}, wanted).empty()) rows_.push_back(listed);
    rowsRevision_++;
  }
  // The key takes in whatever can change the order: the rows, the chosen sort, and figures that
  // have arrived since. rowsRevision_ stands for the content of rows_, which is not compared
  // itself.
  order_.keep({rowsRevision_, uses_.sort.currentSort(true), enrichment.revision()}, enrichment.lookupsPending() > 0,
              now, rows_.size(), [&](size_t index) {
                return ListOrder::Item{titleOf(*rows_[index]), enrichment.statsOf(*rows_[index])};
              });
}

void Catalogue::promptAddIndex() {
  const auto commit = [this](const std::string& typed) {
    const auto added = ModIndex::addSource(typed);
    tell(added ? Notice{true, Strings::get("Added %s", sourceName(*added))} : Notice{false, added.message()});
    // Unforced, so no wait covers the launcher and a merge without errors tells nothing, which
    // leaves the notice above standing.
    if (added) refreshFind(false);
    return Result<void>();
  };
  uses_.text.ask({.key = "index",
                  .title = Strings::get("Add a mod index"),
                  .hint = Strings::get("Paste the index URL, or its owner/repo."),
                  .okLabel = Strings::source("Add"),
                  .footnote = Strings::source("Enter to add - Esc to cancel"),
                  .cap = 200,
                  .isAddress = true,
                  .commit = commit});
}

void Catalogue::removeIndex(const std::string& feed) {
  const Result<void> removed = ModIndex::removeSource(feed);
  tell(Notice::of(removed, Strings::get("Index removed")));
  if (removed) refreshFind(false);
}

void Catalogue::setFindKind(bool carts) {
  if (std::exchange(findingCarts_, carts) != carts) rowsChanged();
}

void Catalogue::setFilter(const std::string& filter) {
  (findingCarts_ ? carts_ : mods_).filter = filter;
  filterPopup = false;
  rowsChanged();
}

// The field writes straight into query_, so a change has nothing to copy and only marks the rows.
TextField Catalogue::searchField() {
  return {.key = "find-search",
          .title = Strings::get(findingCarts_ ? "Search carts" : "Search mods"),
          .text = &query_,
          .cap = 48,
          .onPage = true,
          .onChange = [this] { rowsChanged(); }};
}

// The pointer leads into a shared entry. After the next merge it is good only if somebody else
// still holds that entry.
const IndexEntry* Catalogue::listedMod(const std::string& id) const {
  const auto found = std::ranges::find_if(mods_.entries, [&](const ListedEntry& listed) { return listed->id == id; });
  return found == mods_.entries.end() ? nullptr : found->get();
}

// Answers from what the last prepare has read, and null means not installed. The pointer is into
// the map, so it must not be kept beyond the next prepare.
const std::string* Catalogue::installedVersion(const IndexEntry& entry) const {
  const auto& installed = entry.cart ? installedCarts_ : installedMods_;
  const auto found = installed.find(entry.id);
  return found == installed.end() ? nullptr : &found->second;
}

// Title and summary are filled in first, as they are all there is when no longer description can
// be had. Without an address the text opens at once. Otherwise a wait covers the fetch, and update
// opens the text when it ends; cancelling drops the job, so nothing opens.
void Catalogue::showDetails(const ListedEntry& listed) {
  constexpr size_t LONGEST_DESCRIPTION = 256 << 10;
  const std::string summary = ModUpdate::cleanBody(listed->summary),
                    address = ModIndex::joinUrl(listed->sourceBase, listed->descriptionUrl);
  details_ = {"find-details", titleOf(*listed), summary.empty() ? Strings::get("(No description.)") : summary};
  if (address.empty()) return static_cast<void>(uses_.longText = details_);
  description_ = AwaitedJob(Fetch::get(address, {.userAgent = ModIndex::USER_AGENT, .maxBytes = LONGEST_DESCRIPTION}));
  const auto cancel = [this] {
    description_ = {};
    describing_.reset();
  };
  describing_ = uses_.waits.begin({details_.title, "", cancel});
}

// An entry without a usable install address is turned down before the player is asked anything.
// The rest gathers the lines of the question, and install runs only from its answer.
void Catalogue::confirmInstall(const IndexEntry& entry) {
  if (const auto address = ModIndex::installUrl(entry); !address)
    return tell({false, titleOf(entry) + ": " + address.message()});
  const std::string* installed = installedVersion(entry);
  std::vector<std::string> lines{titleOf(entry) + " v" + ModIndex::displayVersion(entry)};
  if (!entry.author.empty()) lines.push_back("by " + entry.author);
  if (entry.cart)
    lines.insert(lines.end(), {"Plays as " + gameLabel(entry.base) + " - " + entry.seal,
                               formatText("Pins %d mod(s), installed separately from its page", entry.mods.size())});
  if (installed) lines.push_back("Replaces installed v" + *installed);
  ModIndex::Context context{Version::MOD_API, Version::ENGINE};
  for (const auto& [id, version] : installedMods_) context.installed.insert(id);
  // Issues become lines of the question and don't prevent the install.
  for (const std::string& warning : ModIndex::compatIssues(entry, context)) lines.push_back("! " + warning);
  lines.push_back(entry.cart ? "Carts are not reviewed - trust the author."
                             : "Mods are not reviewed - trust the author.");
  const char* title = entry.cart  ? installed ? "Reinstall cart" : "Install cart"
                      : installed ? "Reinstall mod"
                                  : "Install mod";
  // The entry is captured as a copy, since a merge may replace the lists while the question is
  // open.
  uses_.questions.ask({title, lines, installed ? "Reinstall" : "Install", [this, entry] { install(entry); }});
}

// A cart passes its record on to offerCartPins, which deals with the mods that it pins. A mod
// needs its release first, and when none is found a notice is all that happens.
void Catalogue::install(const IndexEntry& entry) {
  if (entry.cart)
    return uses_.installs.beginCartInstall(entry, [this](const CartRecord& cart) { uses_.fill.offerCartPins(cart); });
  const auto release = ModIndex::releaseFor(entry);
  if (!release) return tell({false, release.message()});
  uses_.installs.beginModInstall(
      {.modId = entry.id, .name = titleOf(entry), .release = *release, .place = Notices::FIND});
}

}  // namespace kirvane::launcher
