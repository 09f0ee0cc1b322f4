#pragma once
#include "base/Record.h"
#include "host/Geometry.h"

namespace kirvane {

// A background that the dataset lays out of the tiles of a sheet: {path, legend, rows}. Each row is a text with a
// letter for each tile, and the legend has the letters in the order of the sheet. What it lacks is left out.
class TilePlan : public Record {
 public:
  using Record::Record;
  void draw() const;  // from the corner of the screen
  void drawTile(char letter, Point at) const;
};

}  // namespace kirvane
