/*
 * Installs mods in such a way that an interrupted install can be finished or cleared away later.
 * Files are unpacked into a staging folder, which is renamed to "ready" once complete and then
 * takes the place of the old trees, with imported baseroms files carried over. install and settle
 * use the same folder lock. settle judges what it finds by whether "ready" exists: if so, finish
 * completes the install, otherwise the remains are deleted.
 */
#include "mods/installed/ModHome.h"

#include <algorithm>
#include <filesystem>

#include "base/Logger.h"
#include "host/FileSource.h"
#include "host/Files.h"
#include "host/FolderLock.h"
#include "mods/manifest/Discovery.h"
#include "mods/manifest/SafePath.h"
#include "save/CacheFs.h"

namespace kirvane {

namespace {

const std::string STAGING = "mod-install", MODS_ROOT = Discovery::ROOT;

std::string stagingOf(const std::string& id) {
  return STAGING + "/" + id;
}

// Where older builds left imported files that they could not put back.
std::string recoveryOf(const std::string& id) {
  return "imports/baseroms-recovery/" + id;
}

// Piece by piece, as an imported file may be larger than the memory.
template <class Source>
Result<void> copyInto(ModHome& home, const std::string& to, Source& source, const std::string& from, int64_t size) {
  constexpr int64_t PIECE = 64 << 20;
  const std::string name = to.substr(to.rfind('/') + 1);
  const auto unwritten = [&](const std::string& why) { return Failure{"could not write " + name + ": " + why}; };
  const auto file = CacheFs("", home).openWrite(to);
  if (!file) return unwritten(file.message());
  // A file of 150 MiB goes in pieces of 64, 64 and 22 MiB. An empty one skips the loop and is
  // merely created.
  for (int64_t at = 0; at < size; at += PIECE) {
    const Result<std::string> bytes = source.read(from, PIECE, at);
    // A short piece means that the source doesn't have the size noted for it, so the copy would be
    // incomplete.
    if (!bytes || std::ssize(*bytes) != std::min(PIECE, size - at)) return Failure{"could not read " + name};
    if (const Result<void> written = (*file)->write(*bytes); !written) return unwritten(written.message());
  }
  const Result<void> closed = (*file)->close();
  return closed ? closed : unwritten(closed.message());
}

}  // namespace

bool ModHome::isLink(const std::string& path) const {
  std::error_code missing;
  return staysInside(path) && std::filesystem::is_symlink(folder() + "/" + path, missing);
}

// Removes the children before their folder, and a link itself rather than what it points to. A
// path that is already gone counts as success, so a removal can be repeated.
Result<void> ModHome::removeTree(const std::string& path) {
  if (!has(path)) return {};
  if (!isLink(path))
    for (const std::string& name : list(path))
      if (Result<void> removed = removeTree(path + "/" + name); !removed) return removed;
  return remove(path);
}

Result<void> ModHome::move(const std::string& from, const std::string& to) {
  if (Result<void> moved = rename(from, to); !moved) return moved;
  // A new name may still be lost in a power cut until the folder that holds it is flushed.
  return flushNames(parentOf(to));
}

// The manifest counts before the folder's name: "foo-old" with a manifest for "foo" belongs to
// foo, while "foo" with one for "bar" doesn't. The name decides just where no manifest can be
// read.
std::vector<std::string> ModHome::treesOf(const std::string& id) {
  std::vector<std::string> trees;
  for (const std::string& name : list(MODS_ROOT)) {
    const std::string tree = MODS_ROOT + "/" + name;
    if (const auto manifest = Discovery::manifestIn(*this, tree); manifest ? manifest->id == id : name == id)
      trees.push_back(tree);
  }
  return trees;
}

// Walks the tree with a stack of folders and notes the size of each file under its path below the
// root. Folders count towards the limit on entries but aren't noted, so empty ones aren't
// installed.
Result<ModPayload> ModPayload::of(std::shared_ptr<FileSource> source, const std::string& root) {
  ModPayload payload{source, root.empty() ? root : root + "/"};
  int64_t bytes = 0;
  size_t entries = 0;
  std::vector<std::string> folders{""};
  while (!folders.empty()) {
    const std::string folder = std::move(folders.back());
    folders.pop_back();
    for (const std::string& name : source->list(payload.root + folder)) {
      const std::string path = folder + name;
      const auto info = SafePath::safe(path) == path ? source->info(payload.root + path) : std::nullopt;
      if (!info || info->type == FileInfo::Type::other || info->size < 0)
        return Failure{formatText("%q is a link, or lies outside the mod's folder", path)};
      if (++entries > MOST_ENTRIES) return Failure{"the mod has too many files"};
      if (std::cmp_greater_equal(std::ranges::count(path, '/'), MOST_DEPTH))
        return Failure{"the mod's folders are nested too deeply"};
      // Written as a subtraction so that it can't overflow: bytes never exceeds MOST_BYTES, and
      // negative sizes were refused above.
      if (info->size > MOST_BYTES - bytes) return Failure{"the mod is too large when it is unpacked"};
      bytes += info->size;
      if (info->type == FileInfo::Type::folder)
        folders.push_back(path + "/");
      else
        payload.files[path] = info->size;
    }
  }
  return payload;
}

ModSwap ModSwap::ofThisMachine() {
  // Static because the swap refers to them after this returns. Each call sets them again, which a
  // swap returned earlier sees too. With a portable folder, the save folder becomes the older
  // home.
  static ModHome saves(""), portable("");
  saves = ModHome(Files::game().saveFolder());
  const std::optional<std::string> root = CacheFs::root();
  return root ? ModSwap(portable = ModHome(*root), &saves) : ModSwap(saves);
}

std::vector<ModHome*> ModSwap::homes() const {
  return older_ ? std::vector{older_, &home_} : std::vector{&home_};
}

// The path below folder is held in inside with a leading slash, such as "/a/b.bin". Once a link is
// passed, movable stays false further down, so these files are copied and remain where the link
// leads. The depth limit also ends a circle of links.
void ModSwap::collect(ModHome& home, const std::string& folder, const std::string& inside, bool movable,
                      ImportedFiles& found) const {
  const std::string path = folder + inside;
  const std::optional<FileInfo> info = home.info(path);
  movable = movable && !home.isLink(path);
  if (info && info->type == FileInfo::Type::file && !inside.empty())
    found.emplace(inside, Imported{&home, path, movable});
  if (std::cmp_less(std::ranges::count(inside, '/'), ModPayload::MOST_DEPTH))
    for (const std::string& name : home.list(path)) collect(home, folder, inside + "/" + name, movable, found);
}

// emplace keeps the first file found for a path, so the recovery folder comes before the older
// home, and that before the current one. Files of the older home are copied, as a rename can't
// reach another drive.
ModSwap::ImportedFiles ModSwap::importedFor(const std::string& id) const {
  ImportedFiles found;
  collect(home_, recoveryOf(id), "", true, found);
  for (ModHome* home : homes())
    for (const std::string& tree : home->treesOf(id))
      collect(*home, tree + "/baseroms", "", home == &home_ && !home->isLink(tree), found);
  return found;
}

// Also all else that needs room on the disk, so that what follows doesn't.
Result<void> ModSwap::unpack(const std::string& id, const ModPayload& payload, const std::string& into) {
  for (const auto& [path, size] : payload.files)
    if (auto copied = copyInto(home_, into + "/" + path, *payload.source, payload.root + path, size); !copied)
      return copied;
  // Movable files stay where they are until finish, and here just get their folder made; the
  // others are copied. A failure in this method therefore leaves the installed mod as it was.
  for (const auto& [inside, file] : importedFor(id)) {
    const std::string to = into + "/baseroms" + inside;
    const int64_t size = file.home->info(file.path).value_or(FileInfo()).size;
    const Result<void> kept =
        file.movable ? home_.createFolder(parentOf(to)) : copyInto(home_, to, *file.home, file.path, size);
    if (!kept) return Failure{"could not preserve baseroms" + inside + ": " + kept.message()};
  }
  if (Result<void> made = home_.createFolder(MODS_ROOT); !made) return made;
  return home_.flush(into);
}

Result<void> ModSwap::finish(const std::string& id) {
  const std::string staging = stagingOf(id), ready = staging + "/ready", place = MODS_ROOT + "/" + id;
  for (const auto& [inside, file] : importedFor(id)) {
    const std::string to = ready + "/baseroms" + inside;
    // Passes over what unpack has copied and what an interrupted run has already moved.
    if (!file.movable || home_.has(to)) continue;
    if (const Result<void> moved = home_.move(file.path, to); !moved)
      return Failure{"could not preserve baseroms" + inside + ": " + moved.message()};
  }
  for (const std::string& tree : older_ ? older_->treesOf(id) : std::vector<std::string>())
    if (Result<void> removed = older_->removeTree(tree); !removed) return removed;
  // Comes after the imported files were taken out. Renaming the old trees into staging frees their
  // place without waiting for a deletion; the folder "foo" becomes "old-foo" there.
  for (const std::string& tree : home_.treesOf(id))
    if (Result<void> moved = home_.move(tree, staging + "/old-" + tree.substr(MODS_ROOT.size() + 1)); !moved)
      return moved;
  if (Result<void> moved = home_.move(ready, place); !moved) return moved;
  // The mod is in its place. What stays of these is cleared away by the next look.
  static_cast<void>(home_.removeTree(recoveryOf(id)));
  static_cast<void>(home_.removeTree(staging));
  static_cast<void>(home_.remove(STAGING));
  return {};
}

Result<void> ModSwap::install(const std::string& id, const ModPayload& payload) {
  static_cast<void>(home_.createFolder(MODS_ROOT));  // the first write tells why it can't be made
  // The lock lies on the mods folder, which is why that is created first, and it is held until
  // install returns.
  const FolderLock othersWait(home_.folder() + "/" + MODS_ROOT);
  if (othersWait.refused()) return Failure{"another window is installing a mod"};
  settle();
  const std::string staging = stagingOf(id), place = MODS_ROOT + "/" + id;
  // settle has just cleared what it could, so what is left here would get mixed up with the new
  // files.
  if (home_.has(staging)) return Failure{"an earlier install of '" + id + "' could not be finished"};
  // treesOf(id) doesn't list a folder that belongs to another mod, so finish wouldn't move it away
  // and its last rename would run into it.
  for (ModHome* home : homes())
    if (const auto other = Discovery::manifestIn(*home, place); other && other->id != id)
      return Failure{formatText("the folder %s holds another mod, '%s'", place, other->id)};
  Result<void> whole = unpack(id, payload, staging + "/unpacking");
  if (whole) whole = home_.move(staging + "/unpacking", staging + "/ready");
  if (whole) return finish(id);
  // As long as "ready" doesn't exist, this deletes what was unpacked so far.
  settle();
  return whole;
}

void ModSwap::settle() {
  // Each discovery comes through here, so the usual case, with no staging folder, ends before a
  // lock is taken.
  if (!home_.has(STAGING)) return;
  const FolderLock othersWait(home_.folder() + "/" + MODS_ROOT, [] { return false; });
  if (othersWait.refused()) return;  // what lies there is on its way
  for (const std::string& id : home_.list(STAGING)) {
    const Result<void> settled = home_.has(stagingOf(id) + "/ready") ? finish(id) : home_.removeTree(stagingOf(id));
    if (!settled) Logger::warn("the install of mod %s is unfinished: %s", id, settled.message());
  }
  static_cast<void>(home_.remove(STAGING));  // unless something is left in it
}

}  // namespace kirvane
