/*
 * Keeps the last social snapshot and sends requests through the client's authority while that is
 * admitted. Answers come back through take() or refused(), and both settle the friend request that
 * is remembered by name. After authorityEnded() the snapshot and the player's id stay readable,
 * but requests report offline or do nothing.
 */
#include "online/social/SocialLayer.h"

#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "core/Strings.h"
#include "host/Clock.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

SocialLayer* SocialLayer::of(const Game& game) {
  return game.online() ? game.online()->friends() : nullptr;
}

void SocialLayer::authorityEnded() {
  // Must come before the pointer is cleared, as playerId() asks the authority while there is one.
  lastPlayerId_ = playerId();
  authority_ = nullptr;
}

void SocialLayer::take(Social snapshot) {
  snapshot_ = std::move(snapshot);
  requestedFriend_.clear();
}

std::string SocialLayer::refused() {
  // The name is cleared as it is read, so a second refusal gives no text, nor does one when no
  // friend request is open.
  const std::string name = std::exchange(requestedFriend_, "");
  constexpr size_t MOST_NAME_BYTES = 12;
  return name.empty() ? "" : Strings::get("The friend request\nto %s\nwas refused.", boxText(name, MOST_NAME_BYTES));
}

// Callers must have checked isAvailable(), since the authority is used without a test. The time is
// noted before sending, so a failed attempt also delays the next refresh.
bool SocialLayer::request() {
  lastRequestAt_ = wallClockSeconds();
  return authority_->requestSocialSnapshot();
}

bool SocialLayer::refresh() {
  // After a request at second 100, a refresh at 104 does nothing and one at 105 goes out.
  return isAvailable() && wallClockSeconds() - lastRequestAt_ >= MIN_REFRESH_SECONDS && request();
}

bool SocialLayer::ensureLoaded() {
  if (!snapshot_) refresh();
  // A request sent just now doesn't count; this is true only if a snapshot is already here.
  return snapshot_.has_value();
}

// An explicit request ignores the waiting time that refresh() keeps.
SocialLayer::Asked SocialLayer::requestFriendList() {
  if (!isAvailable()) return Asked::offline;
  return request() ? Asked::sent : Asked::failed;
}

SocialLayer::Asked SocialLayer::requestFriend(const std::string& name) {
  if (!isAvailable()) return Asked::offline;
  if (name.empty()) return Asked::invalidName;
  lastRequestAt_ = wallClockSeconds();  // the server sends a snapshot after it by itself
  if (!authority_->sendFriendRequest(name)) return Asked::failed;
  // Remembered only once the message is out, so a failed send leaves the earlier name in place.
  requestedFriend_ = name;
  return Asked::sent;
}

std::optional<PlayerId> SocialLayer::playerId() const {
  const auto id = authority_ ? authority_->playerId() : lastPlayerId_;
  // An id outside 1 to MAX_PLAYER_ID is reported as none.
  return id && *id >= 1 && *id <= MAX_PLAYER_ID ? id : std::nullopt;
}

bool SocialLayer::isBlockedPlayerId(PlayerId player) const {
  // Until the first snapshot arrives nobody counts as blocked.
  return snapshot_ && std::ranges::any_of(snapshot_->blocked, [=](const NamedPlayer& one) { return one.id == player; });
}

std::vector<FriendEntry> SocialLayer::friends() const {
  if (!snapshot_) return {};
  std::vector<FriendEntry> sorted = snapshot_->friends;
  // False sorts before true, hence the negated online flag: an online "Zed" stands before an
  // offline "abe". Names compare without regard to case.
  std::ranges::sort(sorted, {},
                    [](const FriendEntry& entry) { return std::pair(!entry.online, lowerCase(entry.name)); });
  return sorted;
}

}  // namespace kirvane::online
