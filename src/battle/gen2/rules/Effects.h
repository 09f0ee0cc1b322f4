#pragma once
#include <optional>

#include "battle/gen2/records/BattleFields.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// The figures, lines and rolls of the moves' effects, by effect id: a mod's move that reuses an id gets them too.
struct Effects {
  static constexpr int WEATHER_TURNS = 5, PERISH_TURNS = 4, FUTURE_SIGHT_TURNS = 4, LAST_RAMP_STEP = 4;

  struct StatChange {
    std::string_view id;
    const char* stat;
    int stages;  // a raise is the user's, a drop the foe's
  };
  static const StatChange* statChange(std::string_view effect);                  // a move's whole job
  static const StatChange* statChangeOnHit(std::string_view effect);             // by chance, after a hit
  static int applyStage(StatStages stages, const std::string& stat, int delta);  // how far it has moved
  static std::string statName(const std::string& stat);
  static std::string stageMessage(const std::string& name, const std::string& stat, int applied);

  struct Charge {
    std::string_view id;
    const char* text;  // with a place for the user's name
    bool vanish = false;
  };
  static const Charge* charge(std::string_view effect);
  static bool hitsVanished(std::string_view chargeMove, std::string_view move);
  static bool isGroundMove(std::string_view move);  // reaches who digs; no aim takes it to who flies

  struct Weather {
    std::string_view id;
    const char *startText, *turnText, *endText;
  };
  static const std::array<Weather, 3> WEATHER;
  static int weatherModifier(std::string_view weather, std::string_view moveType, std::string_view effect);  // tenths
  // In eighths of all HP. `favoured` is the number of a time of day.
  static int timeBasedHealEighths(std::string_view weather, int favoured, const Value& timeOfDay);

  static int hitCount(std::string_view effect, const Dice& dice);
  static std::optional<int> fixedDamage(const BattleMove& move, const Monster& attacker, const Monster& defender,
                                        const Dice& dice);
  static int rampedPower(int base, int count, bool curled);
  struct Magnitude {
    int threshold, power, number;
  };
  static Magnitude magnitudePower(const Dice& dice);
  static int happinessPower(int happiness, bool frustration);
  static int disableTurns(const Dice& dice);
  static bool protectSucceeds(int timesRunning, const Dice& dice);
  static std::optional<int> ohkoAccuracy(int accuracy, int userLevel, int targetLevel);  // none against a higher level
  static std::string metronomePick(const Table& order, const MoveList& known, const Dice& dice);

  // A share of HP, of which there is always at least one.
  static int part(int whole, int divisor) { return std::max(1, whole / divisor); }
};

}  // namespace kirvane::gen2
