#pragma once
#include "support/BattleTest.h"
#include "support/LoadedDice.h"

namespace kirvane {

// Lets battlers act without playing the queue, and spells the rows that this has queued:
//
//   A used BUMP! | [BUMP 4] | ~ | (20)
//
// is a text, an animation with its hit's type, a drain and a hold. An animation of the enemy's side has a `*`, one that
// starts without a beat a `!`. The texts are the engine's own.
//
// The player's `a` and the enemy's `b` are of level 50, with 160 HP, 100 in every stat, and a type that nothing bears
// on. They hit without a draw unless a test takes away their `xAccuracy`.
class MovesTest : public BattleTest {
 protected:
  // One thing that happens. `rows` may begin with "...", for only their end. `afterwards` is a condition in Lua.
  struct Case {
    const char *setUp, *actions, *rows, *afterwards = "true";
    std::vector<int> draws = {};
    const char* asked = nullptr;  // all draws' bounds, where they matter
  };

  MovesTest();
  void check(std::initializer_list<Case> cases);

  // A new battle, a wild one without a class, and then this done to it.
  void begin(const std::string& setUp = "", const std::vector<int>& draws = {}, const std::string& oppClass = "");
  // Such as "a:DIG b:BUMP a": a move, or without one what that battler is locked into. Gives the rows of the last.
  std::string act(const std::string& actions);
  std::string execute(const Battler& user, const TurnAction& action);
  bool holds(const std::string& condition) { return game.lua("return " + condition).truthy(); }

  LoadedDice dice;
};

}  // namespace kirvane
