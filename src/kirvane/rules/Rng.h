#pragma once
#include "base/Value.h"

namespace kirvane {

// What a battle draws from: a function of the heap that gives a whole number between two, both included. Link peers
// share one, so the number and the order of draws are part of the rules. An absent one draws from the game's generator.
class Rng : public Function {
 public:
  Rng() = default;
  explicit Rng(Value value) : Function(std::move(value)) {}
  static Rng game();  // the game's generator as a function that mods can call

  int operator()(int lowest, int highest) const;  // within the bounds, whatever a mod's function does
  bool below(int chanceIn256) const { return (*this)(0, 255) < chanceIn256; }
};

}  // namespace kirvane
