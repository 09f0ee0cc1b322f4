#pragma once
#include "base/Value.h"

namespace kirvane {

Table audioService();

}  // namespace kirvane
