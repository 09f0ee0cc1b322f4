#pragma once
#include <string>

namespace kirvane::gen2 {

// A wild monster, before it is made.
struct WildPick {
  std::string species;
  int level;
  int slot = 0;  // from 1, in grass and water
  bool operator==(const WildPick&) const = default;
};

}  // namespace kirvane::gen2
