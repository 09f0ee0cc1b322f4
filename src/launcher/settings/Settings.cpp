/*
 * Runs the settings dialog and the safe mode switch. open() puts together option rows, tools and
 * the reset button, then starts the mod schemas, whose rows join later through update(). A step, a
 * button or a committed text ends in settle(), which reports the write and reloads the options
 * that the rows display. The dialog counts as open while it has rows, so close() works by clearing
 * them.
 */
#include "launcher/settings/Settings.h"

#include "core/Strings.h"
#include "host/Environment.h"
#include "save/OptionsFile.h"

namespace kirvane::launcher {

Result<void> changeOptions(const std::function<bool(Options)>& edit) {
  const Options options = OptionsFile().load();
  return edit(options) ? OptionsFile().save(options) : Result<void>();
}

void Settings::open() {
  const EditionRecord* edition = uses_.tabs.edition();
  const int generation = edition ? edition->generation : 1;
  rows_ = optionRows(generation);
  for (const Tool& tool : tools_) {
    // Closes first, which destroys the row this came from; run() calls a copy of the row, and
    // `open` is a copy too.
    const auto handOver = [this, open = tool.open] {
      close();
      open(uses_.tabs.game());
      return Result<void>();
    };
    rows_.push_back({.label = Strings::get(tool.label), .action = handOver, .actionLabel = Strings::get(tool.verb)});
  }
  const auto resetRebinds = [](Options options) {
    options.set("bindings"_n, {});
    if (Table touch = options.table("touchControls"_n); !touch.absent()) touch.set("layouts"_n, {});
    return true;
  };
  if (generation == 1)
    rows_.push_back({.label = Strings::get("RESET REBINDS"),
                     .action = [=] { return changeOptions(resetRebinds); },
                     .actionLabel = Strings::get("Reset"),
                     .danger = true});
  if (!safeModeEnabled()) modRows_.begin();
  const Value page(environment("OSTREVAN_LAUNCHER_SETTINGS_PAGE").value_or(""));
  uses_.pages.emplace("settings", Value(page.numeric().value_or(1)).integer(1));
  settle({});
}

void Settings::close() {
  rows_.clear();
  modRows_.giveUp();
}

// Reloads after a failed write as well, so the rows fall back to what the file holds.
void Settings::settle(const Result<void>& written) {
  uses_.notices.tell(Notices::SETTINGS, Notice::ofWrite(written));
  shown_ = OptionsFile().load();
}

void Settings::step(size_t row, int direction) {
  if (row < rows_.size()) settle(rows_[row].step(direction));
}

void Settings::run(size_t row) {
  if (row < rows_.size()) settle(SettingsRow(rows_[row]).action());  // a copy, since it may close the dialog
}

void Settings::edit(size_t index) {
  if (index >= rows_.size()) return;
  const SettingsRow& row = rows_[index];
  // setText is copied, as the rows may be gone by the time the text is committed. settle() reports
  // a failure, so the text entry itself is told of success.
  const auto commit = [this, setText = row.setText](const std::string& text) {
    settle(setText(text));
    return Result<void>();
  };
  uses_.text.ask({.key = "settext", .title = row.label, .text = valueOf(row), .cap = row.maxLen, .commit = commit});
}

bool Settings::safeModeEnabled() {
  if (!safeMode_) safeMode_ = OptionsFile().load().isSafeMode();
  return *safeMode_;
}

void Settings::toggleSafeMode() {
  uses_.notices.tell(Notices::BUG, Notice::ofWrite(changeOptions([](Options options) {
                       options.setSafeMode(!options.isSafeMode());
                       return true;
                     })));
  // Forgets the cached answer instead of flipping it: if the write failed, the next question reads
  // the unchanged file.
  safeMode_.reset();
  uses_.notices.end(Notices::MODS);
  uses_.modChanges.note();
}

}  // namespace kirvane::launcher
