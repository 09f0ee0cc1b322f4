#pragma once
#include "online/gen2/client/ProfileOperations.h"
#include "online/gen2/protocol/Protocol.h"

namespace kirvane::gen2::wire {

// What the player does on the map with a move or an item, from the list that the server keeps, and how it went. An
// outcome waits here until the map has shown it.
class FieldRequests {
 public:
  bool isPending() const { return pending_.has_value(); }
  bool isBusy() const { return pending_ || result_ || loot_; }

  // The message for one of the field state's intents; nothing for what isn't listed, or is listed as impossible now.
  std::optional<Table> ask(const Protocol& protocol, std::string_view intentId);
  std::optional<Notice> takeResult(Protocol& protocol, const Value& message);
  // An item that the player has picked up. The server sends it unasked, behind the profile that has it.
  void takeLoot(const Protocol& protocol, const ProfileOperations& operations, const Value& message);

  struct Shown : FieldResult {
    FieldRequest asked;
  };
  const std::optional<Shown>& result() const { return result_; }
  const std::optional<FieldLoot>& loot() const { return loot_; }
  void resultShown() { result_.reset(); }
  void lootShown() { loot_.reset(); }

 private:
  std::optional<FieldRequest> pending_;
  std::optional<Shown> result_;
  std::optional<FieldLoot> loot_;
  std::string lastLoot_;  // its operation, which counts once
};

}  // namespace kirvane::gen2::wire
