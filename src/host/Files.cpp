/*
 * Answers reads from a snapshot of mounts, aliases and a preference rule, and sends writes to the
 * save folder on disk. A reader takes the current tree under the mutex, then works on it without
 * the lock. A change copies the tree, edits the copy and puts it in place only if it succeeded.
 * Lookups try the aliases before the plain path, each against the mounts in their order. Opening
 * replaces the whole tree, so mounts, aliases and the preference have to be set afterwards.
 */
#include "host/Files.h"

#include <algorithm>
#include <set>

#include "host/Environment.h"
#include "host/FileSource.h"

namespace kirvane {

namespace {

const Failure NOT_OPEN{"the game's files are not open"};

std::string withoutLastSlashes(std::string path) {
  while (path.ends_with('/')) path.pop_back();
  return path;
}

// An empty side adds no slash: "oxa/data" and "" give "oxa/data", not "oxa/data/", which would no
// longer equal the place of a mount.
std::string joined(const std::string& folder, const std::string& path) {
  return folder.empty() || path.empty() ? folder + path : folder + "/" + path;
}

// What is left of a path below a folder; nothing when it lies elsewhere.
std::optional<std::string> below(const std::string& folder, const std::string& path) {
  if (folder.empty()) return path;
  if (path == folder) return "";
  // The path is longer than the folder here, since equal ones are handled above, so the index is
  // in range. The slash keeps "database/x" from counting as below "data".
  if (path.starts_with(folder) && path[folder.size()] == '/') return path.substr(folder.size() + 1);
  return std::nullopt;
}

Result<std::string> userDataFolder() {
  const std::string chosen = environment("XDG_DATA_HOME").value_or(""), home = environment("HOME").value_or("");
  // A relative XDG_DATA_HOME is ignored, as if it were not set.
  if (chosen.starts_with('/')) return withoutLastSlashes(chosen);
  if (home.empty()) return Failure{"there is no home folder to keep saves in"};
  return withoutLastSlashes(home) + "/.local/share";
}

}  // namespace

// One state of the mounts, not altered once it is in place. Whoever holds it also keeps its
// sources alive, so a read that has begun can finish after an unmount.
struct Files::Tree {
  struct Mount {
    // `name` is what has() and unmounting compare; `at` is the place in the tree, empty for its
    // root.
    std::string name, at;
    std::shared_ptr<FileSource> source;
  };
  struct Alias {
    std::string folder, at;
    bool operator==(const Alias&) const = default;
  };
  struct Found {
    // Points into the tree's own vector, so it is valid only while the caller holds that tree.
    const Mount* mount;
    std::string path;
    FileInfo info;
  };
  std::string saveFolder, package;
  std::vector<Mount> mounts;  // in both, the first one wins
  std::vector<Alias> aliases;
  Preference preference;

  // Visits every place where a path may lie, the winning one first, until the visitor answers true.
  template <class Visit>
  void search(const std::string& path, Visit visit) const {
    // Takes a path with its alias already resolved and looks at mounts alone, so one alias never
    // leads on to another.
    const auto inMounts = [&](const std::string& real) {
      return std::any_of(mounts.begin(), mounts.end(), [&](const Mount& mount) {
        const auto inside = below(mount.at, real);
        return inside && visit(mount, *inside);
      });
    };
    // With "oxa/data" shown at "data", the path "data/a.txt" leaves "a.txt" and is looked for as
    // "oxa/data/a.txt". Only when no alias satisfies the visitor is the path itself tried.
    for (const Alias& alias : aliases)
      if (const auto inside = below(alias.at, path); inside && inMounts(joined(alias.folder, *inside))) return;
    inMounts(path);
  }

  std::optional<Found> find(const std::string& path) const {
    std::optional<Found> found;
    const auto look = [&](const Mount& mount, const std::string& inside) {
      if (const auto info = mount.source->info(inside)) found = Found{&mount, inside, *info};
      return found.has_value();
    };
    // A preferred path that is not there costs nothing but the search: the path that was asked for
    // is tried next.
    if (const auto preferred = preference ? preference(path) : std::nullopt) search(*preferred, look);
    if (!found) search(path, look);
    return found;
  }

