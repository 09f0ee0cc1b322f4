/*
 * Turns the text of a community feed into a CommunityIndex and answers questions about its
 * entries, keeping no state between calls. parse checks the outer object and hands it to
 * listingsOf for the entries; the other public functions work on those entries or on the whole
 * index. releaseFor decides what can be installed, and installUrl passes its verdict on, while
 * compatIssues words warnings and blocks nothing. filter narrows a list of entries, and
 * categoriesIn and baseGamesIn collect the values that are in use.
 */
#include "mods/releases/ModIndex.h"

#include <algorithm>
#include <sstream>

#include "base/Record.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "mods/manifest/ModTargets.h"

namespace kirvane {

namespace {

using ListedTexts = IndexEntry::Texts;

// Tests the shape, not the calendar: "2024-05-01T10:00" gives "2024-05-01" and "2024-99-99"
// passes, but "2024-5-1" or a text of under ten characters gives "".
std::string leadingDay(std::string_view text) {
  constexpr std::string_view FORM = "0000-00-00";
  const auto fits = [](char form, char c) { return form == '-' ? c == '-' : isDigit(c); };
  text = text.substr(0, FORM.size());
  return std::string(std::ranges::equal(FORM, text, fits) ? text : "");
}

// Without an "ok" check the entry's latest release is disregarded by releaseFor and
// displayVersion, even if it is present.
bool hasResolvedRelease(const IndexEntry& entry) {
  return entry.updateCheck == "ok" && entry.latest;
}

struct NamedMod {
  std::string id, range;
};

NamedMod namedMod(std::string text) {
  // With no '#', find gives npos, which is also above 0, and substr then keeps the whole text. A
  // '#' in front is left alone, as cutting there would leave no id.
  if (const size_t repository = text.find('#'); repository > 0) text = text.substr(0, repository);
  const size_t at = text.find('@');
  // An '@' at either end divides nothing, so "core@" stays whole as an id without a range.
  if (at == std::string::npos || at == 0 || at + 1 == text.size()) return {text, ""};
  return {text.substr(0, at), text.substr(at + 1)};
}

// From a list, or from a map of ids to ranges.
std::vector<NamedMod> namedMods(const Table& given) {
  std::vector<NamedMod> named;
  for (const auto& [id, range] : given.entries())
    if (id.kind() == Kind::text) named.push_back({id.text(), range.text()});
  // Sorted before the list's elements are added: ids from a map get a steady order, and those from
  // a list keep the order they were given in.
  std::ranges::sort(named, {}, &NamedMod::id);
  for (const Value& element : ListOf<Value>(given)) {
    const Table spec(element);
    if (element.kind() == Kind::text)
      named.push_back(namedMod(element.text()));
    else if (spec.get("id"_n).kind() == Kind::text)
      named.push_back({spec.get("id"_n).text(), spec.get("range"_n).text(spec.get("version"_n).text())});
  }
  return named;
}

// An empty wanted text is lacked by nobody, which is how filter treats a criterion that isn't set.
bool lacksInAnyCase(const ListedTexts& texts, const std::string& wanted) {
  return !wanted.empty() && std::ranges::count(texts, lowerCase(wanted), lowerCase) == 0;
}

// A text is erased from the set when it is first placed, so it can't appear twice, and declared
// texts that nobody uses drop out. Declared A, B, C with used D, B, D, A gives A, B, D.
ListedTexts declaredFirst(const ListedTexts& declared, const ListedTexts& used) {
  std::set<std::string> left(used.begin(), used.end());
  ListedTexts ordered;
  for (const ListedTexts* texts : {&declared, &used})
    for (const std::string& text : *texts)
      if (left.erase(text)) ordered.push_back(text);
  return ordered;
}

}  // namespace

Result<CommunityIndex> ModIndex::parse(std::string_view body, std::string_view feed) {
  const Result<Table> decoded = decodeList(body, "index.json is not an object");
  if (!decoded) return decoded.failure();
  const auto schema = finiteNumber(decoded->get("schema_version"_n));
  if (!schema) return Failure{"index.json has no schema_version"};
  // The match must be exact, so a later schema is refused before its listings are read under the
  // wrong rules.
  if (*schema != SCHEMA_VERSION)
    return Failure{
        formatText("index schema %s is not supported (this build reads %d)", Value(*schema).shown(), SCHEMA_VERSION)};
  if (decoded->table("mods"_n).absent()) return Failure{"index.json has no mods array"};
  // listingsOf fills in the categories, mods and carts; the two fields below are left to this
  // function.
  CommunityIndex index = listingsOf(*decoded, feed);
  index.generatedAt = decoded->get("generated_at"_n).text();
  index.baseGames = textsIn(decoded->get("base_games"_n));
  return index;
}

CommunityIndex ModIndex::listingsOf(const Table& given, std::string_view feed) {
  CommunityIndex index;
  index.categories = textsIn(given.get("categories"_n));
  // The first round reads the mods and the second the carts. A listing that IndexEntry::from turns
  // down is left out without failing the whole feed.
  for (const bool carts : {false, true})
    for (const Table& listing : ListOf<Table>(given.get(carts ? "carts"_n : "mods"_n)))
      if (auto entry = IndexEntry::from(listing, carts, feed))
        (carts ? index.carts : index.mods).push_back(std::move(*entry));
  return index;
}

// The resolved release stands in for the latest day when lastRelease holds none, but the first day
// has no such substitute. With neither day known there is no value.
std::optional<ReleaseDates> ModIndex::releaseDates(const IndexEntry& entry) {
  ReleaseDates dates{leadingDay(entry.firstRelease), leadingDay(entry.lastRelease)};
  if (dates.latest.empty() && entry.latest) dates.latest = leadingDay(entry.latest->published);
  return dates == ReleaseDates{} ? std::nullopt : std::optional(dates);
}

// Tries the resolved release first, then the entry's own download address, and last picks the
// reason for having neither. A success has its zip set, which installUrl relies on when it
// dereferences it.
Result<ReleaseRecord> ModIndex::releaseFor(const IndexEntry& entry) {
  if (hasResolvedRelease(entry) && entry.latest->zip) return *entry.latest;
  if (!entry.downloadURL.empty())
    return ReleaseRecord{.version = displayVersion(entry), .zip = ReleaseArchive{entry.id + ".zip", entry.downloadURL}};
  if (entry.updateCheck == "off") return Failure{"the author does not publish installable releases"};
  if (entry.updateCheck == "no installable release") return Failure{"no release with a .zip asset yet"};
  return Failure{entry.updateCheck.starts_with("error") ? entry.updateCheck : "nothing installable listed"};
}

Result<std::string> ModIndex::installUrl(const IndexEntry& entry) {
  const Result<ReleaseRecord> release = releaseFor(entry);
  if (!release) return release.failure();
  return release->zip->url;
}

// A resolved release without a version falls back to the entry's own, and "?" stands for neither.
std::string ModIndex::displayVersion(const IndexEntry& entry) {
  if (hasResolvedRelease(entry) && !entry.latest->version.empty()) return entry.latest->version;
  return entry.version.empty() ? "?" : entry.version;
}

// A requirement is tested when both the entry and the context state it; the rest of the warnings
// depend on the entry, or on the ids installed.
std::vector<std::string> ModIndex::compatIssues(const IndexEntry& entry, const Context& context) {
  std::vector<std::string> issues;
  if (entry.api && context.modApi && *entry.api > *context.modApi)
    issues.push_back(
        formatText("Needs mod API %s; this build provides %d", Value(*entry.api).shown(), *context.modApi));
  if (!context.engineVersion.empty() && !entry.gameVersion.empty() &&
      !versionWithin(context.engineVersion, entry.gameVersion))
    issues.push_back(formatText("Needs engine %s (have %s)", entry.gameVersion, context.engineVersion));
  if (!entry.profile.empty() && entry.profile != "content")
    issues.push_back(formatText("Profile '%s' changes engine behaviour beyond content", entry.profile));
  if (entry.affectsLink) issues.push_back("Changes link play; both sides need the same mods");
  if (entry.experimental) issues.push_back("Marked experimental by its author");
  for (const std::string& permission : entry.permissions) issues.push_back("Requests permission: " + permission);
  // The context holds ids without versions, so presence is what counts. The range is merely shown,
  // as in "Needs core 1.2 (not installed)".
  for (const auto& [id, range] : namedMods(entry.dependencies))
    if (!context.installed.contains(id))
      issues.push_back("Needs " + id + (range.empty() ? "" : " " + range) + " (not installed)");
  for (const auto& [id, range] : namedMods(entry.conflicts))
    if (context.installed.contains(id)) issues.push_back("Conflicts with installed " + id);
  return issues;
}

// The terms may match in different fields and in any order, but one missing term is enough to
// fail. Fields are joined by spaces and a term has none, so a term can't match across two fields.
// An empty query matches.
bool ModIndex::matches(const IndexEntry& entry, std::string_view query) {
  const std::string all = lowerCase(entry.title + " " + entry.author + " " + entry.summary + " " + entry.id);
  std::istringstream terms(lowerCase(query));
  for (std::string term; terms >> term;)
    if (all.find(term) == std::string::npos) return false;
  return true;
}

// An entry has to meet the query, category, base and tag together. The list is taken by value, so
// the caller's copy keeps its entries.
std::vector<IndexEntry> ModIndex::filter(std::vector<IndexEntry> entries, const Filter& wanted) {
  std::erase_if(entries, [&](const IndexEntry& entry) {
    return !matches(entry, wanted.query) || lacksInAnyCase(entry.categories, wanted.category) ||
           lacksInAnyCase({entry.base}, wanted.base) || lacksInAnyCase(entry.tags, wanted.tag);
  });
  return entries;
}

// Gathers from the mods and leaves the carts' categories out, whereas baseGamesIn goes by the
// carts.
ListedTexts ModIndex::categoriesIn(const CommunityIndex& index) {
  ListedTexts used;
  for (const IndexEntry& mod : index.mods) used.insert(used.end(), mod.categories.begin(), mod.categories.end());
  return declaredFirst(index.categories, used);
}

ListedTexts ModIndex::baseGamesIn(const CommunityIndex& index) {
  ListedTexts used;
  for (const IndexEntry& cart : index.carts) used.push_back(cart.base);
  return declaredFirst(index.baseGames, used);
}

}  // namespace kirvane
