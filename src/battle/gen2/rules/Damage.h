#pragma once
#include <optional>

#include "battle/gen2/records/BattleFields.h"
#include "battle/gen2/rules/Matchups.h"
#include "core/gen2/Dice.h"

namespace kirvane::gen2 {

// All that one hit is worked out from.
struct DamageOptions {
  struct Fighter {
    int physical = 1, special = 1;  // the attacker's two attacks, the defender's two defences
    TypeIds types{};
    StatStages stages{};
  };
  int level = 1, power = 0;
  std::string moveType{};
  Fighter attacker{}, defender{};
  Table types{};  // the chart's, with their categories
  Matchups matchups = Matchups();
  bool critical = false;
  int itemBoostPercent = 0;
  int weatherPercent = 10;  // in tenths, whatever its name says
  bool badgeTypeBoost = false, screen = false, defenseHalved = false;
  std::optional<int> variation{};              // rolled, unless given
  std::optional<bool> reflectOverflowFixed{};  // as the edition has it, unless given
  Dice dice{};

  // As mods read and change it.
  Table record() const;
  static DamageOptions of(const Table& record);
};

struct DamageInfo {
  int damage = 0;
  int effectiveness = Matchups::NEUTRAL;
  bool critical = false, physical = false;
  std::optional<bool> stab{};
  std::optional<int> variation{};

  Table record() const;  // without the damage, and with the first generation's names beside ours
};

// The arithmetic of a hit. Every step rounds down, so their order decides the result.
struct Damage {
  static constexpr int MAX_STAT_VALUE = 999, MAX_DAMAGE = 999, MIN_DAMAGE = 2, MIN_VARIATION = 85, MAX_VARIATION = 100;

  // To one byte each. Without the fix that is done once, and what is still too large wraps round.
  static std::pair<int, int> truncateStats(int attack, int defense, bool fixed);
  static bool isPhysical(const std::string& moveType, const Table& types);
  static int criticalLevel(bool focusEnergy, bool highCritMove, bool scopeLens);
  static bool rollCritical(int level, const Dice& dice);
  static int64_t base(int level, int power, int attack, int defense);
  static int capped(int64_t base);  // from MIN_DAMAGE to MAX_DAMAGE
  static DamageInfo calc(const DamageOptions& options);
  static bool rollHit(int accuracy, int accuracyStage, int evasionStage, const Dice& dice);
};

}  // namespace kirvane::gen2
