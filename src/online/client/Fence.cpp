/*
 * Keeps track of what is unsettled between client and server: one mutation, one interaction of the
 * server's, and the mutations dropped after a refusal that named none. Requests move between the
 * current place and the dropped ones until an answer names them. Answers are recorded only once
 * their operation is no longer open, so one that was put off can still come again.
 */
#include "online/client/Fence.h"

namespace kirvane::online {

// In a UUID, character 14 is the version and 19 the variant. isUuid comes first, so both places
// exist.
bool isOperationId(std::string_view id) {
  return isUuid(id) && id[14] >= '1' && id[14] <= '5' &&
         std::string_view("89abAB").find(id[19]) != std::string_view::npos;
}

// The same notice may come again while it is open and then returns false. If it concerns the
// player's own mutation, that one becomes ambiguous, and a bare refusal no longer drops it.
bool Fence::beginAuthorityInteraction(const std::string& operationId, const std::string& kind) {
  if (answered.has(operationId)) return false;
  const bool isNew = !interaction;
  if (isNew) interaction = {operationId, kind};
  require(interaction->operationId == operationId && interaction->kind == kind,
          "conflicting authority pending operation");
  if (mutation && mutation->operationId() == operationId) mutation->ambiguous = true;
  return isNew;
}

// The interaction is cleared before isOpen is asked, so only a mutation still under way under this
// id keeps it from being recorded.
void Fence::settleAuthorityPending(const std::string& operationId, const std::string& kind) {
  require(!interaction || (interaction->operationId == operationId && interaction->kind == kind),
          "authority pending result correlation is invalid");
  interaction.reset();
  if (!isOpen(operationId)) answered.add(operationId);  // not what was only put off
}

// An ambiguous mutation stays and may be asked again. Any other is set aside under its id, in case
// its answer still comes.
void Fence::requestRejected() {
  if (!mutation) return;
  if (mutation->ambiguous) {
    mutation->retryable = true;
    return;
  }
  dropped_[mutation->operationId()] = *mutation;
  mutation.reset();
}

// Exchanges the two: the request that the answer names becomes current, and the current one takes
// its place among the dropped.
bool Fence::recall(const std::string& operationId) {
  const auto found = dropped_.extract(operationId);
  if (!found || (mutation && mutation->operationId() == operationId)) return false;  // an offer, answered anew since
  if (mutation) dropped_[mutation->operationId()] = *mutation;
  mutation = found.mapped();
  return true;
}

bool Fence::isOpen(const std::string& operationId) const {
  return (mutation && mutation->operationId() == operationId) ||
         (interaction && interaction->operationId == operationId);
}

void Fence::hasAnswered(const std::string& type, const std::string& operationId) {
  // Whether they are repetitions, these tell themselves.
  const bool tellsItself = type.starts_with("field_poison_state") || type.starts_with("heal_state");
  if (!tellsItself && !operationId.empty() && !isOpen(operationId)) answered.add(operationId, type);
}

void Fence::welcomed() {
  mutation.reset();
  interaction.reset();
  location.reset();
  settledFieldStep.reset();
  answered.clear();
  dropped_.clear();
}

}  // namespace kirvane::online
