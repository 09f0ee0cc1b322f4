#pragma once
#include <functional>
#include <string>
#include <vector>

namespace kirvane {

// A row of one of the manager's pages. It says itself what each button does on it.
struct ManagerRow {
  static constexpr int COLUMNS = 15;  // of a label
  std::string label;
  std::function<void()> onA = {}, onSelect = {}, onStart = {};
  std::string glyph = {};  // a mark before the label
  bool header = false;     // drawn, but never focused
};
using ManagerRows = std::vector<ManagerRow>;

}  // namespace kirvane
