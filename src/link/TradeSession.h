#pragma once
#include "kirvane/Party.h"
#include "link/LinkMessage.h"
#include "save/Options.h"

namespace kirvane {

class Game;

// The rules of one trade, without a screen or a transport. Both games run the same: each hands it what the other sends,
// sends what it answers, and both come to `done` or both to `cancelled`. What the peer has shown or picked once stands.
//
// A word may be lost on its way, so whoever holds both YES has only agreed, and `settle` decides. A peer who has
// announced nothing trades as soon as he has ours. With one of this release, whoever said the last YES trades first: on
// a direct link once it has arrived, through the relay, which never tells, once the other has said "bye". Who hears it
// on a direct link says YES once more, and trades when that has arrived as well: then the other has all that he needs.
//
// Who gives up ends the link without a "bye". A game that stood still meanwhile finds that end behind the last words.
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
  LinkMessage confirm(bool ok);
  LinkMessage leave(std::optional<std::string> error = {});
  static constexpr const char* SAYS_BYE = "farewell";  // the announcement's type

  Stage stage() const { return stage_; }
  const char* stageName() const;
  bool isOver() const { return stage_ == Stage::done || stage_ == Stage::cancelled; }
  const std::optional<std::string>& error() const { return error_; }  // why it was refused, if it was
  bool canPick(int slot) const;
  bool confirmed() const { return myConfirm_.has_value(); }
  bool agreed() const { return myConfirm_ == true && theirConfirm_ == true; }
  // To be called once all that has come is read, with whether the peer is known to have all that was sent. May give a
  // message to send.
  LinkMessage settle(std::optional<bool> delivered, bool linkHasEnded);
  bool peerSaysBye() const { return peerSaysBye_; }  // after a trade, and has announced it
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
  bool mayTrade(std::optional<bool> delivered, bool linkHasEnded) const;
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
  bool answeredLast_ = false;  // the peer's YES was here before ours
  bool repeatedYes_ = false;   // once we had his
  bool peerHasHeard_ = false;  // our YES: he has said his once more
  bool peerSaysBye_ = false, peerHasTraded_ = false;
  std::optional<std::string> error_;
};

}  // namespace kirvane
