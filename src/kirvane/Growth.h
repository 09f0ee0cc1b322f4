#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// How much experience a level takes. `rates` is the dataset's `growth_rates`, in which mods bring curves of their own;
// without it only the six built-in ones are known. An unknown curve counts as MEDIUM_FAST, with one warning.
struct Growth {
  static int expForLevel(const std::string& growthRate, int level, const Table& rates = {});
  static int levelForExp(const std::string& growthRate, int exp, int cap = Monster::HIGHEST_LEVEL,
                         const Table& rates = {});
  static Table curves();  // the built-in ones as records of `growth_rates`, by their names
};

}  // namespace kirvane
