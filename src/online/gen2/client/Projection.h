#pragma once
#include "online/gen2/client/Presentation.h"

namespace kirvane::gen2::wire {

class AuthoritativeClient2;

// Shows the game what has come of the server's messages, in the one order in which they make sense. The newest snapshot
// tells whether the player is in the world, in a scene or in a battle. What the server has opened there may come before
// it or behind it, and waits until both fit together.
class Projection {
 public:
  explicit Projection(AuthoritativeClient2& client) : client_(client) {}

  void begin(bool withPrologue);
  bool prologueEnded();  // false when none was shown

  // Of each message of these kinds, once the client has taken it.
  void interactionOpened();
  void snapshotTaken();
  bool storyLeadsOn() const;  // a scene has been decided and closed, and something else may follow from it

  // Before and behind whatever may change it; raises Error. Once all has been read that has come, what can't be right
  // any more is refused, and a challenge is asked about: it may be withdrawn in there.
  void project(Presentation& stage, bool hasReadAll);

 private:
  void giveWay(Presentation& stage, const Player& player);
  void endWhatIsOver(Presentation& stage, const Player& player);
  void tellNews(Presentation& stage, const Player& player);
  bool isReady(const Player& player) const;  // what the snapshot shows the player in has come, and nothing else
  void requireSound(const Player& player) const;
  void declineDuel(Presentation& stage);
  void askForDuel(Presentation& stage);

  AuthoritativeClient2& client_;
  enum class Prologue { pending, shown, over } prologue_ = Prologue::over;
  std::optional<double> storyDeadline_;  // of one that the server has begun, and no snapshot shown yet
};

}  // namespace kirvane::gen2::wire
