#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// Turns levels into experience and back, as the dataset has it: mods bring curves of their own. An unknown one counts
// as MEDIUM_FAST, with one warning.
class Growth {
 public:
  Growth(const Table& data, std::string rate) : rates_(data.table("growth_rates"_n)), rate_(std::move(rate)) {}
  Growth(const Table& data, const Species& species) : Growth(data, species.growthRate()) {}

  int expFor(int level) const;
  int levelFor(int exp, int cap = Monster::HIGHEST_LEVEL) const;
  static Table curves();  // the built-in ones as records of `growth_rates`, by their names

 private:
  Table rates_;
  std::string rate_;
};

}  // namespace kirvane
