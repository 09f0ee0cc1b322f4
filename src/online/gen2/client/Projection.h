#pragma once
#include "online/gen2/client/Presentation.h"

namespace kirvane::gen2::wire {

class AuthoritativeClient2;

// Shows the game what has come of an update's messages, in the one order in which they make sense. What the server has
// opened must fit where its snapshot shows the player; anything else ends the session.
class Projection {
 public:
  explicit Projection(AuthoritativeClient2& client) : client_(client) {}

  void begin(bool withPrologue);
  bool prologueEnded();  // false when none was shown

  // Of each message of these kinds, once the client has taken it.
  void interactionOpened();
  void snapshotTaken();

  void project(Presentation& stage);  // once an update; raises Error
  bool storyLeadsOn() const;          // a scene has been decided and closed, and something else may follow from it

 private:
  // The snapshot that has shown the player back in the world after a battle.
  struct BattleProof {
    std::string encounterId, mapId, fieldEpoch;
    int64_t revision = 0, fieldRevision = 0;
  };
  bool battleLeadsToStory(const Player& player) const;
  bool isTakenUp(const Player& player) const;
  void requireOneMode(const Player& player, bool isLedOn) const;
  void requireSoundInteraction(const Player& player) const;
  void requireSoundBattle(const Player& player, bool intoStory) const;
  void declineDuel(Presentation& stage);
  void endBattle(Presentation& stage);
  void endInteraction(Presentation& stage);
  void projectLoot(Presentation& stage, const Player& player);
  bool projectDuel(Presentation& stage);  // false when there is none
  bool projectFieldResult(Presentation& stage, const Player& player);
  void projectInteraction(Presentation& stage, const Player& player);
  void projectBattle(Presentation& stage, const Player& player);

  AuthoritativeClient2& client_;
  enum class Prologue { pending, shown, over } prologue_ = Prologue::over;
  std::optional<double> storyDeadline_;  // of one that the server has begun, and no snapshot shown yet
  std::optional<BattleProof> battleProof_;
};

}  // namespace kirvane::gen2::wire
