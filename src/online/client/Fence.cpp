#include "online/client/Fence.h"

namespace kirvane::online {

bool isOperationId(std::string_view id) {
  return isUuid(id) && id[14] >= '1' && id[14] <= '5' &&
         std::string_view("89abAB").find(id[19]) != std::string_view::npos;
}

bool Fence::beginAuthorityInteraction(const std::string& operationId, const std::string& kind) {
  if (!interaction) {
    interaction = {operationId, kind};
    return true;
  }
  require(interaction->operationId == operationId && interaction->kind == kind,
          "conflicting authority pending operation");
  return false;
}

void Fence::settleAuthorityPending(const std::string& operationId, const std::string& kind) {
  if (!interaction) return;
  require(interaction->operationId == operationId && interaction->kind == kind,
          "authority pending result correlation is invalid");
  interaction.reset();
}

void Fence::requestRejected(bool isBehindAnother) {
  static const std::set<Mutation> NEVER_BEGUN = {Mutation::machineTeach, Mutation::fieldItem, Mutation::pcTransfer,
                                                 Mutation::shopPurchase, Mutation::shopSale,  Mutation::kirvaneRename,
                                                 Mutation::daycareChoice};
  if (!mutation) return;
  if (isBehindAnother && !mutation->ambiguous && NEVER_BEGUN.contains(mutation->kind))
    mutation.reset();
  else
    mutation->retryable = true;  // no answer will come by itself, so the player must be able to ask again
}

void Fence::welcomed() {
  mutation.reset();
  interaction.reset();
  location.reset();
  settledFieldStep.reset();
}

}  // namespace kirvane::online
