#include "online/social/SocialLayer.h"

#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "host/Clock.h"

namespace kirvane::online {

SocialLayer* SocialLayer::of(const Game& game) {
  auto* session = dynamic_cast<SocialSession*>(game.online());
  return session ? &session->social() : nullptr;
}

void SocialLayer::authorityEnded() {
  lastPlayerId_ = playerId();
  authority_ = nullptr;
}

bool SocialLayer::request() {
  lastRequestAt_ = wallClockSeconds();
  return authority_->requestSocialSnapshot();
}

bool SocialLayer::refresh() {
  return isAvailable() && wallClockSeconds() - lastRequestAt_ >= MIN_REFRESH_SECONDS && request();
}

bool SocialLayer::ensureLoaded() {
  if (!snapshot_) refresh();
  return snapshot_.has_value();
}

SocialLayer::Asked SocialLayer::requestFriendList() {
  if (!isAvailable()) return Asked::offline;
  return request() ? Asked::sent : Asked::failed;
}

SocialLayer::Asked SocialLayer::requestFriend(const std::string& name) {
  if (!isAvailable()) return Asked::offline;
  if (name.empty()) return Asked::invalidName;
  lastRequestAt_ = wallClockSeconds();  // the server sends a snapshot after it by itself
  return authority_->sendFriendRequest(name) ? Asked::sent : Asked::failed;
}

std::optional<PlayerId> SocialLayer::playerId() const {
  const auto id = authority_ ? authority_->playerId() : lastPlayerId_;
  return id && *id >= 1 && *id <= MAX_PLAYER_ID ? id : std::nullopt;
}

bool SocialLayer::isBlockedPlayerId(PlayerId player) const {
  return snapshot_ && std::ranges::any_of(snapshot_->blocked, [=](const NamedPlayer& one) { return one.id == player; });
}

std::vector<FriendEntry> SocialLayer::friends() const {
  if (!snapshot_) return {};
  std::vector<FriendEntry> sorted = snapshot_->friends;
  std::ranges::sort(sorted, {},
                    [](const FriendEntry& entry) { return std::pair(!entry.online, lowerCase(entry.name)); });
  return sorted;
}

}  // namespace kirvane::online
