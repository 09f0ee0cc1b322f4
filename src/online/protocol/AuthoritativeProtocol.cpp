/*
 * Stamps outgoing messages with running numbers and lets in news that is newer than what is held.
 * Inputs, field actions and battle commands count separately, each from 1. Incoming state is
 * parsed into a local value first and stored after the last check, which is how an error leaves
 * the connection's memory as it was.
 */
#include "online/protocol/AuthoritativeProtocol.h"

#include "online/protocol/SnapshotRecords.h"
#include "online/protocol/Wording.h"

namespace kirvane::online {

namespace {

// Only a message that has been built uses its number up.
Table numbered(Table message, int64_t& counter) {
  // The message was built with the old number before this runs; had building it raised, the number
  // would still be free.
  counter++;
  return message;
}

int64_t revisionOf(const std::map<std::string, int64_t>& revisions, const std::string& encounterId) {
  const auto found = revisions.find(encounterId);
  // Revisions start at 1, so 0 lets the first state of an unknown encounter through.
  return found == revisions.end() ? 0 : found->second;
}

}  // namespace

Table AuthoritativeProtocol::input(const outbound::HeldInput& held) {
  return numbered(outbound::input(nextSeq_, held), nextSeq_);
}

Table AuthoritativeProtocol::fieldAction(std::string_view action, outbound::MaybeText rod) {
  return numbered(outbound::fieldAction(nextFieldSeq_, action, rod), nextFieldSeq_);
}

Table AuthoritativeProtocol::battleCommand(std::string_view encounterId, const outbound::BattleCommand& command) {
  return numbered(outbound::battleCommand(nextBattleSeq_, encounterId, command), nextBattleSeq_);
}

bool AuthoritativeProtocol::acceptSnapshot(const Value& value, PlayerId localPlayerId) {
  const Table message(value);
  const std::string type = message.get("type"_n).text();
  const bool isDelta = type == "snapshot_delta";
  require(isDelta || type == "snapshot", "expected an authoritative snapshot");
  const Tick tick = integer<Tick>("server tick", 0)(message.get("server_tick"_n));
  // Before the first snapshot the last tick is -1, so tick 0 is accepted. An equal tick counts as
  // stale.
  if (tick <= lastServerTick()) return false;

  require(!isDelta || snapshot_, "snapshot delta arrived without a baseline");
  Snapshot next = isDelta ? mergeDelta(*snapshot_, message, localPlayerId) : readSnapshot(message, localPlayerId);
  next.serverTick = tick;
  const auto ack = next.player(localPlayerId)->ackSeq;
  // An empty acknowledgement compares below a number, so a missing one fails here too. An
  // unchanged one passes.
  require(ack >= lastAckSeq_, "server input acknowledgement moved backwards");
  lastAckSeq_ = *ack;
  snapshot_ = std::move(next);
  return true;
}

std::optional<BattleBoundary> AuthoritativeProtocol::acceptBattleState(const Value& message,
                                                                       const std::string& encounterId,
                                                                       bool allowSameRevisionRejection) {
  auto state =
      readBattleState(message, encounterId, revisionOf(battleRevisions_, encounterId), allowSameRevisionRejection);
  // Stored after a successful read. Fought and watched battles keep separate maps, so one can't
  // make the other stale.
  if (state) battleRevisions_[encounterId] = state->revision;
  return state;
}

std::optional<BattleBoundary> AuthoritativeProtocol::acceptSpectateState(const Value& message,
                                                                         const std::string& encounterId) {
  auto state = readSpectateState(message, encounterId, revisionOf(spectateRevisions_, encounterId));
  if (state) spectateRevisions_[encounterId] = state->revision;
  return state;
}

}  // namespace kirvane::online
