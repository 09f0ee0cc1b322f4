// What leads the player into a world, shows it, and leads on to the next server.
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"

namespace kirvane::online {

namespace {

// The body goes to admission unread, so the rules for a welcome are kept there and not here.
void welcome(AuthoritativeClient& client, const Message& message) {
  client.admission().acceptWelcome(message.body);
}

// Zone and shard lie in a nested "target" object on the wire. They are flattened here, as
// redirect() takes three plain strings.
struct JoinRedirect {
  std::string ticket, zone, shard;
};

// Reads the ticket and the route, then hands both to the connection. Nothing is passed on until
// the whole body has met the schema.
void joinRedirect(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "join redirect target is invalid";
  using R = JoinRedirect;
  // Built on the first call and kept for later ones, so it must not depend on the client or on the
  // message. Zone and shard ids have 1 to 64 route characters.
  static const auto schema =
      Schema<R>::open()
          .field("ticket"_n, &R::ticket, ticket("join ticket is invalid"))
          .within("target"_n, Schema<R>::open(INVALID)
                                  .field("zone_id"_n, &R::zone, text(1, 64, INVALID, isRouteCharacter))
                                  .field("shard_id"_n, &R::shard, text(1, 64, INVALID, isRouteCharacter)));
  // Checked before the body is read: a redirect makes sense only while the client is still being
  // admitted, and a late one would pull a player out of a running session.
  require(client.state() == AuthoritativeClient::State::admitting, "join redirect arrived outside admission");
  const JoinRedirect to = schema(message.body);
  client.connection().redirect(to.ticket, to.zone, to.shard);
}

struct ShardHandoff {
  std::string handoffId, ticket;
  outbound::HandoffTarget target;
};

// Moves a player who is already in the world to another server. The target is read into its own
// struct, since the connection takes it whole.
void shardHandoff(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "shard handoff target is invalid";
  using H = ShardHandoff;
  using T = outbound::HandoffTarget;
  const auto identifier = text(1, 64, INVALID, isRouteCharacter);
  static const auto schema =
      Schema<H>::open()
          .field("handoff_id"_n, &H::handoffId, uuid("handoff id is invalid"))
          .field("ticket"_n, &H::ticket, ticket("handoff ticket is invalid"))
          .field("target"_n, &H::target,
                 Schema<T>::open(INVALID)
                     .field("world_id"_n, &T::worldId, identifier)
                     .field("zone_id"_n, &T::zoneId, identifier)
                     .field("shard_id"_n, &T::shardId, identifier)
                     .field("server_id"_n, &T::serverId, identifier)
                     .field("routing_epoch"_n, &T::routingEpoch, whole<int64_t>(1, Whole<int64_t>::HIGHEST, INVALID)));
  const ShardHandoff to = schema(message.body);
  // While the fence awaits a handoff, the new zone must be the one it already holds. Only the zone
  // is compared, and without a pending handoff any well-formed target passes.
  if (const auto& awaited = client.fence().location; awaited && awaited->handoffPending)
    require(to.target.zoneId == awaited->zone, "shard handoff differs from the buffered target location");
  client.connection().handOff(to.handoffId, to.ticket, to.target);
  client.leftShard();
}

// Serves full snapshots and deltas alike. When acceptSnapshot() returns false, the clock and the
// held safari stay as they were.
void snapshot(AuthoritativeClient& client, const Message& message) {
  if (!client.protocol().acceptSnapshot(message.body, client.playerId())) return;
  client.clock().take(*client.snapshot(), client.playerId());
  const auto& safari = client.snapshot()->safari;  // which the same message may have taken away
  // A delta that doesn't mention the safari leaves the held one alone, though the merged snapshot
  // may still carry it.
  if (safari && !message.body.get("safari"_n).absent()) client.holdings().keepSafari(*safari);
}

// The code in the body becomes part of the error's text, and refuse() ends the handling there.
void error(AuthoritativeClient&, const Message& message) {
  refuse("authority gateway rejected the session: " + message.body.get("code"_n).text());
}

// These change nothing here: what they mean shows in the next snapshot.
void nothing(AuthoritativeClient&, const Message&) {}

}  // namespace

// The third text of a row is the complaint for a message that comes before admission. The redirect
// has none, since admission is just when it is due, and its handler checks that itself.
MessageHandlers sessionMessages() {
  constexpr auto EARLY = "snapshot arrived before admission";
  return {{"welcome", welcome},
          {"join_redirect", joinRedirect},
          {"shard_handoff", shardHandoff, "shard handoff arrived before admission"},
          {"snapshot", snapshot, EARLY},
          {"snapshot_delta", snapshot, EARLY},
          {"battle_wait", nothing},
          {"input_rejected", nothing},
          {"field_rejected", nothing},
          {"pong", nothing},
          {"error", error}};
}

}  // namespace kirvane::online
