#pragma once
#include "base/Value.h"

namespace kirvane {

// Tells whose a function is by its global names, which all code of one mod shares and no other code has.
struct ModCode {
  static void claim(const Function& chunk, const std::string& modId);
  // "[id] ", for the start of a line in the log; empty for a function that is no mod's.
  static std::string tagOf(const Function& function);
};

}  // namespace kirvane
