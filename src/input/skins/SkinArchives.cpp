/*
 * Brings skins into the user's folder and writes them out again. An incoming archive is stored
 * under a trial name, mounted and judged there, and renamed to its lasting name once it is
 * accepted. On the way out, a `SkinBundle` works on a copy of the skin, gathers its files and
 * notes the missing ones; the result is encoded as one archive or written as a folder. Changes to
 * a skin's files go together with `SkinFiles::forgetPictures`, since decoded pictures are shared
 * by path.
 */
#include "input/skins/SkinArchives.h"

#include <algorithm>
#include <map>

#include "base/FreeName.h"
#include "base/text/Ascii.h"
#include "base/text/Json.h"
#include "host/Files.h"
#include "host/FolderLock.h"
#include "host/ZipCheck.h"
#include "input/skins/DeltaSkin.h"
#include "input/skins/NativeSkin.h"
#include "input/skins/OverlayConfig.h"
#include "input/skins/SkinFiles.h"
#include "input/skins/SkinLibrary.h"
#include "input/skins/SkinZip.h"

namespace kirvane {

namespace {

const Failure NOT_WRITABLE{"no writable filesystem"};
const std::string ON_TRIAL = "_incoming";
constexpr int MOST_FILES = 10'000;

std::string inUserRoot(const std::string& name) {
  return SkinLibrary::USER_ROOT + ("/" + name);
}

Result<void> writeSkinFile(const std::string& path, std::string_view bytes) {
  const auto made = Files::game().createFolder(parentOf(path));
  return made ? Files::game().write(path, bytes) : made;
}

bool hasLegacyExtension(const std::string& name) {
  return std::ranges::any_of(std::array{".gbcskin", ".gbaskin", ".gbskin"},
                             [lower = lowerCase(name)](const char* ending) { return lower.ends_with(ending); });
}

// With its warnings, when it may stay.
Result<SkinArchives::Installed> judgeArchive(const std::string& archive, const std::string& name,
                                             const std::string& id) {
  const auto root = SkinLibrary::mount(archive, ON_TRIAL);
  if (!root || !SkinLibrary::holdsSkin(*root)) return Failure{"no skin.lua, .cfg or info.json inside " + name};
  if (const auto whole = checkZip(Files::game().saveFolder() + "/" + archive); !whole) return whole.failure();
  const auto skin = SkinLibrary::load(*root, id);
  // A skin that holds the right files but can't be loaded is accepted all the same, with the
  // reason as its `fault`. The other failures here refuse the archive.
  if (!skin) return SkinArchives::Installed{id, {}, skin.message()};
  if (DeltaSkin::needsConversion(*skin)) return Failure{SkinArchives::PDF_ONLY_MESSAGE};
  return SkinArchives::Installed{id, skin->warnings};
}

Result<void> removeWithAllInside(DiskFiles& disk, const std::string& path) {
  if (disk.remove(path)) return {};  // first, so that a link goes and not what it leads to
  // The path may be a folder that still has something in it, so its contents go first and the
  // folder is tried again. The first failure ends it, and what was removed by then stays removed.
  for (const std::string& name : disk.list(path))
    if (auto removed = removeWithAllInside(disk, path + "/" + name); !removed) return removed;
  return disk.remove(path);
}

// A skin with the files that go with it. What was found in a document becomes a picture file, as no format that we
// write can name the document.
struct SkinBundle {
  // Pages that name a picture of their own keep it. The others get a name for the one found in
  // their document, with "_" put in front until no other page has it. The page itself is counted,
  // hence "more than 1": if two pages both bring "art.jpg", the first keeps that name and the
  // second becomes "_art.jpg".
  explicit SkinBundle(SkinRecord source) : skin(std::move(source)) {
    for (SkinPage& page : skin.pages) {
      if (page.rasterData.empty() || !page.imagePath.empty()) continue;
      page.imagePath = page.rasterName;
      while (std::ranges::count(skin.pages, page.imagePath, &SkinPage::imagePath) > 1) page.imagePath.insert(0, "_");
      rasters[page.imagePath] = page.rasterData;
    }
  }
  // The first file of a name wins, so the skin's description, which is added before the pictures,
  // can't be displaced by one of them.
  void add(const std::string& name, std::string data) {
    if (std::ranges::count(files, name, &SkinZip::Entry::name) == 0) files.push_back({name, std::move(data)});
  }
  // Pictures out of documents exist just in memory and are looked up first; the rest are read from
  // the skin's root. A path that leads outside or can't be read is noted in `missing`, and the
  // others go on.
  void collect(const std::vector<std::string>& paths) {
    for (const std::string& path : paths) {
      const auto name = SkinFiles::inside(path);
      auto data = rasters.contains(path) ? rasters.at(path) : SkinFiles::readOwn(skin.root, path);
      if (name && data)
        add(*name, std::move(*data));
      else
        missing.push_back(path);
    }
  }

