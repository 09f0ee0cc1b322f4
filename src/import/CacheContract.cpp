/*
 * Decides whether an edition's generated files can be played, either from its cache or from the
 * package itself. A marker is a format tag followed by a cartridge's hash; it has to match, and
 * the required files have to exist. isReady and inspect both ask the package first where that is
 * allowed, then the marker, then the files. When a module turns out damaged during play, failFor
 * takes the marker away, so that the cache no longer counts.
 */
#include "import/CacheContract.h"

#include "base/text/Format.h"
#include "host/Files.h"
#include "import/CacheLayout.h"

namespace kirvane {

namespace {

// The package keeps this one edition's files at its root, the others under the same prefix as in
// the cache.
std::string sourcePrefix(const EditionRecord& edition) {
  return edition.id == "oxa" ? "" : edition.cachePrefix;
}

}  // namespace

std::string CacheContract::formatFor(const EditionRecord& edition) {
  // Neither tag is the beginning of the other: after "v10" one goes on with "-", the other with
  // ":". A marker of one format therefore never passes for the other.
  return edition.id == "belmire" ? "rom-cache-v10-belmire3:" : "rom-cache-v10:";
}

std::string CacheContract::markerFor(const EditionRecord& edition, const std::string& sha1) {
  return formatFor(edition) + sha1;
}

bool CacheContract::markerMatches(const EditionRecord& edition, std::string_view marker) {
  const std::string format = formatFor(edition);
  return marker.starts_with(format) && edition.accepts(marker.substr(format.size()));
}

Result<std::string> CacheContract::readMarker(const EditionRecord& edition, FileStore& home) {
  return CacheFs(edition.cachePrefix, home).read(MARKER_PATH);
}

std::optional<std::string> CacheContract::firstMissingFile(const EditionRecord& edition, FileStore& home,
                                                           bool semantic) {
  const CacheFs cache(edition.cachePrefix, home);
  for (const std::string& path : requiredFiles(edition, semantic))
    if (!cache.exists(path)) return path;
  return std::nullopt;
}

bool CacheContract::isReady(const EditionRecord& edition, FileStore& home) {
  if (sourceTreeHasData(edition)) return true;
  // A marker that can't be read counts as an empty text, which matches no format.
  return markerMatches(edition, readMarker(edition, home).valueOr("")) && !firstMissingFile(edition, home);
}

void CacheContract::failFor(const std::string& module, const std::string& why) {
  using enum DataSource::Status;
  const CacheFs cache(GameVersion::active().cachePrefix);
  const DataSource found = cache.readLimited(modulePath(module));
  // A drive that fails for a moment costs nobody the whole import.
  const bool isDamaged = found.status != readError && !(found.status == ok && DataText::read(found.text));
  // The copy is made before the marker is removed, so that lastMarker can still tell which
  // cartridge was imported.
  if (const auto marker = cache.read(MARKER_PATH); marker && isDamaged)
    static_cast<void>(cache.write(WITHDRAWN_MARKER, *marker));
  // True only when a marker was there and is gone now; only then does the message promise that a
  // new start imports again.
  const bool withdrawn = isDamaged && cache.exists(MARKER_PATH) && cache.remove(MARKER_PATH);
  throw Error(formatText("missing generated data module '%s'.\nImport the ROM again or rebuild developer data.\n(%s)%s",
                         modulePath(module), why,
                         withdrawn ? "\n\nStart the game again to import it anew. Your saves are not touched." : ""));
}

std::string CacheContract::lastMarker(const EditionRecord& edition) {
  const CacheFs cache(edition.cachePrefix);
  // The newest comes first: an offered import, then the one in use, and last a withdrawn one.
  for (const char* path : {OFFERED_MARKER, MARKER_PATH})
    if (cache.exists(path)) return cache.read(path).valueOr("");
  return cache.read(WITHDRAWN_MARKER).valueOr("");
}

bool CacheContract::sourceTreeHasData(const EditionRecord& edition, bool semantic) {
  Files& files = Files::game();
  const CacheFs package(sourcePrefix(edition), files);
  return std::ranges::all_of(requiredFiles(edition, semantic), [&](const std::string& path) {
    // Existing is not enough: a mounted cache shows its files at the same paths, so each must also
    // come from the package.
    return package.exists(path) && files.whereIs(package.folder() + path) == files.packageSource();
  });
}

Result<CacheContract::Inspection> CacheContract::inspect(std::string_view editionId, FileStore& home, Inspect options) {
  const EditionRecord* edition = GameVersion::info(editionId);
  if (!edition) return Failure{"unsupported cache inspection"};
  if (options.allowSource && sourceTreeHasData(*edition, options.semantic))
    return Inspection{Inspection::Kind::source, sourcePrefix(*edition)};
  const std::string marker = readMarker(*edition, home).valueOr("");
  if (!markerMatches(*edition, marker)) return Failure{"completion marker is missing or stale"};
  if (const auto missing = firstMissingFile(*edition, home, options.semantic))
    return Failure{"required cache file is missing: " + *missing};
  return Inspection{Inspection::Kind::cache, edition->cachePrefix, marker};
}

}  // namespace kirvane
