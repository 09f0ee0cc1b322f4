// What the server says of requests that it hasn't carried out.
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"

namespace kirvane::online {

namespace {

constexpr auto NOT_SAVED = "The server could not\nsave that action.\fMove away and try\nagain.";

struct OperationNotice {
  std::string operationId, kind;
};

// Both authority notices have one shape and differ in the single reason that each may carry. That
// reason varies by call, so the schema is built anew here, unlike the static one in
// requestRejected.
OperationNotice readNotice(const Message& message, const std::string& label, const std::string& reason) {
  using N = OperationNotice;
  const std::string invalid = label + " is invalid";
  return exactMessage<N>(label)
      .field("operation_id"_n, &N::operationId, textThat(isOperationId, invalid))
      .field("operation_kind"_n, &N::kind,
             oneOf({"story_item", "story_action", "story_kirvane", "safari_admission", "game_corner", "kirvane_rename",
                    "daycare", "heal_party"},
                   invalid))
      .expect("reason"_n, oneOf({reason}, invalid))(message.body);
}

// The fence decides whether this notice starts a wait; when it says no, the player reads nothing.
void authorityPending(AuthoritativeClient& client, const Message& message) {
  const OperationNotice notice = readNotice(message, "authority pending state", "backend_unavailable");
  if (client.fence().beginAuthorityInteraction(notice.operationId, notice.kind))
    client.say("Synchronizing with\nthe server...");
}

// The loop only checks, and it does so before anything changes: a notice that doesn't match the
// pending rename or day care request leaves fence and offers as they were. The other six kinds
// have no such check here and go straight on to the settling.
void authorityRejected(AuthoritativeClient& client, const Message& message) {
  const OperationNotice notice = readNotice(message, "authority rejected state", "backend_rejected");
  Fence& fence = client.fence();
  for (const auto& [kind, asked, name] : {std::tuple("kirvane_rename", Mutation::kirvaneRename, "Zuri Vadiz"),
                                          std::tuple("daycare", Mutation::daycareChoice, "Day Care")}) {
    // For "daycare" the first row is skipped and the second demands a pending daycareChoice with
    // the notice's id; for "heal_party" both rows are skipped.
    if (notice.kind != kind) continue;
    const std::string operation = std::string("authority rejected ") + name + " operation is ";
    require(fence.mutation && fence.mutation->kind == asked, operation + "missing");
    require(fence.mutation->operationId() == notice.operationId, operation + "invalid");
  }
  fence.settleAuthorityPending(notice.operationId, notice.kind);
  // These two kinds also hold a mutation in the fence. The loop has matched it with this notice,
  // so it's the right one to drop.
  if (notice.kind == "kirvane_rename" || notice.kind == "daycare") fence.mutation.reset();
  client.offers().withdraw(notice.kind);
  client.say(NOT_SAVED);
}

// Only the reason is looked at, and the three allowed ones end in the same words to the player.
void storyRejected(AuthoritativeClient& client, const Message& message) {
  oneOf({"backend_rejected", "backend_unavailable", "commit_failed"},
        "story rejection is invalid")(message.body.get("reason"_n));
  client.say(NOT_SAVED);
}

// The server hasn't begun: it was busy, or is still settling something earlier.
void requestRejected(AuthoritativeClient& client, const Message& message) {
  struct Rejection {
    std::string reason;
  };
  constexpr auto INVALID = "authority request rejection is invalid";
  static const auto schema = exactMessage<Rejection>("authority request rejection")
                                 .field("reason"_n, &Rejection::reason,
                                        oneOf({"authority_mutation_pending", "authority_operation_busy"}, INVALID));
  // Two reasons pass the schema, so not busy means "authority_mutation_pending".
  const bool isBusy = schema(message.body).reason == "authority_operation_busy";
  client.fence().requestRejected();
  if (!isBusy) client.battles().requestRefused();  // a fight itself keeps busy: that was asked before it
  client.say(isBusy ? "That action can't start\nwhile you're moving\nor busy.\fPlease try again."
                    : "Previous party/bag\nchange is still being\nchecked.\fRetry it first.");
}

}  // namespace

// The handlers are local to this file and are reached through this table.
MessageHandlers noticeMessages() {
  return {{"authority_pending", authorityPending, "authority pending state is invalid"},
          {"authority_rejected", authorityRejected, "authority rejected state is invalid"},
          {"story_rejected", storyRejected, "story rejection is invalid"},
          {"request_rejected", requestRejected, "authority request rejection is invalid"}};
}

}  // namespace kirvane::online
