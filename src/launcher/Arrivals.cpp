#include "launcher/Arrivals.h"

#include "host/system/FilePicker.h"

namespace kirvane::launcher {

constexpr char FOLDER_END = '/';

static std::string stemOf(const std::string& path) {
  const std::string name = FilePicker::basename(path);
  return name.substr(0, name.rfind('.'));
}

void Arrivals::drop(const std::string& path) {
  if (dropped_.empty()) {
    uses_.notices.end();
    dumps_.clear();
    droppedOn_ = uses_.tabs.shown();
    game_ = uses_.tabs.game().id;
  }
  // A game comes before what is for it.
  const auto isDump = [](const std::string& one) { return hasExtension(one, Roms::EXTENSIONS); };
  dropped_.insert(isDump(path) ? std::ranges::find_if_not(dropped_, isDump) : dropped_.end(), path);
}

void Arrivals::dropFolder(const std::string& path) {
  drop(path + FOLDER_END);
}

void Arrivals::update() {
  while (!dropped_.empty() && !uses_.waits.any()) {
    const std::string path = dropped_.front();
    dropped_.pop_front();
    take(path);
  }
}

void Arrivals::take(const std::string& path) {
  if (path.ends_with(FOLDER_END))
    return uses_.notices.tell({false, Strings::get("%s is a folder. Drop the files themselves.",
                                                   FilePicker::basename(path.substr(0, path.size() - 1)))});
  const PickedFile::Held file = PickedFile::at(path);
  const auto as = [&](Picks::Kind kind) { receive({.kind = kind}, file); };
  if (uses_.mods.row(uses_.imports.shownMod)) return uses_.imports.importDropped(file);
  if (hasExtension(path, {"deltaskin"}) || (droppedOn_ == "skins" && hasExtension(path, {"zip", "cfg"})))
    return as(Picks::Kind::skin);
  if (hasExtension(path, {"zip"})) return as(Picks::Kind::mod);
  if (hasExtension(path, {CartManifest::FORMAT})) return as(Picks::Kind::cart);
  if (hasExtension(path, {"sav"})) return receive({.kind = Picks::Kind::sav, .edition = gameOf(path)}, file);
  as(Picks::Kind::rom);
  if (uses_.waits.any()) dumps_[stemOf(path)] = uses_.roms.card().edition->id;
}

// A battery save doesn't tell. Emulators name it like the dump, which may have come along.
std::string Arrivals::gameOf(const std::string& save) const {
  if (const auto dump = dumps_.find(stemOf(save)); dump != dumps_.end()) return dump->second;
  return dumps_.size() == 1 ? dumps_.begin()->second : game_;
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
      return uses_.battery.importSave(request.edition.empty() ? uses_.tabs.game().id : request.edition, file);
    case Picks::Kind::cart:
      return uses_.carts.importCart(file);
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
