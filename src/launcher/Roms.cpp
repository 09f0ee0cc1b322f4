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
  syncAndroidShortcuts(nullptr);
  queueBaseRomScan();
}

void Roms::look(const EditionRecord& edition, bool forceImport) {
  ready_.erase(edition.id);
  returning_.erase(edition.id);
  if (!forceImport && CacheContract::isReady(edition))
    ready_.insert(edition.id);
  else if (!CacheContract::lastMarker(edition).empty())
    returning_.insert(edition.id);
}

bool Roms::allReady() const {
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
  const EditionRecord* edition = bytes->size() % MIB == 0 ? GameVersion::forSha1(sha1(*bytes)) : nullptr;
  return {path, std::move(*bytes), edition, true};
}

void Roms::startData(const Dump& dump) {
  importedPath_ = dump.path;
  named_ = dump.path == Picks::ROM ? "" : FilePicker::basename(dump.path) + ": ";
  importer_.startData(dump.bytes, FilePicker::basename(dump.path));
  started();
}

void Roms::startPath(const std::string& path) {
  importedPath_.clear();
  named_ = FilePicker::basename(path) + ": ";
  importer_.startPath(path);
  started();
}

void Roms::setError(const std::string& message) {
  named_.clear();
  importer_.setError(message);
  started();
}

void Roms::started() {
  if (working() && uses_.tabs.edition()) uses_.tabs.show(card().edition->id);
  wait_ = working() ? uses_.waits.begin({}) : nullptr;
  follow();
}

void Roms::follow() {
  if (working()) return static_cast<void>(*wait_ = {card().status, card().detail, {}, card().progress});
  wait_.reset();
  if (card().workState != RomImporter::WorkState::error) return;
  look(*card().edition);  // it may have kept an earlier import, or not
  uses_.notices.tell({false, named_ + card().detail});
}

void Roms::completed(const EditionRecord& edition) {
  look(edition);
  // Or the next look into the save folder would take it for a new one.
  if (uses_.traits.mobile && !importedPath_.empty() && parentOf(importedPath_).empty()) discardFile(importedPath_);
  uses_.notices.tell({true, uses_.traits.isNX && !importedPath_.empty()
                                ? Strings::get("%s imported. You may delete the copy from imports/ when finished.",
                                               FilePicker::basename(importedPath_))
                                : Strings::get("%s is ready to play.", edition.displayName)});
  uses_.notices.tell({false, missingNames(edition)});
  syncAndroidShortcuts(&edition);
}

std::string Roms::missingNames(const EditionRecord& edition) const {
  constexpr size_t MOST_KINDS = 4;
  std::vector<std::string> missing = card().missingNames;
  if (card().edition != &edition || missing.empty()) return "";
  if (missing.size() > MOST_KINDS) missing.resize(MOST_KINDS), missing.push_back("...");
  return Strings::get("The description of this cartridge lacks names that the rules know: %s", joinedBy("; ", missing));
}

void Roms::syncAndroidShortcuts(const EditionRecord* active) const {
  constexpr size_t MOST_SHORTCUTS = 4;
  if (!uses_.traits.android() || !nativeHost().updateShortcuts) return;
  std::vector<std::string> ids;
  for (const EditionRecord* edition : uses_.games.order())
    if (ready(edition->id)) ids.insert(edition == active ? ids.begin() : ids.end(), edition->id);
  ids.resize(std::min(ids.size(), MOST_SHORTCUTS));
  nativeHost().updateShortcuts(ids);
}

void Roms::choose(const std::string& id) {
  const EditionRecord* edition = GameVersion::info(id);
  if (working() || !uses_.games.offers(edition)) return;
  Picks& picks = uses_.picks;
  if (uses_.traits.isNX) return rescanAction(*edition);
  if (const auto discovered = baseRoms_.extract(id)) {
    const Dump dump = examine(discovered.mapped());
    if (dump.readable) return startData(dump);
    return uses_.notices.tell(
        {false, "The detected ROM is no longer available. Choose Import ROM to select it another way."});
  }
  if (picks.answersByQuery()) {
    if (!picks.open({Picks::Kind::rom})) setError(Picks::NOT_OPENED);
  } else if (uses_.traits.mobile) {
    if (!consumeExplicitPickedRom() && !consumePendingRom(edition) && !picks.open({Picks::Kind::rom}))
      uses_.notices.tell({false, "No picker available, copy your ROM into: " + Files::game().saveFolder()});
  } else {
    chooseOnDesktop(*edition);
  }
}

