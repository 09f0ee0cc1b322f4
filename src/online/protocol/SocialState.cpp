/*
 * Checks the server's answer to a social request and turns it into either a Social or an error
 * code. The ok field picks the form: false leads to the short error form, anything else to the
 * full one. Both start from the same frame, and each label is built from the wording's prefix, so
 * two protocol generations can share the rules. The caller's expected player id is checked first
 * and must then match the player in the answer.
 */
#include "online/protocol/SocialState.h"

#include <set>

#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

Schema<NamedPlayer> namedPlayer(const SocialWording& wording, const std::string& label, Schema<NamedPlayer>::Test fits,
                                std::string misfit) {
  // The test stands after id and before name, so it may look at the id but not at the name.
  return Schema<NamedPlayer>::exact(label)
      .field("id"_n, &NamedPlayer::id, wording.playerId(label + " id"))
      .check(std::move(fits), std::move(misfit))
      .field("spielername"_n, &NamedPlayer::name, socialPlayerName(label + " name"));
}

// The schema writes to the caller's set while it reads, so it can't be kept as a static: one set
// serves one message and must live until the reading is done.
Schema<Social> socialOf(PlayerId admitted, std::set<PlayerId>& blocked, const SocialWording& wording) {
  const std::string& prefix = wording.prefix;
  const auto isAdmitted = [=](const NamedPlayer& player) { return player.id == admitted; };
  // The insert reports false for an id already met, which makes a repeated blocked player fail.
  const auto isNew = [&](const NamedPlayer& player) { return blocked.insert(player.id).second; };
  // The number of rows is limited first, then FriendEntry reads them.
  const auto friends = [bounded =
                            boundedList(prefix + "social friends", MAX_SOCIAL_ROWS, anything)](const Value& rows) {
    bounded(rows);
    return FriendEntry::listFrom(rows);
  };
  const auto party = [failure = prefix + "social party is invalid"](const Value& value) {
    require(value.absent() || value.kind() == Kind::table, failure);
  };
  // Friend requests, party invites and the party must have the right shape, but they are not
  // stored in the Social.
  return Schema<Social>::exact(prefix + "social snapshot")
      .field("player"_n, &Social::player,
             namedPlayer(wording, prefix + "social player", isAdmitted,
                         prefix + "social player does not match the admitted player"))
      .field("friends"_n, &Social::friends, friends)
      .expect("incoming_friend_requests"_n, boundedList(prefix + "incoming friend requests", MAX_SOCIAL_ROWS, anything))
      .expect("party_invites"_n, boundedList(prefix + "party invites", MAX_SOCIAL_ROWS, anything))
      .expect("party"_n, party)
      .field(
          "blocked"_n, &Social::blocked,
          boundedList(prefix + "blocked players", MAX_SOCIAL_ROWS,
                      namedPlayer(wording, prefix + "blocked player", isNew, prefix + "blocked player is duplicated")));
}

Schema<SocialState> socialForm(const std::string& label, bool ok) {
  return Schema<SocialState>::exact(label)
      .expect("type"_n, oneOf({"social_state"}, label + " is invalid"))
      .expect("ok"_n, exactFlag(ok, label + " is invalid"));
}

}  // namespace

SocialState validateSocialState(const Value& message, PlayerId expectedPlayerId) {
  return readSocialState(message, expectedPlayerId, {"", &socialPlayerId});
}

SocialState readSocialState(const Value& message, PlayerId expectedPlayerId, const SocialWording& wording) {
  const std::string& prefix = wording.prefix;
  // A bad expected id fails here, before the message is looked at.
  wording.playerId(prefix + "expected social player id")(expectedPlayerId);
  // Only a real false counts as a refusal. A missing or odd ok goes on to the full form, whose
  // exact flag then refuses it.
  if (Table(message).get("ok"_n).isFalse()) {
    const std::string label = prefix + "social error";
    // Line breaks are kept out of the code, which is a single line of 1 to 160.
    const auto code = text(1, 160, label + " is invalid", [](char c) { return c != '\r' && c != '\n'; });
    return socialForm(label, false).field("code"_n, &SocialState::code, code)(message);
  }
  std::set<PlayerId> blocked;
  return socialForm(prefix + "social state", true)
      .field("social"_n, &SocialState::social, socialOf(expectedPlayerId, blocked, wording))(message);
}

}  // namespace kirvane::online
