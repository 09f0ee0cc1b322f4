#pragma once
#include "world/checkpoint/Records.h"

namespace kirvane {
class BattleState;
class Game;
}  // namespace kirvane

namespace kirvane::checkpoints {

// A battle at rest as plain data, and a live battle made of that again. The battle holds references, the model
// positions; what only shows is not kept, since a restored battle always stands at its menu.
struct BattleCheckpoint {
  static BattleModel capture(const BattleState& battle);  // raises Refused
  // Onto the overworld of a game that was rebuilt from the same record. Raises Error.
  static void restore(Game& game, const CheckpointRecord& record);
};

}  // namespace kirvane::checkpoints
