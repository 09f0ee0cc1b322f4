#pragma once
#include "online/gen2/protocol/Duel.h"
#include "online/gen2/protocol/Operation.h"
#include "online/gen2/protocol/Protocol.h"

namespace kirvane {
class Input;
}

// The border between the session, which decides what may be shown now, and the game, which shows it. Each side knows
// the other by one of these.
namespace kirvane::gen2::wire {

// What the game does for the session. Everything here has happened on the server already, so nothing is worked out and
// nothing saved. What can't be shown raises Error, and that ends the session.
class Presentation {
 public:
  // The speech to a new account. Nothing else is shown before it has ended (`StageAuthority::prologueEnded`).
  virtual void showPrologue() = 0;
  virtual void showWorld(const Snapshot& snapshot) = 0;  // in every update, also when nothing is new
  // Whether the player may be seen to step there before the server has said so.
  virtual bool canPresentStep(const Snapshot&, Cell, Direction) { return false; }

  virtual void openInteraction(const Interaction& interaction) = 0;
  virtual void endInteraction(int64_t interactionSeq) = 0;
  virtual void showBattle(const BattleState& battle) = 0;
  virtual void endBattle(const std::string& encounterId, int64_t revision) = 0;
  virtual void showSpectated(const SpectatorState& duel) = 0;
  virtual void endSpectated(const std::string& encounterId) = 0;
  virtual void showFieldResult(const FieldAction& asked, const FieldResult& result, const FieldState& field) = 0;
  virtual void showLoot(const FieldLoot& loot) = 0;

  // Whoever is reading is asked `later`. One who is taken up with anything else never is: the session declines for
  // them.
  enum class Asked { now, later, never };
  virtual Asked askForDuel(const DuelChallenge& challenge) = 0;
  virtual void withdrawDuel(const std::string& challengeId) = 0;  // also after the player has answered

 protected:
  ~Presentation() = default;
};

// What the session does for whoever shows it.
class StageAuthority {
 public:
  virtual bool isAdmitted() const = 0;
  virtual bool isFailed() const = 0;
  virtual void fail(const std::string& reason) = 0;
  virtual const std::string& playerName() const = 0;
  virtual const Profile* profile() const = 0;  // that the player has now; null before the first
  virtual bool isProfileChangePending() const = 0;

  // The buttons of a step, which move the player. None while a screen has them.
  virtual void captureInput(const Input* input) = 0;
  // What is to be told over the START menu, and over the map. Each only once.
  virtual std::optional<std::string> takeMenuNotice() = 0;
  virtual std::optional<std::string> takeWorldNotice() = 0;

  // False when it can't be sent. The floor is a lift's.
  virtual bool closeInteraction(int64_t interactionSeq, const std::optional<std::string>& floor) = 0;
  virtual bool answerDuel(const std::string& challengeId, bool accepts, BattleStyle style) = 0;
  virtual bool prologueEnded() = 0;

 protected:
  ~StageAuthority() = default;
};

}  // namespace kirvane::gen2::wire
