#include "online/gen2/client/FieldRequests.h"

namespace kirvane::gen2::wire {

static std::string operationOf(const Value& message) {
  return Table(message).get("operation_id"_n).text();
}

std::optional<Table> FieldRequests::ask(const Protocol& protocol, std::string_view intentId) {
  if (isBusy()) return std::nullopt;
  try {
    const FieldRequest asked = protocol.fieldRequest(nextOperationId(), intentId);
    const Table message = request(asked);
    pending_ = asked;
    return message;
  } catch (const Error&) {  // the list has changed since the player chose
    return std::nullopt;
  }
}

std::optional<Notice> FieldRequests::takeResult(Protocol& protocol, const Value& message) {
  if (answered_.contains(operationOf(message))) return std::nullopt;
  require(pending_.has_value(), "unsolicited Gen 2 field result");
  const auto result = protocol.acceptFieldResult(message, *pending_);
  const FieldRequest asked = *std::exchange(pending_, std::nullopt);
  answered_.insert(asked.operationId);
  if (!result) return Notice{Notice::Place::menu, "The field changed. Reopen the party menu."};
  result_ = Shown{*result, asked};
  return std::nullopt;
}

void FieldRequests::takeLoot(const Protocol& protocol, const ProfileOperations& operations, const Value& message) {
  const std::string operation = operationOf(message);
  if (answered_.contains(operation)) return;
  require(operations.profile().has_value(), "Gen 2 field loot arrived before the private profile");
  require(protocol.fieldState().has_value(), "Gen 2 field loot arrived before the canonical field");
  loot_ = readFieldLoot(message, operations.profile()->revision, *protocol.fieldState());
  answered_.insert(operation);
}

}  // namespace kirvane::gen2::wire