  // The folders in this one that are there only because something is mounted in them.
  std::set<std::string> waysToMounts(const std::string& path) const {
    std::set<std::string> names;
    // Keeps just the next step on the way: for "mods", a mount at "mods/a/b" adds "a". One at
    // "mods" itself adds nothing, as its source answers for that folder.
    const auto add = [&](const std::string& at) {
      if (const auto rest = below(path, at); rest && !rest->empty()) names.insert(rest->substr(0, rest->find('/')));
    };
    for (const Mount& mount : mounts) add(mount.at);
    for (const Alias& alias : aliases) add(alias.at);
    return names;
  }

  bool has(const std::string& name) const {
    return std::any_of(mounts.begin(), mounts.end(), [&](const Mount& mount) { return mount.name == name; });
  }
};

// There is a tree from the start, if an empty one, so tree() never returns null.
Files::Files() : tree_(std::make_shared<Tree>()) {}
Files::~Files() = default;

Files& Files::game() {
  static Files files;
  return files;
}

std::shared_ptr<const Files::Tree> Files::tree() const {
  std::lock_guard lock(mutex_);
  return tree_;
}

// The mutex is held while `change` runs, so it must not call tree(), info() or whatever else locks
// it: the mutex is not recursive. Copying inside the lock keeps two changes at once from losing
// one of them. After a failure the copy is dropped and the old tree stays.
template <class Change>
Result<void> Files::change(Change change) {
  std::lock_guard lock(mutex_);
  auto changed = std::make_shared<Tree>(*tree_);
  auto result = change(*changed);
  if (result) tree_ = std::move(changed);
  return result;
}

Result<void> Files::open(const std::string& identity, const std::string& package) {
  // An empty identity would make the shared data folder itself the save folder.
  if (identity.empty() || !staysInside(identity)) return Failure{"not a name for a save folder: " + identity};
  const auto data = userDataFolder();
  return data ? openAt(*data + "/" + identity, package) : data.failure();
}

Result<void> Files::openAt(const std::string& saveFolder, const std::string& package) {
  // Opened before the change, so a package that fails to open leaves the present tree as it was,
  // and the lock is not held meanwhile.
  const auto source = FileSource::open(package);
  if (!source) return source.failure();
  return change([&](Tree& tree) {
    // Members that are not listed are reset too, which drops the former aliases and preference.
    tree = {withoutLastSlashes(saveFolder), withoutLastSlashes(package)};
    tree.mounts = {{tree.package, "", *source}, {tree.saveFolder, "", FileSource::folder(tree.saveFolder)}};
    return Result<void>();
  });
}

void Files::close() {
  std::lock_guard lock(mutex_);
  tree_ = std::make_shared<Tree>();
}

bool Files::isOpen() const {
  return !tree()->saveFolder.empty();
}

std::optional<FileInfo> Files::info(const std::string& path) {
  const auto now = tree();
  const std::string plain = withoutLastSlashes(path);
  if (const auto found = now->find(plain)) return found->info;
  // A folder may exist in no source and still be needed to reach a mount: one at "mods/a" makes
  // "mods" a folder.
  if (now->waysToMounts(plain).empty()) return std::nullopt;
  return FileInfo{FileInfo::Type::folder};
}

bool Files::isMissing(const std::string& path) {
  // Being absent from the tree is not enough; the save folder on disk has to confirm it.
  return !info(path) && DiskFiles(saveFolder()).isMissing(path);
}

Result<std::string> Files::read(const std::string& path) {
  return read(path, std::string::npos);
}

Result<std::string> Files::read(const std::string& path, size_t most, size_t from) {
  const auto now = tree();
  const auto found = now->find(path);
  if (!found || found->info.type != FileInfo::Type::file) return Failure{"no file: " + path};
  // `now` keeps the mount and its source alive during the read, which runs without the lock.
  return found->mount->source->read(found->path, most, from);
}

std::vector<std::string> Files::list(const std::string& path) {
  const auto now = tree();
  const std::string plain = withoutLastSlashes(path);
  std::set<std::string> names = now->waysToMounts(plain);
  // Answering false each time carries the search through every place, so the folders are merged.
  // The set drops names that occur twice and sorts the rest. The preference has no say here.
  now->search(plain, [&](const Tree::Mount& mount, const std::string& inside) {
    for (std::string& name : mount.source->list(inside)) names.insert(std::move(name));
    return false;
  });
  return {names.begin(), names.end()};
}

Result<DiskFiles> Files::writable() const {
  DiskFiles files(saveFolder());
  if (files.folder().empty()) return NOT_OPEN;
  // The empty path stands for the save folder itself, which is thus made at the first write and
  // not on opening.
  if (auto made = files.createFolder(""); !made) return made.failure();
  return files;
}

Result<void> Files::write(const std::string& path, std::string_view bytes) {
  auto files = writable();
  return files ? files->write(path, bytes) : files.failure();
}

Result<void> Files::append(const std::string& path, std::string_view bytes) {
  auto files = writable();
  return files ? files->append(path, bytes) : files.failure();
}

Result<void> Files::remove(const std::string& path) {
  // Does not go through writable(), which would create the save folder just to remove something
  // from it.
  return isOpen() ? DiskFiles(saveFolder()).remove(path) : NOT_OPEN;
}

Result<void> Files::createFolder(const std::string& path) {
  auto files = writable();
  return files ? files->createFolder(path) : files.failure();
}

Result<std::unique_ptr<FileWriter>> Files::openWrite(const std::string& path) {
  auto files = writable();
  return files ? files->openWrite(path) : files.failure();
}

std::string Files::saveFolder() const {
  return tree()->saveFolder;
}

std::string Files::packageSource() const {
  return tree()->package;
}

std::string Files::packageFolder() const {
  return parentOf(packageSource());
}

std::string Files::whereIs(const std::string& path) const {
  const auto now = tree();
  const auto found = now->find(withoutLastSlashes(path));
  return found ? found->mount->name : "";
}

Result<void> Files::mount(const std::string& folderOrArchive, const std::string& at, Order order) {
  const std::string name = withoutLastSlashes(folderOrArchive);
  // Spares opening the source again. The check that decides is the one made under the lock, since
  // another thread may mount the same name in between.
  if (mounted(name)) return {};
  const auto source = FileSource::open(name);
  return source ? mount(name, *source, at, order) : source.failure();
}

Result<void> Files::mount(const std::string& name, std::shared_ptr<FileSource> source, const std::string& at,
                          Order order) {
  const std::string place = withoutLastSlashes(at);
  if (!staysInside(place)) return Failure{"not a place to mount at: " + at};
  return change([&](Tree& tree) {
    // A name that is already there keeps its old place and order, and the call still succeeds.
    // Order::first goes ahead of even the package and the save folder.
    if (!tree.has(name))
      tree.mounts.insert(order == Order::first ? tree.mounts.begin() : tree.mounts.end(), {name, place, source});
    return Result<void>();
  });
}

Result<void> Files::unmount(const std::string& folderOrArchive) {
  const std::string name = withoutLastSlashes(folderOrArchive);
  return change([&](Tree& tree) -> Result<void> {
    // Both are ordinary entries among the mounts, so they have to be refused by name.
    if (name == tree.package || name == tree.saveFolder) return Failure{name + " cannot be unmounted"};
    if (std::erase_if(tree.mounts, [&](const Tree::Mount& mount) { return mount.name == name; })) return {};
    return Failure{name + " is not mounted"};
  });
}

bool Files::mounted(const std::string& folderOrArchive) const {
  return tree()->has(withoutLastSlashes(folderOrArchive));
}

Result<void> Files::mountWithin(const std::string& folder, const std::string& at) {
  const Tree::Alias alias{withoutLastSlashes(folder), withoutLastSlashes(at)};
  if (!staysInside(alias.at)) return Failure{"not a place to mount at: " + at};
  // Asked before the change, because info() takes the same mutex.
  const auto there = info(alias.folder);
  if (!there || there->type != FileInfo::Type::folder) return Failure{"no folder: " + folder};
  return change([&](Tree& tree) {
    // Repeating an alias moves it to the front, where it wins, instead of adding it twice.
    std::erase(tree.aliases, alias);
    tree.aliases.insert(tree.aliases.begin(), alias);
    return Result<void>();
  });
}

Result<void> Files::unmountWithin(const std::string& folder, const std::string& at) {
  return change([&](Tree& tree) -> Result<void> {
    // Both the folder and the place must match, as one folder may be shown at several places.
    if (std::erase(tree.aliases, Tree::Alias{withoutLastSlashes(folder), withoutLastSlashes(at)})) return {};
    return Failure{folder + " is not mounted"};
  });
}

// An empty function turns the rule off. The change cannot be refused, as its step returns success.
// Lookups call the rule without holding the lock.
void Files::prefer(Preference preference) {
  must(change([&](Tree& tree) {
    tree.preference = std::move(preference);
    return Result<void>();
  }));
}

}  // namespace kirvane
