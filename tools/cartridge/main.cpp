// cartridge SOURCES EDITION IMAGE PACKAGE: builds an edition's practice cartridge into the file IMAGE, and writes what
// the game's package needs of it into the folder PACKAGE: its import manifest, its hash, its lines and its colours.
// cartridge --draw SOURCES EDITION FOLDER [MAP...]: draws these maps, or all, into the folder.
#include <cstdio>
#include <filesystem>

#include "MapPictures.h"
#include "PracticeCartridge.h"
#include "core/GameVersion.h"
#include "gen2/MapPictures.h"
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
  for (const auto& [path, pack] : built.shipped) put(package + "/" + path, pack);
  put(package + "/" + GameVersion::REVISIONS_FILE,
      built.sha1 + " " + built.edition + " " + GameVersion::PRACTICE_REVISION + "\n");
}

template <class Pictures>
void draw(Pictures pictures, const std::string& folder, const std::vector<std::string>& ids) {
  for (const std::string& id : ids.empty() ? pictures.ids() : ids)
    put(folder + "/" + id + ".png", (id == "species" ? pictures.ofSpecies() : pictures.of(id)).encodePng());
}

}  // namespace

int main(int count, char** arguments) {
  const bool draws = count >= 5 && std::string_view(arguments[1]) == "--draw";
  if (count != 5 && !draws) {
    std::fputs(
        "usage: cartridge SOURCES EDITION IMAGE PACKAGE\n       cartridge --draw SOURCES EDITION FOLDER [MAP...]\n",
        stderr);
    return 2;
  }
  try {
    const Sources sources(arguments[1 + draws], arguments[2 + draws]);
    if (!draws)
      write(PracticeCartridge::build(sources), arguments[3], arguments[4]);
    else if (sources.edition().generation == 1)
      draw(MapPictures(sources), arguments[4], {arguments + 5, arguments + count});
    else
      draw(cartridge::gen2::MapPictures(sources), arguments[4], {arguments + 5, arguments + count});
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "cartridge: error: %s\n", error.what());
    return 1;
  }
}
