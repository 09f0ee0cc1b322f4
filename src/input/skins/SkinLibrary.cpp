/*
 * Finds skins in the player's folder and the bundled one, and loads one of them into a record.
 * Listing mounts the archives it considers, so folders and archives are afterwards read alike by a
 * root path. Loading looks for a description in that root, hands its text to the parser for its
 * format, then attaches pictures and turns pixel coordinates into fractions. The table of mounted
 * archives is shared by all callers, and lets a replaced file be noticed and its old pictures
 * dropped.
 */
#include "input/skins/SkinLibrary.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/text/Ascii.h"
#include "host/Files.h"
#include "host/graphics/Image.h"
#include "input/skins/DeltaSkin.h"
#include "input/skins/NativeSkin.h"
#include "input/skins/OverlayConfig.h"
#include "input/skins/PdfImage.h"
#include "input/skins/SkinBinds.h"
#include "input/skins/SkinFiles.h"

namespace kirvane {

namespace {

const std::string MOUNT_ROOT = "skins/_mounted/";
// Of all its pictures, as a small archive may hold many large ones. Those that don't decode are read and exported too.
constexpr int64_t MOST_SKIN_PIXELS = 128 * 1024 * 1024, MOST_SKIN_BYTES = 256 * 1024 * 1024;

struct MountedArchive {
  std::string file;  // of the machine
  int64_t size = 0, modified = 0;
  bool operator==(const MountedArchive&) const = default;
};
// By skin id. An entry is what the archive looked like when it was last mounted, for `mount` to
// compare with the file of today.
std::map<std::string, MountedArchive> mountedArchives;

struct SkinConfig {
  SkinFormat format;
  std::string path;
  std::string prefix = "";  // of a description that lies a folder down
};

bool isSkinFile(const std::string& path) {
  const auto info = Files::game().info(path);
  return info && info->type == FileInfo::Type::file;
}

// The order decides when a folder holds several descriptions: the native one first, then the three
// known .cfg names, then the delta one, and only then looser matches by letter case, one folder
// down, or any other .cfg.
std::optional<SkinConfig> findConfig(const std::string& root) {
  const auto in = [&](const std::string& name) { return root + "/" + name; };
  if (isSkinFile(in(NativeSkin::NATIVE_NAME))) return SkinConfig{SkinFormat::native, in(NativeSkin::NATIVE_NAME)};
  for (const char* name : {"overlay.cfg", "skin.cfg", "layout.cfg"})
    if (isSkinFile(in(name))) return SkinConfig{SkinFormat::retroarch, in(name)};
  if (isSkinFile(in(DeltaSkin::INFO_NAME))) return SkinConfig{SkinFormat::delta, in(DeltaSkin::INFO_NAME)};
  const auto names = Files::game().list(root);
  for (const std::string& name : names)
    if (lowerCase(name) == DeltaSkin::INFO_NAME) return SkinConfig{SkinFormat::delta, in(name)};
  // A skin packed together with its folder: for `Neon` the prefix becomes `Neon/`, which the
  // parser is given along with the names beside the description.
  for (const std::string& name : names)
    if (const std::string path = in(name + "/" + DeltaSkin::INFO_NAME); isSkinFile(path))
      return SkinConfig{SkinFormat::delta, path, name + "/"};
  for (const std::string& name : names)
    if (name.ends_with(".cfg")) return SkinConfig{SkinFormat::retroarch, in(name)};
  return std::nullopt;
}

Result<SkinRecord> parseConfigFile(const SkinConfig& config) {
  const auto text = SkinFiles::readFile(config.path);
  if (!text) return Failure{"unreadable " + config.path};
  if (config.format == SkinFormat::native) return NativeSkin::parseNative(*text);
  if (config.format == SkinFormat::retroarch) return OverlayConfig::parse(*text);
  return DeltaSkin::parse(*text, {config.prefix, Files::game().list(parentOf(config.path))});
}

// Bytes that don't decode are no picture, or a package with nothing to show would pass for one with artwork.
void takeRaster(SkinPage& page, const std::string& root) {
  const std::string document = SkinFiles::readOwn(root, page.pdfPath).value_or("");
  const auto raster = PdfImage::extract(document);
  // A failed extraction is passed on as a failed decode, so one test covers both and the page
  // keeps what it had.
  const auto pixels = raster ? PixelData::decode(raster->data) : raster.failure();
  if (!pixels) return;
  // Without a slash `rfind` gives `npos`, and adding one makes it 0, so the whole name is taken.
  // `art/pad.pdf` becomes `pad.jpg`.
  const std::string name = page.pdfPath.substr(page.pdfPath.rfind('/') + 1);
  page.rasterData = raster->data;
  page.rasterName = name.substr(0, name.rfind('.')) + ".jpg";
  page.image = SkinFiles::pictureOf(*pixels);
}

Result<void> convertPixelCoords(SkinPage& page) {
  if (!page.pixelCoords && std::ranges::none_of(page.controls, &SkinControl::pixelCoords)) return {};
  if (!page.image)
    return Failure{"could not read " + (page.imagePath.empty() ? "the base image" : page.imagePath) + ", which " +
                   page.name + " measures its coordinates against"};
  const Size size = page.image->size();
  for (SkinControl& control : page.controls) {
    // Clearing the flag as it is read keeps a control from being divided twice. On a picture 640
    // wide, an x of 320 becomes 0.5.
    if (!std::exchange(control.pixelCoords, false)) continue;
    control.x /= size.width;
    control.rangeX /= size.width;
    control.y /= size.height;
    control.rangeY /= size.height;
  }
  page.pixelCoords = false;
  return {};
}

// Sizes are summed before anything is decoded, and pixels are counted after each picture, so an
// oversized skin fails before the rest are decoded. A missing picture only earns a warning.
Result<void> attachPictures(SkinRecord& skin) {
  const Failure tooLarge{"the pictures of " + skin.id + " are too large"};
  const auto paths = assetPaths(skin);
  int64_t bytes = 0, pixels = 0;
  for (const std::string& path : paths) bytes += SkinFiles::sizeOf(skin.root, path);
  if (bytes > MOST_SKIN_BYTES) return tooLarge;
  std::map<std::string, SkinPicture> pictures;
  const auto lost =
      std::ranges::find_if_not(paths, [&](const auto& path) { return SkinFiles::sizeOf(skin.root, path); });
  if (lost != paths.end()) skin.warn("some of its pictures are not there, such as " + *lost);
  for (const std::string& path : paths) {
    const SkinPicture picture = pictures[path] = SkinFiles::resolveImage(skin.root, path);
    if (picture) pixels += int64_t{picture->width()} * picture->height();
    if (pixels > MOST_SKIN_PIXELS) return tooLarge;
  }
  for (SkinPage& page : skin.pages) {
    page.image = pictures[page.imagePath];
    // The order matters: the PDF may supply the page's picture, the aspect is taken from that
    // picture, and pixel coordinates are divided by its size.
    if (!page.pdfPath.empty()) takeRaster(page, skin.root);
    SkinLibrary::applyImageAspect(page);
    if (auto converted = convertPixelCoords(page); !converted) return converted;
    for (SkinControl& control : page.controls) {
      control.image = pictures[control.imagePath];
      control.pressedImage = pictures[control.pressedImagePath];
    }
  }
  return {};
}

}  // namespace

bool SkinLibrary::isId(const std::string& id) {
  // The bar on a leading `_` keeps the mount and export folders, which lie in the player's own,
  // from being listed as skins.
  return !id.empty() && id != "." && !id.starts_with('_') && id.find('/') == std::string::npos && staysInside(id);
}

std::optional<std::string> SkinLibrary::archiveId(const std::string& name) {
  // Only the ending is compared in lower case; the id keeps its letters, so `Neon.ZIP` gives
  // `Neon`.
  const std::string lower = lowerCase(name), id = name.substr(0, name.rfind('.'));
  return (lower.ends_with(".zip") || lower.ends_with(".deltaskin")) && isId(id) ? std::optional(id) : std::nullopt;
}

std::optional<std::string> SkinLibrary::mount(const std::string& archive, const std::string& id) {
  Files& files = Files::game();
  const auto info = files.info(archive);
  if (!info) return std::nullopt;
  // The player may have put another file in its place by hand.
  const MountedArchive now{files.whereIs(archive) + "/" + archive, info->size, info->modified};
  // An id seen for the first time gets an empty record here, which differs from `now`, so
  // `unmount` also runs then and clears any pictures kept for that root.
  if (mountedArchives[id] != now) unmount(id);
  if (!files.mount(now.file, MOUNT_ROOT + id, Files::Order::last)) return std::nullopt;
  mountedArchives[id] = now;
  return MOUNT_ROOT + id;
}

void SkinLibrary::unmount(const std::string& id) {
  if (const auto mounted = mountedArchives.extract(id); mounted && Files::game().mounted(mounted.mapped().file))
    must(Files::game().unmount(mounted.mapped().file));
  SkinFiles::forgetPictures(MOUNT_ROOT + id);
}

bool SkinLibrary::holdsSkin(const std::string& root) {
  return findConfig(root).has_value();
}

std::vector<SkinListEntry> SkinLibrary::list() {
  static_cast<void>(Files::game().createFolder(USER_ROOT));  // so that the player sees where skins go
  std::vector<SkinListEntry> entries;
  std::set<std::string> taken;
  for (const auto& [folder, source] : {std::pair{USER_ROOT, SkinSource::user}, {BUNDLED_ROOT, SkinSource::bundled}}) {
    for (const std::string& name : Files::game().list(folder)) {
      const std::string path = folder + ("/" + name);
      const auto packed = isSkinFile(path) ? archiveId(name) : std::nullopt;
      const std::string id = packed.value_or(name);
      if (!isId(id) || taken.contains(id)) continue;
      const auto root = packed ? mount(path, id) : path;
      // An id is taken only once a description is found, so a player's empty folder doesn't hide a
      // shipped skin of that name.
      if (!root || !holdsSkin(*root)) continue;
      taken.insert(id);
      entries.push_back({id, *root, source, packed ? path : ""});
    }
  }
  std::ranges::sort(entries, {}, &SkinListEntry::id);
  return entries;
}

std::optional<SkinListEntry> SkinLibrary::find(const std::string& id) {
  const auto entries = list();
  const auto found = std::ranges::find(entries, id, &SkinListEntry::id);
  return found == entries.end() ? std::nullopt : std::optional(*found);
}

Result<SkinRecord> SkinLibrary::load(const std::string& root, const std::string& id) {
  const auto config = findConfig(root);
  if (!config) return Failure{"no skin.lua, .cfg or info.json in " + root};
  auto skin = parseConfigFile(*config);
  if (!skin) return skin;
  // Set before the pictures are attached, which looks for them under `root` and names `id` when
  // they are too large.
  skin->id = id;
  skin->root = root;
  skin->configPath = config->path;
  if (skin->name.empty()) skin->name = skin->pages[0].name.empty() ? id : skin->pages[0].name;
  if (const auto attached = attachPictures(*skin); !attached) return attached.failure();
  for (const SkinPage& page : skin->pages)
    if (skin->format == SkinFormat::delta && isBare(page))
      skin->warn("its " + page.name + " page has no artwork that can be shown");
  return skin;
}

Result<SkinRecord> SkinLibrary::select(const std::string& id) {
  const auto entry = find(id);
  return entry ? load(entry->root, id) : Failure{"no skin " + id};
}

bool SkinLibrary::applyImageAspect(SkinPage& page) {
  page.aspectFromImage = !page.aspectFromCfg && page.image;
  // The cast keeps the fraction: 1280 by 720 gives about 1.78, where whole numbers would give 1.
  if (page.aspectFromImage) page.aspect = static_cast<double>(page.image->width()) / page.image->height();
  return page.aspectFromImage;
}

}  // namespace kirvane
