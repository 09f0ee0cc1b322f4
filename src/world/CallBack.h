#pragma once
#include "base/Logger.h"

namespace kirvane {

// Calls what a script or a mod asked to be told with, if anything. Its failure is logged, and the world goes on.
inline void callBack(const Value& onDone) {
  if (onDone.kind() != Kind::function) return;
  try {
    Function{onDone}({});
  } catch (const std::exception& error) {
    Logger::error("overworld callback: %s", error.what());
  }
}

}  // namespace kirvane
