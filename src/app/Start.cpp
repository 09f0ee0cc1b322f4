/*
 * Picks the first mode of a new shell from its configuration: the editor, a scripted run or an
 * interactive one. Where a cache isn't ready an ImportMode can come first, and its callback then
 * goes on to what was waiting, be it a game, the launcher or the end of the process. The launch
 * options and the relaunch marker count in the interactive start, and a scripted one takes just
 * the edition from those options.
 */
#include "app/Start.h"

#include "app/EditorMode.h"
#include "app/ImportMode.h"
#include "app/LaunchOptions.h"
#include "app/Shell.h"
#include "base/Logger.h"
#include "host/Files.h"
#include "import/CacheContract.h"

namespace kirvane {

namespace {

// Also when its cache is damaged or of an older format, or a later import has failed.
bool wasImportedFromADump(const EditionRecord& edition) {
  const std::string marker = CacheContract::lastMarker(edition);
  // The practice revision is passed over, so an edition that was imported from nothing but a
  // practice cartridge may get one again.
  return std::ranges::any_of(edition.revisions, [&](const Revision& revision) {
    return revision.label != GameVersion::PRACTICE_REVISION && marker.find(revision.sha1) != marker.npos;
  });
}

// A practice cartridge never takes the place of something that the player has imported.
std::optional<std::string> practiceCartridge(const Configuration& configuration, const EditionRecord& edition) {
  if (!configuration.practiceCartridges || wasImportedFromADump(edition)) return std::nullopt;
  return *configuration.practiceCartridges + "/practice-" + edition.id + ".gb";
}

bool importFailed(const RomImporter::Card& card) {
  return card.workState == RomImporter::WorkState::error;
}

// Then the edition boots, or a run that only imports ends.
void importFor(Shell& shell, const EditionRecord& edition) {
  const Configuration& configuration = shell.configuration();
  // A named dump wins over a practice cartridge, and is used even when the edition was imported
  // before.
  const auto rom = configuration.importRom ? configuration.importRom : practiceCartridge(configuration, edition);
  if (!rom)
    throw Error(formatText("There is nothing to import %s from. Name its cartridge dump in OSTREVAN_IMPORT_ROM.",
                           edition.displayName));
  // There is one path in the queue, so the callback doesn't need to know whether this card was the
  // last.
  shell.enter(std::make_unique<ImportMode>(shell, std::deque{*rom}, [&shell](const RomImporter::Card& card, bool) {
    // The exit status tells a script how it went: 1 when the import failed, 0 otherwise. No game
    // boots in this case.
    if (shell.configuration().importOnly) return shell.end(importFailed(card) ? 1 : 0);
    if (importFailed(card)) throw Error(card.status + ": " + card.detail);
    shell.bootGame(*card.edition);
  }));
}

void startScripted(Shell& shell) {
  const EditionRecord* asked = LaunchOptions::resolve(shell.configuration().arguments).edition;
  // The environment variable wins over the launch options, and "oxa" stands in when neither names
  // an edition.
  const EditionRecord& edition =
      shell.games().productVersion(environment("OSTREVAN_VERSION").value_or(asked ? asked->id : "oxa"));
  if (shell.configuration().forceImport || !CacheContract::isReady(edition)) return importFor(shell, edition);
  shell.bootGame(edition);
}

bool takeRelaunchMarker() {
  Files& files = Files::game();
  if (!files.info(Shell::RELAUNCH_MARKER)) return false;
  if (auto removed = files.remove(Shell::RELAUNCH_MARKER); !removed)
    Logger::warn("could not remove %s: %s", Shell::RELAUNCH_MARKER, removed.message());
  // Also true when the removal failed: the marker was there, so this start still goes to the
  // launcher.
  return true;
}

void startInteractive(Shell& shell) {
  const Arguments& arguments = shell.configuration().arguments;
  LaunchOptions asked = LaunchOptions::resolve(arguments);
  // The marker is asked for first, because the later tests are skipped once one is true, and it
  // must be used up by this start in any case. Clearing `asked` drops the slot along with the
  // edition.
  if (takeRelaunchMarker() || LaunchOptions::forceLauncher(arguments) || !shell.games().offers(asked.edition))
    asked = {};
  const EditionRecord* edition = asked.edition;
  // An edition that was asked for but can't be played yet still chooses the launcher's tab.
  if (!edition || !CacheContract::isReady(*edition)) return shell.openLauncher(edition ? edition->id : "");
  if (asked.slot && !LaunchOptions::selectSlot(*edition, *asked.slot))
    Logger::warn("there is no slot %s; the one played last is used", *asked.slot);
  // Shell::closesToLauncher reads this: on a desktop a quit then ends the process by default and
  // brings up no launcher.
  shell.launchedIntoGame = true;
  shell.bootGame(*edition);
}

// A newcomer finds every edition ready to play.
void startAfterPracticeImports(Shell& shell) {
  std::deque<std::string> paths;
  for (const EditionRecord* edition : shell.games().order())
    if (const auto path = practiceCartridge(shell.configuration(), *edition); path && !CacheContract::isReady(*edition))
      paths.push_back(*path);
  if (paths.empty()) return startInteractive(shell);
  // One failed cartridge doesn't stop the others, and the start goes on after the last card
  // whether or not that one failed.
  shell.enter(std::make_unique<ImportMode>(shell, paths, [&shell](const RomImporter::Card& card, bool wasLast) {
    if (importFailed(card)) Logger::warn("a practice cartridge could not be imported: %s", card.detail);
    if (wasLast) startInteractive(shell);
  }));
}

}  // namespace

void chooseFirstScreen(Shell& shell) {
  if (shell.configuration().editor)
    EditorMode::openStandalone(shell, shell.games().productVersion(environment("OSTREVAN_VERSION").value_or("oxa")),
                               shell.configuration().save);
  else if (shell.configuration().scripted())
    startScripted(shell);
  else
    startAfterPracticeImports(shell);
}

}  // namespace kirvane
