#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// Friendship, a byte on each monster. Nothing else moves it once the monster exists, and an egg's never moves. An event
// is named by its id, by that with "HAPPINESS_" before it, or by its place in CHANGES, counted from 1.
struct Happiness {
  static constexpr int MAX = 255, BASE = 70, FRIEND_BALL = 200, TO_EVOLVE = 220;
  static constexpr int THRESHOLD_1 = 100, THRESHOLD_2 = 200;

  static constexpr const char *GAINLEVEL = "GAINLEVEL", *GAINLEVELATHOME = "GAINLEVELATHOME", *USEDITEM = "USEDITEM",
                              *USEDXITEM = "USEDXITEM", *GYMBATTLE = "GYMBATTLE", *LEARNMOVE = "LEARNMOVE",
                              *FAINTED = "FAINTED", *POISONFAINT = "POISONFAINT",
                              *BEATENBYSTRONGFOE = "BEATENBYSTRONGFOE", *BITTERPOWDER = "BITTERPOWDER",
                              *GNARLROOT = "GNARLROOT", *ROUSEHERB = "ROUSEHERB", *GROOMING = "GROOMING";
  struct Change {
    std::string_view event;
    std::array<int, 3> steps;  // by tier: one that already likes the player gains less
  };
  static constexpr int NUM_EVENTS = 19;
  static const std::array<Change, NUM_EVENTS> CHANGES;

  static int tier(int value) { return 1 + (value >= THRESHOLD_1) + (value >= THRESHOLD_2); }
  static std::optional<int> eventIndex(const Value& event);
  static std::optional<int> delta(const Value& event, int current);
  static std::optional<int> change(Monster monster, const Value& event);  // the new value, unless nothing applied
  static const char* levelUpEvent(const Monster& monster, std::optional<int> landmark);
  static std::optional<int> levelUp(const Monster& monster, std::optional<int> landmark);
  static int changeParty(const Party& party, const Value& event, bool includeFainted = false);  // to how many

  // Walking gives a point every 512 steps. `step` follows Breeding::step, which counts them. True when it gave one.
  static bool step(const Save& save) { return save.stepCount() == 0 && stepCycle(save); }
  static bool stepCycle(Save save);
  static int stepsToGain(const Save& save);

  static std::optional<int> firstMon(const Party& party);  // the position of the first that is no egg
};

}  // namespace kirvane::gen2
