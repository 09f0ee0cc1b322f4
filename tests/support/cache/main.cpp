// import-practice PACKAGE IMAGES FOLDER: imports each practice-EDITION.gb of the folder IMAGES as the game would, with
// FOLDER for its save folder.
#include <cstdio>

#include "host/Files.h"
#include "import/RomImporter.h"

using namespace kirvane;

namespace {

Result<void> import(const char* package, const std::string& images, const char* folder) {
  if (auto opened = Files::game().openAt(folder, package); !opened) return opened;
  if (auto known = GameVersion::readRevisions(Files::game()); !known) return known;
  for (const EditionRecord& edition : GameVersion::all()) {
    const std::string image = "practice-" + edition.id + ".gb";
    if (!DiskFiles(images).info(image)) continue;
    RomImporter importer;
    importer.startPath(images + "/" + image);
    importer.finish();
    if (importer.card().workState == RomImporter::WorkState::error)
      return Failure{image + ": " + importer.card().detail};
  }
  return {};
}

}  // namespace

int main(int count, char** given) {
  const auto done = count == 4 ? import(given[1], given[2], given[3]) : Failure{"needs PACKAGE IMAGES FOLDER"};
  if (!done) std::fprintf(stderr, "import-practice: error: %s\n", done.message().c_str());
  return done ? 0 : 1;
}
