#pragma once
#include <functional>

#include "base/Value.h"

namespace kirvane {

// The message of the Error that this raises; empty when it raises none.
inline std::string raised(const std::function<void()>& run) {
  try {
    run();
    return "";
  } catch (const Error& error) {
    return error.what();
  }
}

}  // namespace kirvane
