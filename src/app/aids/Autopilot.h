#pragma once
#include <cstddef>

namespace kirvane {

class Input;

// Shows that a build plays at all, with nobody there and no script: it walks from the bedroom of a new game out into
// the town. It sees nothing, and only holds buttons for so long.
class Autopilot {
 public:
  bool update(Input& input);  // before each logic step; false once it is through

 private:
  size_t leg_ = 0;
  int steps_ = 0;
};

}  // namespace kirvane
