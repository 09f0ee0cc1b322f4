/*
 * Checks each server message against the stage of the session and passes it to the handler for its
 * type. A handler reads the message into a typed value, compares it with what the client already
 * holds and gives it to the part that owns the matter; what the player should know goes out as a
 * notice. Until the welcome has admitted the client nothing else but an error is accepted, and
 * handlers rely on that when they use the welcome.
 */
#include "online/gen2/client/Inbound.h"

#include <unordered_map>

#include "online/gen2/client/AuthoritativeClient2.h"
#include "online/gen2/protocol/Outbound.h"

namespace kirvane::gen2::wire {

namespace {

using Client = AuthoritativeClient2;
using Handler = void (*)(Client& client, const Table& message);

void runtimeHandoffRejected(Client& client, const Table& message) {
  const HandoffRejection reason = readRuntimeHandoffRejected(message);
  // Takes the target that was asked for; the text is the error for a rejection without a request.
  client.takeHandoffTarget("unsolicited Gen 2 runtime handoff rejection");
  client.notify(Notice{Notice::Place::menu, reason == HandoffRejection::targetUnavailable
                                                ? "That Quenvik map is not available."
                                                : "Server change is not possible now."});
}

void runtimeHandoffReady(Client& client, const Table& message) {
  constexpr auto ANOTHER = "Gen 2 runtime handoff bundle does not match its request";
  const RuntimeHandoff bundle = readRuntimeHandoffReady(message);
  // The bundle must be for the very target that was requested, and this is settled before anything
  // is handed over.
  require(client.takeHandoffTarget(ANOTHER) == bundle.target, ANOTHER);
  client.handOver(message);
  // Must follow handOver, which is given the message with both values still in it.
  for (const Name& secret : {"ticket"_n, "key_base64"_n}) Table(message).set(secret, {});  // the other program has them
}

void homeRecovery(Client& client, const Table& message) {
  client.notify(client.recovery().take(message, client.time()));
}

void profileState(Client& client, const Table& message) {
  const Welcome& welcome = client.welcome();
  client.notify(client.operations().takeProfile(message, {welcome.playerId, welcome.characterName, welcome.starter}));
}

void operationResult(Client& client, const Table& message) {
  client.notify(client.operations().takeResult(message));
}

void storyCommandState(Client& client, const Table& message) {
  const auto& profile = client.operations().profile();
  // The profile may not have come yet. The receiver gets null then and decides, since a repeated
  // result needs no profile.
  client.interactions().takeCommandResult(message, profile ? &*profile : nullptr);
}

void fieldResult(Client& client, const Table& message) {
  client.notify(client.field().takeResult(client.protocol(), message));
}

void fieldLoot(Client& client, const Table& message) {
  client.field().takeLoot(client.protocol(), client.operations(), message);
}

// The first must show the player where the welcome has put them.
void requireWelcomePlace(const Welcome& welcome, const Snapshot& snapshot) {
  require(snapshot.serverTick == welcome.serverTick, "initial Gen 2 snapshot tick conflicts with welcome");
  const Player* player = snapshot.player(welcome.playerId);
  // The player may be absent from the snapshot, so the pointer is tested before its fields.
  require(player && snapshot.zone == welcome.zoneId && player->zoneId == welcome.zoneId &&
              player->cell == welcome.cell && player->facing == welcome.facing,
          "initial Gen 2 snapshot location conflicts with welcome");
}

void snapshot(Client& client, const Table& message) {
  const Welcome& welcome = client.welcome();
  require(message.get("shard"_n).text() == welcome.shardId, "Gen 2 snapshot changed the admitted shard");
  // Must be read before the message is accepted, because afterwards there is a snapshot in either
  // case.
  const bool isFirst = !client.snapshot();
  // A snapshot that isn't taken leaves the projection and the clock as they are.
  if (!client.protocol().acceptSnapshot(message, welcome.playerId)) return;
  if (isFirst) requireWelcomePlace(welcome, *client.snapshot());
  client.projection().snapshotTaken();
  client.clock().take(client.snapshot()->serverTick);
}

void pong(Client& client, const Table& message) {
  client.heartbeat().answered(message);
}

void inputRejected(Client&, const Table& message) {
  // Read only for its form; the session ends whatever it says.
  readInputRejected(message);
  refuse("Quenvik Gen 2 input sequence was rejected.");
}

void requestRejected(Client& client, const Table& message) {
  const RequestRejection reason = readRequestRejected(message);
  if (reason == RequestRejection::interactionsNotYetOnline) {
    // This reason answers an attempt to open something, so an interaction that is already open
    // contradicts it. It returns early and leaves sent choices and closes alone.
    require(!client.interactions().open(), "Gen 2 unavailable interaction rejection has an active owner");
    return client.notifyInWorld("THIS INTERACTION IS NOT\nAVAILABLE ONLINE YET.");
  }
  // The rejection doesn't name the request it refuses, so both parts are told. Each does nothing
  // if it has nothing under way.
  client.interactions().closeRefused(client.time());
  client.fights().requestRefused(client.time());
  client.notify(Notice{Notice::Place::anywhere, reason == RequestRejection::authorityMutationPending
                                                    ? "Please wait for the current online update."
                                                    : "The online action is still finishing."});
}

void interaction(Client& client, const Table& message) {
  // Tested before the message is accepted, so an open interaction is never replaced by begin.
  require(!client.interactions().open(), "Gen 2 authority opened more than one interaction");
  Interaction opened = client.protocol().acceptInteraction(message);
  if (opened.story) {
    const auto& profile = client.operations().profile();
    require(profile.has_value(), "Gen 2 story interaction arrived before the private profile");
    // The story may be older than the profile but not ahead of it: with the profile at revision
    // 12, a story at 11 or 12 passes and one at 13 raises Error. The story revision is held to the
    // same rule.
    require(
        opened.story->profileRevision <= profile->revision && opened.story->storyRevision <= profile->story.revision,
        "Gen 2 story interaction preceded its private profile");
  }
  // Moves the interaction away, so the checks on its story have to come first.
  client.interactions().begin(std::move(opened));
  client.projection().interactionOpened();
}

void battleState(Client& client, const Table& message) {
  // A battle may start over an open interaction only where the story itself leads on to it.
  require(!client.interactions().open() || client.projection().storyLeadsOn(),
          "Gen 2 authority battle collided with an unreleased interaction");
  client.fights().takeBattle(client.protocol(), message);
}

void pvpChallenge(Client& client, const Table& message) {
  const DuelChallenge challenge = readDuelChallenge(message);
  // While something else has the player's attention or a change is pending, the challenge is
  // declined for them and no prompt appears.
  if (client.isPresenting() || client.isProfileChangePending() || client.field().isBusy())
    client.send(client.fights().decline(challenge));
  else
    client.fights().takeChallenge(challenge);
}

void pvpChallengeState(Client& client, const Table& message) {
  client.notify(client.fights().takeChallengeState(message));
}

void pvpSpectateState(Client& client, const Table& message) {
  client.fights().takeWatched(client.protocol(), message);
}

void pvpSpectateRejected(Client& client, const Table& message) {
  client.notify(client.fights().takeWatchingRefused(client.protocol(), message));
}

void socialState(Client& client, const Table& message) {
  const online::SocialState state = readSocialState(message, client.welcome().playerId);
  // The message carries either a new social state or a refusal; only a refusal with a text is
  // shown.
  if (state.social) return client.social()->take(*state.social);
  if (const std::string refusal = client.social()->refused(); !refusal.empty()) client.notifyInWorld(refusal);
}

// The table is built on the first call and kept. Its keys view string literals, so they stay
// valid. Operation results are recognised by their own test and have no row; a type that neither
// knows raises Error.
Handler handlerOf(const std::string& type) {
  static const std::unordered_map<std::string_view, Handler> HANDLERS = {
      {"runtime_handoff_rejected", runtimeHandoffRejected},
      {"runtime_handoff_ready", runtimeHandoffReady},
      {"home_recovery_state", homeRecovery},
      {"profile_state", profileState},
      {"story_command_state", storyCommandState},
      {"field_loot_state", fieldLoot},
      {"field_result", fieldResult},
      {"snapshot", snapshot},
      {"pong", pong},
      {"input_rejected", inputRejected},
      {"request_rejected", requestRejected},
      {"interaction", interaction},
      {"pvp_challenge", pvpChallenge},
      {"pvp_challenge_state", pvpChallengeState},
      {"pvp_spectate_state", pvpSpectateState},
      {"pvp_spectate_rejected", pvpSpectateRejected},
      {"social_state", socialState},
      {"battle_state", battleState},
  };
  if (isOperationResult(type)) return operationResult;
  const auto found = HANDLERS.find(type);
  require(found != HANDLERS.end(), "unsupported Gen 2 server message type");
  return found->second;
}

}  // namespace

// The order is the rule here: the type must be text before it is compared, an error is heeded at
// any stage, and an admitting client takes a welcome and nothing else. Every other type needs an
// admitted client.
void handleMessage(AuthoritativeClient2& client, const Table& message) {
  const Value type = message.get("type"_n);
  require(type.kind() == Kind::text, "Gen 2 server message is invalid");
  if (type.text() == "error") refuse("Quenvik Gen 2 server error (" + readError(message) + ").");
  if (client.state() == AuthoritativeClient2::State::admitting) {
    require(type.text() == "welcome", "Gen 2 authority sent data before the welcome");
    return client.admit(readWelcome(message));
  }
  require(client.isAdmitted(), "unexpected Gen 2 server message");
  handlerOf(type.text())(client, message);
}

}  // namespace kirvane::gen2::wire
