#pragma once
#include "online/wire/Social.h"

namespace kirvane {
class Game;
}

namespace kirvane::online {

// What a client of either generation does for its social layer. The connection identifies the player, so no request
// names them.
class SocialAuthority {
 public:
  virtual bool isAdmitted() const = 0;
  virtual std::optional<PlayerId> playerId() const = 0;  // as the admission gave it
  // Each sends one message of its protocol. False when it can't go out.
  virtual bool requestSocialSnapshot() = 0;
  virtual bool sendFriendRequest(const std::string& name) = 0;

 protected:
  ~SocialAuthority() = default;
};

// Friends, presence and blocks, as the game server tells them. Nothing waits: a reader gets what came last, and a
// request's answer shows there later. What it knows outlives the client, since chat goes on and still needs its block
// list.
class SocialLayer {
 public:
  static constexpr int64_t MIN_REFRESH_SECONDS = 5;

  static SocialLayer* of(const Game& game);  // null unless the player has been let in

  explicit SocialLayer(SocialAuthority& authority) : authority_(&authority) {}
  void take(Social snapshot);  // each that the client has found sound
  // The server has refused the last request. Gives what the player should read of it, which may be nothing.
  std::string refused();
  void authorityEnded();  // from now on no request goes out

  bool isAvailable() const { return authority_ && authority_->isAdmitted(); }
  const std::optional<Social>& snapshot() const { return snapshot_; }
  bool refresh();       // asks for a new one, unless a request has gone out just now
  bool ensureLoaded();  // asks only while there is none

  enum class Asked { sent, offline, invalidName, failed };
  Asked requestFriendList();
  Asked requestFriend(const std::string& name);

  std::optional<PlayerId> playerId() const;
  bool isBlockedPlayerId(PlayerId player) const;
  std::vector<FriendEntry> friends() const;  // who is online first, and each group by name

 private:
  bool request();

  SocialAuthority* authority_;
  std::optional<PlayerId> lastPlayerId_;
  std::optional<Social> snapshot_;
  int64_t lastRequestAt_ = 0;
  std::string requestedFriend_;  // who is still unanswered
};

}  // namespace kirvane::online
