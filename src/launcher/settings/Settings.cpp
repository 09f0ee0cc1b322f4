#include "launcher/settings/Settings.h"

#include "core/Strings.h"
#include "host/Environment.h"
#include "launcher/Launcher.h"

namespace kirvane::launcher {

Result<void> changeOptions(const std::function<bool(Options)>& edit) {
  const Options options = OptionsFile().load();
  if (!edit(options)) return {};
  if (const auto saved = OptionsFile().save(options); !saved) return saved.failure();
  return {};
}

Notice unsavedNotice(const Result<void>& written) {
  return written ? Notice{} : Notice{false, Strings::get("That could not be saved: %s", written.message())};
}

void Settings::open() {
  const EditionRecord* edition = launcher_.shownEdition();
  const int generation = edition ? edition->generation : 1;
  rows_ = optionRows(generation);
  addToolRows();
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
  if (!safeModeEnabled()) std::ranges::move(modOptionRows(), std::back_inserter(rows_));
  const Value page(environment("OSTREVAN_LAUNCHER_SETTINGS_PAGE").value_or(""));
  launcher_.pages.emplace("settings", Value(page.numeric().value_or(1)).integer(1));
  settle({});
}

void Settings::addToolRows() {
  const LauncherHost& host = launcher_.host;
  const auto add = [&](const char* label, const char* verb, std::function<void(const EditionRecord&)> handOver) {
    const auto action = [this, handOver] {
      close();
      handOver(launcher_.currentGame());
      return Result<void>();
    };
    rows_.push_back({.label = Strings::get(label), .action = action, .actionLabel = Strings::get(verb)});
  };
  if (host.onEditTouchControls) add("TOUCH CONTROLS", "Edit", host.onEditTouchControls);
  if (host.onOpenSkinStudio)
    add("SKIN STUDIO", "Open", [&host](const EditionRecord& edition) { host.onOpenSkinStudio(edition, ""); });
}

void Settings::settle(const Result<void>& written) {
  notice = unsavedNotice(written);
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
  const auto commit = [this, setText = row.setText](const std::string& text) {
    settle(setText(text));
    return Result<void>();
  };
  launcher_.text.ask({.key = "settext", .title = row.label, .text = valueOf(row), .cap = row.maxLen, .commit = commit});
}

bool Settings::safeModeEnabled() {
  if (!safeMode_) safeMode_ = OptionsFile().load().isSafeMode();
  return *safeMode_;
}

void Settings::toggleSafeMode() {
  launcher_.issueNotice = unsavedNotice(changeOptions([](Options options) {
    options.setSafeMode(!options.isSafeMode());
    return true;
  }));
  safeMode_.reset();
  launcher_.releases.cancelLookups();
  launcher_.mods.notice = {};
  launcher_.mods.forget();
}

}  // namespace kirvane::launcher
