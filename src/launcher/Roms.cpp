/*
 * Brings dumps from pickers, drops, the save folder, an inbox and a background scan to one
 * importer, and keeps track of which editions have a usable cache. An import begins in startData()
 * or start(), and these, like setError(), go through started(), which opens the blocking wait and
 * calls follow(). While that wait is held, update() has follow() copy the importer's card into it,
 * until the work ends and the wait is released. completed() and the error branch of follow() look
 * at the cache again, because reimport() may have taken an edition out of ready_ without touching
 * its cache.
 */
#include "launcher/Roms.h"

#include "base/text/Join.h"
#include "core/Strings.h"
#include "host/Files.h"
#include "host/Sha1.h"
#include "host/system/FilePicker.h"
#include "host/system/NativeHost.h"
#include "import/CacheContract.h"

namespace kirvane::launcher {

namespace {

constexpr const char *ROM_INBOX = "imports", *BASE_ROMS = "baseroms";

}  // namespace

Roms::Roms(Uses uses, bool forceImport) : uses_(uses), importer_(uses.games.order()) {
  for (const EditionRecord* edition : uses.games.order()) look(*edition, forceImport);
  importer_.onComplete = [this](const EditionRecord& edition) { completed(edition); };
  // The shortcuts and the base ROM scan both go by ready_, so each edition must have been looked
  // at before.
  syncAndroidShortcuts(nullptr);
  queueBaseRomScan();
}

void Roms::look(const EditionRecord& edition, bool forceImport) {
  // Both sets are cleared first, so an id ends in at most one of them. With forceImport a good
  // cache counts as not ready, and its marker, if it has one, puts the edition into returning_.
  ready_.erase(edition.id);
  returning_.erase(edition.id);
  if (!forceImport && CacheContract::isReady(edition))
    ready_.insert(edition.id);
  else if (!CacheContract::lastMarker(edition).empty())
    returning_.insert(edition.id);
}

bool Roms::allReady() const {
  // Counts are compared, not ids, so ready_ must hold no edition from outside order().
  return ready_.size() == uses_.games.order().size();
}

void Roms::update() {
  stepBaseRomScan();
  importer_.update();
  if (wait_) follow();
}

Roms::Dump Roms::examine(const std::string& path) {
  constexpr size_t MIB = 1 << 20;
  auto bytes = Files::game().read(path, 2 * MIB + 1);
  if (!bytes) return {path};
  // A read that stops at the limit has 2097153 bytes, which leaves a remainder of 1 MiB's
  // division, so a file that is too long isn't hashed and counts as junk.
  const EditionRecord* edition = bytes->size() % MIB == 0 ? GameVersion::forSha1(sha1(*bytes)) : nullptr;
  return {path, std::move(*bytes), edition, true};
}

void Roms::startData(const Dump& dump) {
  // Set before the importer starts, because completed() reads it to name or discard the source.
  importedPath_ = dump.path;
  named_.clear();
  importer_.startData(dump.bytes, FilePicker::basename(dump.path));
  started();
}

void Roms::start(const std::string& path) {
  // This path is the machine's, not one among the game's files, so completed() must find nothing
  // to discard.
  importedPath_.clear();
  importer_.startPath(path);
  started();
}

void Roms::startPath(const std::string& path) {
  named_.clear();
  start(path);
}

void Roms::startDropped(const PickedFile& file) {
  if (const EditionRecord* shown = uses_.tabs.edition()) importer_.chooseVersion = shown;
  named_ = file.named("");
  // Reading one byte shows whether the file can be read, before the importer gets its path. The
  // message is joined before setError() clears named_.
  if (const auto first = readMachineFile(file.path, 1); !first)
    return setError(named_ + "Could not read the dropped file: " + first.message());
  // Not startPath(), which would clear the name just set.
  start(file.path);
}

void Roms::setError(const std::string& message, const EditionRecord* edition) {
  named_.clear();
  importer_.setError(message, edition);
  started();
}

void Roms::started() {
  // What the earlier ones have come to is old from here on, whichever edition this one is for.
  if (working())
    for (const EditionRecord* edition : uses_.games.order()) uses_.notices.tell(Notices::rom(edition->id), {});
  // A running import leaves a panel's tab alone, but moves from one edition's tab to its own.
  // Without a running import, the tab changes just for an edition that isn't offered.
  if (working() ? uses_.tabs.edition() != nullptr : card().notOffered) uses_.tabs.show(card().edition->id);
  wait_ = working() ? uses_.waits.begin({}) : nullptr;
  follow();
}

void Roms::follow() {
  // The empty third field is the wait's cancel action: an import gives none.
  if (working()) return static_cast<void>(*wait_ = {card().status, card().detail, {}, card().progress});
  wait_.reset();
  if (card().workState != RomImporter::WorkState::error) return;
  look(*card().edition);  // it may have kept an earlier import, or not
  uses_.notices.tell(
      Notices::rom(card().edition->id),
      {false, named_ + (card().detail.empty() ? Strings::get("That ROM could not be imported.") : card().detail)});
}

void Roms::completed(const EditionRecord& edition) {
  look(edition);
  // Or the next look into the save folder would take it for a new one.
  if (uses_.traits.mobile && !importedPath_.empty() && parentOf(importedPath_).empty()) discardFile(importedPath_);
  if (uses_.traits.isNX && !importedPath_.empty())
    uses_.notices.tell(Notices::slots(edition.id),
                       {true, Strings::get("%s imported. You may delete the copy from imports/ when finished.",
                                           FilePicker::basename(importedPath_))});
  uses_.notices.tell(Notices::slots(edition.id), {false, missingNames(edition)});
  // This comes after look(), so that the new edition is already in ready_ and can go to the front.
  syncAndroidShortcuts(&edition);
}

std::string Roms::missingNames(const EditionRecord& edition) const {
  constexpr size_t MOST_KINDS = 4;
  std::vector<std::string> missing = card().missingNames;
  // The card tells of one import, so the question for another edition gets an empty text.
  if (card().edition != &edition || missing.empty()) return "";
  // Of six names, the first four are kept and "..." stands for the rest.
  if (missing.size() > MOST_KINDS) missing.resize(MOST_KINDS), missing.push_back("...");
  return Strings::get("The description of this cartridge lacks names that the rules know: %s", joinedBy("; ", missing));
}

void Roms::syncAndroidShortcuts(const EditionRecord* active) const {
  constexpr size_t MOST_SHORTCUTS = 4;
  if (!uses_.traits.android() || !nativeHost().updateShortcuts) return;
  std::vector<std::string> ids;
  // The active edition goes to the front before the list is cut to four, so the cut can't drop it.
  // With five ready and the last one active, it is the fourth that goes.
  for (const EditionRecord* edition : uses_.games.order())
    if (ready(edition->id)) ids.insert(edition == active ? ids.begin() : ids.end(), edition->id);
  ids.resize(std::min(ids.size(), MOST_SHORTCUTS));
  nativeHost().updateShortcuts(ids);
}

void Roms::setHint(const std::string& status, const std::string& detail) {
  const EditionRecord* chosen = importer_.chooseVersion;
  uses_.notices.tell(Notices::rom(chosen ? chosen->id : "oxa"), {true, status + " " + detail});
}

void Roms::reimport(const std::string& edition) {
  // erase() gives 0 for an edition that isn't ready, and then nothing else changes.
  if (working() || !ready_.erase(edition)) return;
  importer_.chooseVersion = GameVersion::info(edition);
  // A path that stayed here would count the edition as found, and the scan's emplace() wouldn't
  // replace it.
  baseRoms_.erase(edition);
  queueBaseRomScan();
}

void Roms::choose(const std::string& id) {
  const EditionRecord* edition = GameVersion::info(id);
  if (working() || !uses_.games.offers(edition)) return;
  importer_.chooseVersion = edition;
  Picks& picks = uses_.picks;
  if (uses_.traits.isNX) return rescanAction(*edition);
  // extract() takes the path out, so a dump that has gone is tried once, and the next choice goes
  // on to the picker.
  if (const auto discovered = baseRoms_.extract(id)) {
    const Dump dump = examine(discovered.mapped());
    if (dump.readable) return startData(dump);
    return setHint("The detected ROM is no longer available.", "Choose Import ROM to select it another way.");
  }
  if (picks.answersByQuery()) {
    if (!picks.open({Picks::Kind::rom})) setError(Picks::NOT_OPENED);
  } else if (uses_.traits.mobile) {
    // The order matters: a file the player has just picked comes first, then one that lies in the
    // save folder, and the picker opens if neither gave an import or an error.
    if (!consumeExplicitPickedRom() && !consumePendingRom(edition) && !picks.open({Picks::Kind::rom}))
      setHint("No picker available, copy your ROM into:", Files::game().saveFolder());
  } else {
    chooseOnDesktop(*edition);
  }
}

void Roms::chooseOnDesktop(const EditionRecord& edition) {
  const PickerKind kind{.label = "Game Boy ROM", .exts = EXTENSIONS, .copyName = "ostrevan_rom_pick.gb"};
  const auto choice = FilePicker::open("Choose your " + edition.displayName + " ROM", kind);
  if (choice && *choice) return startPath(**choice);
  // This is also reached when the picker was closed without a choice. A dump of this very edition
  // in the save folder is then imported instead.
  if (importPending(&edition)) return;
  // The save folder is the one place that is both looked into and the player's to write.
  if (uses_.traits.os == "Linux")
    setHint("No file picker. Copy your .gb/.gbc into:", Files::game().saveFolder());
  else if (!FilePicker::available())
    setError("File selection is unavailable here. Drop the .gb/.gbc file onto the window.");
}

bool Roms::importPending(const EditionRecord* wanted) {
  for (const std::string& path : listFiles("", EXTENSIONS)) {
    const Dump dump = examine(path);
    // offers() is false for the null edition of junk and of unreadable files, so it must be asked
    // before dump.edition is followed.
    if (!uses_.games.offers(dump.edition) || ready(dump.edition->id) || (wanted && dump.edition != wanted)) continue;
    startData(dump);
    return true;
  }
  return false;
}

bool Roms::consumePendingRom(const EditionRecord* wanted) {
  return importPending(wanted) || consumePickedRomError();
}

bool Roms::consumeExplicitPickedRom() {
  Files& files = Files::game();
  if (!uses_.traits.android() || !files.info(Picks::ROM_READY)) return false;
  // Whether the file is there, and what is in it, is found out before the marker goes. A marker
  // without a file is removed too, and false lets the caller try the other ways.
  const bool there = files.info(Picks::ROM).has_value();
  const Dump dump = examine(Picks::ROM);
  const bool claimed = static_cast<bool>(files.remove(Picks::ROM_READY));
  if (!there) return false;
  if (!claimed) return setError("The picked ROM could not be claimed. Reopen the picker and try again."), true;
  // The dump already has the bytes in memory, so the file can go before the import starts. If the
  // marker couldn't be removed, the file is left where it is.
  discardFile(Picks::ROM);
  dump.readable ? startData(dump) : setError("The selected file could not be read.");
  return true;
}

bool Roms::consumePickedRomError() {
  if (!Files::game().info(Picks::ROM)) return false;
  const Dump dump = examine(Picks::ROM);
  // A dump of an edition that is ready stays where it is and isn't reported. Anything else is
  // taken away here, so that it is dealt with once.
  if (dump.edition && ready(dump.edition->id)) return false;
  discardFile(Picks::ROM);
  if (dump.readable)
    startData(dump);
  else
    setError("The picked file could not be read. Reopen the picker and choose the ROM with the Files (Documents) app.");
  return true;
}

void Roms::tellOfInbox(const std::string& edition) {
  static_cast<void>(Files::game().createFolder(ROM_INBOX));
  const std::string folder = Files::game().saveFolder();
  // setHint() puts its notice on the chosen edition, so this has to be set first.
  importer_.chooseVersion = GameVersion::info(edition);
  setHint(Strings::get("Copy your .gb/.gbc into:"),
          Strings::get("%s/imports/\nDBI MTP → 1: SD Card/%simports/", folder, mtpHintPath(folder)));
}

void Roms::rescanAction(const EditionRecord& edition) {
  std::vector<std::string> paths = listFiles(ROM_INBOX, EXTENSIONS);
  std::ranges::copy(listFiles("", EXTENSIONS), std::back_inserter(paths));
  if (paths.empty()) return tellOfInbox(edition.id);
  std::optional<Dump> junk;
  bool alreadyImported = false, anotherEdition = false;
  for (const std::string& path : paths) {
    const Dump dump = examine(path);
    if (!dump.readable) return setError("The file could not be read: " + FilePicker::basename(path), &edition);
    // The first match in the inbox or, after it, in the save folder wins. After reimport() the
    // edition isn't ready, so a dump that was imported before is accepted again.
    if (dump.edition == &edition && !ready(edition.id)) return startData(dump);
    alreadyImported |= dump.edition == &edition;
    anotherEdition |= dump.edition && dump.edition != &edition;
    if (!dump.edition && !junk) junk = dump;
  }
  if (alreadyImported)
    setHint(Strings::get("No new ROM found."),
            Strings::get("Already-imported dumps are ignored. Add another version or delete the copy when finished."));
  else if (junk && !anotherEdition)
    startData(*junk);
  else
    setHint(Strings::get("No matching ROM found."),
            Strings::get("%s is matched by SHA-1 on this tab. Other dumps in imports/ stay for their own tabs; open "
                         "that game and Scan again.",
                         edition.displayName));
}

// The pointer leads into baseRoms_, and ends when choose() or reimport() takes that entry out.
const std::string* Roms::baseRom(const std::string& edition) const {
  const auto found = baseRoms_.find(edition);
  return found == baseRoms_.end() ? nullptr : &found->second;
}

bool Roms::baseRomScanSatisfied() const {
  return std::ranges::all_of(uses_.games.order(),
                             [&](auto* edition) { return ready(edition->id) || baseRom(edition->id); });
}

void Roms::queueBaseRomScan() {
  if (!uses_.traits.baseRomDiscovery || baseRomScanSatisfied()) return;
  static_cast<void>(Files::game().createFolder(BASE_ROMS));
  baseRomScan_ = listFiles(BASE_ROMS, EXTENSIONS);
  // Sorted downwards because the scan takes from the back: of a.gb and b.gb, a.gb is examined
  // first without moving the rest.
  std::ranges::sort(*baseRomScan_, std::greater());
}

// One file a frame.
void Roms::stepBaseRomScan() {
  if (!baseRomScan_ || working()) return;
  if (!baseRomScan_->empty()) {
    const Dump dump = examine(baseRomScan_->back());
    baseRomScan_->pop_back();
    // emplace() keeps the first path found for an edition, so of two dumps the one that sorts
    // first is used.
    if (uses_.games.offers(dump.edition) && !ready(dump.edition->id)) baseRoms_.emplace(dump.edition->id, dump.path);
  }
  // An empty list ends here as well, on its first step, and scanning() turns false.
  if (baseRomScan_->empty() || baseRomScanSatisfied()) baseRomScan_.reset();
}

}  // namespace kirvane::launcher
