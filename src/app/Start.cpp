#include "app/Start.h"

#include "app/ImportMode.h"
#include "app/LaunchOptions.h"
#include "app/Shell.h"
#include "base/Logger.h"
#include "host/Files.h"
#include "import/CacheContract.h"

namespace kirvane {

namespace {

const EditionRecord* firstImported(const ProductGames& games) {
  for (const EditionRecord* edition : games.order())
    if (RomImporter::isReady(*edition)) return edition;
  return nullptr;
}

// Also when its cache is damaged, or of an older format.
bool wasImportedFromADump(const EditionRecord& edition) {
  const std::string marker = CacheContract::readMarker(edition).valueOr("");
  return std::ranges::any_of(edition.revisions, [&](const Revision& revision) {
    return revision.label != GameVersion::PRACTICE_REVISION && marker.find(revision.sha1) != marker.npos;
  });
}

// A practice cartridge never takes the place of something that the player has imported.
void importFor(Shell& shell, const EditionRecord& edition) {
  const Configuration& configuration = shell.configuration();
  std::optional<std::string> rom = configuration.importRom;
  if (!rom && configuration.practiceCartridges && !wasImportedFromADump(edition))
    rom = *configuration.practiceCartridges + "/practice-" + edition.id + ".gb";
  if (!rom)
    throw Error(formatText("There is nothing to import %s from. Name its cartridge dump in OSTREVAN_IMPORT_ROM.",
                           edition.displayName));
  shell.enter(std::make_unique<ImportMode>(shell, *rom));
}

void startScripted(Shell& shell) {
  const EditionRecord* asked = LaunchOptions::resolve(shell.configuration().arguments).edition;
  const EditionRecord& edition =
      shell.games().productVersion(environment("OSTREVAN_VERSION").value_or(asked ? asked->id : "oxa"));
  if (shell.configuration().forceImport || !RomImporter::isReady(edition)) return importFor(shell, edition);
  shell.bootGame(edition);
}

bool takeRelaunchMarker() {
  Files& files = Files::game();
  if (!files.info(Shell::RELAUNCH_MARKER)) return false;
  if (auto removed = files.remove(Shell::RELAUNCH_MARKER); !removed)
    Logger::warn("could not remove %s: %s", Shell::RELAUNCH_MARKER, removed.message());
  return true;
}

void startInteractive(Shell& shell) {
  const Arguments& arguments = shell.configuration().arguments;
  LaunchOptions asked = LaunchOptions::resolve(arguments);
  if (takeRelaunchMarker() || LaunchOptions::forceLauncher(arguments) || !shell.games().offers(asked.edition))
    asked = {};
  // With no launcher to choose in, or to come back to, the first imported edition is the player's choice.
  shell.launchedIntoGame = true;
  const EditionRecord* edition = asked.edition ? asked.edition : firstImported(shell.games());
  if (!edition || !RomImporter::isReady(*edition))
    return importFor(shell, *(edition ? edition : shell.games().order()[0]));
  if (asked.slot && !LaunchOptions::selectSlot(*edition, *asked.slot))
    Logger::warn("there is no slot %s; the one played last is used", *asked.slot);
  shell.bootGame(*edition);
}

}  // namespace

void chooseFirstScreen(Shell& shell) {
  if (shell.configuration().scripted())
    startScripted(shell);
  else
    startInteractive(shell);
}

}  // namespace kirvane