void Roms::chooseOnDesktop(const EditionRecord& edition) {
  const PickerKind kind{.label = "Game Boy ROM", .exts = EXTENSIONS, .copyName = "ostrevan_rom_pick.gb"};
  const auto choice = FilePicker::open("Choose your " + edition.displayName + " ROM", kind);
  if (choice && *choice) return startPath(**choice);
  if (!importPending(&edition) && !choice) uses_.notices.tell({false, Strings::get(Picks::NO_DIALOG)});
}

bool Roms::importPending(const EditionRecord* wanted) {
  for (const std::string& path : listFiles("", EXTENSIONS)) {
    const Dump dump = examine(path);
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
  const bool there = files.info(Picks::ROM).has_value();
  const Dump dump = examine(Picks::ROM);
  const bool claimed = static_cast<bool>(files.remove(Picks::ROM_READY));
  if (!there) return false;
  if (!claimed) return setError("The picked ROM could not be claimed. Reopen the picker and try again."), true;
  discardFile(Picks::ROM);
  dump.readable ? startData(dump) : setError("The selected file could not be read.");
  return true;
}

bool Roms::consumePickedRomError() {
  if (!Files::game().info(Picks::ROM)) return false;
  const Dump dump = examine(Picks::ROM);
  if (dump.edition && ready(dump.edition->id)) return false;
  discardFile(Picks::ROM);
  if (dump.readable)
    startData(dump);
  else
    setError("The picked file could not be read. Reopen the picker and choose the ROM with the Files (Documents) app.");
  return true;
}

void Roms::tellOfInbox() {
  static_cast<void>(Files::game().createFolder(ROM_INBOX));
  const std::string folder = Files::game().saveFolder();
  uses_.notices.tell(
      {true, Strings::get("Copy your .gb/.gbc into:") + "\n" +
                 Strings::get("%s/imports/\nDBI MTP → 1: SD Card/%simports/", folder, mtpHintPath(folder))});
}

void Roms::rescanAction(const EditionRecord& edition) {
  std::vector<std::string> paths = listFiles(ROM_INBOX, EXTENSIONS);
  std::ranges::copy(listFiles("", EXTENSIONS), std::back_inserter(paths));
  if (paths.empty()) return tellOfInbox();
  std::optional<Dump> junk;
  bool anotherEdition = false;
  for (const std::string& path : paths) {
    const Dump dump = examine(path);
    if (!dump.readable) return setError("The file could not be read: " + FilePicker::basename(path));
    if (dump.edition == &edition) return startData(dump);
    anotherEdition |= dump.edition != nullptr;
    if (!dump.edition && !junk) junk = dump;
  }
  if (junk && !anotherEdition) return startData(*junk);
  uses_.notices.tell(
      {false, Strings::get("No matching ROM found.") + " " +
                  Strings::get(
                      "This page takes %s alone. Other games in imports/ stay there: open their page, and scan again.",
                      edition.displayName)});
}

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
  std::ranges::sort(*baseRomScan_, std::greater());
}

// One file a frame.
void Roms::stepBaseRomScan() {
  if (!baseRomScan_ || working()) return;
  if (!baseRomScan_->empty()) {
    const Dump dump = examine(baseRomScan_->back());
    baseRomScan_->pop_back();
    if (uses_.games.offers(dump.edition) && !ready(dump.edition->id)) baseRoms_.emplace(dump.edition->id, dump.path);
  }
  if (baseRomScan_->empty() || baseRomScanSatisfied()) baseRomScan_.reset();
}

}  // namespace kirvane::launcher
