#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// Statuses and confusion: how they land, what they cost, and whether a monster gets to move. What each of them does is
// told by its record (kirvane/gen2/Status.h).
class Statuses : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;
  static constexpr int VOLATILE_PRIORITY = 20;  // a status above it is asked before flinching and confusion

  bool safeguarded(const Monster& monster) const;
  bool statusRefusedByType(const Monster& defender, const std::string& moveType, const std::string& status);
  // True when it has landed. A refusal says its own line, and marks no move.
  bool applyStatus(Monster monster, const std::string& status, const Monster& source);
  bool applyConfusion(const Monster& monster, std::optional<int> turns, const Monster& source);
  void fallAsleep(Monster monster, int turns, const std::string& tail);  // by its own doing, whatever ailed it
  void tickStatus(const Monster& monster);

  bool canAct(const Monster& monster, const std::string& move);  // if not, it has said why
  int confusionSelfHit(const Monster& monster);

 private:
  bool wardedOff(const Monster& monster, const Monster& source);
  bool getsToMove(const Monster& monster, const std::string& move);
  bool losesToConfusion(const Monster& monster);
};

}  // namespace kirvane::gen2
