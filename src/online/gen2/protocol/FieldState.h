#pragma once
#include "online/gen2/protocol/Vocabulary.h"

namespace kirvane::gen2::wire {

// What the server moves the player by, without buttons.
struct ForcedMovement {
  enum class Kind { ice, current, whirlpool, waterfall, downhill, landWalk };
  Kind kind = Kind::ice;
  Direction direction = Direction::down;
  bool operator==(const ForcedMovement&) const = default;
};

// A block of the map that shows another one.
struct BlockEdit {
  enum class Kind { cut, whirlpool, story };
  std::string fieldId;
  Kind kind = Kind::cut;
  Cell block;  // counted in blocks
  int replacement = 0;
  bool operator==(const BlockEdit&) const = default;
};

struct FieldObject {
  enum class Kind { strengthBoulder, fallenBoulder, smashRock, itemBall, storyNpc };
  std::string objectId;
  Kind kind = Kind::strengthBoulder;
  Cell cell;
  int objectEvent = 0;  // its place among the map's object events, from 1
  bool operator==(const FieldObject&) const = default;
};

// One thing that the player may ask for here and now, or why not.
struct FieldIntent {
  enum class Reason { available, badgeRequired, invalidState, noTarget, blocked, itemRequired, destinationRequired };
  std::string intentId;
  FieldAction action = FieldAction::cut;
  std::optional<MonsterId> kirvaneId;    // none where an item does it
  std::optional<std::string> targetRef;  // "flypoint:3", "kirvane:17"
  Reason reason = Reason::available;
  bool enabled() const { return reason == Reason::available; }
  bool operator==(const FieldIntent&) const = default;
};

// What the map in sight is like for the player alone.
struct FieldState {
  std::string epoch, mapId;
  int64_t revision = 0;
  TravelMode travelMode = TravelMode::walk;
  bool flashLit = false, strengthActive = false;
  std::optional<ForcedMovement> forcedMovement;
  std::vector<BlockEdit> blockEdits;  // by their ids, as are the objects
  std::vector<FieldObject> objects;
  std::vector<FieldIntent> intents;

  const FieldIntent* intent(std::string_view intentId) const;  // null when it isn't listed
  bool operator==(const FieldState&) const = default;
};

// For the map of that id, if one is given.
FieldState readFieldState(const Value& record, std::optional<std::string_view> focusZone = {});

}  // namespace kirvane::gen2::wire
