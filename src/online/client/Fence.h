#pragma once
#include <deque>

#include "online/client/VisibleLocation.h"
#include "online/wire/Patience.h"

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
  Table request;            // as it was sent
  MonsterId boarder = 0;    // who is to be left at the day care, or taken home
  bool retryable = false;   // the server could not tell how it ended: the very same may go out again
  bool ambiguous = false;   // it may have happened, so nothing but its own answer ends it. The player goes on meanwhile
  bool isRepeated = false;  // by the client itself: the player only reads how it ends
  Patience patience{};

  std::string operationId() const { return request.get("operation_id"_n).text(); }
};

// An interaction whose outcome the server could not store yet. It goes on trying, so the player goes on meanwhile.
struct AuthorityInteraction {
  static constexpr double LONGEST = 300;  // seconds
  std::string operationId, kind;
  bool takesLong = false;
  Patience patience{LONGEST};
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

// While something is unsettled, what the player sees may be out of date. So nobody walks and nothing new is asked of
// the server, until it takes long; and at most one mutation is ever under way.
class Fence {
 public:
  std::optional<PendingMutation> mutation;
  std::optional<AuthorityInteraction> interaction;
  std::optional<LocationFence> location;
  std::optional<std::string> runtimeHandoff;  // where to; outlives a welcome
  std::deque<std::string> answered;           // by type and operation: an answer may come twice

  bool hasPendingAuthorityMutation() const { return mutation || interaction || location || runtimeHandoff; }
  bool rearmsMovement() const { return location && location->movementRearmed; }
  bool holdsInput() const {
    return awaitsMutation() || (interaction && !interaction->takesLong) || runtimeHandoff ||
           (location && !rearmsMovement());
  }
  // What changes nothing for good may be asked for while a mutation takes long.
  bool holdsQuestions() const { return awaitsMutation() || interaction || location || runtimeHandoff; }
  // Only a request that may be made again.
  bool awaitsRetry() const { return mutation && mutation->retryable && !interaction && !location && !runtimeHandoff; }
  bool isOpen(const std::string& operationId) const;

  // False for an answer that has come before, which is passed over.
  bool isNews(const std::string& type, const std::string& operationId) const;
  void hasAnswered(const std::string& type, const std::string& operationId);

  // True when it is new. Raises Error while another one is open.
  bool beginAuthorityInteraction(const std::string& operationId, const std::string& kind);
  // For each result of such a kind, whether one was pending or not. Raises Error when another one was.
  void settleAuthorityPending(const std::string& operationId, const std::string& kind);

  void requestRejected();  // the server hasn't begun with it
  void welcomed();         // whatever was lost on the way, the welcome has told how it ended

 private:
  bool awaitsMutation() const { return mutation && !mutation->ambiguous; }
};

}  // namespace kirvane::online
