/*
 * Works out from what the player types where an index lies, and keeps the list of sources in the
 * options. `resolveSource` tries a GitHub repository first and then a plain address, and yields
 * the feed to fetch and the base that relative paths hang on. `addSource` and `removeSource` load
 * the options, change them and save them again. The feed's address identifies a source throughout,
 * also as its key in the cache.
 */
#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "host/net/Addresses.h"
#include "host/net/HttpFailures.h"
#include "mods/releases/ModIndex.h"
#include "save/OptionsFile.h"

namespace kirvane {

namespace {

constexpr std::string_view FEED_PATH = "data/index.json";

// Each takes what it finds off the front of the text.
bool takeText(std::string_view& text, std::string_view wanted) {
  if (!text.starts_with(wanted)) return false;
  text.remove_prefix(wanted.size());
  return true;
}

bool takeScheme(std::string_view& text) {
  return takeText(text, "http://") || takeText(text, "https://");
}

// May take nothing, which callers see as an empty text.
std::string takeWhile(std::string_view& text, bool (*belongs)(char)) {
  const std::string taken(text.begin(), std::ranges::find_if_not(text, belongs));
  text.remove_prefix(taken.size());
  return taken;
}

bool inRepositoryName(char c) {
  return isLetter(c) || isDigit(c) || c == '-' || c == '.' || c == '_';
}

std::string withSlash(std::string_view address) {
  return std::string(address) + (address.ends_with('/') ? "" : "/");
}

// Of a repository's page, or of its bare name.
std::optional<IndexSource> repositorySource(std::string_view text) {
  const Addresses hosts = Addresses::current();
  const bool isPage = takeScheme(text);
  // The slash belongs to the wanted text, so that a host whose name merely begins like GitHub's
  // doesn't pass.
  if (hosts.githubPages.empty() || (isPage && !takeText(text, hosts.githubWeb + "/"))) return std::nullopt;
  const std::string owner = takeWhile(text, inRepositoryName);
  std::string repository = takeText(text, "/") ? takeWhile(text, inRepositoryName) : "";
  // Lets a clone address do as well: "owner/repo.git" means "owner/repo".
  if (repository.ends_with(".git")) repository.resize(repository.size() - 4);
  // After a page's repository more may follow, such as "/tree/main", and is ignored. A bare name
  // must end there, so "a/b/c" is no repository.
  if (owner.empty() || repository.empty() || (!isPage && !text.empty())) return std::nullopt;
  const std::string base = "https://" + owner + "." + hosts.githubPages + "/" + repository + "/";
  const std::string label = owner + "/" + repository, path(FEED_PATH);
  // The feed is the published site; the fallback reads the same file from the repository's main
  // branch.
  return IndexSource{.feed = base + path,
                     .base = base,
                     .fallback = "https://" + hosts.githubRaw + "/" + label + "/main/site/" + path,
                     .label = label};
}

}  // namespace

Result<IndexSource> ModIndex::resolveSource(std::string_view typed) {
  const std::string address(trimmed(typed));
  if (address.empty()) return Failure{"missing index URL"};
  // Has to come before the test for a web address, which a repository's page would pass too and
  // then be taken for a folder.
  if (const auto source = repositorySource(address)) return *source;
  if (!isWebAddress(address)) return Failure{"index must be an http(s) URL or owner/repo"};
  IndexSource source{.feed = address};
  // An address ending in "/mods/data/index.json" gets a base ending in "/mods/", and so does one
  // ending in "/mods/list.json". One ending in "/mods" is a folder: it gets its slash, and the
  // feed's path is added.
  if (address.ends_with("/" + std::string(FEED_PATH)))
    source.base = address.substr(0, address.size() - FEED_PATH.size());
  else if (address.ends_with(".json"))
    source.base = address.substr(0, address.rfind('/') + 1);
  else
    source.feed = (source.base = withSlash(address)) + std::string(FEED_PATH);
  source.label = labelFor(source.base);
  return source;
}

std::string ModIndex::labelFor(std::string_view address) {
  const auto inSegment = [](char c) { return c != '/'; };
  std::string_view rest = address;
  // The login is taken out because labels are shown and stored. Text without a scheme or a host is
  // its own label.
  const std::string host = takeScheme(rest) ? withoutLogin(takeWhile(rest, inSegment)) : "";
  if (host.empty()) return std::string(address);
  const std::string segment = takeText(rest, "/") ? takeWhile(rest, inSegment) : "";
  if (segment.empty()) return host;
  const std::string pages = "." + Addresses::current().githubPages;
  // On a pages host the owner is the part before the common ending, so "owner" and "repo" give
  // "owner/repo". This needs something after the first segment, at least its slash; a file
  // directly on the host keeps the full host name.
  const bool isPages = host.size() > pages.size() && host.ends_with(pages) && !rest.empty();
  return host.substr(0, host.size() - (isPages ? pages.size() : 0)) + "/" + segment;
}

std::string ModIndex::joinUrl(const std::string& base, const std::string& path) {
  if (path.empty() || isWebAddress(path)) return path;
  // A relative path is of no use without a base and gives nothing. One leading slash is cut, so
  // "/a.png" on a base ending in "/mods" ends in "/mods/a.png", with a single slash.
  return base.empty() ? "" : withSlash(base) + path.substr(path.starts_with('/'));
}

std::vector<IndexSource> ModIndex::sources() {
  std::vector<IndexSource> all;
  for (const Table& row : ListOf<Table>(OptionsFile().load().get(SOURCES)))
    if (row.get("feed"_n).kind() == Kind::text)
      all.push_back({row.get("url"_n).text(), row.get("feed"_n).text(), row.get("base"_n).text(),
                     row.get("fallback"_n).text(), row.get("label"_n).text()});
  return all;
}

Result<IndexSource> ModIndex::addSource(std::string_view typed) {
  const Result<IndexSource> resolved = resolveSource(typed);
  if (!resolved) return resolved;
  IndexSource source = *resolved;
  source.url = trimmed(typed);
  // Compared by the resolved feed, so "owner/repo" and the address of the same repository's page
  // count as one index.
  if (std::ranges::count(sources(), source.feed, &IndexSource::feed)) return Failure{"that index is already added"};
  Options options = OptionsFile().load();
  options.ensure(SOURCES).append(Table::make({{"url"_n, source.url},
                                              {"feed"_n, source.feed},
                                              {"base"_n, source.base},
                                              {"fallback"_n, orAbsent(source.fallback)},
                                              {"label"_n, source.label}}));
  // The source counts as added once it is saved; until then the change is in the loaded options
  // alone.
  if (const auto saved = OptionsFile().save(options); !saved)
    return Failure{"could not save the index: " + saved.message()};
  return source;
}

Result<void> ModIndex::removeSource(const std::string& feed) {
  if (feed.empty()) return Failure{"missing index"};
  Options options = OptionsFile().load();
  Table kept = Table::make();
  // Rows are copied as they stand, even those that `sources` passes over, so that removing one
  // index leaves the others alone.
  for (const Value& row : ListOf<Value>(options.get(SOURCES)))
    if (Table(row).get("feed"_n).text() != feed) kept.append(row);
  // Equal lengths mean that no row had this feed, and nothing is written.
  if (kept.length() == options.table(SOURCES).length()) return Failure{"that index is not in the list"};
  options.set(SOURCES, kept);
  // The cached index goes in the same save, or it would stay in the options with no source to use
  // it.
  options.ensure(CACHE).set(feed, {});
  return OptionsFile().save(options);
}

}  // namespace kirvane
