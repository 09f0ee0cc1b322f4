#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// What wears on, heals and runs out when both sides have acted. Nobody faints until all of it is done.
class EndOfTurn : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  void run();

 private:
  void tickWeather();
  void tickSeedAndCurse(const Monster& monster);
  void tickWrap(const Monster& monster);
  void tickHeldItem(const Monster& monster);
  void cureByHeldItem(Monster monster, const std::string& effect);
  void tickFutureSight(const Monster& holder);
  void tickPerish(const Monster& monster);
  void tickScreens(Camp camp);
  void tickCounters(const Monster& monster);
};

}  // namespace kirvane::gen2
