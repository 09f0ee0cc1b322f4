#pragma once
#include <map>
#include <utility>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// What options, slots and progress saves share during one run; none of it is ever written. The game has one, which all
// of them use unless they are given another. Main thread only.
struct SaveState {
  static SaveState& shared();
  // As at the start of a run.
  void reset() { *this = SaveState{injected}; }
  FileStore& files() const;
  void endGame() {
    for (const auto& [scope, slot] : std::exchange(slotForNextBoot, {})) slotInUse[scope] = slot;
  }

  FileStore* injected = nullptr;  // stands in for the persistence root
  // By scope, once it has been looked into; nothing while its flat file is in use.
  std::map<std::string, std::optional<std::string>> slotInUse;
  std::map<std::string, std::string> slotForNextBoot;
  std::string cart, cartHash;  // empty without one
  bool sealBroken = false;
  bool wasVetoed = false;  // a mod has kept the last save from being written
  Table newGame;           // the latest one's save, until somebody asks for its id
  Table lastTexts;         // weakly by live save: the text that it was last read from or written as
  std::map<std::string, std::string> flatGame;  // by scope: whose playthrough this run keeps in the flat file
};

}  // namespace kirvane
