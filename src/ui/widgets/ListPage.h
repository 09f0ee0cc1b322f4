#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/widgets/TileBox.h"

namespace kirvane {

// How a page that is a list divides the screen: one frame with a title and rows, and hints at its foot. Rows in view
// count from 0. Its texts may have marks that the font lacks, such as those of ids.
struct ListPage {
  static constexpr TileBox FRAME{0, 0, TileBox::COLUMNS, TileBox::ROWS};
  static constexpr int FIRST_ROW = 24, ROW_HEIGHT = 16;
  static constexpr int ARROW_DROP = 2;  // how far the arrow to further rows keeps off the last one's digits
  static constexpr int COLUMNS = FRAME.tw - 2, ROW_COLUMNS = COLUMNS - 1;  // of a line, and of one beside the cursor

  static TileBox footerBox(const std::vector<std::string>& lines);  // as high as they ask
  static int rowsAbove(const std::string& footer);
  static constexpr int rowY(int row) { return FIRST_ROW + row * ROW_HEIGHT; }

  static void drawFrame(std::string_view title);
  static void drawRow(int row, const std::string& label, const std::string& right = "");
  static void drawCursor(int row);
  static void drawMore(int rows);  // below as many: there are others
  static void drawFooter(const std::vector<std::string>& lines);

  static std::string fitted(const std::string& label, double room);  // ends in a full stop where it had to be cut
};

}  // namespace kirvane
