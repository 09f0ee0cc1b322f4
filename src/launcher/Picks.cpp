/*
 * Gets files from the player through whatever picker the system has, and passes them to one
 * Receiver, which must be set before anything can be delivered. A desktop dialog answers within
 * choose. The other pickers answer later: open keeps the request in pending_, and update either
 * queries the shell or, on a phone, looks into the save folder every half second. What goes to
 * receive is a shared PickedFile, whose release can remove a copy; while a staged one is held,
 * consume takes up nothing more.
 */
#include "launcher/Picks.h"

#include "base/text/WordList.h"
#include "carts/CartManifest.h"
#include "core/Strings.h"
#include "host/Files.h"
#include "host/system/FilePicker.h"
#include "host/system/NativeHost.h"

namespace kirvane::launcher {

namespace {

constexpr const char *PENDING_EXPORT = "pending_export.sav", *EXPORT_DONE = "export_done.flag";
constexpr const char *PICK_ERROR_FLAG = "pick_error.flag", *PICK_ERROR_TEXT = "pick_error.txt";
constexpr const char* PICK_COMPLETE = "pick_complete.flag";

// What the pickers need to know about a kind. Where dialog has no extensions, choose does not
// search the save folder and goes straight to the picker.
struct PickRoute {
  const char* bridgeKind;
  const char* stagedName;  // of a phone's copy
  const char* prompt;
  PickerKind dialog;
  const char* usbAdvice;
};

// In the order of Picks::Kind.
const PickRoute& routeOf(Picks::Kind kind) {
  static const PickRoute ROUTES[] = {
      {"rom", Picks::ROM},
      {"mod",
       "picked_mod.zip",
       Strings::source("Choose a mod .zip"),
       {.label = "Mod archive", .exts = {"zip"}, .copyName = "ostrevan_mod_pick.zip"},
       " Copy a mod .zip via USB."},
      {"mod",
       "picked_mod.zip",
       Strings::source("Choose a skin .zip or .deltaskin"),
       {.label = "Skin archive", .exts = {"zip", "deltaskin"}},
       " Copy a skin .zip via USB."},
      {"required_import", "picked_required_import.bin", Strings::source("Choose required mod file"), {}, ""},
      {"sav",
       "picked_save.sav",
       Strings::source("Choose a .sav save file"),
       {.label = "Game Boy save", .exts = {"sav"}, .copyName = "ostrevan_sav_pick.sav"},
       " Copy a .sav via USB."},
      {"", "", Strings::source("Choose a cart"), {"Cart", {CartManifest::FORMAT}}, ""}};
  return ROUTES[static_cast<size_t>(kind)];
}

// Reading a marker also removes it, so it counts once; one that can't be read still counts, with
// an empty text.
std::optional<std::string> takeMarker(const char* name) {
  if (!Files::game().info(name)) return std::nullopt;
  const std::string content = Files::game().read(name).valueOr("");
  discardFile(name);
  return content;
}

}  // namespace

// Among several dropped files, "is damaged" becomes "a.zip: is damaged"; a text that has the name
// already stays as it is.
std::string PickedFile::named(const std::string& said) const {
  const std::string name = FilePicker::basename(path);
  return !amongOthers || said.find(name) != std::string::npos ? said : name + ": " + said;
}

PickedFile::Held PickedFile::at(std::string path, std::function<void(bool)> retire) {
  auto file = std::make_shared<PickedFile>();
  file->path = std::move(path);
  file->retire = std::move(retire);
  return file;
}

Picks::Picks(Uses uses) : uses_(uses) {
  if (uses.traits.mobile) pickTimer_ = 0;  // the system may have restarted us while its picker was open
}

bool Picks::answersByQuery() const {
  return uses_.traits.nativePicker && nativeHost().getPickedFile;
}

bool Picks::pickerHasKind(const std::string& kind) {
  return nativeHost().pickFileKinds && listsWord(nativeHost().pickFileKinds(), kind);
}

bool Picks::open(Request request) {
  // Where no query answers, the ROM picker is asked for with an empty kind. A required import with
  // asRom goes by the kind "rom".
  const bool plainPicker = request.kind == Kind::rom && !answersByQuery();
  const char* kind = plainPicker ? "" : routeOf(request.asRom ? Kind::rom : request.kind).bridgeKind;
  const bool opened = nativeHost().pickFile && nativeHost().pickFile(kind, request.destination);
  pending_ = opened ? std::optional(std::move(request)) : std::nullopt;
  if (opened && uses_.traits.mobile) pickTimer_ = 0;
  return opened;
}

PickedFile::Held Picks::staged(const std::string& name, bool isOurCopy) {
  // Left in place it would win every later look, and the picker would never open again.
  const PickedFile::Held file = PickedFile::at(name, [skip = pickSkip_, name, isOurCopy](bool taken) {
    if (taken || isOurCopy)
      discardFile(name);
    else
      skip->insert(name);
  });
  // Held weakly: as long as a question keeps the file, consume must not find it a second time.
  inUse_ = file;
  return file;
}

void Picks::choose(Request request) {
  const PickRoute& route = routeOf(request.kind);
  const bool byStaging = uses_.traits.mobile && !answersByQuery();
  // A copy left by the picker comes first, then a loose file of the player's. With "my.zip" in the
  // folder a mod is received without a picker; if it is not taken it is skipped, and the next
  // choose opens one.
  if (byStaging && !route.dialog.exts.empty()) {
    if (Files::game().info(route.stagedName)) return receiver_->receive(request, staged(route.stagedName, true));
    for (const std::string& name : listFiles("", route.dialog.exts))
      if (!pickSkip_->contains(name) && name != PENDING_EXPORT) return receiver_->receive(request, staged(name, false));
  }
  if (byStaging || answersByQuery()) {
    if (!open(request)) receiver_->fail(request, std::string(NOT_OPENED) + (byStaging ? route.usbAdvice : ""));
  } else if (const auto choice = FilePicker::open(Strings::get(route.prompt), route.dialog); !choice) {
    receiver_->fail(request, Strings::get(NO_DIALOG));
  } else if (*choice) {
    // An empty inner value means that nothing was chosen, and then nothing is told.
    receiver_->receive(request, PickedFile::at(**choice));
  }
}

// The bytes must lie in the save folder before the picker opens, since createFile is pointed
// there. The callback waits for the done marker that consume finds.
bool Picks::saveAs(const std::string& name, std::string_view bytes, Action onSaved) {
  Files& files = Files::game();
  if (!nativeHost().createFile || !files.write(PENDING_EXPORT, bytes)) return false;
  if (!nativeHost().createFile(name, files.saveFolder())) return discardFile(PENDING_EXPORT), false;
  onSaved_ = std::move(onSaved);
  pickTimer_ = 0;
  return true;
}

void Picks::update(double seconds) {
  constexpr double POLL_SECONDS = 0.5;
  if (uses_.waits.any()) return;
  if (answersByQuery()) dispatchQuery();
  if (pickTimer_ && (*pickTimer_ += seconds) >= POLL_SECONDS) poll();
}

void Picks::dispatchQuery() {
  if (const auto path = nativeHost().getPickedFile()) {
    const Request request = takeRequest();
    // The copy of a ROM or a required import goes even when it was not taken, that of another kind
    // only when it was. A lost request counts as a ROM.
    const bool always = request.kind == Kind::rom || request.kind == Kind::requiredImport;
    const auto removeCopy = [path, always, isCopy = uses_.traits.baseRomDiscovery](bool taken) {
      if (isCopy && (taken || always)) std::remove(path->c_str());
    };
    receiver_->receive(request, PickedFile::at(*path, removeCopy));
  } else if (const auto error = nativeHost().getPickError ? nativeHost().getPickError() : std::nullopt) {
    receiver_->fail(takeRequest(), *error);
  }
}

void Picks::poll() {
  pickTimer_ = 0;
  if (const auto text = takeMarker(PICK_ERROR_TEXT)) {
    receiver_->failToCopy(*text);
    pending_.reset();
    pickTimer_.reset();
    return;
  }
  // Watching goes on while a pick or an export is open: if an export ends during a pending mod
  // pick, the timer stays.
  if (consume() && !pending_ && !onSaved_) pickTimer_.reset();
}

bool Picks::consume() {
  if (!uses_.traits.mobile || uses_.waits.any() || !inUse_.expired()) return false;
  if (takeMarker(EXPORT_DONE)) {
    discardFile(PENDING_EXPORT);
    // Emptied before the call, so that a new saveAs from inside it keeps its own callback.
    if (const Action tell = std::exchange(onSaved_, {})) tell();
    return true;
  }
  if (consumePickError()) return true;
  // Android writes its marker only once the copy is whole.
  if (uses_.traits.android() && awaits(Kind::rom) && Files::game().info(ROM) && !Files::game().info(ROM_READY))
    return false;
  // Comes before receiveRom, since with asRom the import arrives under the ROM's name and would be
  // taken for a game.
  if (consumeRequiredImport()) return true;
  if (receiver_->receiveRom(true)) return pending_.reset(), true;
  // Only the picker's own copy counts here, or a stray archive would be installed each time the focus comes back.
  if (const char* archive = routeOf(Kind::mod).stagedName; Files::game().info(archive)) {
    // Mods and skins share one staged name, so the request alone tells them apart; without one it
    // is a mod.
    receiver_->receive({takeRequest().kind == Kind::skin ? Kind::skin : Kind::mod}, staged(archive, true));
    return true;
  }
  if (const char* save = routeOf(Kind::sav).stagedName; Files::game().info(save)) {
    receiver_->receive({.kind = Kind::sav, .edition = takeRequest().edition}, staged(save, true));
    return true;
  }
  // Noted beforehand, as the file may be gone afterwards. A ROM that the picker did not leave
  // keeps the request open.
  const bool picked = Files::game().info(ROM).has_value();
  if (!receiver_->receiveRom(false)) return false;
  if (picked) pending_.reset();
  return true;
}

// The path in the flag can name the kind when the request is lost: "picked_save.sav" gives a save.
// Against a pending skin "picked_mod.zip" changes nothing, since both kinds use that name.
bool Picks::consumePickError() {
  const auto destination = takeMarker(PICK_ERROR_FLAG);
  if (!destination) return false;
  const auto names = [&](const char* part) { return destination->find(part) != std::string::npos; };
  Request request = takeRequest();
  if (names("picked_required_import") || names("picked_stadium") || names("/baseroms/") || names("\\baseroms\\"))
    request.kind = Kind::requiredImport;
  else if (request.kind != Kind::requiredImport && request.kind != Kind::skin)
    request.kind = names("picked_mod") ? Kind::mod : names("picked_save") ? Kind::sav : Kind::rom;
  receiver_->fail(request,
                  "Could not read the picked file. Reopen the picker and choose it with the Files (Documents) app, or "
                  "copy it into: " +
                      Files::game().saveFolder());
  return true;
}

bool Picks::consumeRequiredImport() {
  if (const auto marker = takeMarker(PICK_COMPLETE)) {
    receiver_->receiveCopied(takeRequest(), *marker);
    return true;
  }
  const bool asked = awaits(Kind::requiredImport);
  for (const char* name : {routeOf(Kind::requiredImport).stagedName, "picked_stadium.z64", ROM}) {
    // The ROM's name counts only for a pending import with asRom; otherwise that file is left for
    // receiveRom.
    if (!Files::game().info(name) || (name == ROM && !(asked && pending_->asRom))) continue;
    const PickedFile::Held file = staged(name, true);
    if (name == ROM) discardFile(ROM_READY);
    // Without a request nobody else holds the file, so the return removes the copy.
    if (asked)
      receiver_->receive(takeRequest(), file);
    else
      receiver_->fail({.kind = Kind::mod}, "A picked dependency file had no pending mod request and was discarded.");
    return true;
  }
  return false;
}

}  // namespace kirvane::launcher
