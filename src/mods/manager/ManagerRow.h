#pragma once
#include <functional>
#include <string>
#include <vector>

namespace kirvane {

// A row of one of the manager's pages. It says itself what each button does on it.
struct ManagerRow {
  std::string label;
  std::function<void()> onA = {}, onSelect = {}, onStart = {};
  std::string mark = {};  // at the row's end
  bool header = false;    // drawn, but never focused
};
using ManagerRows = std::vector<ManagerRow>;

}  // namespace kirvane
