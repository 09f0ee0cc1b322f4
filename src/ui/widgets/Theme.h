#pragma once
#include "ui/widgets/TileBox.h"

namespace kirvane {

struct TextBoxGeometry {
  TileBox box{0, 12, 20, 6};
  int maxCols = 18;
};

struct TwoOptionBoxGeometry {
  TileBox box;
  int firstItem = 1;  // the row of the first label, counted from the top border

  TwoOptionBoxGeometry changedBy(const Table& record) const;
  Table record() const;  // as the option `box` of a choice box
};

// The glyphs and box sizes that all widgets share. A dataset restyles them through `field.theme`, a record with the
// names below and a `border` like the font's. Main thread only.
struct Theme {
  static int cursor, cursorHollow, moreArrow;  // codes for Font::drawCode
  static TextBoxGeometry textBox;
  static TwoOptionBoxGeometry choiceBox, trainerSwitchBox;

  // At each boot, after the font. What the dataset doesn't name goes back to the cartridge's own.
  static void load(const Table& data);
};

}  // namespace kirvane
