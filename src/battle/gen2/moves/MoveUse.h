#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// One use of one move, from its announcement to its last side effect. Whoever calls has settled that the monster may
// act, and sees to the faints afterwards.
class MoveUse {
 public:
  static void useMove(Battle& battle, const Monster& attacker, const Monster& defender, const std::string& moveId);

 private:
  MoveUse(Battle& battle, const Monster& attacker, const Monster& defender, const std::string& moveId);
  void run();

  // In the order in which they come. Those that answer tell whether the move goes on.
  bool pay();
  void announce();
  void callAnother();
  std::string pickToCall();
  void record();
  bool isReady();
  bool hasItsOpening();
  bool reachesTarget();
  bool ranHandler();
  int powerOfThisUse();
  void makeSubstitute();
  void dealFixed(int damage);
  bool strike(int power);
  int ramp(int power);
  void afterHits();
  void trap();
  void changeStats();
  void landStatus();

  bool is(std::string_view effect) const { return effect_ == effect; }
  bool isCalled() const { return battle_.fields().copyDepth().positive(); }
  bool hitsByAccuracy();
  bool chanceComesUp() const;
  void paySelfdestruct();

  Battle& battle_;
  Monster attacker_, defender_;
  Volatile own_, theirs_;
  std::string id_;
  BattleMove move_;
  std::string effect_;
  bool secondHalf_ = false, sureHit_ = false;
  int dealt_ = 0;
};

}  // namespace kirvane::gen2
