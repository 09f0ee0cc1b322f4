// What the server says of fights, the player's own and those of others, and of challenges to one.
#include "core/Strings.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::online {

namespace {

using Outcomes =
    std::vector<std::pair<std::string, const char*>>;  // each word of the server's, with what the player reads

// The words a schema accepts come from the same list as the lines, so a word that passes has a
// line to show.
std::vector<std::string> wordsOf(const Outcomes& lines) {
  std::vector<std::string> words;
  for (const auto& [word, line] : lines) words.push_back(word);
  return words;
}

// The word must be in the list, as the result of the search is used unchecked. Both callers put it
// through oneOf first.
void say(AuthoritativeClient& client, const Outcomes& lines, const std::string& word) {
  client.say(Strings::get(std::ranges::find(lines, word, &Outcomes::value_type::first)->second));
}

// How long a challenge may stand, in milliseconds: from 5 seconds to 2 minutes, both included.
Whole<int> lifetime(const std::string& failure) {
  return whole(5000, 120000, failure);
}

void battleState(AuthoritativeClient& client, const Message& message) {
  client.battles().takeState(message.body);
}

void spectateState(AuthoritativeClient& client, const Message& message) {
  client.battles().takeSpectatedState(message.body);
}

struct Refusal {
  std::string encounterId, reason;
};

// The schema is applied before anything else, so a malformed refusal raises even when the player
// has left that duel already.
void spectateRejected(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "PvP spectator rejection is invalid";
  using R = Refusal;
  // The source texts are kept here and looked up by Strings::get only when one is said.
  static const Outcomes LINES{{"not_found", Strings::source("That duel has ended.")},
                              {"not_nearby", Strings::source("That duel is no longer\nnearby.")},
                              {"full", Strings::source("That duel already has\n8 spectators.")},
                              {"busy", Strings::source("You cannot spectate\nwhile busy.")}};
  static const auto schema = exactMessage<R>("PvP spectator rejection")
                                 .field("encounter_id"_n, &R::encounterId, uuid(INVALID))
                                 .field("reason"_n, &R::reason, oneOf(wordsOf(LINES), INVALID));
  const Refusal refusal = schema(message.body);
  // A late refusal of a duel the player has left changes nothing and is not shown.
  if (client.battles().hasLeft(refusal.encounterId)) return;
  client.battles().spectatingRefused(refusal.encounterId);
  say(client, LINES, refusal.reason);
}

// Looser than the refusal of a spectator: id and reason may be any text. A reason without a case
// below still counts as a plain refusal of the command.
void battleRejected(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "battle rejection is invalid";
  using R = Refusal;
  static const auto schema = Schema<R>::open()
                                 .field("encounter_id"_n, &R::encounterId, text(0, ANY_SIZE, INVALID))
                                 .field("reason"_n, &R::reason, text(0, ANY_SIZE, INVALID));
  const Refusal refusal = schema(message.body);
  // The flag is true only for "waiting_for_opponent", which tells a command that came too soon
  // from one that was turned down.
  client.battles().commandRefused(refusal.encounterId, refusal.reason == "waiting_for_opponent");
  // Now, over the fight: below it there may be a text that was open as it began.
  if (refusal.reason == "dizoze_veve_disabled")
    TextBox::show(client.game(), scrolledByHand(Strings::get("The MASTER BALL\nhas no effect on\nthis KIRVANE!")));
}

// What goes through field or custom ends up in the challenge. What goes through expect is checked
// and not kept.
void challenge(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "nearby PvP challenge is invalid";
  using C = Battles::Challenge;
  static const auto schema = Schema<C>::open()
                                 .field("challenge_id"_n, &C::id, uuid(INVALID))
                                 .expect("challenger_player_id"_n,
                                         [](const Value& id) {
                                           // Only the kind matters here: the id has to be a
                                           // number, and the 0 returned stands for nothing.
                                           require(id.kind() == Kind::number, INVALID);
                                           return 0;
                                         })
                                 .field("challenger_name"_n, &C::challenger, text(0, ANY_SIZE, INVALID))
                                 .expect("expires_in_ms"_n, lifetime(INVALID))
                                 .expect("items_allowed"_n, exactFlag(false, INVALID))
                                 .custom("battle_style"_n, [](C& read, const Value& style) {
                                   // The style may be left out, and the challenge then keeps its
                                   // default. If it is there, it must be one of the two words.
                                   if (!style.absent())
                                     read.battleStyle = oneOf({"legacy", "experimental"}, INVALID)(style);
                                 });
  // The schema raises before takeChallenge is reached, so a challenge that is invalid never gets
  // to the battles.
  client.battles().takeChallenge(schema(message.body));
}

// Divides a lifetime into seconds. It is a double, so 7500 becomes 7.5 and not 7.
constexpr double MILLISECONDS = 1000;

// How the player's own challenge has gone, or that one shown to them is withdrawn.
void challengeState(AuthoritativeClient& client, const Message& message) {
  // Read by hand and not with a schema, because the id may be absent and the lifetime matters only
  // for "sent".
  constexpr auto INVALID_SENT = "sent PvP challenge state is invalid";
  // Every status but "sent" means that the challenge is over.
  static const Outcomes LINES{{"sent", Strings::source("Duel challenge sent.")},
                              {"declined", Strings::source("The duel was declined.")},
                              {"offline", Strings::source("That player is offline.")},
                              {"busy", Strings::source("That player is busy.")},
                              {"not_nearby", Strings::source("The player is no longer nearby.")},
                              {"party_required", Strings::source("Both players need a party.")},
                              {"challenge_expired", Strings::source("The duel challenge expired.")},
                              {"cancelled", Strings::source("The duel challenge was cancelled.")},
                              {"invalid_target", Strings::source("That duel target is invalid.")},
                              {"invalid_battle_style", Strings::source("That duel style is invalid.")}};
  const auto id = textIfAny(message.body.get("challenge_id"_n));
  const std::string status = text(0, ANY_SIZE, "nearby PvP challenge state is invalid")(message.body.get("status"_n));
  // Comes before the check of the status word, so news of another challenge is passed over even
  // when its word is unknown here.
  if (client.battles().isAboutAnother(id)) return;
  // Nothing has changed yet, and say needs a word that is in the list.
  oneOf(wordsOf(LINES), "unknown nearby PvP challenge status")(Value(status));
  // "sent" with an id starts the wait: 30000 ms reaches challengeSent as 30 seconds. Both
  // arguments are checked before the call. "sent" without an id only shows its line.
  if (status != "sent")
    client.battles().challengesEnded();
  else if (id)
    client.battles().challengeSent(uuid(INVALID_SENT)(Value(*id)),
                                   lifetime(INVALID_SENT)(message.body.get("expires_in_ms"_n)) / MILLISECONDS);
  say(client, LINES, status);
}

}  // namespace

// The third entry is the failure raised when the message comes before admission. battle_state has
// none, so it reaches takeState even then.
MessageHandlers duelMessages() {
  return {{"battle_state", battleState},
          {"battle_rejected", battleRejected, "battle rejection is invalid"},
          {"pvp_spectate_state", spectateState, "unsolicited PvP spectator state"},
          {"pvp_spectate_rejected", spectateRejected, "PvP spectator rejection is invalid"},
          {"pvp_challenge", challenge, "nearby PvP challenge is invalid"},
          {"pvp_challenge_state", challengeState, "nearby PvP challenge state is invalid"}};
}

}  // namespace kirvane::online
