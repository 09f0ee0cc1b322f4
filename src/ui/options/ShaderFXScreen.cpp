/*
 * Lists the presets for one slot between an OFF row and a download row, and acts on the row that
 * is chosen. entries_ holds the presets and each preset row carries a relPath, by which entryOf
 * leads back from the row to its entry. Choosing OFF or a converted preset stores the result and
 * closes, while converting and downloading leave the screen open. A download lives in download_
 * and is polled on each update until it ends or the screen exits.
 */
#include "ui/options/ShaderFXScreen.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "display/ShaderFX.h"
#include "display/shaders/ShaderBridge.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

constexpr const char* DOWNLOAD_RUNS = "...";

// Its place on the machine is none of a mod's business.
ListMenuItem presetRow(ListMenuItem row, const ShaderPresetEntry& entry) {
  // Also used to refill a row after a conversion, so every field is set each time; an empty
  // `right` takes CONVERT away again.
  with(row, {{"label"_n, Strings::get(entry.title())},
             {"entry"_n, Table::make({{"name"_n, entry.name}, {"relPath"_n, entry.relPath}})},
             {"muted"_n, !entry.converted},
             {"right"_n, entry.converted ? Value() : Strings::get("CONVERT")}});
  return row;
}

}  // namespace

ShaderFXScreen::ShaderFXScreen(Game& game, const std::string& slot)
    : ListMenu(game, slot == ShaderFX::SLOTS[1] ? Strings::source("SHADER FX 2") : Strings::source("SHADER FX"), {},
               Table::make({{"footer"_n, Strings::get("SELECT:EDIT PARAMS")}})),
      slot_(slot == ShaderFX::SLOTS[1]) {
  with(face(), {{"slot"_n, ShaderFX::SLOTS[slot_]},
                {"onChoose"_n, boundTo(*this, &ShaderFXScreen::choose)},
                {"onSelectKey"_n, boundTo(*this, &ShaderFXScreen::edit)}});
  // The rows and entries_ must exist before the active preset can be looked up among them.
  refresh();
  const ShaderPresetEntry* active = ShaderFX::activeEntry(ShaderFX::SLOTS[slot_]);
  const auto found = std::ranges::find(entries_, active ? active->name : "", &ShaderPresetEntry::name);
  // Rows count from 1 and OFF is the first, so entries_[0] is row 2. With no match the cursor
  // stays where it was.
  if (found != entries_.end()) set("index"_n, found - entries_.begin() + 2);
  set("scroll"_n, scrolledTo(index(), 0, rows()));
}

std::string ShaderFXScreen::slotLabel(std::string_view slot) {
  const ShaderPresetEntry* active = ShaderFX::activeEntry(slot);
  return Strings::get(active ? active->title() : Strings::source("OFF"));
}

void ShaderFXScreen::refresh() {
  entries_ = PresetLibrary::list();
  Table list = Table::list({ListMenuItem::make(Strings::get("OFF"))});
  for (const ShaderPresetEntry& entry : entries_) list.append(presetRow(ListMenuItem(Table::make()), entry));
  list.append(with(ListMenuItem::make(Strings::get("DOWNLOAD SHADERS")), {{"download"_n, true}}));
  // The new list may be shorter than the old one, so the cursor is pulled back to its last row.
  with(face(), {{"items"_n, list}, {"index"_n, std::min(index(), list.length())}});
}

// Null for OFF and for the download row, which carry no entry. The pointer leads into entries_ and
// is good only until refresh replaces that.
ShaderPresetEntry* ShaderFXScreen::entryOf(const ListMenuItem& row) {
  const auto found =
      std::ranges::find(entries_, row.table("entry"_n).get("relPath"_n).text(), &ShaderPresetEntry::relPath);
  return found == entries_.end() ? nullptr : &*found;
}

