/*
 * Turns whatever path an older mod names into a route, and serves each file call from it. A route
 * can carry a key in the overlay and the path of a shipped file. Reads try the overlay, then the
 * shipped file, then the stored values, while writes, removals and new folders touch the overlay
 * alone. A mod that changes one of its shipped files thus gets a copy under `_own` that hides the
 * shipped one.
 */
#include "mods/legacy/LegacyFiles.h"

#include <algorithm>
#include <deque>
#include <set>

#include "base/text/Ascii.h"
#include "mods/manifest/SafePath.h"

namespace kirvane {

namespace {

constexpr size_t MAX_SEGMENTS = 24;
constexpr std::string_view OWN_FILES = "_own";

// `a\b//c/` becomes `a/b/c`: both slashes count, runs shrink to one, and a closing slash goes
// unless it is the whole path. The roots are compared as text, which works only after this step.
std::string normalised(std::string_view path) {
  std::string plain;
  for (const char c : path) {
    if (c != '/' && c != '\\')
      plain += c;
    else if (!plain.ends_with('/'))
      plain += '/';
  }
  if (plain.size() > 1 && plain.ends_with('/')) plain.pop_back();
  return plain;
}

// A ".." is dropped and never followed, so no key climbs.
std::optional<std::string> flatten(std::string_view path) {
  std::deque<std::string> segments;
  for (size_t from = 0, end; from < path.size(); from = end + 1) {
    end = std::min(path.find('/', from), path.size());
    std::string segment(path.substr(from, end - from));
    if (segment.empty() || segment == "." || segment == "..") continue;
    std::ranges::replace_if(
        segment, [](char c) { return !isNamePart(c) && c != '.' && c != '-'; }, '_');
    segments.push_back(segment);
    // Only the last 24 segments stay. Of 30, the first 6 go, so long paths with the same end share
    // a key.
    if (segments.size() > MAX_SEGMENTS) segments.pop_front();
  }
  // Stays without a value if no segment is left, as with `./..`. That differs from the key "",
  // which stands for the overlay itself.
  std::optional<std::string> key;
  for (const std::string& segment : segments) key = key ? *key + "/" + segment : segment;
  return key;
}

// What follows the folder in a path below it.
std::optional<std::string> restBelow(const std::string& folder, const std::string& path) {
  return path.starts_with(folder + "/") ? std::optional(path.substr(folder.size() + 1)) : std::nullopt;
}

const Failure INVALID_PATH{"invalid path"};

Failure noSuchFile(const Value& path) {
  return {path.shown() + ": no such file"};
}

}  // namespace

LegacyFiles::LegacyFiles(const std::string& modId, std::string modPath, FileStore& shipped, FileStore& kept,
                         StoredBytes stored)
    : virtualRoot_("/ostrevan/" + modId),
      overlay_("mod_compat/" + modId),
      modPath_(std::move(modPath)),
      shipped_(shipped),
      kept_(kept),
      stored_(std::move(stored)) {}

std::optional<LegacyFiles::Route> LegacyFiles::classify(const Value& given) const {
  const std::string path = normalised(given.text());
  if (path.empty()) return std::nullopt;
  if (path == virtualRoot_) return Route{.key = "", .folder = true};
  if (const auto rest = restBelow(virtualRoot_, path)) return Route{flatten(*rest)};
  if (path == modPath_) return Route{std::string(OWN_FILES), modPath_, true};

  const auto named = restBelow(modPath_, path);
  const auto safe = SafePath::safe(named.value_or(path));
  const auto shipped = safe ? std::optional(modPath_ + "/" + *safe) : std::nullopt;
  // A path outside the mod's folder counts as its own only if such a file is shipped. So `x.txt`
  // gets the key `_own/x.txt` if the mod ships it, and `x.txt` if not.
  if (!named && !(shipped && shipped_.info(*shipped))) return Route{flatten(path)};
  const auto key = flatten(named.value_or(path));
  return Route{key ? std::optional(std::string(OWN_FILES) + "/" + *key) : key, shipped};
}

// The storage knows no endings and no dots. It refuses a key with an empty part by itself.
Value LegacyFiles::storageRead(const std::string& key) const {
  if (key.empty() || restBelow(std::string(OWN_FILES), key)) return {};
  // Only a dot after the last slash starts an ending: `logs/run.1.txt` is looked up as
  // `logs/run_1`, and `v1.2/data` as `v1_2/data`.
  const size_t dot = key.find_last_of("./");
  std::string storageKey = dot != key.npos && key[dot] == '.' ? key.substr(0, dot) : key;
  std::ranges::replace(storageKey, '.', '_');
  return stored_(storageKey);
}

Result<std::string> LegacyFiles::read(const Value& path) const {
  const auto route = classify(path);
  if (!route) return INVALID_PATH;
  // A layer that cannot give the bytes hands on to the next, and its own failure message is
  // dropped.
  if (route->key)
    if (auto bytes = kept_.read(overlayPath(*route->key))) return bytes;
  if (route->shipped)
    if (auto bytes = shipped_.read(*route->shipped)) return bytes;
  if (const Value stored = storageRead(route->key.value_or("")); !stored.absent()) return stored.text();
  return Failure{"could not open " + path.text()};
}

// A file in a root's place would be the end of all writes below it.
Result<void> LegacyFiles::write(const Value& path, std::string_view bytes) const {
  const auto route = classify(path);
  if (!route || !route->key || route->folder) return INVALID_PATH;
  const std::string whole = overlayPath(*route->key);
  if (auto made = kept_.createFolder(parentOf(whole)); !made) return made;
  return kept_.write(whole, bytes);
}

std::optional<std::string> LegacyFiles::existingInOverlay(const Value& path) const {
  const auto route = classify(path);
  if (!route || !route->key || !kept_.info(overlayPath(*route->key))) return std::nullopt;
  return overlayPath(*route->key);
}

std::optional<FileInfo> LegacyFiles::info(const Value& path) const {
  if (const auto whole = existingInOverlay(path)) return kept_.info(*whole);
  // An invalid path becomes an empty route, which finds nothing, so the caller gets no info rather
  // than a failure.
  const Route route = classify(path).value_or(Route());
  if (route.shipped) return shipped_.info(*route.shipped);
  const Value stored = storageRead(route.key.value_or(""));
  return stored.absent() ? std::nullopt : std::optional(FileInfo{.size = std::ssize(stored.text())});
}

std::vector<std::string> LegacyFiles::list(const Value& path) const {
  const Route route = classify(path).value_or(Route());
  std::set<std::string> names;
  // The set sorts the names and keeps one that is in both places from showing twice.
  if (route.shipped) std::ranges::copy(shipped_.list(*route.shipped), std::inserter(names, names.end()));
  if (route.key) std::ranges::copy(kept_.list(overlayPath(*route.key)), std::inserter(names, names.end()));
  return {names.begin(), names.end()};
}

Result<void> LegacyFiles::createFolder(const Value& path) const {
  const auto key = classify(path).value_or(Route()).key;
  return key ? kept_.createFolder(overlayPath(*key)) : INVALID_PATH;
}

Result<void> LegacyFiles::remove(const Value& path) const {
  // A shipped file without an overlay copy is reported as missing. Once a copy is removed, the
  // shipped file shows again.
  const auto whole = existingInOverlay(path);
  return whole ? kept_.remove(*whole) : noSuchFile(path);
}

Result<void> LegacyFiles::rename(const Value& from, const Value& to) const {
  const auto bytes = read(from);
  if (!bytes) return noSuchFile(from);
  const auto source = existingInOverlay(from);
  // A rename onto itself has to end here, since the steps below would write the file and then
  // remove it.
  if (source && source == existingInOverlay(to)) return {};
  // The source goes only after the write has succeeded. One that came from the shipped files or
  // the storage stays, so there the move is a copy.
  if (auto written = write(to, *bytes); !written || !source) return written;
  return kept_.remove(*source);
}

}  // namespace kirvane
