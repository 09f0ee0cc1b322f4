#pragma once
#include "ui/gen2/pc/BoxServer.h"

namespace kirvane::gen2::wire {

// Behind "Gen2OnlineBoxMenu", whose options are as Counter has them.
const BoxServer& serversBoxes();

}  // namespace kirvane::gen2::wire
