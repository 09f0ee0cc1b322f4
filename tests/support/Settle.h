#pragma once
#include "support/TestHost.h"
#include "sync/SyncEngine.h"

namespace kirvane {

// Gives an engine frames, in which no time passes, until it has nothing more to do.
inline void settle(SyncEngine& engine) {
  const auto done = [&] {
    engine.update(0);
    return !engine.busy();
  };
  if (!eventually(done)) throw std::runtime_error("sync stays busy: " + engine.status());
}

}  // namespace kirvane
