#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// What wears on, heals and runs out when both sides have acted. Nobody faints until all of it is done.
class EndOfTurn : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  void run();

  void tickWeather();
  void tickSeedAndCurse(const Monster& monster);
  void tickWrap(const Monster& monster);
  void tickHeldItem(const Monster& monster);
  void tickFutureSight(const Monster& holder);
  void tickPerish(const Monster& monster);
  void tickScreens();
  void tickCounters(const Monster& monster);

 private:
  void cureByHeldItem(Monster monster, const std::string& effect);
};

}  // namespace kirvane::gen2
