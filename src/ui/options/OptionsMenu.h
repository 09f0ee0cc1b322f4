#pragma once
#include "ui/widgets/OptionRows.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

struct ScrollMetrics;

// The settings, each written to the options file as it changes. `rows` is the flat list as "ui.options.rows" has left
// it; `view` is what is shown of it, with most rows folded into groups. A group's page is this same screen, made with
// the option `rows`. It leaves the stack, then calls `onCancel`.
class OptionsMenu : public Widget {
 public:
  OptionsMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override { return pageColors(game); }

  // Puts the cursor on a row, opening its group first. Gives the screen that shows it; absent for an unknown id.
  Table focusRow(const std::string& id);

  // For a headset's pointer.
  ScrollMetrics scrollMetrics() const;
  void scrollTo(int offset);
  bool onVRPointer(double x, double y);
  bool onVRPointerClick(double x, double y);

 private:
  static const ObjectClass& type();
  ListOf<OptionRow> view() const { return ListOf<OptionRow>(get("view"_n)); }
  int index() const { return rowNumber(get("index"_n), 1); }
  int scroll() const { return rowNumber(get("scroll"_n), 0); }
  int backLine() const { return view().length() + 1; }
  void moveTo(int position);
  void operate(int direction, bool confirms);
  void close();
};

}  // namespace kirvane
