#pragma once
#include "host/Event.h"

namespace kirvane {

// Writes what a controller did into the diagnostics log, when the player has asked for one.
void logControllerEvent(const Event& event);

}  // namespace kirvane
