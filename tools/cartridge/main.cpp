// cartridge SOURCES IMAGES PACKAGE: builds the practice cartridges into the folder IMAGES, each as practice-EDITION.gb,
// and writes what the game's package needs of them into the folder PACKAGE: import manifests, hashes and colour packs.
#include <cstdio>
#include <filesystem>

#include "PracticeCartridge.h"
#include "core/GameVersion.h"
#include "host/DiskFiles.h"

using namespace kirvane;
using namespace kirvane::cartridge;

namespace {

void put(const std::string& path, std::string_view bytes) {
  std::filesystem::create_directories(parentOf(path));
  must(writeMachineFile(path, bytes));
}

void writeAll(const std::vector<PracticeCartridge>& cartridges, const std::string& images, const std::string& package) {
  std::string accepted;
  for (const PracticeCartridge& built : cartridges) {
    put(images + "/practice-" + built.edition + ".gb", built.image);
    put(package + "/" + GameVersion::info(built.edition)->manifest, built.manifest);
    for (const auto& [path, pack] : built.colorPacks) put(package + "/" + path, pack);
    accepted += built.sha1 + " " + built.edition + " " + PracticeCartridge::REVISION + "\n";
  }
  put(package + "/" + GameVersion::REVISIONS_FILE, accepted);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    std::fputs("usage: cartridge SOURCES IMAGES PACKAGE\n", stderr);
    return 2;
  }
  try {
    writeAll({PracticeCartridge::build(Sources(arguments[1]))}, arguments[2], arguments[3]);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "cartridge: error: %s\n", error.what());
    return 1;
  }
}
