// cartridge SOURCES IMAGE [PACKAGE]: builds the practice cartridge. With the package's folder it also brings the import
// manifest, the accepted hash and the colour packs there up to date.
#include <cstdio>
#include <fstream>

#include "PracticeCartridge.h"
#include "base/Value.h"
#include "core/GameVersion.h"

using namespace kirvane;
using namespace kirvane::cartridge;

namespace {

void write(const std::string& path, const std::string& content) {
  std::ofstream file(path, std::ios::binary);
  file << content;
  file.close();
  if (!file) throw Error(path + ": cannot be written");
}

void refreshPackage(const std::string& package, const PracticeCartridge& built) {
  const std::string list = GameVersion::REVISIONS_FILE;
  write(package + "/" + GameVersion::info(PracticeCartridge::EDITION)->manifest, built.manifest);
  for (const auto& [path, pack] : built.colorPacks) write(package + "/" + path, pack);
  write(package + "/" + list, built.accepted(Sources(package).content(list)));
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3 && count != 4) {
    std::fputs("usage: cartridge SOURCES IMAGE [PACKAGE]\n", stderr);
    return 2;
  }
  try {
    PracticeCartridge built = PracticeCartridge::build(Sources(arguments[1]));
    write(arguments[2], built.image);
    if (count == 4) refreshPackage(arguments[3], built);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "cartridge: error: %s\n", error.what());
    return 1;
  }
}
