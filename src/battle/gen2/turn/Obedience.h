#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// A monster from another trainer obeys only up to the level that the badges allow.
class Obedience : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  int obedienceLevel() const;
  bool checkObedience(const std::string& move);  // true when it has done something else

 private:
  bool useAnotherMove(const std::string& chosen);
};

}  // namespace kirvane::gen2
