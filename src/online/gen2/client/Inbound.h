#pragma once
#include "base/Value.h"

namespace kirvane::gen2::wire {

class AuthoritativeClient2;

// Hands a message to whoever awaits it. Anything that nobody awaits raises Error, as does whatever a handler finds
// wrong; nothing is shown yet.
void handleMessage(AuthoritativeClient2& client, const Table& message);

}  // namespace kirvane::gen2::wire
