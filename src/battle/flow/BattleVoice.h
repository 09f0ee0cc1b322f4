#pragma once
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// What a battle sounds like: the calls of the player, the cries, and its music.
class BattleVoice {
 public:
  explicit BattleVoice(BattleState& battle) : battle_(battle) {}

  std::string appearedText(const std::string& name) const;  // of a wild one
  // Both go by how the enemy is faring.
  std::string sendOutText(const std::string& name);
  std::string withdrawText(const std::string& name) const;

  Value playEntranceCry(const Battler& battler);  // gives the sound
  void cryAndWait(const Battler& battler);        // within a row

  std::string computeMusicKind();   // and notes whether a badge is at stake
  std::string battleTheme() const;  // the trainer's own, or empty
  void playBattleTheme();
  void playVictoryMusic();

 private:
  BattleState& battle_;
};

}  // namespace kirvane