void ShaderFXScreen::choose(const ListMenuItem& row) {
  const std::string_view slot = ShaderFX::SLOTS[slot_];
  ShaderPresetEntry* entry = entryOf(row);
  // This comes before the test for a missing entry, because the download row has none either and
  // would otherwise switch the slot off.
  if (row.get("download"_n).truthy()) {
    // A second press while a download runs does nothing, so its id isn't overwritten.
    if (download_) return;
    download_ = PresetLibrary::downloadPresets();
    showOnDownloadRow(DOWNLOAD_RUNS);
  } else if (!entry) {
    ShaderFX::deactivate(slot);
    store({});
  } else if (!entry->converted) {
    convert(*entry, row);
  } else {
    const auto chosen = ShaderFX::convertAndActivate(slot, *entry, ShaderFX::overridesIn(game().options(), *entry));
    if (!chosen) Logger::error("ShaderFXScreen: %s failed: %s", entry->name, chosen.message());
    // If activation fails, the option is emptied rather than left naming a preset that didn't
    // start, and the screen closes all the same.
    store(chosen ? Value(entry->name) : Value());
  }
}

void ShaderFXScreen::convert(ShaderPresetEntry& entry, ListMenuItem row) {
  const Conversion conversion = ShaderBridge::shared().convert(entry);
  // The row is filled from the entry as the conversion leaves it. This must come before FAILED is
  // written, since presetRow sets the same field.
  presetRow(row, entry);
  if (conversion.done) return;
  Logger::error("ShaderFXScreen: convert failed for %s: %s", entry.name, conversion.done.message());
  row.right(Strings::get("FAILED"));
}

void ShaderFXScreen::store(const Value& name) {
  // Without options there is nothing to store, but the screen still closes.
  if (Table options = game().options(); !options.absent()) {
    options.set(Value(ShaderFX::OPTION_KEY[slot_]), name);
    game().writeOptions();
  }
  close();
}

void ShaderFXScreen::edit(const ListMenuItem& row) {
  const ShaderPresetEntry* entry = entryOf(row);
  // SELECT does nothing on OFF, on the download row, or on a preset that is not converted yet.
  if (entry && entry->converted) Screens::push(game(), "ShaderFXParamsScreen", {row.get("entry"_n)});
}

void ShaderFXScreen::showOnDownloadRow(const std::string& text) {
  for (ListMenuItem row : items())
    if (row.get("download"_n).truthy()) row.right(text);
}

void ShaderFXScreen::pollDownload() {
  const FetchJob job = Fetch::poll(*download_);
  // A progress of 0.5 shows as "... 50%"; at 0 there are only the dots.
  if (job.pending())
    return showOnDownloadRow(job.progress > 0 ? formatText("... %d%%", static_cast<int>(job.progress * 100))
                                              : DOWNLOAD_RUNS);
  // The job is over whatever its result, so its id is given up before the result is handled. That
  // lets the row start another download and keeps exit() from releasing it twice.
  Fetch::release(*std::exchange(download_, std::nullopt));
  if (!job.ok()) {
    Logger::error("ShaderFXScreen: buildbot download failed: %s", job.err);
    showOnDownloadRow(Strings::get("FAILED"));
  } else if (job.notModified) {
    Logger::info("ShaderFXScreen: buildbot presets already up to date");
    showOnDownloadRow(Strings::get("UP TO DATE"));
  } else if (const auto copied = PresetLibrary::installDownloaded()) {
    Logger::info("ShaderFXScreen: buildbot install copied %d files", *copied);
    // The rebuilt list has the new presets, and its fresh download row no longer shows progress.
    refresh();
  } else {
    Logger::error("ShaderFXScreen: buildbot install failed: %s", copied.message());
    showOnDownloadRow(Strings::get("FAILED"));
  }
}

void ShaderFXScreen::update(double seconds) {
  if (download_) pollDownload();
  ListMenu::update(seconds);
}

void ShaderFXScreen::exit() {
  if (!download_) return;
  // Cancelling needs the id, so it comes before the release that gives it up.
  Fetch::cancel(*download_);
  Fetch::release(*std::exchange(download_, std::nullopt));
}

}  // namespace kirvane
