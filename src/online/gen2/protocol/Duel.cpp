/*
 * Reads the messages about duels between players: a challenge, what became of it, and a refusal to
 * let someone watch. Each reader builds its schema once and returns a filled struct. A challenge
 * and a sent challenge state share the rules for expiry and style through withTerms. The state of
 * a challenge branches on its status, which decides what other fields may appear.
 */
#include "online/gen2/protocol/Duel.h"

#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int LEAST_EXPIRY = 1000, MOST_EXPIRY = 120000;  // in milliseconds
constexpr std::string_view STYLES[] = {"legacy", "experimental"};
// In the order of Status, since the place of a word gives the enumerator: "not_nearby" at place 4
// is Status::notNearby.
constexpr std::string_view STATUSES[] = {
    "sent",           "declined",          "offline",   "busy",           "not_nearby",
    "party_required", "challenge_expired", "cancelled", "invalid_target", "invalid_battle_style"};
constexpr std::string_view SPECTATE_REASONS[] = {"not_found", "not_nearby", "full", "busy"};

// Works on either struct, as both name these two members alike. The expiry may be 1000 or 120000
// itself, but nothing outside.
template <class S>
Schema<S> withTerms(Schema<S> schema, const std::string& expiry, const std::string& failure) {
  return std::move(schema)
      .field("expires_in_ms"_n, &S::expiresInMs, integer(expiry, LEAST_EXPIRY).atMost(MOST_EXPIRY, failure))
      .field("battle_style"_n, &S::style, word<BattleStyle>(STYLES, failure));
}

// The fields besides type and status for a challenge that is under way. Identity and terms are
// required, and a reason is refused, because nothing has ended yet.
Schema<DuelChallengeState> sentFields() {
  using S = DuelChallengeState;
  constexpr auto BAD_IDENTITY = "Gen 2 sent PvP challenge identity is invalid";
  constexpr auto BAD_TERMS = "Gen 2 sent PvP challenge settings are invalid";
  return withTerms(Schema<S>::open()
                       .field("challenge_id"_n, &S::challengeId, uuid(BAD_IDENTITY))
                       .field("target_player_id"_n, &S::targetId, idNumber("Gen 2 PvP target player id", BAD_IDENTITY))
                       .field("target_name"_n, &S::targetName, playerName("Gen 2 PvP target name")),
                   "Gen 2 PvP challenge state expiry", BAD_TERMS)
      .forbid("reason"_n, BAD_TERMS);
}

// The opposite of sentFields: target, expiry and style are refused, so those members keep their
// defaults and mean nothing. A reason may be given and is checked, but it is not stored. The id
// may be missing.
Schema<DuelChallengeState> endedFields() {
  using S = DuelChallengeState;
  constexpr auto EXPOSED = "Gen 2 terminal PvP challenge state exposes sent metadata";
  return Schema<S>::open()
      .optional("challenge_id"_n, &S::challengeId, uuid("Gen 2 PvP challenge state id is invalid"))
      .forbid("target_player_id"_n, EXPOSED)
      .forbid("target_name"_n, EXPOSED)
      .forbid("expires_in_ms"_n, EXPOSED)
      .forbid("battle_style"_n, EXPOSED)
      .expect("reason"_n, maybe(routeIdentifier("Gen 2 PvP challenge reason")));
}

}  // namespace

// Items have to be declared as not allowed. The flag is checked and not kept, so callers can take
// it for granted.
DuelChallenge readDuelChallenge(const Value& message) {
  using C = DuelChallenge;
  constexpr auto BAD_IDENTITY = "Gen 2 PvP challenge identity is invalid";
  constexpr auto BAD_TERMS = "Gen 2 PvP challenge settings are invalid";
  static const auto schema =
      withTerms(Schema<C>::exact("Gen 2 PvP challenge")
                    .expect("type"_n, oneOf({"pvp_challenge"}, BAD_IDENTITY))
                    .field("challenge_id"_n, &C::challengeId, uuid(BAD_IDENTITY))
                    .field("challenger_player_id"_n, &C::challengerId,
                           idNumber("Gen 2 PvP challenger player id", "Gen 2 PvP challenger player id is invalid"))
                    .field("challenger_name"_n, &C::challengerName, playerName("Gen 2 PvP challenger name")),
                "Gen 2 PvP challenge expiry", BAD_TERMS)
          .expect("items_allowed"_n, exactFlag(false, BAD_TERMS));
  return schema(message);
}

// The status must be read before the branch, which otherwise would see the default, sent, and
// demand the wrong fields.
DuelChallengeState readDuelChallengeState(const Value& message) {
  using S = DuelChallengeState;
  constexpr auto INVALID = "Gen 2 PvP challenge state is invalid";
  static const auto schema =
      Schema<S>::exact("Gen 2 PvP challenge state")
          .expect("type"_n, oneOf({"pvp_challenge_state"}, INVALID))
          .field("status"_n, &S::status, word<S::Status>(STATUSES, INVALID))
          .when([](const S& state) { return state.status == S::Status::sent; }, sentFields(), endedFields());
  return schema(message);
}

// The encounter id is kept so that a caller can tell which request was refused.
SpectateRejection readSpectateRejection(const Value& message) {
  using R = SpectateRejection;
  constexpr auto INVALID = "Gen 2 PvP spectator rejection is invalid";
  static const auto schema = Schema<R>::exact("Gen 2 PvP spectator rejection")
                                 .expect("type"_n, oneOf({"pvp_spectate_rejected"}, INVALID))
                                 .field("encounter_id"_n, &R::encounterId, uuid(INVALID))
                                 .field("reason"_n, &R::reason, word<R::Reason>(SPECTATE_REASONS, INVALID));
  return schema(message);
}

}  // namespace kirvane::gen2::wire
