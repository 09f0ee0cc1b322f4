#pragma once
#include "core/Cell.h"
#include "online/wire/Forms.h"

// What the first generation's client sends: only intent. Each builder checks what it is given and raises Error, or
// gives the record for `AuthoritativeNet::send`. A request that is tried again is the same record.
namespace kirvane::online::outbound {

using Text = std::string_view;
using MaybeText = std::optional<std::string_view>;

struct HandoffTarget {
  std::string worldId, zoneId, shardId, serverId;
  int64_t routingEpoch = 0;
};
Table joinTicketHello(Text ticket, MaybeText targetZone, MaybeText targetShard, Text version);
Table handoffHello(Text handoffId, Text ticket, const std::optional<HandoffTarget>& target, Text version);

// These are numbered, by `AuthoritativeProtocol`.
struct PresentedStep {  // one that is on the screen and not yet confirmed
  Cell from;
  Direction direction;
};
struct HeldInput {
  Tick clientTick = 0;
  std::optional<Direction> direction;
  bool action = false, brake = false;
  std::optional<PresentedStep> presentedStep;
};
Table input(int64_t seq, const HeldInput& held);
Table fieldAction(int64_t seq, Text action, MaybeText rod);
struct BattleCommand {  // only the members of its kind are sent
  std::string kind, itemKey, action;
  int slot = 0, partySlot = 0, moveSlot = 0, targetSlot = 0, forgetSlot = 0;
  bool accept = false;
};
Table battleCommand(int64_t seq, Text encounterId, const BattleCommand& command);

Table followerSelect(std::optional<MonsterId> kirvaneId);
Table runtimeHandoff(Text target);
Table leagueHallComplete();

// Answers to offers. A selection of 0 declines.
Table safariChoice(Text offerId, bool accept);
Table storyKirvaneChoice(Text offerId, bool accept);
Table storyItemChoice(Text offerId, int selection);
Table karselQuizChoice(Text offerId, bool answerYes);
Table gameCornerChoice(Text offerId, int selection);
Table kirvaneRename(Text operationId, Text offerId, MonsterId kirvaneId, Text nickname);
Table daycareChoice(Text operationId, Text offerId, int selection);

// Requests for what lasts.
Table teachMachine(Text operationId, Text itemKey, MonsterId kirvaneId, int forgetSlot);
Table useFieldItem(Text operationId, Text itemKey, MonsterId kirvaneId, int moveSlot, int forgetSlot);
Table useWorldItem(Text operationId, Text itemKey);
Table pcTransfer(Text operationId, Text action, MonsterId kirvaneId, std::optional<MonsterId> partyKirvaneId = {});
Table partyReorder(Text operationId, MonsterId kirvaneId, MonsterId targetKirvaneId);
Table discardItem(Text operationId, Text itemKey, int quantity);
Table fieldMove(Text operationId, Text moveKind, std::optional<MonsterId> kirvaneId, MaybeText targetZoneId = {});
Table vuzedarure(Text operationId, MonsterId sourceKirvaneId, MonsterId targetKirvaneId);  // the move that shares HP
Table shopPurchase(Text operationId, Text itemKey, int quantity);
Table shopSale(Text operationId, Text itemKey, int quantity);

Table socialSnapshot();
Table socialFriendRequest(Text playerName);
Table pvpChallenge(PlayerId targetPlayerId, MaybeText battleStyle = {});
Table pvpResponse(Text challengeId, bool accept, MaybeText battleStyle = {});
Table pvpSpectateJoin(Text encounterId);
Table pvpSpectateLeave(Text encounterId);

}  // namespace kirvane::online::outbound
