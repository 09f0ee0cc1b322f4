/*
 * Keeps the list of installed skins and the one in use, and carries out installing, choosing,
 * deleting and exporting. The list is built on first demand and dropped by reload(), which also
 * reads the active skin anew from the options. Both ways of installing meet in install(), which
 * returns its outcome as a notice rather than telling it, so that each caller can word it.
 * Choosing goes through storeActive(), which writes the options before it changes its own state.
 */
#include "launcher/skins/SkinShelf.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "host/Files.h"
#include "host/system/Desktop.h"
#include "input/skins/SkinLibrary.h"
#include "input/skins/SkinZip.h"
#include "input/touch/PadLayout.h"
#include "save/OptionsFile.h"

namespace kirvane::launcher {

std::string SkinRow::title() const {
  const bool named = skin && skin->format != SkinFormat::retroarch;  // an overlay has only its pages' names
  return named ? skin->name : id;
}

std::pair<std::string, std::string> SkinShelf::wrapSkinPayload(const std::string& name, std::string data) {
  if (!hasExtension(name, {"cfg"})) return {name, std::move(data)};
  if (!data.starts_with("PK")) data = SkinZip::encode({{"overlay.cfg", data}});
  return {name.substr(0, name.rfind('.')) + ".zip", std::move(data)};
}

std::string SkinShelf::missingNote(const SkinArchives::Written& written) {
  return written.missing.empty() ? "" : formatText(" (%d image(s) missing)", written.missing.size());
}

bool SkinShelf::fail(std::string text) {
  tell_({false, std::move(text)});
  return false;
}

void SkinShelf::reload() {
  const auto config = TouchControlsConfig::normalizeConfig(OptionsFile().load().get(TouchControlsConfig::KEY));
  active_ = config.enabled ? config.skin : "";
  // References handed out by rows() end here.
  rows_.reset();
}

// Made only when they are asked for: the panel shows none, and each holds its pictures.
const std::vector<SkinRow>& SkinShelf::rows() {
  if (rows_) return *rows_;
  rows_.emplace();
  for (const SkinListEntry& entry : SkinLibrary::list()) {
    // A skin that fails to load keeps its row, with no record and the reason in its error.
    auto skin = SkinLibrary::load(entry.root, entry.id);
    rows_->push_back(
        {entry.id, entry.source, skin ? std::make_shared<SkinRecord>(std::move(*skin)) : nullptr, skin.message()});
  }
  return *rows_;
}

bool SkinShelf::storeActive(const std::string& id, const std::string& success) {
  Options options = OptionsFile().load();
  // An empty id takes the skin out but still enables the pad, which then means the built-in one.
  with(options.ensure(TouchControlsConfig::KEY), {{"enabled"_n, true}, {"skin"_n, orAbsent(id)}});
  const auto saved = OptionsFile().save(options);
  if (!saved) return fail(Strings::get("Could not save the options: %s", saved.message()));
  active_ = id;
  tell_({true, success});
  return true;
}

bool SkinShelf::useSkin(const std::string& id) {
  return storeActive(id, "Now using " + (id.empty() ? "the built-in pad" : id));
}

void SkinShelf::disableSkins() {
  storeActive("", "Skins are off. Mobile will use the built-in pad when needed.");
}

bool SkinShelf::installFile(const PickedFile& file) {
  auto data = Files::game().read(file.path, LARGEST_ARCHIVE);
  // A path that the game's own files can't give is tried as one on the machine; if both fail, the
  // second reason is the one told.
  if (!data) data = readMachineFile(file.path, LARGEST_ARCHIVE);
  if (!data) return fail(file.named("Could not read the skin archive: " + data.message()));
  const Notice outcome = install(file.path, std::move(*data));
  tell_(outcome.ok ? outcome : Notice{false, file.named(outcome.text)});
  return outcome.ok;
}

bool SkinShelf::installSkinData(const std::string& name, std::string data) {
  const Notice outcome = install(name, std::move(data));
  tell_(outcome);
  return outcome.ok;
}

Notice SkinShelf::install(const std::string& name, std::string data) {
  if (data.empty()) return {false, Strings::get("The skin file was empty.")};
  const auto [archiveName, archive] = wrapSkinPayload(name, std::move(data));
  const auto installed = SkinArchives::installArchive(archiveName, archive);
  // Comes before the checks, so the list is fresh even if the import went wrong partway.
  reload();
  if (!installed) return {false, "Import failed: " + installed.message()};
  if (!installed->fault.empty()) return {false, "Import failed: " + installed->fault};
  return {true, "Imported " + installed->id + (installed->warnings.empty() ? "" : ": " + installed->warnings[0])};
}

void SkinShelf::remove(const std::string& id) {
  const auto removed = SkinArchives::remove(id);
  // The same id may still be found from another source; only when nothing is left under it does
  // the setting go back to the built-in pad.
  if (removed && id == active_ && !SkinLibrary::find(id)) storeActive("", "");
  reload();
  tell_(Notice::of(removed, Strings::get("Deleted %s", id)));
}

bool SkinShelf::exportSkin(const std::string& id, SkinFormat format) {
  const auto entry = SkinLibrary::find(id);
  if (!entry) return fail(Strings::get("That skin is gone."));
  const auto skin = SkinLibrary::load(entry->root, id);
  if (!skin) return fail(Strings::get("Could not read %s", id));
  const auto written = SkinArchives::exportAs(format, *skin);
  if (!written) return fail("Export failed: " + written.message());
  exported_ = true;
  tell_({true, Strings::get("Exported to %s", Files::game().saveFolder() + "/" + written->path) +
                   missingNote(*written) + (written->warnings.empty() ? "" : " " + written->warnings[0])});
  return true;
}

void SkinShelf::revealExport() const {
  openAddress(fileUrl(Files::game().saveFolder()));
}

}  // namespace kirvane::launcher
