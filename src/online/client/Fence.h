#pragma once
#include <map>

#include "online/client/Holdings.h"
#include "online/wire/Answered.h"

namespace kirvane::online {

// Stricter than the protocol's own ids: of a version and variant that exist.
bool isOperationId(std::string_view id);

// The requests that change something for good. The server knows each by its operation id, so one whose answer was lost
// can be sent again without happening twice.
enum class Mutation {
  machineTeach,
  fieldItem,
  worldItem,
  kirvaneRename,
  daycareChoice,
  pcTransfer,
  partyReorder,
  discardItem,
  fieldMove,
  vuzedarure,
  shopPurchase,
  shopSale,
};

struct PendingMutation {
  Mutation kind = Mutation::machineTeach;
  Table request;           // as it was sent
  MonsterId boarder = 0;   // who is to be left at the day care, or taken home
  bool retryable = false;  // the server couldn't tell how it ended: the player may ask the very same again
  bool ambiguous = false;  // it may have happened, so nothing but its own answer ends it
  Projected projected{};   // what the player has meanwhile, by the server's word alone
  std::optional<std::string> reported{};  // of the location, when the answer was put off

  std::string operationId() const { return request.get("operation_id"_n).text(); }
};

// An interaction of the server's own whose outcome it could not store yet.
struct AuthorityInteraction {
  std::string operationId, kind;
};

// A place that the server has given the player, while its snapshots still show the one before.
struct LocationFence {
  std::string zone, shard, beforeZone;
  Cell cell;
  Direction facing = Direction::down;
  Tick baselineTick = 0;
  bool handoffPending = false;   // it lies on another shard, and what is seen has not moved yet
  bool movementRearmed = false;  // the next step is on the screen already, so the buttons count
};

// An answer that may come a second time.
struct SettledAnswer {
  std::string operationId, payload;
};

// While something is unsettled, what the player sees may be out of date. So nothing new is asked of the server until
// then, and nobody walks; at most one mutation is ever under way. Time ends none of it.
class Fence {
 public:
  std::optional<PendingMutation> mutation;
  std::optional<AuthorityInteraction> interaction;
  std::optional<LocationFence> location;
  std::optional<std::string> runtimeHandoff;  // where to; outlives a welcome
  std::optional<SettledAnswer> settledFieldStep;
  Answered answered;

  bool hasPendingAuthorityMutation() const { return mutation || interaction || location || runtimeHandoff; }
  bool rearmsMovement() const { return location && location->movementRearmed; }
  bool holdsInput() const { return mutation || interaction || runtimeHandoff || (location && !rearmsMovement()); }
  // Only a request that the player is to make again.
  bool awaitsRetry() const { return mutation && mutation->retryable && !interaction && !location && !runtimeHandoff; }
  // The same, of those that answer an offer: A must lead back to whoever made it. All others are made from menus.
  bool awaitsOffer() const {
    return awaitsRetry() && (mutation->kind == Mutation::kirvaneRename || mutation->kind == Mutation::daycareChoice);
  }
  bool isOpen(const std::string& operationId) const;

  void hasAnswered(const std::string& type, const std::string& operationId);

  // True when it is new, and not a late notice about what has been settled. Raises Error while another one is open.
  bool beginAuthorityInteraction(const std::string& operationId, const std::string& kind);
  // For each result of such a kind, whether one was pending or not. Raises Error when another one was.
  void settleAuthorityPending(const std::string& operationId, const std::string& kind);

  // The server hasn't begun with something. It doesn't say with what: the mutation under way is dropped, but an answer
  // to it tells that it was something else that was refused.
  void requestRejected();
  bool recall(const std::string& operationId);  // for each answer, before it is read
  void welcomed();                              // whatever was lost on the way, the welcome has told how it ended

 private:
  std::map<std::string, PendingMutation> dropped_;  // by operation
};

}  // namespace kirvane::online
