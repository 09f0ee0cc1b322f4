/*
 * Turns the players of a snapshot into `PlayerState`, either from a whole record or by laying a
 * short update over a state already held. A whole record goes through one schema, chosen by
 * whether the player is the local one. An update is taken apart when it is constructed, where
 * codes become the words that a whole record uses, and `applyTo` then puts the collected changes
 * through that same schema. Nothing reaches a player until the form of the update has passed.
 */
#include "online/protocol/PlayerRecords.h"

#include "online/protocol/Wording.h"

namespace kirvane::online {

namespace {

// Each in the order of its codes or bits.
constexpr std::string_view FACING_CODES[] = {"up", "down", "left", "right"};
constexpr std::string_view PLAYER_MODES[] = {"world", "encounter"};
constexpr std::string_view FORCED_KINDS[] = {"wavrel_current", "spinner", "ledge", "brennock_escort"};
constexpr std::string_view PLAYER_PATCH_FIELDS[] = {
    "zone_id", "x", "y", "facing", "mode", "ack_seq", "movement", "encounter_id", "player_name"};
constexpr bool PlayerState::*STATUS_FLAGS[] = {&PlayerState::surfing, &PlayerState::onBike,
                                               &PlayerState::strengthActive, &PlayerState::flashLit};
// The bit after those of the named fields: the nine of them take bits 0 to 8, so this one is 512.
constexpr int STATUS_PATCH_BIT = 1 << std::size(PLAYER_PATCH_FIELDS);

// Adds the six members that both forms of a step share, under the keys of either form. The start
// must stay ahead of the end in this chain, as the end's lower bound is worked out from the start
// already stored: a start of 100 needs an end of at least 101. `renderPosition` divides by the
// difference, which therefore must not be 0.
Schema<PlayerMovement> withCourse(Schema<PlayerMovement> schema, const std::array<FieldKey, 6>& keys) {
  using M = PlayerMovement;
  const auto endTick = [](M& step, const Value& value) {
    step.endTick = integer<Tick>("movement end tick", step.startTick + 1)(value);
  };
  return std::move(schema)
      .field(keys[0], &M::startTick, integer<Tick>("movement start tick", 0))
      .custom(keys[1], endTick)
      .field(keys[2], &M::fromX, position("movement from x"))
      .field(keys[3], &M::fromY, position("movement from y"))
      .field(keys[4], &M::toX, position("movement to x"))
      .field(keys[5], &M::toY, position("movement to y"));
}

Schema<PlayerMovement> fullMovement() {
  return withCourse(Schema<PlayerMovement>::open("snapshot movement must be a table"),
                    {"start_tick"_n, "end_tick"_n, "from_x"_n, "from_y"_n, "to_x"_n, "to_y"_n})
      .optional("forced_kind"_n, &PlayerMovement::forcedKind,
                word<PlayerMovement::Forced>(FORCED_KINDS, "snapshot movement forced kind is invalid"));
}

Schema<PlayerMovement> compactMovement() {
  const auto forced = [code = integer("movement forced kind", 0).atMost(4, "movement forced kind is invalid")](
                          PlayerMovement& step, const Value& value) {
    // Code 0 leaves the step unforced, and the others are one above the enum: 1 gives
    // `wavrelCurrent`, 4 gives `brennockEscort`.
    if (const int kind = code(value)) step.forcedKind = static_cast<PlayerMovement::Forced>(kind - 1);
  };
  return withCourse(Schema<PlayerMovement>::row(7, "compact snapshot movement is invalid").custom(7, forced),
                    {1, 2, 3, 4, 5, 6});
}

Schema<PlayerState> playerFields(bool isLocal) {
  using P = PlayerState;
  // The local player's number goes to the rule even when it is absent, while another player's may
  // be left out.
  const auto ack = [isLocal, rule = integer<int64_t>("ack sequence", 0)](const Value& value) {
    return isLocal || !value.absent() ? std::optional(rule(value)) : std::nullopt;
  };
  return Schema<P>::open("snapshot player must be a table")
      .field("player_id"_n, &P::playerId, integer<PlayerId>("player id", 1))
      .field("ack_seq"_n, &P::ackSeq, ack)
      .field("x"_n, &P::x, position("player x"))
      .field("y"_n, &P::y, position("player y"))
      .field("facing"_n, &P::facing, direction("snapshot facing is invalid"))
      .field("mode"_n, &P::mode, word<P::Mode>(PLAYER_MODES, "snapshot mode is invalid"))
      .optional("player_name"_n, &P::playerName, text(0, MAX_NAME_BYTES, "snapshot player name is invalid"))
      .optional("zone_id"_n, &P::zoneId, text(1, ANY_SIZE, "snapshot player zone is invalid", isRouteCharacter))
      .optional("movement"_n, &P::movement, fullMovement())
      .field("encounter_id"_n, &P::encounterId, textIfAny)
      .optional("surfing"_n, &P::surfing, flag("snapshot surfing is invalid"))
      .optional("on_bike"_n, &P::onBike, flag("snapshot on_bike is invalid"))
      .optional("strength_active"_n, &P::strengthActive, flag("snapshot strength_active is invalid"))
      .optional("flash_lit"_n, &P::flashLit, flag("snapshot flash_lit is invalid"));
}

const Schema<PlayerState>& playerSchema(bool isLocal) {
  static const auto local = playerFields(true), other = playerFields(false);
  return isLocal ? local : other;
}

Whole<int> compactCode(const std::string& label, size_t count) {
  return integer(label, 0).atMost(count - 1, label + " is invalid");
}

}  // namespace

// The id is compared before it is checked, only to choose the schema, which then checks it.
PlayerState readPlayer(const Value& record, PlayerId localPlayerId) {
  return playerSchema(Table(record).get("player_id"_n).is(localPlayerId))(record);
}

PlayerUpdate::PlayerUpdate(const Value& compact) {
  constexpr auto BAD_MASK = "snapshot player patch mask is invalid";
  static const auto id = integer<PlayerId>("updated player id", 1);
  // The masks end at 1023 and 511, so status flags can be changed but have no bit to be unset by.
  static const auto changedMask = integer("player changed mask", 0).atMost(2 * STATUS_PATCH_BIT - 1, BAD_MASK);
  static const auto unsetMask = integer("player unset mask", 0).atMost(STATUS_PATCH_BIT - 1, BAD_MASK);
  static const auto status = integer("snapshot status flags", 0).atMost(15, "snapshot status flags are invalid");

  const Table list(compact);
  const int length = list.length();
  require(length >= 3, "compact snapshot player update must be an array");
  playerId_ = id(list.get(1));
  const int changed = changedMask(list.get(2)), unset = unsetMask(list.get(3));
  int used = 3;
  const auto next = [&](std::string_view missing) {
    require(used < length, missing);
    return list.get(++used);
  };
  // Values come in bit order, one for each changed bit and none for an unset one. In [7, 6, 0, 12,
  // 5] the changed mask 6 is 2 + 4, so x becomes 12 and y becomes 5.
  for (int bit = 1; const std::string_view field : PLAYER_PATCH_FIELDS) {
    require(!(changed & unset & bit), "snapshot player field cannot be changed and unset");
    if (changed & bit) take(field, next("snapshot player patch value is missing"));
    if (unset & bit) changes_.emplace_back(field, Value());
    bit *= 2;
  }
  if (changed & STATUS_PATCH_BIT) statusFlags_ = status(next("snapshot status flags are missing"));
  // A value that no bit accounts for fails here. In the example above, `used` and `length` are
  // both 5.
  require(used == length, "snapshot player patch has trailing values");
}

void PlayerUpdate::take(std::string_view field, const Value& value) {
  static const auto facing = compactCode("compact facing", std::size(FACING_CODES));
  static const auto mode = compactCode("compact mode", std::size(PLAYER_MODES));
  static const auto movement = compactMovement();
  // A changed movement is a row here, not the table that the player schema reads, so it is read by
  // its own schema and kept apart from `changes_`.
  if (field == "movement")
    movement_ = movement(value);
  else if (field == "facing")
    changes_.emplace_back(field, FACING_CODES[facing(value)]);
  else if (field == "mode")
    changes_.emplace_back(field, PLAYER_MODES[mode(value)]);
  else
    changes_.emplace_back(field, value);
}

void PlayerUpdate::applyTo(PlayerState& player, PlayerId localPlayerId) const {
  playerSchema(playerId_ == localPlayerId).patch(player, changes_);
  // An unset movement is in `changes_` as an absent value and a changed one is here. The
  // constructor refuses both at once, so this can't undo an unset.
  if (movement_) player.movement = movement_;
  // The flags are written together, so a clear bit turns its flag off: 5 sets `surfing` and
  // `strengthActive` and clears the other two.
  if (statusFlags_)
    for (size_t bit = 0; bit < std::size(STATUS_FLAGS); bit++) player.*STATUS_FLAGS[bit] = *statusFlags_ >> bit & 1;
}

}  // namespace kirvane::online
