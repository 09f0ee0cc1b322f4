#pragma once
#include "base/Value.h"

namespace kirvane {

// All that a mod's `require` can find. No file is ever searched for, so none can pose as a part of the engine. The
// modules of earlier rooms are rows of EngineModules.cpp; a later room calls `provide` at its boot. Main thread only.
class EngineModules {
 public:
  static constexpr const char* STACK_QUERIES = "src.core.StackQueries";  // private; the facade of the game has them
  using Maker = Table (*)();
  static void provide(std::string_view name, Maker maker);
  static Table find(std::string_view name);  // under any spelling of its name; absent when there is none
};

}  // namespace kirvane
