#pragma once
#include "online/protocol/Snapshot.h"
#include "online/wire/Schema.h"

// A snapshot's player as it travels: whole, or as the short list of what has changed.
namespace kirvane::online {

PlayerState readPlayer(const Value& record, PlayerId localPlayerId);

// [id, changed mask, unset mask, a value for each changed bit...]
class PlayerUpdate {
 public:
  explicit PlayerUpdate(const Value& compact);  // checks its form; `applyTo` checks the values
  PlayerId playerId() const { return playerId_; }
  void applyTo(PlayerState& player, PlayerId localPlayerId) const;

 private:
  void take(std::string_view field, const Value& value);

  PlayerId playerId_;
  FieldChanges changes_;
  std::optional<PlayerMovement> movement_;
  std::optional<int> statusFlags_;
};

}  // namespace kirvane::online
