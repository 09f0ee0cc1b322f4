#include "core/Strings.h"
#include "launcher/settings/Settings.h"
#include "save/Setting.h"
#include "save/gen2/OptionsBlock.h"

namespace kirvane::launcher {

namespace {

using Rows = std::vector<const Setting*>;

void moveBehind(Rows& rows, std::string_view moved, std::string_view other) {
  const auto from = std::ranges::find_if(rows, [&](const Setting* row) { return row->is(moved); });
  const auto to = std::ranges::find_if(rows, [&](const Setting* row) { return row->is(other); });
  if (from < to) std::rotate(from, from + 1, to + 1);
}

Rows rowsOf(int generation) {
  Rows rows;
  for (const Setting& setting : Setting::all())
    if (setting.places & (generation == 2 ? Setting::LAUNCHER_2 : Setting::LAUNCHER_1) && setting.isOffered())
      rows.push_back(&setting);
  if (generation == 2) {  // where they have always stood here
    moveBehind(rows, "speed", "color");
    moveBehind(rows, "battleBg", "fpsCap");
  }
  return rows;
}

}  // namespace

std::vector<SettingsRow> optionRows(int generation) {
  std::vector<SettingsRow> rows{{Strings::get("OPTIONS")}};
  for (const Setting* setting : rowsOf(generation)) {
    const bool inBlock = generation == 2 && !(setting->places & Setting::SHARED);
    const auto own = [=](Table options) { return inBlock ? options.ensure(gen2::OptionsBlock::OPTIONS_KEY) : options; };
    const auto step = [=](int direction) {
      return changeOptions([&](const Options& options) { return setting->stepIn(own(options), direction); });
    };
    rows.push_back({.label = Strings::get(setting->label),
                    .value = [=](const Options& options) { return setting->shownIn(own(options)); },
                    .step = step});
  }
  return rows;
}

}  // namespace kirvane::launcher
