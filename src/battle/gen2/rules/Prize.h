#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// A trainer's prize is paid in four quarters, of which the mother saves some.
struct PrizeAward {
  int quarter = 0, total = 0;
  int toMom = 0;  // in quarters
  int mode = 0;
  int wallet = 0, saved = 0;  // afterwards
  Table record() const;
};

// The money that a won battle pays.
struct Prize {
  enum SavingMode { MOM_SAVING_NONE, MOM_SAVING_SOME, MOM_SAVING_HALF, MOM_SAVING_ALL };

  static int rewardLevel(const Party& roster);  // its last row's, whoever fell last
  static PrizeAward award(const Save& save, const Value& baseMoney, int level, bool amuletCoin);
  static std::string message(const PrizeAward& award, const Save& save);
  static int payDay(const Save& save, int amount, bool amuletCoin);  // gives what was picked up
  static std::string payDayMessage(int amount, const Save& save);
};

}  // namespace kirvane::gen2
