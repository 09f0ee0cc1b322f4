/*
 * Imports cartridge battery saves into slots and exports slots as files. An import starts from a
 * picked or dropped file in importSave, or from a scan of an edition's inbox folder in
 * rescanSavesAction; both end in take, which checks the ROM, does the import and words the
 * outcome. A file of the wrong size raises a question, and a yes runs importSave again with force
 * set. The inbox keeps a ledger of hashes, so that the same bytes aren't imported twice by scans.
 */
#include "launcher/BatterySaves.h"

#include "core/Strings.h"
#include "host/Clock.h"
#include "host/Files.h"
#include "host/Sha1.h"
#include "host/system/FilePicker.h"
#include "save/PersistenceRoot.h"
#include "save/battery/SaveFileIO.h"

namespace kirvane::launcher {

namespace {

std::string savesInboxDir(const std::string& edition) {
  return "imports/saves/" + edition;
}

// Its bytes stay in the inbox for the player, under a name that no scan takes.
void retireImportedSav(const std::string& path) {
  Files& files = Files::game();
  const std::string retired = path + ".imported";
  const auto bytes = files.read(path);
  // The copy has to be written before the original goes; if reading or writing fails, the file
  // stays where it was. When red.sav.imported exists already, the time is appended to the name, as
  // in red.sav.imported.1700000000.
  if (bytes && files.write(files.info(retired) ? formatText("%s.%d", retired, wallClockSeconds()) : retired, *bytes))
    discardFile(path);
}

}  // namespace

void BatterySaves::chooseSaveImport(const std::string& edition) {
  // The console scans its inbox at once. Elsewhere the choice comes back later, through
  // Arrivals::receive to importSave.
  uses_.traits.isNX ? rescanSavesAction(*GameVersion::info(edition))
                    : uses_.picks.choose({.kind = Picks::Kind::sav, .edition = edition});
}

void BatterySaves::importSave(const std::string& id, const PickedFile::Held& file, bool force) {
  const EditionRecord* edition = GameVersion::info(id);
  if (!uses_.games.offers(edition)) return;
  // Moves to the save's own tab from another edition's or from the mods page; other pages stay up.
  // This comes before the notice, whose page depends on the tab then shown.
  if (uses_.tabs.edition() || uses_.tabs.shown() == "mods") uses_.tabs.show(id);
  const Notice outcome = take(*edition, file, force);
  // On the page that shows, be it another one or that of a cart.
  uses_.notices.tell(uses_.tabs.edition() ? Notices::slots(uses_.carts.slotScope(id)) : uses_.tabs.shown(), outcome);
}

Notice BatterySaves::take(const EditionRecord& edition, const PickedFile::Held& file, bool force) {
  constexpr int BATTERY_BYTES = 32768;
  const std::string& id = edition.id;
  if (!uses_.roms.ready(id))
    return {false, file->named("Import the " + edition.displayName + " ROM before importing a save.")};
  const auto imported = SaveFileIO().importToSlot(SaveFileIO::Picked{file->path}, id, force);
  if (!imported) return {false, file->named(imported.message())};
  if (imported->needsConfirm) {
    // With 8192 bytes a save counts as cut off, with 32816 as oversized; the two get different
    // warnings.
    const bool cutOff = imported->size < BATTERY_BYTES;
    std::vector<std::string> lines{file->named(formatText(
        "This save is %d bytes; a cartridge save is exactly %d bytes (32 KB).", imported->size, BATTERY_BYTES))};
    if (cutOff)
      lines.insert(lines.end(), {"Its end is missing, and with it monsters in the boxes."});
    else
      lines.insert(lines.end(), {"It may come from a ROM that saved the battery image with an emulator.",
                                 "The extra bytes would be discarded."});
    lines.push_back("Import it anyway?");
    // The question outlives this call, so it holds its own copies of the id and the file handle.
    // The answer goes through importSave rather than take, so that its outcome gets told too.
    uses_.questions.ask({cutOff ? "Cut-off save file" : "Oversized save file", lines, "Import anyway",
                         [this, id, file] { importSave(id, file, true); }});
    return {};
  }
  // Set only when the import has succeeded; a refusal or an open question returns before this.
  file->taken = true;
  uses_.slots.refreshSlots(id);
  uses_.pages["slots-" + id] = INT_MAX;
  return {true, "Imported save into " + imported->slot + "."};
}

void BatterySaves::rescanSavesAction(const EditionRecord& edition) {
  constexpr size_t LARGEST_HASHED = 4 << 20;
  Files& files = Files::game();
  // Every edition's inbox is made, not just this one's, so the player finds them all when copying
  // files over. A folder that can't be made doesn't stop the scan.
  for (const EditionRecord& any : GameVersion::all()) static_cast<void>(files.createFolder(savesInboxDir(any.id)));
  const std::string inbox = savesInboxDir(edition.id), ledger = inbox + "/.imported-sha1", folder = files.saveFolder();
  const auto tell = [&](Notice notice) { uses_.notices.tell(Notices::slots(edition.id), std::move(notice)); };
  const std::vector<std::string> paths = listFiles(inbox, {"sav"});
  if (paths.empty())
    return tell({true, Strings::get("Copy your %s .sav into:\n%s/%s/\nDBI MTP → 1: SD Card/%s%s/", edition.displayName,
                                    folder, inbox, mtpHintPath(folder), inbox)});

  int imported = 0, failed = 0, skipped = 0;
  std::string success, failure;
  for (const std::string& path : paths) {
    const std::string hash = sha1(files.read(path, LARGEST_HASHED).valueOr(""));
    // The ledger is read anew for each file, so that hashes appended during this same scan count
    // as well. A file whose hash is found is only renamed out of the way, not imported again.
    if (files.read(ledger).valueOr("").find(hash) != std::string::npos) {
      retireImportedSav(path);
      skipped++;
      continue;
    }
    const Notice outcome = take(edition,
                                PickedFile::at(path,
                                               [=](bool taken) {
                                                 // The hash has to be in the ledger before the file
                                                 // is retired; if the append fails, the file stays
                                                 // for the next scan. Everything is captured by
                                                 // value, because a file that waits for an answer is
                                                 // held beyond this loop.
                                                 if (taken && Files::game().append(ledger, hash + "\n"))
                                                   retireImportedSav(path);
                                               }),
                                false);
    if (outcome.text.empty()) continue;  // it waits for its answer
    (outcome.ok ? imported : failed)++;
    (outcome.ok ? success : failure) = outcome.text;
  }
  // Without an import, a failure is told before any skipped files. If the scan only raised
  // questions, all three counts are zero and the notice is empty.
  if (imported == 0)
    return tell(failed > 0 ? Notice{false, failure}
                : skipped > 0
                    ? Notice{true, Strings::get("Already imported: %d file(s) skipped. Check SAVE SLOT.", skipped)}
                    : Notice());
  // A single import keeps take's own wording, several are summed up. Failures and skips follow on
  // lines of their own: 3 imported, 1 failed and 2 skipped make three lines. Only the last
  // failure's reason is given.
  std::string text = imported == 1 ? Strings::get("%s (%s tab)", success, edition.displayName)
                                   : Strings::get("Imported %d saves into %s. Active: %s.", imported,
                                                  edition.displayName, uses_.slots.of(edition.id).active);
  if (failed > 0) text = Strings::get("%s\n(%d failed: %s)", text, failed, failure);
  if (skipped > 0) text = Strings::get("%s\n(%d already imported, skipped)", text, skipped);
  tell({true, text});
}

void BatterySaves::exportSave(const std::string& edition, const std::string& slot) {
  // The export writes the active slot, so the wanted one has to be selected first. It stays
  // selected afterwards.
  uses_.slots.selectSlot(edition, slot);
  const auto tell = [this, edition](Notice notice) { uses_.notices.tell(Notices::slots(edition), std::move(notice)); };
  const auto exported = SaveFileIO().exportActiveSlot(edition);
  if (!exported) return tell({false, exported.message()});
  // Puts the export's own notice, if there is one, on a line before the text. It keeps a copy,
  // since the picker's callback below uses it after this method has returned.
  const auto told = [stayedBehind = exported->notice](const std::string& text, const std::string& folder = "") {
    return Notice{true, stayedBehind.empty() ? text : stayedBehind + "\n" + text, folder};
  };
  if (uses_.traits.isNX)
    return tell(told(Strings::get("Exported to %s\nDBI MTP → 1: SD Card/%s%s/", exported->path,
                                  mtpHintPath(Files::game().saveFolder()), "exports/" + edition)));
  if (!uses_.traits.mobile) return tell(told("Exported to " + exported->path, parentOf(exported->path)));
  // On mobile the exported file lies inside the app's folder, so its bytes are read back and
  // offered to the system's picker. Without a picker the export still stands, and the notice says
  // where it is.
  const auto bytes = persistenceFs().read(exported->relativePath);
  if (!bytes) return tell({false, "Exported, but could not stage the file for the picker."});
  const std::string name = FilePicker::basename(exported->relativePath);
  const bool offered = uses_.picks.saveAs(name, *bytes, [this, edition, tell, told] {
    tell(told("Save exported."));
    if (uses_.tabs.shown() == "mods") uses_.tabs.show(edition);
  });
  tell(told(offered ? "Pick where to save " + name + "..." : "Exported inside the app folder (picker unavailable)."));
}

}  // namespace kirvane::launcher
