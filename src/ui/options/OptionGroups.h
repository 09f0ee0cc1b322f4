#pragma once
#include <optional>
#include <string>

#include "base/Value.h"

namespace kirvane {

class Game;

// Keeps the top level of the options short: rows with a known id, a mod's too, go onto the page of their group.
struct OptionGroups {
  using OpenPage = void (*)(Game& game, const Table& members);
  // The top level: one row for each group that has members, and the rows of none.
  static Table fold(const Table& rows, OpenPage open);
  static std::optional<std::string> groupOf(const std::string& rowId);
};

}  // namespace kirvane
