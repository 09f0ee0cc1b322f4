#include "online/protocol/SocialState.h"

#include <set>

#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

Schema<NamedPlayer> namedPlayer(const std::string& label, Schema<NamedPlayer>::Test fits, std::string misfit) {
  return Schema<NamedPlayer>::exact(label)
      .field("id"_n, &NamedPlayer::id, socialPlayerId(label + " id"))
      .check(std::move(fits), std::move(misfit))
      .field("spielername"_n, &NamedPlayer::name, socialPlayerName(label + " name"));
}

Schema<Social> socialOf(PlayerId admitted, std::set<PlayerId>& blocked) {
  const auto isAdmitted = [=](const NamedPlayer& player) { return player.id == admitted; };
  const auto isNew = [&](const NamedPlayer& player) { return blocked.insert(player.id).second; };
  const auto friends = [bounded = boundedList("social friends", MAX_SOCIAL_ROWS, anything)](const Value& rows) {
    bounded(rows);
    return FriendEntry::listFrom(rows);
  };
  const auto party = [](const Value& value) {
    require(value.absent() || value.kind() == Kind::table, "social party is invalid");
  };
  return Schema<Social>::exact("social snapshot")
      .field("player"_n, &Social::player,
             namedPlayer("social player", isAdmitted, "social player does not match the admitted player"))
      .field("friends"_n, &Social::friends, friends)
      .expect("incoming_friend_requests"_n, boundedList("incoming friend requests", MAX_SOCIAL_ROWS, anything))
      .expect("party_invites"_n, boundedList("party invites", MAX_SOCIAL_ROWS, anything))
      .expect("party"_n, party)
      .field("blocked"_n, &Social::blocked,
             boundedList("blocked players", MAX_SOCIAL_ROWS,
                         namedPlayer("blocked player", isNew, "blocked player is duplicated")));
}

Schema<SocialState> socialForm(const std::string& label, bool ok) {
  return Schema<SocialState>::exact(label)
      .expect("type"_n, oneOf({"social_state"}, label + " is invalid"))
      .expect("ok"_n, exactFlag(ok, label + " is invalid"));
}

}  // namespace

SocialState validateSocialState(const Value& message, PlayerId expectedPlayerId) {
  socialPlayerId("expected social player id")(expectedPlayerId);
  if (Table(message).get("ok"_n).isFalse()) {
    const auto code = text(1, 160, "social error is invalid", [](char c) { return c != '\r' && c != '\n'; });
    return socialForm("social error", false).field("code"_n, &SocialState::code, code)(message);
  }
  std::set<PlayerId> blocked;
  return socialForm("social state", true)
      .field("social"_n, &SocialState::social, socialOf(expectedPlayerId, blocked))(message);
}

}  // namespace kirvane::online
