#pragma once
#include <optional>
#include <string>

#include "base/Record.h"

namespace kirvane {

class Game;

// One setting: a record with id, label, and the functions value(game), step(game, direction) and activate(game), all
// optional. Which button does what is up to the screen that owns the rows.
class OptionRow : public Record {
 public:
  using Record::Record;

  std::optional<std::string> id() const { return optionalText("id"_n); }
  std::string label() const;
  std::string value(const Game& game) const;

  bool steps() const { return get("step"_n).kind() == Kind::function; }
  bool step(const Game& game, int direction) const;  // true when the setting has changed
  bool activates() const { return get("activate"_n).kind() == Kind::function; }
  void activate(const Game& game) const;
};

// Settings as four boxes over a fixed bottom line. The screen that shows them keeps the cursor and the scroll;
// `bottomRow` is the cursor's position on that line.
struct OptionRows {
  static constexpr int VISIBLE = 4;

  static int clampScroll(int index, int scroll, int total, std::optional<int> bottomRow = std::nullopt);
  static void draw(const Game& game, const Table& rows, int index, int scroll,
                   const std::optional<std::string>& bottomLabel = std::nullopt,
                   std::optional<int> bottomRow = std::nullopt);
};

}  // namespace kirvane
