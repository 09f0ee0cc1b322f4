#pragma once
#include "base/Value.h"

namespace kirvane {

Table graphicsService();

}  // namespace kirvane
