/*
 * Makes an edition's generated trees visible among the game's files and takes them away again. It
 * can also lend a folder for the length of one call.
 */
#include "import/CacheMounts.h"

#include "base/Logger.h"
#include "host/Files.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "import/OldCaches.h"

namespace kirvane {

Result<void> mountVersion(const EditionRecord& edition) {
  if (edition.id == "oxa") migrateLegacyOxaCache();
  CacheFs::root();  // a portable folder joins the game's files when it is first asked for
  bool mounted = false;
  // Both trees are tried, and one that mounts is enough. With none, the package must hold the
  // files itself.
  for (const char* tree : GENERATED_TREES)
    if (Files::game().mountWithin(edition.cachePrefix + tree, tree)) mounted = true;
  if (mounted || CacheContract::sourceTreeHasData(edition)) return {};
  return Failure{"The game data of " + edition.displayName + " could not be found.\nImport the ROM again."};
}

bool unmountVersion(const EditionRecord& edition) {
  bool unmounted = false;
  for (const char* tree : GENERATED_TREES)
    if (Files::game().unmountWithin(edition.cachePrefix + tree, tree)) unmounted = true;
  return unmounted;
}

bool withMounted(const std::string& folder, const std::string& at, const std::function<void()>& look) {
  // A folder that is mounted already is turned down before the loan begins, as its end would
  // unmount it for the others too.
  if (folder.empty() || Files::game().mounted(folder) || !Files::game().mount(folder, at, Files::Order::last))
    return false;
  struct Loan {
    const std::string& folder;
    // As a destructor it also runs when look() raises.
    ~Loan() {
      if (auto ended = Files::game().unmount(folder); !ended) Logger::warn(ended.message());
    }
  } loan{folder};
  look();
  return true;
}

}  // namespace kirvane
