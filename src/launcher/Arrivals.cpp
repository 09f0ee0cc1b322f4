/*
 * Sorts incoming files, dropped or picked, to the part of the launcher that handles their kind.
 * Dropped paths queue up in drop, and update hands them to take one at a time while nothing is
 * being waited for. take judges a file by the page and its ending, and sends skins, mods, carts
 * and saves through receive, the same switch that serves picked files. fail mirrors that switch
 * for requests that went wrong.
 */
#include "launcher/Arrivals.h"

namespace kirvane::launcher {

void Arrivals::drop(const std::string& path) {
  if (dropped_.empty()) {
    uses_.notices.beginStep();
    droppedOn_ = uses_.tabs.shown();
    several_ = false;
  }
  // Nothing is queued at the first path of a batch, so this turns true from the second on. It has
  // to be read before the insert below.
  several_ |= !dropped_.empty();
  // A game comes before what is for it.
  const auto isDump = [](const std::string& one) { return hasExtension(one, Roms::EXTENSIONS); };
  // Dumps go in front of the first path that isn't one and keep their own order: a mod, dump A and
  // dump B are taken as A, B, mod.
  dropped_.insert(isDump(path) ? std::ranges::find_if_not(dropped_, isDump) : dropped_.end(), path);
}

void Arrivals::update() {
  // take may start something that has to be waited for, so the condition is tested again before
  // each file.
  while (!dropped_.empty() && !uses_.waits.any()) {
    const std::string path = dropped_.front();
    dropped_.pop_front();
    take(path);
  }
}

void Arrivals::take(const std::string& path) {
  const PickedFile::Held file = PickedFile::at(path);
  file->amongOthers = several_;
  const auto as = [&](Picks::Kind kind) { receive({.kind = kind}, file); };
  if (uses_.mods.row(uses_.imports.shownMod)) return uses_.imports.importDropped(file);
  // This has to come before the general zip test: a zip dropped on the skins tab is a skin,
  // elsewhere a mod.
  if (hasExtension(path, {"deltaskin"}) || (droppedOn_ == "skins" && hasExtension(path, {"zip", "cfg"})))
    return as(Picks::Kind::skin);
  if (hasExtension(path, {"zip"})) return as(Picks::Kind::mod);
  if (hasExtension(path, {CartManifest::FORMAT})) return as(Picks::Kind::cart);
  if (hasExtension(path, {"sav"})) return as(Picks::Kind::sav);
  uses_.roms.startDropped(*file);
}

// A battery save doesn't tell which edition it is for.
std::string Arrivals::editionOf(const Picks::Request& request) const {
  if (!request.edition.empty()) return request.edition;
  return uses_.tabs.edition() ? uses_.tabs.shown() : "oxa";
}

void Arrivals::receive(const Picks::Request& request, const PickedFile::Held& file) {
  switch (request.kind) {
    case Picks::Kind::rom:
      return uses_.roms.startPath(file->path);
    case Picks::Kind::mod:
      return uses_.mods.installMod(*file);
    case Picks::Kind::skin:
      return uses_.skins.installSkinZip(*file);
    case Picks::Kind::sav:
      return uses_.battery.importSave(editionOf(request), file);
    case Picks::Kind::cart:
      return uses_.carts.importCart(file);
    case Picks::Kind::requiredImport:
      return uses_.imports.importRequiredSource(request.modId, request.importId, file);
  }
}

void Arrivals::fail(const Picks::Request& request, const std::string& why) {
  switch (request.kind) {
    case Picks::Kind::rom:
      return uses_.roms.setError(why);
    case Picks::Kind::mod:
      return uses_.notices.tell(Notices::MODS, {false, why});
    case Picks::Kind::skin:
      return uses_.notices.tell(Notices::SKINS, {false, why});
    case Picks::Kind::sav:
      return uses_.notices.tell(Notices::slots(editionOf(request)), {false, why});
    case Picks::Kind::cart:
      return uses_.carts.tellWhereToDrop();
    case Picks::Kind::requiredImport:
      return uses_.imports.reject(request.modId, request.importId, why);
  }
}

void Arrivals::failToCopy(const std::string& why) {
  uses_.notices.tell(Notices::MODS, {false, why});
  uses_.roms.setHint("File import failed:", why);
}

void Arrivals::receiveCopied(const Picks::Request& request, const std::string& marker) {
  uses_.imports.finishDirectRequiredImport(marker, request.modId, request.importId);
}

bool Arrivals::receiveRom(bool justPicked) {
  if (justPicked) return uses_.roms.consumeExplicitPickedRom();
  // While every ROM is ready, the short circuit leaves a pending one unconsumed.
  return !uses_.roms.allReady() && uses_.roms.consumePendingRom();
}

}  // namespace kirvane::launcher
