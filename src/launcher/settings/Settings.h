#pragma once
#include <algorithm>
#include <deque>

#include "launcher/Notices.h"
#include "launcher/Tabs.h"
#include "launcher/TextEntry.h"
#include "launcher/mods/ModChanges.h"
#include "mods/services/OptionSchema.h"
#include "save/Options.h"

namespace kirvane::launcher {

// One line of the settings: a caption when it has nothing to do, or else a stepper, a button or a text. Each change is
// given the options as the file has them at that moment.
struct SettingsRow {
  std::string label;
  std::function<std::string(const Options&)> value;
  std::function<Result<void>(int direction)> step;
  std::function<Result<void>()> action;
  std::string actionLabel;
  bool danger = false;
  std::function<Result<void>(const std::string&)> setText;
  size_t maxLen = 0;

  bool isCaption() const { return !step && !action && !setText; }
};

// Loads, edits and writes, so that nothing is undone that sync has written meanwhile. `edit` says whether to write.
Result<void> changeOptions(const std::function<bool(Options)>& edit);
std::vector<SettingsRow> optionRows(int generation);  // as that generation's own screens store them

// A caption and the rows of each mod that has a schema. They come when those have run.
class ModOptionRows {
 public:
  void begin();
  void giveUp() { waiting_.clear(); }
  std::vector<SettingsRow> arrived();  // since it was last asked

 private:
  struct Waiting {
    ModManifest manifest;
    OptionSchema schema;
  };
  std::deque<Waiting> waiting_;
};

// The gear's dialog, and safe mode. Both show what is stored, and say so when a write fails.
class Settings {
 public:
  // A tool of the shell's, which borrows the window.
  struct Tool {
    const char *label, *verb;
    std::function<void(const EditionRecord&)> open;
  };
  struct Uses {
    const Tabs& tabs;
    Notices& notices;
    TextEntry& text;
    Pages& pages;
    ModChanges& modChanges;
  };
  Settings(Uses uses, std::vector<Tool> tools) : uses_(uses), tools_(std::move(tools)) {}

  void open();
  void close();
  void update() { std::ranges::move(modRows_.arrived(), std::back_inserter(rows_)); }
  bool isOpen() const { return !rows_.empty(); }
  const std::vector<SettingsRow>& rows() const { return rows_; }
  std::string valueOf(const SettingsRow& row) const { return row.value ? row.value(shown_) : ""; }
  void step(size_t row, int direction);
  void run(size_t row);
  void edit(size_t row);

  bool safeModeEnabled();
  void toggleSafeMode();

 private:
  void settle(const Result<void>& written);

  Uses uses_;
  std::vector<Tool> tools_;  // those that there are
  std::vector<SettingsRow> rows_;
  ModOptionRows modRows_;
  Options shown_;
  std::optional<bool> safeMode_;
};

}  // namespace kirvane::launcher
