/*
 * Provides the run's one shared state, and the file store that a state uses.
 */
#include "save/SaveState.h"

#include "save/PersistenceRoot.h"

namespace kirvane {

SaveState& SaveState::shared() {
  static SaveState state;
  return state;
}

FileStore& SaveState::files() const {
  return injected ? *injected : persistenceFs();
}

}  // namespace kirvane
