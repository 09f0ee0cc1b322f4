#include "online/client/Fence.h"

#include <algorithm>

namespace kirvane::online {

bool isOperationId(std::string_view id) {
  return isUuid(id) && id[14] >= '1' && id[14] <= '5' &&
         std::string_view("89abAB").find(id[19]) != std::string_view::npos;
}

bool Fence::beginAuthorityInteraction(const std::string& operationId, const std::string& kind) {
  if (answered.has(operationId)) return false;
  const bool isNew = !interaction;
  if (isNew) interaction = {operationId, kind};
  require(interaction->operationId == operationId && interaction->kind == kind,
          "conflicting authority pending operation");
  if (mutation && mutation->operationId() == operationId) mutation->ambiguous = true;
  return isNew;
}

void Fence::settleAuthorityPending(const std::string& operationId, const std::string& kind) {
  require(!interaction || (interaction->operationId == operationId && interaction->kind == kind),
          "authority pending result correlation is invalid");
  interaction.reset();
  if (!isOpen(operationId)) answered.add(operationId);  // not what was only put off
}

void Fence::requestRejected() {
  if (!mutation) return;
  if (mutation->ambiguous) {
    mutation->retryable = true;
    return;
  }
  dropped_.push_back(*mutation);
  mutation.reset();
}

bool Fence::recall(const std::string& operationId) {
  const auto found = std::ranges::find(dropped_, operationId, &PendingMutation::operationId);
  if (found == dropped_.end()) return false;
  const PendingMutation recalled = *found;
  dropped_.erase(found);
  if (mutation) dropped_.push_back(*mutation);
  mutation = recalled;
  return true;
}

bool Fence::isOpen(const std::string& operationId) const {
  return (mutation && mutation->operationId() == operationId) ||
         (interaction && interaction->operationId == operationId);
}

void Fence::hasAnswered(const std::string& type, const std::string& operationId) {
  const bool tellsItself = type == "field_poison_state" || type == "heal_state";  // whether it is a repetition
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
