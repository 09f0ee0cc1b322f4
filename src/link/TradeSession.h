#pragma once
#include "kirvane/Party.h"
#include "link/LinkMessage.h"
#include "save/Options.h"

namespace kirvane {

class Game;

// The rules of one trade, without a screen or a transport. Both games run the same: each hands it what the other sends,
// sends what it answers, and both come to `done` or both to `cancelled`. What the peer has shown or picked once stands.
//
// A word may be lost on its way, so two YES are not enough: the trade is done here once the peer is known to have ours.
// Who has traded says "bye", which tells as much. So does a second YES, which is said once the other's has come, unless
// it is taken back right behind it.
class TradeSession {
 public:
  enum class Stage { waitRecords, waitParty, picking, waitPick, confirming, done, cancelled };
  struct Options {
    bool subset = false;  // the games differ: each offers only what the other would rebuild exactly
    bool strict = false;  // a monster that cannot be rebuilt cancels at once, and not only when it is picked
    std::optional<std::string> peerName{};
  };
  TradeSession(const Table& data, const Party& party, Options options);

  // The digests of all species, moves and held items of a dataset.
  static LinkMessage recordsMessage(const Table& data);
  // For each member, from the first: why the other game would not rebuild it exactly, or nothing.
  using Reasons = std::vector<std::optional<std::string>>;
  static Reasons eligibleParty(const Table& party, const Table& myRecords, const Table& theirRecords);

  // Each gives the message to send; that of `handle` may be absent.
  LinkMessage opening() const;
  LinkMessage handle(const LinkMessage& message);
  LinkMessage pick(int slot);
  LinkMessage confirm(bool ok);  // a YES may be taken back until the peer's has come
  // For a link that doesn't tell what has arrived. The two YES may have met on their way: then the peer has traded, and
  // says "bye", and ours stands after all.
  LinkMessage takeBack();
  bool isTakenBack() const { return isTakenBack_; }
  LinkMessage leave();

  Stage stage() const { return stage_; }
  const char* stageName() const;
  bool isOver() const { return stage_ == Stage::done || stage_ == Stage::cancelled; }
  const std::optional<std::string>& error() const { return error_; }  // why it was refused, if it was
  bool canPick(int slot) const;
  bool confirmed() const { return myConfirm_.has_value(); }
  bool agreed() const { return myConfirm_ == true && theirConfirm_ == true; }
  bool answeredLast() const { return answeredLast_; }  // the peer's YES was here before ours
  void learnThatItArrived();                           // our YES
  bool peerHasHeard() const { return peerHasHeard_; }  // our YES: he has said his once more
  bool peerHasTraded() const { return peerHasTraded_; }
  const Party& party() const { return party_; }
  // In the peer's order. One that cannot be rebuilt is absent, and keeps its place.
  const std::vector<Monster>& theirParty() const { return theirParty_; }
  std::optional<int> theirPick() const { return theirPick_; }

  // Swaps the two in the party, and with a game tells its catalogue and its follower. Raises unless the trade is done.
  struct Outcome {
    Monster sent, received;
    std::optional<std::string> evolveTo;
  };
  Outcome apply(Game* game = nullptr);

 private:
  LinkMessage partyMessage() const;
  LinkMessage negotiate(const Table& theirRecords);
  void receiveParty(const PartyMessage& message);
  int wireIndex(int slot) const;
  bool pickResolves() const;
  void advance();
  void cancel(std::optional<std::string> error = {});

  Table data_;
  Party party_;
  Options options_;
  Stage stage_;
  std::vector<int> sendIndices_;
  std::vector<Monster> theirParty_;
  bool theirPartyCame_ = false;
  std::optional<int> myPick_, theirPick_;
  std::optional<bool> myConfirm_, theirConfirm_;
  bool isTakenBack_ = false, answeredLast_ = false, peerHasHeard_ = false, peerHasTraded_ = false;
  std::optional<std::string> error_;
};

}  // namespace kirvane
