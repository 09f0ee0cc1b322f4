#include "support/Practice.h"

#include "host/Environment.h"
#include "import/CacheMounts.h"
#include "import/DatasetLoader.h"
#include "support/TempFolder.h"

namespace kirvane::practice {

namespace {

// The build folder is the program's own or one above it.
std::string findFolder() {
  for (std::string build = parentOf(executablePath()); !build.empty(); build = parentOf(build))
    if (DiskFiles(build).info("practice/oxa.gb")) return build + "/practice";
  throw std::runtime_error("the build has not imported the practice cartridge");
}

const std::string& folder() {
  static const std::string found = findFolder();
  return found;
}

}  // namespace

const std::string& cartridge() {
  static const std::string bytes = DiskFiles(folder()).read("oxa.gb").valueOr("");
  return bytes;
}

std::string cacheFolder() {
  return folder() + "/cache";
}

std::string packageFolder() {
  return folder() + "/package";
}

void mount() {
  Files& files = Files::game();
  static std::optional<TempGameFiles> opened;
  if (!files.isOpen()) opened.emplace();
  const EditionRecord& edition = GameVersion::set("oxa");
  must(files.mount(cacheFolder(), "", Files::Order::last));
  must(mountVersion(edition));
}

Table dataset() {
  mount();
  const Table data = Table::make();
  DatasetLoader::load(data);
  return data;
}

}  // namespace kirvane::practice
