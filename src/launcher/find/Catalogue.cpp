#include "launcher/find/Catalogue.h"

#include "base/text/Join.h"
#include "core/Strings.h"
#include "core/Version.h"
#include "host/system/Platform.h"
#include "launcher/EditionLook.h"
#include "launcher/Launcher.h"

namespace kirvane::launcher {

Catalogue::Catalogue(Launcher& launcher) : launcher_(launcher) {
  refreshFind(false);
}

void Catalogue::refreshFind(bool force) {
  sources_ = ModIndex::sources();
  if (!Platform::canFetchRemote()) {
    notice = {false, "Mod indexes cannot be fetched on this platform. Install a mod .zip from storage instead."};
    return;
  }
  // One that still runs is stopped, so a source that is gone can't come back with its rows.
  fetches_.clear();
  for (const IndexSource& source : sources_) fetches_.emplace_back(source, force);
  if (std::exchange(forced_, force && fetching())) launcher_.busy.reset();
  if (forced_)
    launcher_.busy = {Strings::get("Fetching mod index"),
                      sources_.size() == 1 ? sourceName(sources_[0]) : Strings::get("%d indexes", sources_.size())};
  if (!fetching()) merge();
}

void Catalogue::update() {
  if (fetching() && std::ranges::count_if(fetches_, [](IndexFetch& fetch) { return !fetch.pump(); }) == 0) merge();
  enrichment.update(launcher_.pulse);
  if (!description_.running()) return;
  const FetchJob job = description_.poll();
  if (job.pending()) return;
  if (const std::string body = job.ok() ? ModUpdate::cleanBody(job.body) : ""; !body.empty()) details_.body = body;
  launcher_.busy.reset();
  launcher_.longText = details_;
}

void Catalogue::merge() {
  std::vector<std::string> errors;
  for (const bool carts : {false, true}) {
    Half& merged = carts ? carts_ : mods_;
    merged.entries.clear();
    merged.filters.clear();
    std::set<std::string> ids;
    for (IndexFetch& fetch : fetches_) {
      const IndexFetch::Answer& answer = *fetch.pump();
      if (!answer && !carts) errors.push_back(sourceName(fetch.source()) + ": " + answer.message());
      if (!answer) continue;
      for (const IndexEntry& entry : carts ? answer->list.carts : answer->list.mods)
        if (ids.insert(entry.id).second)
          merged.entries.push_back(std::make_shared<const Listing>(Listing{entry, fetch.source().base}));
      for (const std::string& name : carts ? ModIndex::baseGamesIn(answer->list) : ModIndex::categoriesIn(answer->list))
        if (!std::ranges::count(merged.filters, name)) merged.filters.push_back(name);
    }
    // Or the list could be filtered to nothing, with no way back to be seen.
    if (!std::ranges::count(merged.filters, merged.filter)) merged.filter.clear();
  }
  fetches_.clear();
  rowsChanged();
  if (!errors.empty())
    notice = {false, joinedBy("  -  ", errors)};
  else if (forced_)
    notice = {true, countOf(true)
                        ? Strings::get("Refreshed - %d mods and %d carts listed", countOf(false), countOf(true))
                        : Strings::get("Refreshed - %d mods listed", countOf(false))};
  if (std::exchange(forced_, false)) launcher_.busy.reset();
}

void Catalogue::rowsChanged() {
  rowsStale_ = true;
  launcher_.pages.erase("find");
}

bool Catalogue::inScope(const IndexEntry& entry) const {
  const EditionRecord* scope = GameVersion::info(rowsScope_);
  if (!scope || entry.cart) return !scope || entry.base == scope->id;
  Table named = Table::make();
  for (const std::string& game : entry.games) named.append(game);
  const Editions games = ModTargets::normalize(named).versions;
  return games.empty() || ModTargets::covers(games, scope->generation);
}

void Catalogue::prepare() {
  if (std::exchange(installedAsOf_, launcher_.mods.changes()) != launcher_.mods.changes()) {
    mods_.installed = LauncherMods::installedVersions();
    carts_.installed.clear();
    for (const Table& cart : CartStore::index())
      carts_.installed[cart.get("id"_n).text()] = cart.get("version"_n).text();
  }
  if (std::exchange(rowsScope_, launcher_.mods.scope()) != launcher_.mods.scope()) rowsChanged();
  if (std::exchange(rowsStale_, false)) {
    const ModIndex::Filter wanted{query_, findingCarts_ ? "" : filter(), findingCarts_ ? filter() : ""};
    rows_.clear();
    for (const ListedEntry& listed : half(findingCarts_).entries)
      if (inScope(*listed) && !ModIndex::filter({*listed}, wanted).empty()) rows_.push_back(listed);
    rowsRevision_++;
  }
  order_.keep({rowsRevision_, launcher_.sort.currentSort(true), enrichment.revision()}, enrichment.lookupsPending() > 0,
              launcher_.pulse, rows_.size(), [&](size_t index) {
                return ListOrder::Item{titleOf(*rows_[index]), enrichment.statsOf(*rows_[index])};
              });
}

void Catalogue::promptAddIndex() {
  const auto commit = [this](const std::string& typed) {
    const auto added = ModIndex::addSource(typed);
    notice = added ? Notice{true, Strings::get("Added %s", sourceName(*added))} : Notice{false, added.message()};
    if (added) refreshFind(false);
    return Result<void>();
  };
  launcher_.text.ask({.key = "index",
                      .title = Strings::get("Add a mod index"),
                      .hint = Strings::get("Paste the index URL, or its owner/repo."),
                      .okLabel = Strings::source("Add"),
                      .footnote = Strings::source("Enter to add - Esc to cancel"),
                      .cap = 200,
                      .isAddress = true,
                      .commit = commit});
}

void Catalogue::removeIndex(const std::string& feed) {
  notice = Notice::of(ModIndex::removeSource(feed), Strings::get("Index removed"));
  if (notice.ok) refreshFind(false);
}

void Catalogue::setFindKind(bool carts) {
  if (std::exchange(findingCarts_, carts) != carts) rowsChanged();
}

void Catalogue::setFilter(const std::string& filter) {
  (findingCarts_ ? carts_ : mods_).filter = filter;
  filterPopup = false;
  rowsChanged();
}

TextField Catalogue::searchField() {
  return {.key = "find-search",
          .title = Strings::get(findingCarts_ ? "Search carts" : "Search mods"),
          .text = &query_,
          .cap = 48,
          .onPage = true,
          .onChange = [this] { rowsChanged(); }};
}

const IndexEntry* Catalogue::listedMod(const std::string& id) const {
  const auto found = std::ranges::find_if(mods_.entries, [&](const ListedEntry& listed) { return listed->id == id; });
  return found == mods_.entries.end() ? nullptr : found->get();
}

const std::string* Catalogue::installedVersion(const IndexEntry& entry) const {
  const auto& installed = half(entry.cart).installed;
  const auto found = installed.find(entry.id);
  return found == installed.end() ? nullptr : &found->second;
}

void Catalogue::showDetails(const ListedEntry& listed) {
  constexpr size_t LONGEST_DESCRIPTION = 256 << 10;
  const std::string summary = ModUpdate::cleanBody(listed->summary),
                    address = ModIndex::joinUrl(listed->sourceBase, listed->descriptionUrl);
  details_ = {"find-details", titleOf(*listed), summary.empty() ? Strings::get("(No description.)") : summary};
  if (address.empty()) return static_cast<void>(launcher_.longText = details_);
  description_ = AwaitedJob(Fetch::get(address, {.userAgent = ModIndex::USER_AGENT, .maxBytes = LONGEST_DESCRIPTION}));
  const auto cancel = [this] {
    description_ = {};
    launcher_.busy.reset();
  };
  launcher_.busy = {details_.title, "", cancel};
}

void Catalogue::confirmInstall(const IndexEntry& entry) {
  if (const auto address = ModIndex::installUrl(entry); !address)
    return static_cast<void>(notice = {false, titleOf(entry) + ": " + address.message()});
  const std::string* installed = installedVersion(entry);
  std::vector<std::string> lines{titleOf(entry) + " v" + ModIndex::displayVersion(entry)};
  if (!entry.author.empty()) lines.push_back("by " + entry.author);
  if (entry.cart)
    lines.insert(lines.end(), {"Plays as " + gameLabel(entry.base) + " - " + entry.seal,
                               formatText("Pins %d mod(s), installed separately from its page", entry.mods.size())});
  if (installed) lines.push_back("Replaces installed v" + *installed);
  ModIndex::Context context{Version::MOD_API, Version::ENGINE};
  for (const auto& [id, version] : mods_.installed) context.installed.insert(id);
  for (const std::string& warning : ModIndex::compatIssues(entry, context)) lines.push_back("! " + warning);
  lines.push_back(entry.cart ? "Carts are not reviewed - trust the author."
                             : "Mods are not reviewed - trust the author.");
  const char* title = entry.cart  ? installed ? "Reinstall cart" : "Install cart"
                      : installed ? "Reinstall mod"
                                  : "Install mod";
  launcher_.confirmation = {title, lines, installed ? "Reinstall" : "Install", [this, entry] { install(entry); }};
}

void Catalogue::install(const IndexEntry& entry) {
  if (entry.cart) return launcher_.installs.beginCartInstall(entry);
  const auto release = ModIndex::releaseFor(entry);
  if (!release) return static_cast<void>(notice = {false, release.message()});
  launcher_.installs.beginModInstall(
      {.modId = entry.id, .name = titleOf(entry), .release = *release, .report = [this](const Notice& outcome) {
         notice = outcome;
       }});
}

}  // namespace kirvane::launcher
