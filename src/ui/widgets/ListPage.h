#pragma once
#include <string>
#include <vector>

#include "ui/widgets/TileBox.h"

namespace kirvane {

// How a page that is a list divides the screen: one frame with a title and rows, over its foot a box for hints.
struct ListPage {
  static constexpr TileBox FRAME{0, 0, TileBox::COLUMNS, TileBox::ROWS};
  static constexpr int FIRST_ROW = 24, ROW_HEIGHT = 16;

  static TileBox footerBox(const std::vector<std::string>& lines);  // as high as they ask
  static int rowsAbove(const std::string& footer);
};

}  // namespace kirvane
