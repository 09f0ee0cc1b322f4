#pragma once
#include "link/battle/LockstepBattle.h"

namespace kirvane {

struct SpectatorOptions {
  MatchTerms terms{};
  Table hostParty, guestParty;  // packed
  std::string hostName = "HOST", guestName = "GUEST";
};

// A tournament's match as an onlooker sees it, from the host's side: played anew from the relay's copies of what the
// two send. It sends nothing, and leaves the session open. Its `result` is "hostWin", "guestWin" or "ended".
class Spectator : public LockstepBattle {
 public:
  static constexpr const char* WAIT_BOTH = "waitBoth";
  // Fails with a text for the player, or an empty one. The caller pushes it.
  static Result<Held<Spectator>> make(Game& game, const Held<Session>& net, const SpectatorOptions& options);
  Spectator(Game& game, const Held<Session>& net, const MatchTerms& terms, const Team& host, const Team& guest);

  void resolveTurn(const TurnAction&) override {}
  void resolveSwitch(const Monster&) override {}
  void openParty() override {}
  void openItems() override {}
  void tryRun() override {}

 private:
  bool isWaiting() const override { return course().phase() == WAIT_BOTH; }
  bool hearNext() override;
  void hearNoMore(bool linkEnded) override;
  void someoneRan(bool) override { hearNoMore(false); }
  void switchedToFainted() override { hearNoMore(false); }
  const char* resultWhenOut(bool isHost) const override { return isHost ? "guestWin" : "hostWin"; }
};

// The relay's copy of what one of the two players has sent.
class SpectateMessage : public LinkMessage {
 public:
  using LinkMessage::LinkMessage;
  static constexpr const char* TYPE = "spectate";
  bool fromHost() const { return get("side"_n).is("host"); }
  LinkMessage msg() const { return LinkMessage(get("msg"_n)); }
};

}  // namespace kirvane
