#include "online/client/Fence.h"

#include <algorithm>

namespace kirvane::online {

bool isOperationId(std::string_view id) {
  return isUuid(id) && id[14] >= '1' && id[14] <= '5' &&
         std::string_view("89abAB").find(id[19]) != std::string_view::npos;
}

bool Fence::beginAuthorityInteraction(const std::string& operationId, const std::string& kind) {
  const bool isNew = !interaction;
  if (isNew) interaction = {operationId, kind};
  require(interaction->operationId == operationId && interaction->kind == kind,
          "conflicting authority pending operation");
  if (mutation && mutation->operationId() == operationId) mutation->ambiguous = true;
  return isNew;
}

void Fence::settleAuthorityPending(const std::string& operationId, const std::string& kind) {
  if (!interaction) return;
  require(interaction->operationId == operationId && interaction->kind == kind,
          "authority pending result correlation is invalid");
  interaction.reset();
}

void Fence::requestRejected() {
  if (!mutation) return;
  if (!mutation->ambiguous) return mutation.reset();
  mutation->retryable = true;
}

bool Fence::isOpen(const std::string& operationId) const {
  return (mutation && mutation->operationId() == operationId) ||
         (interaction && interaction->operationId == operationId);
}

bool Fence::isNews(const std::string& type, const std::string& operationId) const {
  return !std::ranges::count(answered, type + operationId);
}

void Fence::hasAnswered(const std::string& type, const std::string& operationId) {
  constexpr size_t REMEMBERED = 64;
  const bool tellsItself = type == "field_poison_state" || type == "heal_state";  // whether it is a repetition
  if (tellsItself || operationId.empty() || isOpen(operationId)) return;
  answered.push_back(type + operationId);
  if (answered.size() > REMEMBERED) answered.pop_front();
}

void Fence::welcomed() {
  mutation.reset();
  interaction.reset();
  location.reset();
  settledFieldStep.reset();
  answered.clear();
}

}  // namespace kirvane::online
