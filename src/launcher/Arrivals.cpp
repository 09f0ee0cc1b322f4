#include "launcher/Arrivals.h"

namespace kirvane::launcher {

void Arrivals::drop(const std::string& path) {
  if (dropped_.empty()) uses_.notices.end();
  dropped_.push_back(path);
}

void Arrivals::update() {
  while (!dropped_.empty() && !uses_.waits.any()) {
    const std::string path = dropped_.front();
    dropped_.pop_front();
    take(path);
  }
}

void Arrivals::take(const std::string& path) {
  const bool isSkin =
      hasExtension(path, {"deltaskin"}) || (uses_.tabs.shown() == "skins" && hasExtension(path, {"zip", "cfg"}));
  const auto as = [&](Picks::Kind kind) { receive({kind}, PickedFile::at(path)); };
  if (isSkin) return as(Picks::Kind::skin);
  if (hasExtension(path, {"zip"})) return as(Picks::Kind::mod);
  if (hasExtension(path, {"sav"})) return as(Picks::Kind::sav);
  uses_.roms.startDropped(path);
}

void Arrivals::receive(const Picks::Request& request, const PickedFile::Held& file) {
  switch (request.kind) {
    case Picks::Kind::rom:
      return uses_.roms.startPath(file->path);
    case Picks::Kind::mod:
      return uses_.mods.installMod(*file);
    case Picks::Kind::skin:
      return uses_.skins.installSkinZip(*file);
    case Picks::Kind::sav:  // such a file doesn't tell its edition
      return uses_.battery.importSave(request.edition.empty() ? uses_.tabs.game().id : request.edition, file);
    case Picks::Kind::requiredImport:
      return uses_.imports.importRequiredSource(request.modId, request.importId, file);
  }
}

void Arrivals::receiveCopied(const Picks::Request& request, const std::string& marker) {
  uses_.imports.finishDirectRequiredImport(marker, request.modId, request.importId);
}

bool Arrivals::receiveRom(bool justPicked) {
  if (justPicked) return uses_.roms.consumeExplicitPickedRom();
  return !uses_.roms.allReady() && uses_.roms.consumePendingRom();
}

}  // namespace kirvane::launcher
