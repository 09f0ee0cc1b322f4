#pragma once
#include "map/Entity.h"

namespace kirvane {

class Overworld;

// The walks that scripts ask for. They stand in the overworld's `scriptMoves`, out of which a script may take them;
// those of one entity follow one another, those of several go at once.
class ScriptedMoves {
 public:
  explicit ScriptedMoves(Overworld& world) : world_(world) {}

  void add(const Entity& entity, Direction direction, int cells, const Function& onDone, bool collide);
  bool hasMove(const Entity& entity) const;
  bool isWalking(const Entity& entity) const;  // its present step is ours to advance
  void marchInPlace(const Entity& npc);        // for one step
  void cutShort();                             // the map changes: every move ends where it is, and says so

  // First in a logic step, so that all that was asked for in the last one sets out together.
  void setOut();
  void advance();  // last in a logic step

 private:
  Overworld& world_;
};

}  // namespace kirvane
