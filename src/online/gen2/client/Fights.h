#pragma once
#include "online/gen2/client/BackOff.h"
#include "online/gen2/client/ProfileOperations.h"
#include "online/gen2/protocol/Duel.h"
#include "online/gen2/protocol/Protocol.h"
#include "online/wire/Answered.h"
#include "online/wire/OwnChallenge.h"

namespace kirvane::gen2::wire {

// The battle that the player is in, the duel that they watch, and the challenges to duels. The messages that are given
// are for the caller to send; nothing is given for what can't be asked for now. Whatever raises Error ends the session.
class Fights {
 public:
  // What is shown of a fight. Each frame is shown once.
  template <class State>
  struct Shown {
    State frame;
    int frames = 1, shown = 0;
    bool isNews() const { return shown < frames; }
  };
  struct Battle : Shown<BattleState> {
    bool presented = false, closeSent = false;
    std::optional<int64_t> answered;  // the revision for which a choice was sent
    Retry closing;
    // It is over, the player has seen all of it, and the server knows.
    bool isClosing() const { return presented && !isNews() && closeSent && frame.kind == BattleState::Kind::complete; }
  };
  struct Watched {
    std::string encounterId;
    std::optional<Shown<SpectatorState>> duel;  // none before the first frame
    bool presented = false, over = false;       // left, or refused
  };
  struct Incoming {
    DuelChallenge challenge;
    bool presented = false;
  };

  const std::optional<Battle>& battle() const { return battle_; }
  const std::optional<Watched>& watched() const { return watched_; }
  const std::optional<Incoming>& incoming() const { return incoming_; }
  bool hasDuel() const { return own_ || incoming_ || watched_; }  // asked for, offered or watched
  void elapse(double seconds) { online::elapse(own_, seconds); }
  // A prompt that has lost its challenge; told once.
  std::optional<std::string> takeWithdrawn() { return std::exchange(withdrawn_, std::nullopt); }

  // The marks of what has been shown.
  void battleShown();
  void battleEnded(Protocol& protocol);
  void duelShown();
  void watchingEnded() { watched_.reset(); }
  void challengeShown() { incoming_->presented = true; }

  std::optional<Table> command(Protocol& protocol, const std::string& encounterId, int64_t revision,
                               std::string_view choiceId);
  std::optional<Table> close(const Protocol& protocol, const std::string& encounterId, int64_t revision);
  // The server may be busy: then the player chooses again, and a close goes out by itself after a while.
  void requestRefused(double time);
  std::optional<Table> closeAgain(const Protocol& protocol, double time);
  Table challenge(PlayerId target, BattleStyle style);
  std::optional<Table> respond(const std::string& challengeId, bool accept, BattleStyle style);
  Table decline(const DuelChallenge& challenge);  // without asking the player
  Table watch(const std::string& encounterId);
  std::optional<Table> stopWatching(Protocol& protocol, const std::string& encounterId);

  void takeBattle(Protocol& protocol, const Value& message);
  void takeChallenge(const DuelChallenge& challenge);
  Notice takeChallengeState(const Value& message);
  // What was on its way when the player left is dropped.
  void takeWatched(Protocol& protocol, const Value& message);
  std::optional<Notice> takeWatchingRefused(Protocol& protocol, const Value& message);

 private:
  void withdrawIncoming();
  bool isWatching(const std::string& encounterId) const {
    return watched_ && !watched_->over && watched_->encounterId == encounterId;
  }

  std::optional<Battle> battle_;
  std::optional<Watched> watched_;
  std::optional<Incoming> incoming_;
  std::optional<online::OwnChallenge> own_;
  std::optional<std::string> withdrawn_;
  std::string left_;             // the duel that was watched last
  online::Answered challenges_;  // that are known: a new one of the player's own has no id yet
};

}  // namespace kirvane::gen2::wire
