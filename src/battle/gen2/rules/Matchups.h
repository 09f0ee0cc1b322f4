#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane::gen2 {

using TypeIds = std::vector<std::string>;
TypeIds typeIds(const Table& list);

// The rows of the type chart, read once: a trainer's choice walks them dozens of times. Multipliers are in tenths.
class Matchups {
 public:
  static constexpr int NEUTRAL = 10;
  explicit Matchups(const Table& rows = {});

  // Those of the rows that apply, in the chart's order. A row counts once, though both types be the same.
  std::vector<int> factors(std::string_view moveType, const TypeIds& defender) const;
  int multiplier(std::string_view moveType, const TypeIds& defender) const;
  Matchups without(const Matchups& pairs) const;
  Matchups withoutImmunities() const;
  Table list() const;  // a copy, for mods

 private:
  struct Row {
    std::string attacker, defender;
    int multiplier;
  };
  template <class Drop>
  Matchups dropping(Drop drop) const;
  std::shared_ptr<const std::vector<Row>> rows_;
};

}  // namespace kirvane::gen2
