#pragma once
#include <list>

#include "script/gen2/Movement.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Steps the player and the people through streams of movement bytes. Nothing stands in their way, and the player's
// steps count for nothing. The world's `moveState` is set while any runs.
class Movements {
 public:
  using Bytes = std::vector<int>;
  explicit Movements(World& world) : world_(world) {}

  // `done` comes once: in a later step, or at once when there is nobody to move.
  void begin(const Npc& npc, Bytes bytes, const Function& done = {});
  void walk(Sequence& then, const Npc& npc, Bytes bytes);
  bool running() const { return !streams_.empty(); }
  void update();   // before anybody's stride goes on
  void abandon();  // each stream ends at its next turn

  // The follower steps onto each cell that a stream makes the leader leave.
  void follow(const Npc& leader, const Npc& follower);
  void stopFollow() { leader_ = follower_ = {}; }

 private:
  struct Stream {
    Npc npc;
    Bytes bytes;
    Function done;
    bool fixedBefore = false;
    size_t next = 0;
    MovementAction action{};
    int frame = 0, frames = 0;  // of an action that is no step
  };
  bool goesOn(Stream& stream);
  bool beginAction(Stream& stream);
  void beginStep(Stream& stream, int byte);
  static void animate(Stream& stream);

  World& world_;
  std::list<Stream> streams_;
  Npc leader_, follower_;
  bool updating_ = false;  // a mod may ask for an update from inside a `done`
};

}  // namespace kirvane::gen2
