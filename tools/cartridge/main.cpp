// cartridge SOURCES IMAGE [PACKAGE]: builds the practice cartridge. With the package's folder it also brings the import
// manifest, the accepted hash and the colour packs there up to date.
#include <cstdio>

#include "PracticeCartridge.h"
#include "core/GameVersion.h"
#include "host/DiskFiles.h"

using namespace kirvane;
using namespace kirvane::cartridge;

namespace {

void refreshPackage(const std::string& package, const PracticeCartridge& built) {
  const std::string list = GameVersion::REVISIONS_FILE;
  must(writeMachineFile(package + "/" + GameVersion::info(PracticeCartridge::EDITION)->manifest, built.manifest));
  for (const auto& [path, pack] : built.colorPacks) must(writeMachineFile(package + "/" + path, pack));
  must(writeMachineFile(package + "/" + list, built.accepted(Sources(package).content(list))));
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3 && count != 4) {
    std::fputs("usage: cartridge SOURCES IMAGE [PACKAGE]\n", stderr);
    return 2;
  }
  try {
    PracticeCartridge built = PracticeCartridge::build(Sources(arguments[1]));
    must(writeMachineFile(arguments[2], built.image));
    if (count == 4) refreshPackage(arguments[3], built);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "cartridge: error: %s\n", error.what());
    return 1;
  }
}
