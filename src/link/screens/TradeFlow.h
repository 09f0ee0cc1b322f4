#pragma once
#include "link/Handshake.h"
#include "link/Session.h"
#include "link/TradeSession.h"

namespace kirvane {

// The link screen's two lists of monsters: it feeds a TradeSession with the peer's messages and the player's buttons.
// Once that is over, the screen ends.
class TradeFlow {
 public:
  TradeFlow(Game& game, const Held<Session>& net, LinkVerdict verdict, const std::optional<std::string>& peerName);
  void update(Game& game);
  void draw(const Table& data) const;

  const TradeSession& trade() const { return trade_; }
  std::string cancelledText() const;

  // Makes the swap, saves it at once, so that no reset brings the one that went back, and tells the peer. Gives what
  // shows it all, for when the link screen has gone. It must stay until the peer knows: he waits to hear it.
  std::function<void()> complete(Game& game);
  bool peerKnows() const;

  // For who leaves in the middle, by a soft reset say. A YES that the peer may have acted on is seen to its end first,
  // so this may wait for some seconds, and trade. What would have evolved after the film does so at once.
  void settle(Game& game);

 private:
  enum class Side { mine, theirs };
  enum class PickChoice { closed, stats, trade };
  void listen();
  void readButtons(Game& game);
  void chooseWhatToDo(Game& game);
  void browse(Game& game);
  void openStats(Game& game, const Monster& monster);
  void drawList(const Table& data, Side side) const;
  std::string hint() const;

  Held<Session> net_;
  std::string peerName_;
  TradeSession trade_;
  int index_ = 1, theirIndex_ = 1;
  Side side_ = Side::mine;
  PickChoice pickChoice_ = PickChoice::closed;
  std::optional<double> agreedAt_;
  std::optional<TradeSession::Outcome> outcome_;  // once it is saved
  double farewellAt_ = 0;
};

}  // namespace kirvane
