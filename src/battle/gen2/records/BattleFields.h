#pragma once
#include "battle/gen2/records/BattleWords.h"
#include "battle/gen2/records/Slots.h"

namespace kirvane::gen2 {

// How far one side's stats have been moved, each from -6 to 6.
class StatStages : public Record {
 public:
  using Record::Record;
  static constexpr int MOST = 6;
  static StatStages fresh() {
    StatStages stages(make());
    for (const char* stat : battleStats::ALL) stages.set(Value(stat), 0);
    return stages;
  }
  int of(std::string_view stat) const { return std::clamp(get(Value(stat)).integer(), -MOST, MOST); }
};

// The turns that one side's screens have left.
class SideScreens : public Record {
 public:
  using Record::Record;
  static constexpr int TURNS = 5;
  CountSlot lightScreen() const { return {*this, "lightScreen"_n}; }
  CountSlot reflect() const { return {*this, "reflect"_n}; }
  CountSlot safeguard() const { return {*this, "safeguard"_n}; }
};

// The plain facts on a battle's face.
class BattleFields : public Record {
 public:
  using Record::Record;
  // As it was set up.
  MarkSlot wild() const { return {*this, "wild"_n}; }
  FactSlot battleType() const { return {*this, "battleType"_n}; }
  MarkSlot inBattleTowerBattle() const { return {*this, "inBattleTowerBattle"_n}; }
  FactSlot timeOfDay() const { return {*this, "timeOfDay"_n}; }
  CountSlot roaming() const { return {*this, "roaming"_n}; }

  // Its course.
  CountSlot turn() const { return {*this, "turn"_n}; }
  MarkSlot over() const { return {*this, "over"_n}; }
  WordSlot outcome() const { return {*this, "outcome"_n}; }
  MarkSlot endedEmitted() const { return {*this, "endedEmitted"_n}; }
  MarkSlot caughtHandled() const { return {*this, "caughtHandled"_n}; }
  WordSlot weather() const { return {*this, "weather"_n}; }
  CountSlot weatherTurns() const { return {*this, "weatherTurns"_n}; }
  CountSlot runAttempts() const { return {*this, "runAttempts"_n}; }
  MarkSlot runRefused() const { return {*this, "runRefused"_n}; }
  CountSlot payDay() const { return {*this, "payDay"_n}; }
  MarkSlot amuletCoin() const { return {*this, "amuletCoin"_n}; }
  FactSlot prize() const { return {*this, "prize"_n}; }

  // The turn that runs.
  MarkSlot turnOpen() const { return {*this, "turnOpen"_n}; }
  WordSlot firstMover() const { return {*this, "firstMover"_n}; }
  FactSlot moveEvent() const { return {*this, "moveEvent"_n}; }
  CountSlot copyDepth() const { return {*this, "copyDepth"_n}; }
  MarkSlot forcedSwitch() const { return {*this, "forcedSwitch"_n}; }
  MarkSlot faintInterrupt() const { return {*this, "faintInterrupt"_n}; }

  // They keep a fainted monster of the player's from being told of, and asked about, twice.
  FactSlot participantsCleared() const { return {*this, "participantsCleared"_n}; }
  FactSlot faintAnnounced() const { return {*this, "faintAnnounced"_n}; }
  MarkSlot pendingSwitch() const { return {*this, "pendingSwitch"_n}; }

  Table participants() const { return table("participants"_n); }  // true under the places of who shares the next award
  void clearParticipants() { set("participants"_n, make()); }
  StatStages stages(Camp camp) const { return StatStages(table("stages"_n).get(keyOf(camp))); }
  void resetStages(Camp camp) { ensure("stages"_n).set(keyOf(camp), StatStages::fresh()); }
  SideScreens screens(Camp camp) { return SideScreens(ensure("screens"_n).ensure(keyOf(camp))); }
  MarkSlot spikes(Camp camp) { return {ensure("spikes"_n), keyOf(camp)}; }
};

}  // namespace kirvane::gen2
