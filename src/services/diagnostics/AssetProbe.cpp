// What a console's player sends us when the imported pictures do not show.
#include "base/text/Format.h"
#include "base/text/ShortLine.h"
#include "core/Assets.h"
#include "core/GameVersion.h"
#include "host/Files.h"
#include "host/system/Platform.h"
#include "save/CacheFs.h"
#include "services/diagnostics/SwitchDiagnostics.h"

namespace kirvane {

namespace {

// Written through the same file store that is being probed.
constexpr const char* PROBE_LOG = "nx-asset-probe.log";
// Limits for the length of an error message and for the names shown per folder, which keep the log
// short.
constexpr size_t LONGEST_COMPLAINT = 160, NAMES_LISTED = 8;

// The paths carry no edition prefix; `probeFile` tries each one with and without it. The ending
// decides the test: ".lua" goes through the module loader, anything else is treated as a picture.
constexpr const char* PROBED_FILES[] = {"assets/generated/fonts/font.png",  "assets/generated/tilesets/home.png",
                                        "assets/generated/sprites/oxa.png", "assets/generated/sprites/monster.png",
                                        "data/generated/maps.lua",          "data/generated/tobrin_speech.lua",
                                        "data/generated/font.lua"};

// Folders of all editions are listed, whichever one is running, so the log also shows what was
// imported for the others.
constexpr const char* PROBED_FOLDERS[] = {"corsel",
                                          "tulm",
                                          "orvo",
                                          "nuvrin",
                                          "belmire",
                                          "assets",
                                          "corsel/assets/generated",
                                          "corsel/assets/generated/sprites",
                                          "tulm/assets/generated/sprites",
                                          "orvo/assets/generated",
                                          "orvo/assets/generated/sprites",
                                          "orvo/data/generated",
                                          "nuvrin/assets/generated",
                                          "nuvrin/data/generated",
                                          "belmire/assets/generated",
                                          "belmire/data/generated"};

const char* entryType(const FileInfo& info) {
  return info.type == FileInfo::Type::file ? "file" : info.type == FileInfo::Type::folder ? "directory" : "other";
}

// Giving the size tells an empty file, "size=0", from one that is not there at all.
std::string describeEntry(FileStore& files, const std::string& path) {
  const auto info = files.info(path);
  return info ? formatText("type=%s size=%d", entryType(*info), info->size) : "missing";
}

std::string probeFailure(std::string_view why) {
  return "FAIL " + singleSpaced(why, LONGEST_COMPLAINT);
}

// Whether it decodes, and whether the graphics card then takes it.
std::string probePicture(FileStore& files, const std::string& path, const char* suffix) {
  // A failed read is passed on as the failure of decoding, so a missing file gives its reason in
  // both lines of the result.
  const auto bytes = files.read(path);
  const auto pixels = bytes ? PixelData::decode(*bytes) : bytes.failure();
  const std::string decoded = pixels ? "ok" : probeFailure(pixels.message());
  // Starts out as the result of decoding, since a picture that does not decode cannot be loaded
  // either. Only the attempt below can turn an "ok" into a failure.
  std::string loaded = decoded;
  try {
    // The image is released at once, as only the success of creating it matters.
    if (pixels) Image(*pixels).release();
  } catch (const std::exception& failure) {
    // One picture that is refused must not end the probe, so the exception becomes a line of the
    // log.
    loaded = probeFailure(failure.what());
  }
  return formatText("newImage%s=%s\nnewImageData%s=%s\n", suffix, loaded, suffix, decoded);
}

// Reports the path as it stands, the path with the prefix, and what `Assets::resolve` makes of it,
// so that a wrong lookup can be told from a missing file.
std::string probeFile(FileStore& files, const std::string& path, const std::string& prefix) {
  const std::string resolved = Assets::resolve(path), prefixed = prefix + path;
  const std::string found = formatText("--- %s\nunprefixed=%s\nversioned=%s\nresolve=%s\n", path,
                                       describeEntry(files, path), describeEntry(files, prefixed), resolved);
  if (path.ends_with(".lua")) {
    // The loader gets the plain path, not the resolved or the prefixed one.
    const auto module = CacheFs::loadActive(path);
    return found + "loadActive=" + (module ? "ok" : probeFailure(module.message())) + "\n";
  }
  // The resolved picture is tried first. The prefixed one follows only when it is another path:
  // with the prefix "orvo/", a path that resolves to "orvo/" plus itself is tested once, and any
  // other result gives a second pair of lines ending in "_versioned".
  return found + probePicture(files, resolved, "") +
         (resolved == prefixed ? "" : probePicture(files, prefixed, "_versioned"));
}

std::string probeFolder(FileStore& files, const std::string& folder) {
  const auto info = files.info(folder);
  // What is missing or is no folder gets one line saying so and is not listed.
  if (!info || info->type != FileInfo::Type::folder)
    return formatText("list %s %s\n", folder, info ? entryType(*info) : "missing");
  const auto names = files.list(folder);
  std::string head;
  // A folder of 20 entries gives "count=20" and its first 8 names, with a comma before each but
  // the first. An empty folder gives an empty head.
  for (size_t at = 0; at < std::min(names.size(), NAMES_LISTED); at++) head += (at ? "," : "") + names[at];
  return formatText("list %s count=%d head=%s\n", folder, names.size(), head);
}

}  // namespace

void SwitchDiagnostics::probeAssets(const EditionRecord& edition) {
  // On any other platform nothing is probed and no log is written.
  if (!Platform::isNX()) return;
  const std::string saves = Files::game().saveFolder();
  // The log is gathered in memory and written once at the end. An unknown save folder shows as "?"
  // so that the line is never blank.
  std::string log = formatText("%s\nprobe=nx-asset\nversion=%s\ncachePrefix=%s\nisNX=true\nsaveDir=%s\n",
                               identityOverlay(), edition.id, edition.cachePrefix, saves.empty() ? "?" : saves);
  for (const char* path : PROBED_FILES) log += probeFile(files_, path, edition.cachePrefix);
  for (const char* folder : PROBED_FOLDERS) log += probeFolder(files_, folder);
  static_cast<void>(files_.write(PROBE_LOG, log));  // the boot goes on without it
}

}  // namespace kirvane
