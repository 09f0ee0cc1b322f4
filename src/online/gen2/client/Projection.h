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

  // Before and behind whatever may change it; raises Error. A challenge is asked about once all has been read that has
  // come: it may be withdrawn in there.
  void project(Presentation& stage, bool hasReadAll);
  const char* missing() const { return missing_; }  // what is still to come, for the log; null when all fits

 private:
  void giveWay(Presentation& stage, const Player& player);
  void endWhatIsOver(Presentation& stage, const Player& player);
  void tellNews(Presentation& stage, const Player& player);
  const char* missingFor(const Player& player) const;
  void declineDuel(Presentation& stage);
  void askForDuel(Presentation& stage);

  AuthoritativeClient2& client_;
  enum class Prologue { pending, shown, over } prologue_ = Prologue::over;
  const char* missing_ = nullptr;
};

}  // namespace kirvane::gen2::wire
