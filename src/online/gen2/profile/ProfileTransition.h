#pragma once
#include "online/gen2/protocol/Operation.h"

namespace kirvane::gen2::wire {

// Whether a new profile is what the operation could make of the one before, and nothing else. Raises Error if not: then
// neither the profile nor what the server says of the operation can be trusted.
void checkTransition(const Profile& previous, const Profile& next, const Operation& operation);

// What holds for every other profile: the first monster is the one that was chosen, but it may come later, when a slot
// has become free.
void checkStarterKept(const Profile& previous, const Profile& next);

}  // namespace kirvane::gen2::wire