  SkinRecord skin;
  std::map<std::string, std::string> rasters;
  std::vector<SkinZip::Entry> files;
  std::vector<std::string> missing;
};

}  // namespace

std::string SkinArchives::plainName(std::string name) {
  std::ranges::replace_if(
      name, [](char c) { return !isNamePart(c) && c != '.' && c != '-'; }, '_');
  return name;
}

Result<SkinArchives::Installed> SkinArchives::installArchive(const std::string& given, std::string_view data) {
  if (data.empty()) return Failure{"empty archive"};
  if (!Files::game().isOpen()) return NOT_WRITABLE;
  // Without a slash, `npos + 1` is 0 and the whole name is kept.
  std::string name = plainName(given.substr(given.find_last_of("/\\") + 1));
  // Leading underscores go, so that no skin can take the trial name: "_incoming.zip" becomes
  // "incoming.zip".
  name.erase(0, name.find_first_not_of('_'));
  if (hasLegacyExtension(name)) return Failure{DeltaSkin::LEGACY_MESSAGE};
  const auto wanted = SkinLibrary::archiveId(name);
  if (!wanted) return Failure{"not a .zip or .deltaskin"};
  if (SkinZip::countOf(data) > MOST_FILES) return Failure{name + " holds too many files"};
  // Compares the archives byte for byte. A skin that lives as a folder has no archive and so is
  // never the same.
  const auto isSame = [&](const SkinListEntry& skin) {
    return !skin.archive.empty() && Files::game().read(skin.archive).valueOr("") == data;
  };
  static_cast<void>(Files::game().createFolder(SkinLibrary::USER_ROOT));  // the first write tells why it can't be made
  // Held until the function returns, so that choosing a free name, using the one trial file and
  // renaming it are a single step to other windows.
  const FolderLock otherWindowsWait(Files::game().saveFolder() + "/" + SkinLibrary::USER_ROOT);
  const std::string ending = name.substr(wanted->size());
  // An id is free for us if its skin is this very archive. A file that isn't listed as a skin
  // still takes its name, or the rename below could meet it.
  const auto isTaken = [&](const std::string& one) {
    const auto skin = SkinLibrary::find(one);
    return skin ? !isSame(*skin) : Files::game().info(inUserRoot(one + ending)).has_value();
  };
  // If "pad" belongs to a different skin, "pad_2" is tried next. If "pad" is this same archive,
  // the search ends at "pad".
  const std::string id =
      freeName([&](int number) { return number == 1 ? *wanted : formatText("%s_%d", *wanted, number); }, isTaken);
  // After that search, a skin found under the id can just be the same archive, so it is reported
  // as installed and nothing is written.
  if (const auto same = SkinLibrary::find(id)) {
    const auto skin = SkinLibrary::load(same->root, id);
    return Installed{id, {}, skin ? "" : skin.message()};
  }

  const std::string trial = inUserRoot(ON_TRIAL + ".zip");
  if (const auto written = writeSkinFile(trial, data); !written) return written.failure();
  const auto judged = judgeArchive(trial, name, id);
  // Whatever the verdict, the trial archive is unmounted before its file is renamed or removed.
  SkinLibrary::unmount(ON_TRIAL);
  const auto placed =
      judged ? DiskFiles(Files::game().saveFolder()).rename(trial, inUserRoot(id + ending)) : judged.failure();
  if (placed) return judged;
  // Reached when the archive was refused and also when the rename failed; neither may leave the
  // trial file behind.
  static_cast<void>(Files::game().remove(trial));
  return placed.failure();
}

Result<void> SkinArchives::remove(const std::string& id) {
  const auto entry = SkinLibrary::find(id);
  if (!entry) return Failure{"no skin " + id};
  if (entry->source == SkinSource::bundled) return Failure{"bundled skins cannot be deleted"};
  // The skin is unmounted and its shared pictures are dropped before the files go, so that a later
  // skin with the same root doesn't get the old pictures.
  SkinLibrary::unmount(id);
  SkinFiles::forgetPictures(entry->root);
  DiskFiles disk(Files::game().saveFolder());
  return removeWithAllInside(disk, entry->archive.empty() ? entry->root : entry->archive);
}

// Works on the bundle's copy, so the caller's skin keeps its paths. The writers must be given
// `bundle.skin` and not `skin`, as only the copy names the pictures found in documents.
Result<SkinArchives::Written> SkinArchives::exportAs(SkinFormat format, const SkinRecord& skin) {
  if (!SkinLibrary::isId(skin.id)) return Failure{"no skin id"};
  SkinBundle bundle(skin);
  Written written{SkinLibrary::EXPORT_ROOT + ("/" + skin.id)};
  if (format == SkinFormat::delta) {
    const auto built = DeltaSkin::build(bundle.skin);
    if (!built) return built.failure();
    written.path += ".deltaskin";
    written.warnings = built->warnings;
    bundle.add(DeltaSkin::INFO_NAME, Json::encode(built->info));
    bundle.collect(built->assets);
  } else if (format == SkinFormat::retroarch) {
    written.path += "-retroarch.zip";
    bundle.add("overlay.cfg", OverlayConfig::toRetroArchConfig(bundle.skin));
    bundle.collect(assetPaths(bundle.skin));
  } else {
    written.path += "-export.zip";
    bundle.add(NativeSkin::NATIVE_NAME, NativeSkin::serialize(bundle.skin));
    bundle.collect(assetPaths(bundle.skin));
    // The native export of a RetroArch skin also carries the config it was read from, under its
    // own file name. If that can't be read, the export goes on without it.
    if (const auto source = skin.format == SkinFormat::retroarch ? SkinFiles::readFile(skin.configPath) : std::nullopt)
      bundle.add(skin.configPath.substr(skin.configPath.rfind('/') + 1), *source);
  }
  written.missing = bundle.missing;
  if (const auto stored = writeSkinFile(written.path, SkinZip::encode(bundle.files)); !stored) return stored.failure();
  return written;
}

Result<SkinArchives::Written> SkinArchives::saveTo(SkinRecord& skin, const std::string& id) {
  if (!SkinLibrary::isId(id)) return Failure{"no skin id"};
  if (!Files::game().isOpen()) return NOT_WRITABLE;
  const std::string folder = inUserRoot(id), file = folder + "/" + NativeSkin::NATIVE_NAME;
  SkinBundle bundle(skin);
  const std::string text = NativeSkin::serialize(bundle.skin);
  // Our own text is read back before anything is written, so a skin that couldn't be loaded again
  // leaves the folder as it was.
  if (const auto reread = NativeSkin::parseNative(text); !reread) return reread.failure();
  bundle.collect(assetPaths(bundle.skin));
  for (const auto& [name, data] : bundle.files) {
    // When the skin already lives in this folder, its pictures are there and aren't rewritten,
    // except for those out of documents, which are not files yet.
    const bool there = skin.root == folder && !bundle.rasters.contains(name);
    if (!there && !writeSkinFile(folder + "/" + name, data)) bundle.missing.push_back(name);
  }
  // The description is written after the pictures. If that fails, the caller's record is still
  // unchanged, as it is replaced further down.
  if (const auto stored = writeSkinFile(file, text); !stored) return stored.failure();
  if (skin.root != folder) SkinFiles::forgetPictures(folder);
  skin = std::move(bundle.skin);
  for (SkinPage& page : skin.pages) page.pdfPath = page.rasterData = page.rasterName = "";
  skin.id = id;
  skin.root = folder;
  skin.configPath = file;
  skin.format = SkinFormat::native;
  return Written{folder, bundle.missing};
}

Result<std::string> SkinArchives::importImage(SkinRecord& skin, const std::string& name, std::string_view data) {
  if (data.empty()) return Failure{"no image data"};
  if (!Files::game().isOpen()) return NOT_WRITABLE;
  // Refuses an empty name and one of dots alone, such as "..", which `plainName` would let
  // through.
  if (name.find_first_not_of('.') == std::string::npos) return Failure{"bad file name"};
  // The picture is written below `skin.root`, which must therefore be the skin's own user folder.
  // `saveTo` moves the record there, and also refuses a bad id.
  if (skin.root != inUserRoot(skin.id) || !SkinLibrary::isId(skin.id))
    if (const auto saved = saveTo(skin, skin.id); !saved) return saved.failure();
  const std::string path = "img/" + plainName(name);
  if (const auto stored = writeSkinFile(skin.root + "/" + path, data); !stored) return stored.failure();
  // A picture of the same name may just have been overwritten, and the shared one would otherwise
  // still be shown.
  SkinFiles::forgetPictures(skin.root);
  return path;
}

}  // namespace kirvane
