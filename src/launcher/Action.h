#pragma once
#include <functional>

namespace kirvane::launcher {

// It runs a frame after its control was drawn, or later: it holds ids, never references into lists or positions.
using Action = std::function<void()>;

}  // namespace kirvane::launcher
