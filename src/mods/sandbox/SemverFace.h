#pragma once
#include "base/Value.h"

namespace kirvane {

Table semverFace();  // parse, compare, satisfies and validRange, for mods

}  // namespace kirvane
