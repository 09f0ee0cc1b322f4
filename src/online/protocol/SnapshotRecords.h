#pragma once
#include "online/protocol/Snapshot.h"

// A whole snapshot from either kind of message. Its tick, and whether it is news, is `AuthoritativeProtocol`'s matter.
namespace kirvane::online {

Snapshot readSnapshot(const Table& message, PlayerId localPlayerId);
Snapshot mergeDelta(const Snapshot& stored, const Table& delta, PlayerId localPlayerId);

}  // namespace kirvane::online
