#pragma once
#include <string>
#include <vector>

namespace kirvane {

class CodeEntry;

// How the link screens are drawn: black on white, a title at the top, hints on the bottom row. Texts come as the player
// reads them. Rows are of tiles.
struct LinkLook {
  static constexpr int FIRST_ROW = 5, HINT_ROW = 16;

  static void title(std::string_view text);             // begins the picture
  static void line(std::string_view text, double row);  // one tile in, or less where it would not fit
  static void centered(std::string_view text, double row);
  static void hint(std::string_view text) { line(text, HINT_ROW); }
  static void menu(const std::vector<std::string>& labels, int index);
  // With an arrow under the active slot. Without groups the slots stand apart; groups have a dot between them.
  static void entry(const CodeEntry& entry, size_t groupsOf = 0);
};

}  // namespace kirvane
