#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

class Game;

// The scenes in which monsters evolve, with the moves that they learn by it. Every `onDone` may be absent, and comes at
// once when there is nothing to show.
struct EvolutionScene {
  static constexpr int EVOLVING_TEXT_FRAMES = 50;

  static void learnEvolutionMoves(Game& game, const Monster& monster, const Value& onDone = {});
  // The whole scene. That into an unknown species is logged and skipped. `via` is the method, or empty.
  static void evolve(Game& game, const Monster& monster, const std::string& newSpecies, const Value& onDone = {},
                     const std::string& via = "");
  // Evolves it if the trigger fires, and gives the species.
  static std::optional<std::string> request(Game& game, const Monster& monster, const Table& trigger,
                                            const Value& onDone = {});
  // After a battle. `leveledUp` holds true under each monster that gained a level. Gives how many will evolve.
  static int checkParty(Game& game, const Value& onDone, const Table& leveledUp);
};

}  // namespace kirvane
