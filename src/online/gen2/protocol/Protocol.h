#pragma once
#include <set>

#include "online/gen2/protocol/BattleState.h"
#include "online/gen2/protocol/Interaction.h"
#include "online/gen2/protocol/Snapshot.h"

namespace kirvane::gen2::wire {

// A step that is on the screen and not yet confirmed, by what it follows.
struct PresentedStep {
  std::string mapId;
  Direction direction = Direction::down;
  std::string fieldEpoch;
  Cell from;
  Tick predecessorStartTick = 0, predecessorEndTick = 0, snapshotTick = 0;
  int64_t ackSeq = 0, fieldRevision = 0;
};

// One of the field state's intents that was asked for, and the state that listed it.
struct FieldRequest {
  std::string operationId;
  FieldIntent intent;
  std::string epoch, mapId;
  int64_t revision = 0;
};

Table request(const FieldRequest& asked);  // the message

struct FieldResult {
  enum class Outcome { nothingFound, healed, itemNearby, noBite };
  std::optional<FieldAction> action;  // none when the request came too late to mean one
  std::string reason;                 // "applied", or why not
  bool encounterPending = false;      // a wild battle follows
  std::optional<Outcome> outcome;
  bool applied() const { return reason == "applied"; }
};

// What the second generation's protocol remembers of one connection: the numbers of what was sent, and how far the
// server's news has come. Each connection gets a new one. Whatever raises Error has changed nothing.
class Protocol {
 public:
  // Until the server has acknowledged an input, a presented step isn't sent along.
  Table input(int64_t clientTick, std::optional<Direction> held, bool action,
              const std::optional<PresentedStep>& presentedStep = {});

  // False for one that is outdated.
  bool acceptSnapshot(const Value& message, PlayerId localPlayerId);
  const std::optional<Snapshot>& snapshot() const { return snapshot_; }
  const std::optional<FieldState>& fieldState() const { return fieldState_; }  // may be newer than the snapshot's

  // Of an intent that the field state lists as enabled.
  FieldRequest fieldRequest(const std::string& operationId, std::string_view intentId) const;
  std::optional<FieldResult> acceptFieldResult(const Value& message, const FieldRequest& pending);  // none if outdated

  Interaction acceptInteraction(const Value& message);

  // None for one that was there before. There is one battle at a time, until it is cleared.
  std::optional<BattleState> acceptBattleState(const Value& message);
  Table battleCommand(const std::string& encounterId, int64_t revision, std::string_view choiceId);
  Table battleClose(const std::string& encounterId, int64_t revision) const;
  void clearBattle(const std::string& encounterId, int64_t revision);

  std::optional<SpectatorState> acceptSpectatorState(const Value& message, std::string_view expectedEncounterId);
  void clearSpectator(const std::string& encounterId);

 private:
  // Whether that is the battle as it stands, and over or not.
  bool isAt(const std::string& encounterId, int64_t revision, bool isOver) const;

  int64_t nextSeq_ = 1, nextBattleSeq_ = 1, lastAckSeq_ = 0, lastInteractionSeq_ = 0;
  std::set<int64_t> actionSeqs_;  // presses that have opened nothing yet
  std::optional<Snapshot> snapshot_;
  std::optional<FieldState> fieldState_;
  std::optional<BattleState> battle_;  // the open one
  std::set<std::string> closedBattles_;
  std::map<std::string, SpectatorState> spectated_;
};

}  // namespace kirvane::gen2::wire
