/*
 * Finds the build's practice cartridges and caches, and mounts an edition from them into the
 * game's files. The dataset call goes through the mount, which makes the edition active, so the
 * loader is picked by that edition's generation.
 */
#include "support/Practice.h"

#include <map>

#include "import/CacheMounts.h"
#include "import/DatasetLoader.h"
#include "import/Gen2Dataset.h"
#include "support/TempFolder.h"

namespace kirvane::practice {

const std::string& cartridge(const std::string& edition) {
  static std::map<std::string, std::string> read;
  // A read that fails leaves the entry empty, so the next call tries again. References handed out
  // stay valid while other editions are added.
  std::string& bytes = read[edition];
  if (bytes.empty()) bytes = DiskFiles(buildFolder()).read("practice-" + edition + ".gb").valueOr("");
  return bytes;
}

std::string cacheFolder() {
  return buildFolder() + "/practice/cache";
}

std::string packageFolder() {
  return buildFolder() + "/assets";
}

void mount(const std::string& id) {
  Files& files = Files::game();
  static std::optional<TempGameFiles> opened;
  if (!files.isOpen()) opened.emplace();
  const EditionRecord& edition = GameVersion::set(id);
  must(files.mount(cacheFolder(), "", Files::Order::last));
  must(mountVersion(edition));
}

Table dataset(const std::string& edition) {
  mount(edition);
  const Table data = Table::make();
  GameVersion::active().generation == 2 ? gen2::Gen2Dataset::load(data) : DatasetLoader::load(data);
  return data;
}

}  // namespace kirvane::practice
