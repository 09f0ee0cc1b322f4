#pragma once
#include "online/gen2/protocol/Starter.h"
#include "online/protocol/SocialState.h"

// What the server says of the session itself. Each reader raises Error for anything else.
namespace kirvane::gen2::wire {

struct Welcome {
  PlayerId playerId = 0;
  std::string characterName;  // may be empty
  std::string zoneId, shardId;
  Cell cell;
  Direction facing = Direction::down;
  TravelMode travelMode = TravelMode::walk;
  Tick serverTick = 0;
  Starter starter;
};
Welcome readWelcome(const Value& message);

std::string readError(const Value& message);  // its code
void readPong(const Value& message, int64_t expectedNonce);
void readInputRejected(const Value& message);

enum class RequestRejection { interactionsNotYetOnline, authorityMutationPending, authorityOperationBusy };
RequestRejection readRequestRejected(const Value& message);

enum class HandoffRejection { busy, targetUnavailable, battleActive, notSafeNow };
HandoffRejection readRuntimeHandoffRejected(const Value& message);

// Its ticket and key are credentials: never logged, never shown, and gone once the other program has them.
struct RuntimeHandoff {
  std::string target, targetServerId, address, ticket, keyBase64, expiresAt;
};
RuntimeHandoff readRuntimeHandoffReady(const Value& message);

struct HomeRecoveryResult {
  enum class Reason { applied, busy, notSafeNow, backendRejected, backendUnavailable };
  std::string operationId;
  Reason reason = Reason::applied;
};
HomeRecoveryResult readHomeRecovery(const Value& message);

SocialState readSocialState(const Value& message, PlayerId admitted);

}  // namespace kirvane::gen2::wire
