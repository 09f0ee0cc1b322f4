/*
 * Builds the built-in option rows for one generation: a caption, then a row for each setting that
 * belongs there and is on offer.
 */
#include "core/Strings.h"
#include "launcher/settings/Settings.h"
#include "save/Setting.h"
#include "save/gen2/OptionsBlock.h"

namespace kirvane::launcher {

std::vector<SettingsRow> optionRows(int generation) {
  std::vector<SettingsRow> rows{{Strings::get("OPTIONS")}};
  for (const Setting& setting : Setting::all()) {
    if (!(setting.places & (generation == 2 ? Setting::LAUNCHER_2 : Setting::LAUNCHER_1)) || !setting.isOffered())
      continue;
    // In generation 2, settings not marked as shared live in a nested block, so own() points both
    // reads and steps there.
    const bool inBlock = generation == 2 && !(setting.places & Setting::SHARED);
    const auto own = [=](Table options) { return inBlock ? options.ensure(gen2::OptionsBlock::OPTIONS_KEY) : options; };
    const auto step = [=, &setting](int direction) {
      return changeOptions([&](const Options& options) { return setting.stepIn(own(options), direction); });
    };
    // The rows keep references to the settings, which must outlive them.
    rows.push_back({.label = Strings::get(setting.label),
                    .value = [=, &setting](const Options& options) { return setting.shownIn(own(options)); },
                    .step = step});
  }
  return rows;
}

}  // namespace kirvane::launcher
