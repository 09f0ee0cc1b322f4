#pragma once
#include "online/battle/AuthoritativeBattleState.h"
#include "online/client/Dispatch.h"
#include "online/wire/OwnChallenge.h"

namespace kirvane::online {

class AuthoritativeClient;

// The fight that the player is in or watches, and the challenges to duels. One battle screen is up at a time, unless a
// new fight begins while the last one is still being read.
class Battles : public BattleAuthority {
 public:
  explicit Battles(AuthoritativeClient& client) : client_(client) {}
  Battles(const Battles&) = delete;

  bool isOpen() const { return screen_.has_value(); }
  // Whom the player has caught, until the roster has them. That may come long after they have left the fight.
  const std::optional<BattleMon>& caught() const { return caught_; }
  void caughtHasJoined() { caught_.reset(); }
  void elapse(double seconds) { online::elapse(own_, seconds); }  // in real time
  void forget();  // a welcome begins anew: nothing of before it counts any more

  bool sendPvpChallenge(PlayerId target, const std::string& battleStyle);
  bool sendPvpSpectateJoin(const std::string& encounterId);

  // What the server says of fights.
  void takeState(const Table& message);
  void takeSpectatedState(const Table& message);
  // A duel that the player has just stopped watching: more of it may have been on its way.
  bool hasLeft(const std::string& encounterId) const {
    return spectated_ != encounterId && noLongerSpectated_ == encounterId;
  }
  void spectatingRefused(const std::string& encounterId);  // raises Error for one that wasn't asked for
  void commandRefused(const std::string& encounterId, bool isWaitingForOpponent);
  void requestRefused() {
    if (screen_) screen()->releaseCommand();
  }
  void endAtOnce();

  // And of challenges.
  struct Challenge {
    std::string id, challenger;
    std::string battleStyle;  // empty when none is named
  };
  void takeChallenge(const Challenge& challenge);
  bool isAboutAnother(const std::optional<std::string>& challengeId) const;  // than the player's own
  void challengeSent(const std::string& challengeId, double seconds);
  void challengesEnded();

  // For the screen.
  bool sendBattleCommand(const std::string& encounterId, const outbound::BattleCommand& command) override;
  bool sendPvpSpectateLeave(const std::string& encounterId) override;
  void battleLeft(const std::string& encounterId, bool isOver) override;
  bool presentLeagueCeremony() override;
  void fail(const std::string& reason) override;

 private:
  struct Accepted {
    BattleBoundary state;
    std::string view;  // as text, for the comparison with a refusal
  };
  bool isOf(const std::string& encounterId) const { return screen_ && screen()->encounterId() == encounterId; }
  AuthoritativeBattleState* screen() const { return screen_->operator->(); }
  bool repeatsRevision(const Table& message, const std::string& encounterId) const;
  void show(const BattleBoundary& state, bool isSpectator);

  AuthoritativeClient& client_;
  const std::shared_ptr<BattleAuthority> itself_{this, [](BattleAuthority*) {}};  // screens may outlive it
  std::optional<Held<AuthoritativeBattleState>> screen_;
  std::optional<Accepted> last_;
  std::optional<BattleMon> caught_;
  std::optional<std::string> spectated_, noLongerSpectated_, incomingChallenge_;
  std::optional<OwnChallenge> own_;
};

}  // namespace kirvane::online
