/*
 * Draws a summary of a save in a box: a label on the left and its value on the right of each line.
 */
#include "ui/gen2/system/SaveCard.h"

#include "core/Strings.h"
#include "save/gen2/SaveFile.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

void drawSaveCard(const Save& save, int tx, int ty) {
  constexpr int WIDTH = 14, HEIGHT = 10;
  const SaveSummary summary = SaveSummary::of(save);
  // The labels are kept in their source form and translated when printed.
  const std::pair<const char*, std::string> lines[] = {
      {Strings::source("NAME"), summary.name},
      {Strings::source("BADGES"), std::to_string(summary.badges)},
      {Strings::source("VOSKDEX"), std::to_string(summary.caught)},
      {Strings::source("TIME"), formatText("%d:%02d", summary.hours, summary.minutes)}};
  Chrome::box(tx, ty, WIDTH, HEIGHT);
  for (const auto& [label, value] : lines) {
    // Moved on before printing, which leaves the border and a blank line on top: from ty 0 the
    // lines are 2, 4, 6 and 8.
    ty += 2;
    Chrome::print(Strings::get(label), tx + 1, ty);
    Chrome::printRight(value, tx + WIDTH - 1, ty);
  }
}

}  // namespace kirvane::gen2
