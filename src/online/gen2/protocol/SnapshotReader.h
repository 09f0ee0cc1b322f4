#pragma once
#include "online/gen2/protocol/Snapshot.h"

namespace kirvane::gen2::wire {

// How far the connection has come when a snapshot arrives.
struct SnapshotFence {
  PlayerId localPlayerId = 0;
  const Snapshot* last = nullptr;
  const FieldState* field = nullptr;  // the newest, which may not be the last snapshot's
  int64_t lastAckSeq = 0, nextSeq = 1;
};

// Nothing for one that is older than what is held.
std::optional<Snapshot> readSnapshot(const Value& message, const SnapshotFence& fence);

// Whether the held state is newer. One of the same revision must be the same.
bool isOutdated(const FieldState& field, const FieldState* held, std::string_view changedWithoutRevision);

}  // namespace kirvane::gen2::wire
