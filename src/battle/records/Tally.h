#pragma once
#include "battle/records/BattleRecord.h"
#include "battle/records/BattleSide.h"

namespace kirvane {

// A battle's face as far as it counts and remembers from turn to turn.
class Tally : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  int turnCount() const { return get("turnCount"_n).integer(); }
  void countTurn() { set("turnCount"_n, turnCount() + 1.0); }
  int runAttempts() const { return get("runAttempts"_n).integer(); }
  void countRunAttempt() { set("runAttempts"_n, runAttempts() + 1.0); }
  std::optional<int> payDay() const { return optionalInteger("payDay"_n); }  // the coins that lie scattered
  void payDay(std::optional<int> coins) { put("payDay"_n, coins); }
  int lastDamage() const { return get("lastDamage"_n).integer(); }  // to either side
  void lastDamage(int damage) { set("lastDamage"_n, damage); }
  Value lastBall() const { return get("lastBall"_n); }
  void lastBall(std::string_view ball) { set("lastBall"_n, ball); }
  std::optional<int> lastSwitchInEnemyHP() const { return optionalInteger("lastSwitchInEnemyHP"_n); }
  void lastSwitchInEnemyHP(int hp) { set("lastSwitchInEnemyHP"_n, hp); }
  void sideToxic(bool isPlayer, int counter) { ensure("sideToxic"_n).set(Value(BattleSide::word(isPlayer)), counter); }

  // Both are sets of the player's monsters: who has fought this enemy, and who has grown in this battle.
  bool participates(const Value& mon) const { return table("participants"_n).get(mon).truthy(); }
  void participates(const Value& mon, bool does) { ensure("participants"_n).set(mon, does ? Value(true) : Value()); }
  void forgetParticipants() { set("participants"_n, make()); }
  Table leveledUp() { return ensure("leveledUp"_n); }

  Table mimicRestores() const { return table("mimicRestores"_n); }  // absent while there are none
  void mimicRestores(const Table& copies) { set("mimicRestores"_n, copies); }
};

}  // namespace kirvane
