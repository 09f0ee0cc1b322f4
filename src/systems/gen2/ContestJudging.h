#pragma once
#include "kirvane/gen2/EventFlags.h"
#include "systems/gen2/BugContest.h"

namespace kirvane::gen2 {

// Who else takes part in the contest, and who wins it. Contestants have slots from 1; on the podium each is one higher,
// since the player is 1.
struct ContestJudging {
  using Podium = BugContest::Podium;
  static constexpr int NUM_CONTESTANTS = 10, CONTESTANTS_PICKED = 5, PLAYER = 1;
  static constexpr int contestantId(int slot) { return slot + 1; }
  static constexpr int contestantSlot(int id) { return id - 1; }

  // At the gate: five stay away. Their flags hide them, and those of the others bring back whoever was away last time.
  static Table pickContestants(const Save& save, const Dice& dice = {});
  static void applyContestantFlags(EventFlags events, const Table& away, const Table& eventTables);

  static int score(const Monster& monster);
  // Scores the player's catch against those who are there, and keeps the result. Gives the place, or 0 for none.
  static int runJudging(const Save& save, const Dice& dice = {});
  static std::string contestantName(const Table& data, int id, const std::optional<std::string>& playerName);
  static const char* prizeFor(int place);
};

}  // namespace kirvane::gen2
