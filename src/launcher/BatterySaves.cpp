#include "launcher/BatterySaves.h"

#include "core/Strings.h"
#include "host/Sha1.h"
#include "host/system/FilePicker.h"
#include "launcher/Launcher.h"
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
  if (bytes && files.write(files.info(retired) ? formatText("%s.%d", retired, wallClockSeconds()) : retired, *bytes))
    discardFile(path);
}

}  // namespace

std::string BatterySaves::savedropTarget() const {
  return launcher_.shownEdition() ? launcher_.tab() : "oxa";
}

void BatterySaves::tell(const std::string& edition, Notice notice) {
  launcher_.slots.of(edition).notice = std::move(notice);
}

void BatterySaves::chooseSaveImport(const std::string& edition) {
  if (launcher_.roms.working()) return;
  launcher_.traits.isNX ? rescanSavesAction(*GameVersion::info(edition))
                        : launcher_.picks.choose({.kind = Picks::Kind::sav, .edition = edition});
}

void BatterySaves::importSave(const std::string& id, const PickedFile::Held& file, bool force) {
  constexpr int BATTERY_BYTES = 32768;
  const EditionRecord* edition = GameVersion::info(id);
  if (launcher_.roms.working() || !launcher_.games.offers(edition)) return;
  if (launcher_.shownEdition() || launcher_.tab() == "mods") launcher_.switchTab(id);
  if (!launcher_.roms.ready(id))
    return tell(id, {false, "Import the " + edition->displayName + " ROM before importing a save."});
  const auto imported = SaveFileIO().importToSlot(SaveFileIO::Picked{file->path}, id, force);
  if (!imported) return tell(id, {false, imported.message()});
  if (imported->needsConfirm) {
    launcher_.confirmation = {"Oversized save file",
                              {formatText("This save is %d bytes; a cartridge save is exactly %d bytes (32 KB).",
                                          imported->size, BATTERY_BYTES),
                               "It may come from a ROM that saved the battery image with an emulator.",
                               "The extra bytes would be discarded.", "Import it anyway?"},
                              "Import anyway",
                              [this, id, file] { importSave(id, file, true); }};
    return;
  }
  file->taken = true;
  launcher_.slots.refreshSlots(id);
  launcher_.pages["slots-" + id] = INT_MAX;
  tell(id, {true, "Imported save into " + imported->slot + "."});
}

void BatterySaves::rescanSavesAction(const EditionRecord& edition) {
  constexpr size_t LARGEST_HASHED = 4 << 20;
  Files& files = Files::game();
  for (const EditionRecord& any : GameVersion::all()) static_cast<void>(files.createFolder(savesInboxDir(any.id)));
  const std::string inbox = savesInboxDir(edition.id), ledger = inbox + "/.imported-sha1", folder = files.saveFolder();
  const std::vector<std::string> paths = listFiles(inbox, {"sav"});
  if (paths.empty())
    return tell(edition.id, {true, Strings::get("Copy your %s .sav into:\n%s/%s/\nDBI MTP → 1: SD Card/%s%s/",
                                                edition.displayName, folder, inbox, mtpHintPath(folder), inbox)});

  const SaveSlots::List& list = launcher_.slots.of(edition.id);
  int imported = 0, failed = 0, skipped = 0;
  std::string success, failure;
  for (const std::string& path : paths) {
    const std::string hash = sha1(files.read(path, LARGEST_HASHED).valueOr(""));
    if (files.read(ledger).valueOr("").find(hash) != std::string::npos) {
      retireImportedSav(path);
      skipped++;
      continue;
    }
    const PickedFile::Held file = PickedFile::at(path, [=](bool taken) {
      if (taken && Files::game().append(ledger, hash + "\n")) retireImportedSav(path);
    });
    importSave(edition.id, file);
    // One that waits for its answer is neither counted nor retired, and the rest wait for the next scan.
    if (launcher_.confirmation) break;
    (file->taken ? imported : failed)++;
    (file->taken ? success : failure) = list.notice.text;
  }
  if (imported == 0) {
    if (failed == 0 && skipped > 0)
      tell(edition.id, {true, Strings::get("Already imported: %d file(s) skipped. Check SAVE SLOT.", skipped)});
    return;
  }
  std::string text = imported == 1 ? Strings::get("%s (%s tab)", success, edition.displayName)
                                   : Strings::get("Imported %d saves into %s. Active: %s.", imported,
                                                  edition.displayName, list.active);
  if (failed > 0) text = Strings::get("%s\n(%d failed: %s)", text, failed, failure);
  if (skipped > 0) text = Strings::get("%s\n(%d already imported, skipped)", text, skipped);
  tell(edition.id, {true, text});
}

void BatterySaves::exportSave(const std::string& edition, const std::string& slot) {
  if (launcher_.roms.working()) return;
  launcher_.slots.selectSlot(edition, slot);
  const auto exported = SaveFileIO().exportActiveSlot(edition);
  if (!exported) return tell(edition, {false, exported.message()});
  const auto told = [stayedBehind = exported->notice](const std::string& text, const std::string& folder = "") {
    return Notice{true, stayedBehind.empty() ? text : stayedBehind + "\n" + text, folder};
  };
  if (launcher_.traits.isNX)
    return tell(edition, told(Strings::get("Exported to %s\nDBI MTP → 1: SD Card/%s%s/", exported->path,
                                           mtpHintPath(Files::game().saveFolder()), "exports/" + edition)));
  if (!launcher_.traits.mobile) return tell(edition, told("Exported to " + exported->path, parentOf(exported->path)));
  const auto bytes = persistenceFs().read(exported->relativePath);
  if (!bytes) return tell(edition, {false, "Exported, but could not stage the file for the picker."});
  const std::string name = FilePicker::basename(exported->relativePath);
  const bool offered = launcher_.picks.saveAs(name, *bytes, [this, edition, told] {
    tell(edition, told("Save exported."));
    if (launcher_.tab() == "mods") launcher_.switchTab(edition);
  });
  tell(edition,
       told(offered ? "Pick where to save " + name + "..." : "Exported inside the app folder (picker unavailable)."));
}

}  // namespace kirvane::launcher
