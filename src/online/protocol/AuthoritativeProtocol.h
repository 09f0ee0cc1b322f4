#pragma once
#include "online/protocol/BattleBoundary.h"
#include "online/protocol/Outbound.h"
#include "online/protocol/Snapshot.h"

namespace kirvane::online {

// What the first generation's protocol remembers of one connection: the numbers of what was sent, and how far the
// server's news has come. Each connection gets a new one. Whatever raises Error has changed nothing.
class AuthoritativeProtocol {
 public:
  Table input(const outbound::HeldInput& held);
  Table fieldAction(std::string_view action, outbound::MaybeText rod = {});
  Table battleCommand(std::string_view encounterId, const outbound::BattleCommand& command);

  // A "snapshot" or a "snapshot_delta". False for one that is stale.
  bool acceptSnapshot(const Value& message, PlayerId localPlayerId);
  const std::optional<Snapshot>& snapshot() const { return snapshot_; }
  Tick lastServerTick() const { return snapshot_ ? snapshot_->serverTick : -1; }
  int64_t lastAckSeq() const { return lastAckSeq_; }
  int64_t nextInputSeq() const { return nextSeq_; }

  // Nothing for one that is stale.
  std::optional<BattleBoundary> acceptBattleState(const Value& message, const std::string& encounterId,
                                                  bool allowSameRevisionRejection = false);
  std::optional<BattleBoundary> acceptSpectateState(const Value& message, const std::string& encounterId);
  void forgetSpectated(const std::string& encounterId) { spectateRevisions_.erase(encounterId); }

 private:
  int64_t nextSeq_ = 1, nextBattleSeq_ = 1, nextFieldSeq_ = 1, lastAckSeq_ = 0;
  std::optional<Snapshot> snapshot_;
  std::map<std::string, int64_t> battleRevisions_, spectateRevisions_;
};

}  // namespace kirvane::online
