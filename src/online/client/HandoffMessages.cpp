// The way from here into the separate 3D client.
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "online/launch/RuntimeHandoff.h"

namespace kirvane::online {

namespace {

struct HandoffRefusal {
  std::string reason;
};

// Counts only while a handoff is pending: with none in the fence the message fails, and so would a
// second rejection, since the first clears the entry. Of the four reasons, target_unavailable has
// words of its own and the other three share one text.
void runtimeHandoffRejected(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "runtime handoff rejection is invalid";
  static const auto schema =
      exactMessage<HandoffRefusal>("runtime handoff rejection")
          .field("reason"_n, &HandoffRefusal::reason,
                 oneOf({"handoff_busy", "target_unavailable", "battle_active", "not_safe_now"}, INVALID));
  const HandoffRefusal refusal = schema(message.body);
  require(client.fence().runtimeHandoff.has_value(), INVALID);
  client.fence().runtimeHandoff.reset();
  client.say(refusal.reason == "target_unavailable" ? "That Quenvik map\nis not available."
                                                    : "Server change is\nnot possible now.");
}

void runtimeHandoffReady(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "runtime handoff bundle is invalid";
  // Built once, at the first message. The loop names the members that belong to the bundle and
  // lets them hold anything; their values are read by RuntimeHandoff::bundle below.
  static const auto members = [] {
    auto schema = exactMessage<RuntimeHandoffBundle>("runtime handoff bundle");
    for (const Name& member :
         {"target"_n, "target_server_id"_n, "address"_n, "ticket"_n, "key_base64"_n, "expires_at"_n})
      schema = std::move(schema).expect(member, anything);
    return schema;
  }();
  members(message.body);
  const RuntimeHandoffBundle bundle = RuntimeHandoff::bundle(INVALID)(message.body);
  // An empty optional equals no target, so this one comparison turns away a bundle that nobody
  // asked for as well as one for another target. The bundle is an object of its own, so clearing
  // the fence does not take its target away before handOver.
  require(client.fence().runtimeHandoff == bundle.target, INVALID);
  client.fence().runtimeHandoff.reset();
  client.handOver(bundle);
}

}  // namespace

MessageHandlers handoffMessages() {
  return {{"runtime_handoff_rejected", runtimeHandoffRejected, "runtime handoff rejection is invalid"},
          {"runtime_handoff_ready", runtimeHandoffReady, "runtime handoff bundle is invalid"}};
}

}  // namespace kirvane::online
