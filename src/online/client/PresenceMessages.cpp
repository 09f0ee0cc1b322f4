// What the server says of the player among others.
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "online/protocol/SocialState.h"

namespace kirvane::online {

namespace {

// The state is validated against the client's own player id. A message with a state hands it to
// the friends layer; one without says the layer's refusal to the player instead.
void socialState(AuthoritativeClient& client, const Message& message) {
  const SocialState state = validateSocialState(message.body, client.playerId());
  SocialLayer& friends = *client.friends().layer();
  state.social ? friends.take(*state.social) : client.say(friends.refused());
}

// An answer carries a reason exactly when the selection wasn't applied. The check in the schema
// below keeps to this: applied with "rate_limited" fails, and so does a refusal without a reason.
struct FollowerAnswer {
  bool applied = false;
  std::optional<std::string> reason;
};

void followerSelectState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "follower selection state is invalid";
  using F = FollowerAnswer;
  // Built on the first call and kept, which works because nothing in it depends on the client or
  // the message.
  static const auto schema =
      exactMessage<F>("follower selection state")
          .field("applied"_n, &F::applied, flag(INVALID))
          .optional("reason"_n, &F::reason, oneOf({"rate_limited", "kirvane_not_party", "kirvane_fainted"}, INVALID))
          .check([](const F& answer) { return answer.applied != answer.reason.has_value(); }, INVALID);
  const FollowerAnswer answer = schema(message.body);
  // Only "rate_limited" passes true. Success and the other two refusals pass false, as an empty
  // reason equals no text.
  client.followerIntent().answered(answer.reason == "rate_limited");
}

}  // namespace

MessageHandlers presenceMessages() {
  return {{"social_state", socialState, "social state before admission"},
          {"follower_select_state", followerSelectState, "follower selection state is invalid"}};
}

}  // namespace kirvane::online
