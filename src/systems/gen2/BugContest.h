#pragma once
#include "core/gen2/ClockStamp.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Save.h"
#include "systems/gen2/wild/WildPick.h"

namespace kirvane::gen2 {

// The catching contest in the park, from the gate to the prize: one monster, twenty balls that never see the bag, and
// twenty minutes of the host's time. All of it is in the save, so that it may be left and continued.
//
// The gate's scripts go: dropOffMons, start, ContestJudging::pickContestants; and afterwards stop,
// ContestJudging::runJudging, returnMons, collectCaughtMon.
class BugContest {
 public:
  static constexpr int BALLS = 20, MINUTES = 20, SECONDS = 0;
  static constexpr const char *BALL = "PARK_BALL", *SCREEN_ID = "Gen2ContestMenu";
  static constexpr int ENGINE_BUG_CONTEST_TIMER = 16, ENGINE_DAILY_BUG_CONTEST = 80;
  static constexpr int ENCOUNTER_RATE_SUPER_TALL = 102, ENCOUNTER_RATE_GRASS = 51;  // of 256

  class Podium : public Record {
   public:
    using Record::Record;
    static constexpr int PLACES = 3;
    struct Entry {
      int id = 0;             // ContestJudging::PLAYER, or a contestant's; 0 where nobody stands
      std::string species{};  // empty for a player who caught nothing
      int score = 0;
      bool operator==(const Entry&) const = default;
    };
    Entry at(int place) const;  // from 1
    void put(int place, const Entry& entry);
  };

  class State : public Record {
   public:
    using Record::Record;
    bool active() const { return get("active"_n).isTrue(); }
    void active(bool on) { set("active"_n, on); }
    int balls() const { return get("balls"_n).integer(); }
    void balls(int left) { set("balls"_n, left); }
    int minutes() const { return get("minutes"_n).integer(); }
    int seconds() const { return get("seconds"_n).integer(); }
    void timeLeft(int minutes, int seconds);
    Table startTime() const { return table("startTime"_n); }  // of the timer's last poll
    void startTime(const Table& stamp) { set("startTime"_n, stamp); }
    Monster caught() const { return Monster(get("caught"_n)); }
    void caught(const Monster& monster) { set("caught"_n, monster); }
    Party stash() const { return Party(get("stash"_n)); }  // those who wait at the gate
    void stash(const Table& monsters) { set("stash"_n, monsters); }
    Table contestants() const { return table("contestants"_n); }  // true under the slots of those who stay away
    void contestants(const Table& away) { set("contestants"_n, away); }
    Podium results() const { return Podium(get("results"_n)); }
    int place() const { return get("place"_n).integer(); }
    void verdict(const Podium& results, std::optional<int> playerScore, std::optional<int> place);
  };

  explicit BugContest(Save save) : save_(std::move(save)) {}
  State state() const { return State(save_.block("bugContest"_n)); }
  bool isActive() const { return state().active(); }
  static bool isContestDay(const ClockStamp& now = ClockStamp::now());

  // Those who stay keep their letters, and come back to the same places.
  enum DropOff { DROPPED_OFF, LEAD_CANNOT_FIGHT };  // as scripts hear it
  DropOff dropOffMons();
  void returnMons();

  void start(const ClockStamp& now = ClockStamp::now());
  void stop();
  bool tickTimer(const ClockStamp& now = ClockStamp::now());  // true once the time is up, which 0:00 is not yet
  std::pair<int, int> timeLeft() const { return {state().minutes(), state().seconds()}; }

  int ballsLeft() const { return state().balls(); }
  int useBall();  // for a throw that fails; gives what is left
  bool isOver() const { return ballsLeft() <= 0; }

  struct WildRow {
    int chance;  // its share of 100; the last row takes what is left
    std::string species;
    int min, max;
    bool operator==(const WildRow&) const = default;
  };
  static std::vector<WildRow> contestMons(const Table& data);
  static bool triggers(bool superTallGrass, const Dice& dice = {});
  static WildPick chooseWild(const Table& data, const Dice& dice = {});

  // Counts the ball. With one held already nothing else changes: the player compares, and a yes calls switchCaught.
  enum Catch { KEEP_FIRST, ASK_SWITCH };
  Catch catchMon(const Monster& monster);
  void switchCaught(const Monster& monster) { state().caught(monster); }
  Monster caughtMon() const { return state().caught(); }

  enum Destination { CAUGHT_MON, BOXED_MON, NO_CATCH };  // as scripts hear it
  std::pair<Destination, Monster> collectCaughtMon();

 private:
  Save save_;
};

}  // namespace kirvane::gen2
