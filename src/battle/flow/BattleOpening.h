#pragma once
#include <string>

namespace kirvane {

class BattleState;

// From the push to the first command: the pictures slide in, the foe is announced, and the monsters come out.
class BattleOpening {
 public:
  explicit BattleOpening(BattleState& battle) : battle_(battle) {}

  void begin();
  void resumeCheckpoint();  // in place of `begin`: the battle stands at its menu already

 private:
  void blackOutAtOnce();
  void setStage(bool againstPerson);
  void announceFoe(bool againstPerson);
  void sendOutEnemy();
  void sendOutPlayer();
  void tellMods() const;

  BattleState& battle_;
};

}  // namespace kirvane
