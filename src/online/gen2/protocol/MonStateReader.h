#pragma once
#include "online/gen2/protocol/Profile.h"

namespace kirvane::gen2::wire {

// Of a member whose species and level are known already.
MonState readMonState(const Value& record, const PartyMember& member);

}  // namespace kirvane::gen2::wire
