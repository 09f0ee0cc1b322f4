#pragma once
#include "online/gen2/protocol/Interaction.h"
#include "online/gen2/protocol/Operation.h"

namespace kirvane::gen2::wire {

// What the player can see of an operation before it is sent: nothing when it can't be done. What the request leaves
// open is filled in from the profile and from what the server has opened: a price, the item that is held.
std::optional<Operation::What> possibleOperation(const Profile& profile, const Interaction* open,
                                                 Operation::What asked);

}  // namespace kirvane::gen2::wire
