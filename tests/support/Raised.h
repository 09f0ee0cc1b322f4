#pragma once
#include <functional>

#include "base/Value.h"

namespace kirvane {

// The message of what this raises; empty when it raises nothing.
template <class Expected = Error>
std::string raised(const std::function<void()>& run) {
  try {
    run();
    return "";
  } catch (const Expected& error) {
    return error.what();
  }
}

}  // namespace kirvane
