#pragma once
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// Which moves a monster may choose, and which it must. An empty id is none.
struct MoveLocks {
  static std::string lockedInMove(const Monster& monster);     // it gets no menu, spends no PP and cannot disobey
  static std::string fightLockedMove(const Monster& monster);  // it is storing energy, and may still run or use an item
  static std::string encoredMove(const Monster& monster);      // ends an encore whose move has run dry
  static std::string forcedMove(const Monster& monster);
  static bool moveDisabled(const Monster& monster, const std::string& move);
  static bool hasUsableMoves(const Monster& monster);
  static MoveList usableMoves(const Monster& monster);  // its own entries
};

}  // namespace kirvane::gen2
