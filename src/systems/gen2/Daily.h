#pragma once
#include "core/gen2/ClockStamp.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What may happen once a day sets an engine flag, and one reset clears them all when the host's date has changed.
struct Daily {
  static constexpr int FIRST_DAILY_ENGINE_FLAG = 79, LAST_DAILY_ENGINE_FLAG = 92;

  // So many days from now, as a save keeps it. Each poll takes off the dates since the last.
  class Countdown : public Record {
   public:
    using Record::Record;
    static Countdown of(int days, const ClockStamp& now);
    bool runsOut(const ClockStamp& now);
  };

  static void startDailyResetTimer(Save save, const ClockStamp& now = ClockStamp::now());
  // The world asks once a frame, but not during the contest. True when it has run the reset.
  static bool checkDailyResetTimer(const Save& save, const ClockStamp& now = ClockStamp::now());
  static void dailyReset(Save save);

  static Table flags(const Save& save) { return save.table("dailyFlags"_n); }  // those that go by name
  static Table ensureFlags(const Save& save) { return save.block("dailyFlags"_n); }
  static void clearFlags(Save save) { save.set("dailyFlags"_n, Table::make()); }
};

// The trees are numbered from 1. A visit asks in the order below, and picks only once the fruit is in the bag.
struct FruitTrees {
  static constexpr int NUM_FRUIT_TREES = 30, ENGINE_ALL_FRUIT_TREES = 83;

  static std::optional<std::string> treeFruit(int tree);
  static bool tryResetFruitTrees(Save save);  // the first visit of a day makes them all bear again
  static bool treePicked(const Save& save, int tree);
  static std::optional<std::string> pickTree(const Save& save, int tree);  // nothing when it is bare
};

}  // namespace kirvane::gen2
