#pragma once
#include "mods/api/ModCommons.h"

namespace kirvane {

// A mod's `content`: for every registry, also under its former name, register, override, patch, remove, get and each.
Table makeContentApi(const ModSeat& seat, int generation);

}  // namespace kirvane
