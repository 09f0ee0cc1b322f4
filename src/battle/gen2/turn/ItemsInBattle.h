#pragma once
#include "base/Result.h"
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// The items that exist only for battles.
class ItemsInBattle : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  static constexpr const char *UNKNOWN = "unknown", *NO_EFFECT = "no-effect";
  static bool isXItem(const std::string& item);  // one of the four that raise a stage

  // On the monster of the player. A refused item is kept, and costs no turn.
  Result<void> useBattleItem(const std::string& item);
  void actOn(const Monster& monster, const std::string& item);  // what it does, on either side
  bool checkBerserkGene(Monster monster);
};

}  // namespace kirvane::gen2
