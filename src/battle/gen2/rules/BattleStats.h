#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// A monster's stats and held item as the rules read them, and who goes first. Nothing is written back: the monster is
// the save's own.
class BattleStats : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  int battleStat(const Monster& monster, const std::string& stat) const;  // with the player's badges
  bool badgeTypeBoost(const Monster& attacker, const std::string& moveType) const;
  bool screenActive(const Monster& defender, bool physical) const;
  int effectiveSpeed(const Monster& monster) const;
  int movePriority(const std::string& move) const;
  Camp orderOf(const std::string& playerMove, const std::string& enemyMove) const;

  struct HeldEffect {
    std::string effect;
    int parameter = 0;
  };
  // `trigger` tells mods which use is about to be made of it.
  HeldEffect heldEffect(const Monster& monster, const std::string& trigger) const;
  // For an effect whose parameter is a chance out of 256. Only its holder draws.
  bool heldEffectStrikes(const HeldEffect& held, std::string_view effect) const;
  std::string heldItemName(const Monster& monster, std::string_view otherwise) const;

 private:
  bool badgesCountFor(const Monster& monster) const;
};

}  // namespace kirvane::gen2
