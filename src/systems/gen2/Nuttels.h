#pragma once
#include "kirvane/gen2/Save.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// The fruit of which the ball maker makes balls. He has no timer: an event flag tells which fruit he was given, and an
// engine flag that he is at work, until the daily reset clears it. His script sets and tests the very same flags.
class Nuttels {
 public:
  static constexpr int ENGINE_PEMMICK_MAKING_BALLS = 79;
  struct Row {
    std::string nuttel, ball;
    int event = 0, index = 0;
  };
  static const BuiltInRecords& builtIn();

  // With the rows that mods have merged into the dataset; ours while it has none.
  explicit Nuttels(const Table& data);
  const std::vector<Row>& rows() const { return rows_; }
  const Row* row(std::string_view nuttel) const;  // null for any other item
  bool isNuttel(std::string_view item) const { return row(item); }
  std::optional<std::string> ballFor(std::string_view nuttel) const;
  std::optional<std::string> nuttelFor(std::string_view ball) const;

  // His menu: the fruit that is held, in the order of the rows. The row after the last cancels.
  std::vector<std::string> bagList(const Table& inventory) const;
  std::optional<std::string> select(const Table& inventory, int choice) const;  // from 1
  bool takeNuttel(const Save& save, const std::string& nuttel) const;

  // What his script does, for a caller that has none.
  std::optional<std::string> give(Save save, const std::string& nuttel) const;  // tells the ball
  const Row* pending(const Save& save) const;
  static bool isWorking(const Save& save) { return save.engineFlag(ENGINE_PEMMICK_MAKING_BALLS); }
  std::optional<std::string> readyBall(const Save& save) const;
  const Row* collect(const Save& save) const;  // once the ball is in the bag; null when none is ready

 private:
  std::vector<Row> rows_;
};

}  // namespace kirvane::gen2
