#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace kirvane {

// A random generator whose whole state fits into a text, so that a resumed battle draws on as it would have.
class Random {
 public:
  explicit Random(uint64_t seed);
  double next();                         // from 0, below 1
  int below(int count);                  // from 0 to count - 1
  int between(int lowest, int highest);  // both included
  std::string state() const;
  bool restore(std::string_view state);  // false, and unchanged, when the text is no state

 private:
  uint64_t draw();
  uint64_t state_;
};

// What the rules of the game draw from. Nothing else may: its draws are part of what a checkpoint keeps.
Random& gameRandom();
// For ids, file names and tokens that must not repeat; never for secrets.
Random& idRandom();

}  // namespace kirvane
