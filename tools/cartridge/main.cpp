// cartridge SOURCES EDITION IMAGE PACKAGE: builds an edition's practice cartridge into the file IMAGE, and writes what
// the game's package needs of it into the folder PACKAGE: its import manifest, its hash and its colour packs.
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

void write(const PracticeCartridge& built, const std::string& image, const std::string& package) {
  put(image, built.image);
  put(package + "/" + GameVersion::info(built.edition)->manifest, built.manifest);
  for (const auto& [path, pack] : built.colorPacks) put(package + "/" + path, pack);
  put(package + "/" + GameVersion::REVISIONS_FILE,
      built.sha1 + " " + built.edition + " " + PracticeCartridge::REVISION + "\n");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 5) {
    std::fputs("usage: cartridge SOURCES EDITION IMAGE PACKAGE\n", stderr);
    return 2;
  }
  try {
    write(PracticeCartridge::build(Sources(arguments[1], arguments[2])), arguments[3], arguments[4]);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "cartridge: error: %s\n", error.what());
    return 1;
  }
}
