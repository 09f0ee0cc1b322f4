/*
 * Keeps one field action under way at a time. ask() fills pending_, takeResult() turns it into
 * result_, and resultShown() frees the way for the next; loot comes by itself and blocks ask() too
 * until it has been shown.
 */
#include "online/gen2/client/FieldRequests.h"

namespace kirvane::gen2::wire {

std::optional<Table> FieldRequests::ask(const Protocol& protocol, std::string_view intentId) {
  if (isBusy()) return std::nullopt;
  try {
    const FieldRequest asked = protocol.fieldRequest(nextOperationId(), intentId);
    const Table message = request(asked);
    // Set only when both calls above have succeeded, so an Error leaves nothing pending.
    pending_ = asked;
    return message;
  } catch (const Error&) {  // the list has changed since the player chose
    return std::nullopt;
  }
}

std::optional<Notice> FieldRequests::takeResult(Protocol& protocol, const Value& message) {
  require(pending_.has_value(), "unsolicited Gen 2 field result");
  require(!result_ && !loot_, "Gen 2 field result presentation is already pending");
  const auto result = protocol.acceptFieldResult(message, *pending_);
  const FieldRequest asked = *std::exchange(pending_, std::nullopt);
  // pending_ is already empty here, so the player can ask again at once.
  if (!result) return Notice{Notice::Place::menu, "The field changed. Reopen the party menu."};
  result_ = Shown{*result, asked};
  return std::nullopt;
}

void FieldRequests::takeLoot(const Protocol& protocol, const ProfileOperations& operations, const Value& message) {
  const std::string operation = Table(message).get("operation_id"_n).text();
  require(!loot_ && operation != lastLoot_, "duplicate Gen 2 field-loot presentation");
  require(operations.profile().has_value(), "Gen 2 field loot arrived before the private profile");
  require(protocol.fieldState().has_value(), "Gen 2 field loot arrived before the canonical field");
  loot_ = readFieldLoot(message, operations.profile()->revision, *protocol.fieldState());
  // Remembered only after a successful read; a repeat of this operation is then refused even when
  // its loot has been shown.
  lastLoot_ = operation;
}

}  // namespace kirvane::gen2::wire
