#pragma once
#include <optional>

#include "base/Value.h"

namespace kirvane {

class Game;

// Whether a battle rests at a decision of the player's from which it could be taken up again. Checkpoints and what mods
// open with START go by the same answer.
struct BattleSafety {
  struct Refusal {
    const char *reason, *message;
  };
  static std::optional<Refusal> inspect(const Game& game, const Value& battle);  // nothing when it does

  // Checkpoints alone also accept a safari's menu, and the choices that an authority makes in the player's place.
  static bool quenvikBattleBoundary(const Table& battle);
  static std::optional<Refusal> inspectQuenvikBattle(const Game& game, const Table& battle);
};

}  // namespace kirvane
