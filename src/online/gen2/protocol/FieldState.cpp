/*
 * Reads the state of the field on one map: how the player travels, changed blocks, objects and the
 * moves on offer. readFieldState takes the map first, compares it with the focus, and only then
 * reads the contents, because object ids are checked against the map. Values that a message gives
 * twice, such as a block's place and its id, must agree. Lists are also checked entry by entry
 * against what came before.
 */
#include "online/gen2/protocol/FieldState.h"

#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int MOST_BLOCK_EDITS = 4096, MOST_FIELD_OBJECTS = 256, MOST_INTENTS = 256;

// Each in the order of its enumeration.
constexpr std::string_view FORCED_KINDS[] = {"ice", "current", "whirlpool", "waterfall", "downhill", "land_walk"};
// Besides giving the enumerator, these words begin the id of a block edit, and blockOf looks them
// up by the kind.
constexpr std::string_view EDIT_KINDS[] = {"cut", "whirlpool", "story"};
constexpr std::string_view OBJECT_KINDS[] = {"strength_boulder", "fallen_boulder", "smash_rock", "item_ball",
                                             "story_npc"};
constexpr std::string_view INTENT_REASONS[] = {"available", "badge_required", "invalid_state",       "no_target",
                                               "blocked",   "item_required",  "destination_required"};

// The check comes after both fields. A waterfall pushes up or down, and the other kinds may go in
// any direction.
Schema<ForcedMovement> forcedMovement() {
  using F = ForcedMovement;
  return Schema<F>::exact("Gen 2 field forced movement")
      .field("kind"_n, &F::kind, word<F::Kind>(FORCED_KINDS, "Gen 2 field forced movement kind is invalid"))
      .field("direction"_n, &F::direction, directionOf("Gen 2 field forced movement direction"))
      .check(
          [](const F& forced) {
            return forced.kind != F::Kind::waterfall || forced.direction == Direction::up ||
                   forced.direction == Direction::down;
          },
          "Gen 2 Waterfall forced movement must be vertical");
}

// So many hexadecimal digits in lower case, at a place.
std::optional<int> hexAt(std::string_view text, size_t at, size_t digits) {
  constexpr std::string_view DIGITS = "0123456789abcdef";
  // Without this a short text would give fewer digits than asked for, or make substr throw when
  // the place lies past its end.
  if (at + digits > text.size()) return std::nullopt;
  int number = 0;
  for (const char c : text.substr(at, digits)) {
    // Capitals are not in DIGITS and are refused, so a number has a single spelling.
    const size_t digit = DIGITS.find(c);
    if (digit == DIGITS.npos) return std::nullopt;
    // "01f" goes through 0 and 1 to 31. Three digits reach 4095 at most, far from overflowing an
    // int.
    number = number * 16 + digit;
  }
  return number;
}

// "cut:00a:01f"
std::optional<Cell> blockOf(const BlockEdit& edit) {
  // The kind has to be read before the id, for it says which word the id must start with.
  const std::string_view fieldId = edit.fieldId, kind = EDIT_KINDS[static_cast<size_t>(edit.kind)];
  constexpr size_t DIGITS = 3;
  // For "cut" the digits start at 4 and 8 and the whole id has 11 characters.
  const size_t first = kind.size() + 1, second = first + DIGITS + 1;
  // The size is compared first, so that both places of a colon are known to lie inside the text.
  if (fieldId.size() != second + DIGITS || !fieldId.starts_with(kind) || fieldId[first - 1] != ':' ||
      fieldId[second - 1] != ':')
    return std::nullopt;
  const auto x = hexAt(fieldId, first, DIGITS), y = hexAt(fieldId, second, DIGITS);
  return x && y ? std::optional(Cell{*x, *y}) : std::nullopt;
}

// The block's place comes in the id and again as two numbers. Both are read and must agree:
// "cut:00a:01f" needs x 10 and y 31.
Schema<BlockEdit> blockEdit() {
  using B = BlockEdit;
  constexpr auto BAD_ID = "Gen 2 field block edit id is invalid";
  constexpr auto BAD_REPLACEMENT = "Gen 2 field replacement reference is invalid";
  const auto id = [](B& edit, const Value& value) {
    edit.fieldId = value.text();
    require(blockOf(edit).has_value(), BAD_ID);
  };
  // Takes exactly two digits: "block:1f" gives 31. hexAt does not mind what follows its digits, so
  // the size is checked as well to refuse a longer text.
  const auto replacement = [](const Value& value) {
    constexpr std::string_view PREFIX = "block:";
    const std::string reference = value.text();
    const auto block = reference.starts_with(PREFIX) ? hexAt(reference, PREFIX.size(), 2) : std::nullopt;
    require(block && reference.size() == PREFIX.size() + 2, BAD_REPLACEMENT);
    return *block;
  };
  return Schema<B>::exact("Gen 2 field block edit")
      .field("kind"_n, &B::kind, word<B::Kind>(EDIT_KINDS, "Gen 2 field block edit kind is invalid"))
      .custom("field_id"_n, id)
      .custom("block_x"_n, axis(&B::block, &Cell::x, "Gen 2 field block x"))
      .custom("block_y"_n, axis(&B::block, &Cell::y, "Gen 2 field block y"))
      .check([](const B& edit) { return edit.block == blockOf(edit); },
             "Gen 2 field block coordinates conflict with its id")
      .field("replacement_ref"_n, &B::replacement, replacement);
}

// Needs the zone, because an object's id is built from the zone and the number of its event. The
// schema therefore belongs to one map and cannot be shared between maps.
Schema<FieldObject> fieldObject(const std::string& zone) {
  using O = FieldObject;
  constexpr auto BAD_REFERENCE = "Gen 2 field object reference is invalid";
  // Keeps the event's number instead of the text, and the id is later compared with what
  // objectIdOf makes of it.
  const auto event = [](const Value& reference) {
    const auto number = objectEventOf(reference.text());
    require(number.has_value(), BAD_REFERENCE);
    return *number;
  };
  return Schema<O>::exact("Gen 2 field object")
      .field("kind"_n, &O::kind, word<O::Kind>(OBJECT_KINDS, "Gen 2 field object kind is invalid"))
      .custom("x"_n, axis(&O::cell, &Cell::x, "Gen 2 field object x"))
      .custom("y"_n, axis(&O::cell, &Cell::y, "Gen 2 field object y"))
      .field("sprite_ref"_n, &O::objectEvent, event)
      .field("object_id"_n, &O::objectId, text(0, ANY_SIZE, BAD_REFERENCE))
      .check([=](const O& object) { return object.objectId == objectIdOf(zone, object.objectEvent); }, BAD_REFERENCE);
}

// One to three digits must follow: "flypoint:12" passes, "flypoint:" and "flypoint:1234" do not.
// Whether such a point exists is not checked here.
bool isFlyPoint(std::string_view reference) {
  constexpr std::string_view PREFIX = "flypoint:";
  if (!reference.starts_with(PREFIX)) return false;
  const std::string_view digits = reference.substr(PREFIX.size());
  return !digits.empty() && digits.size() <= 3 && std::ranges::all_of(digits, [](char c) { return isDigit(c); });
}

bool sharesHp(FieldAction action) {
  return action == FieldAction::vuzedarure || action == FieldAction::milkDrink;
}

// Uses the action and the user, which must be read before. False means no target, which Fly may
// not send. A heal may send it for now, and fieldIntent refuses that if the intent is enabled.
void readTarget(FieldIntent& intent, const Value& value) {
  const bool flies = intent.action == FieldAction::fly;
  if (value.isFalse()) return require(!flies, "Gen 2 Fly intent is missing its authority destination");
  intent.targetRef = routeIdentifier("Gen 2 field intent target")(value);
  if (flies) {
    require(isFlyPoint(*intent.targetRef), "Gen 2 Fly intent destination is invalid");
  } else {
    // Besides Fly only the two actions that share hp may name a target. It must be another monster
    // than the user: with user 57, "kirvane:57" is refused and "kirvane:58" passes.
    require(sharesHp(intent.action), "Gen 2 field intent has an unexpected authority destination");
    constexpr std::string_view PREFIX = "kirvane:";
    const std::string_view target = *intent.targetRef;
    const auto healed = target.starts_with(PREFIX) ? numeral(target.substr(PREFIX.size())) : std::nullopt;
    require(healed && *healed <= MAX_PLAYER_ID && healed != intent.kirvaneId, "Gen 2 field heal target is invalid");
  }
}

Schema<FieldIntent> fieldIntent() {
  using I = FieldIntent;
  constexpr auto UNAVAILABLE = "Gen 2 field intent availability is invalid";
  // False instead of an id means that no monster performs the action, which is accepted for
  // actions that an item can do.
  const auto user = [id = idNumber("Gen 2 field intent Kirvane id", "Gen 2 field intent Kirvane id is invalid")](
                        I& intent, const Value& value) {
    if (value.isFalse())
      return require(FieldMoves::of(intent.action).byItem(), "Gen 2 field item intent has an invalid action");
    intent.kirvaneId = id(value);
  };
  // The entry "enabled" is looked at twice. This first look comes right after the target and
  // demands one for an enabled heal.
  const auto hasItsTarget = [](I& intent, const Value& enabled) {
    require(!enabled.isTrue() || !sharesHp(intent.action) || intent.targetRef,
            "Gen 2 enabled field heal is missing its target");
  };
  // The second look waits for the reason, and the flag must then agree with what the intent itself
  // says in enabled().
  const auto enabled = [](I& intent, const Value& value) {
    require(flag(UNAVAILABLE)(value) == intent.enabled(), UNAVAILABLE);
  };
  return Schema<I>::exact("Gen 2 field intent")
      .field("intent_id"_n, &I::intentId, uuid("Gen 2 field intent id is invalid"))
      .field("action"_n, &I::action, fieldAction("Gen 2 field intent action is invalid"))
      .custom("kirvane_id"_n, user)
      .custom("target_ref"_n, &readTarget)
      .custom("enabled"_n, hasItsTarget)
      .field("reason"_n, &I::reason, word<I::Reason>(INTENT_REASONS, UNAVAILABLE))
      .custom("enabled"_n, enabled);
}

// Ids must rise strictly, which also rules out duplicates. Cells follow no order, so the new one
// is compared with all before it.
void checkObject(const std::vector<FieldObject>& before, const FieldObject& next) {
  require(before.empty() || before.back().objectId < next.objectId, "Gen 2 field objects are not strictly ordered");
  require(std::ranges::count(before, next.cell, &FieldObject::cell) == 0,
          "Gen 2 field objects share a presentation cell");
}

// Two intents clash when they share an id, or when user, action and target are all equal. The same
// monster may thus offer Fly to several points, each as its own intent.
void checkIntent(const std::vector<FieldIntent>& before, const FieldIntent& next) {
  const auto binding = [](const FieldIntent& intent) {
    return std::tie(intent.kirvaneId, intent.action, intent.targetRef);
  };
  require(std::ranges::none_of(
              before,
              [&](const FieldIntent& one) { return one.intentId == next.intentId || binding(one) == binding(next); }),
          "Gen 2 field intent is duplicated");
}

}  // namespace

// Gives null for an unknown id. The pointer leads into intents and is good only as long as that
// list is not changed.
const FieldIntent* FieldState::intent(std::string_view intentId) const {
  const auto found = std::ranges::find(intents, intentId, &FieldIntent::intentId);
  return found == intents.end() ? nullptr : &*found;
}

// Without a focus zone any map is accepted.
FieldState readFieldState(const Value& record, std::optional<std::string_view> focusZone) {
  using F = FieldState;
  constexpr auto BAD_FLAGS = "Gen 2 field mode flags are invalid";
  // This part and the next depend on no argument, so they are built once and reused.
  static const auto place = Schema<F>::open()
                                .expect("contract_version"_n, whole(1, 1, "Gen 2 field contract version is invalid"))
                                .field("epoch"_n, &F::epoch, uuid("Gen 2 field epoch is invalid"))
                                .field("revision"_n, &F::revision, revisionNumber("Gen 2 field revision"))
                                .field("map_id"_n, &F::mapId, routeIdentifier("Gen 2 field map"));
  // Surfing repeats what the travel mode says and must agree with it, so it is read after the mode
  // and not stored. The rule for objects is built anew for each message, from the map that was
  // read before.
  static const auto contents =
      Schema<F>::open()
          .field("travel_mode"_n, &F::travelMode, travelMode(BAD_FLAGS))
          .custom("surfing"_n,
                  [](F& field, const Value& value) {
                    require(flag(BAD_FLAGS)(value) == (field.travelMode == TravelMode::surf), BAD_FLAGS);
                  })
          .field("flash_lit"_n, &F::flashLit, flag(BAD_FLAGS))
          .field("strength_active"_n, &F::strengthActive, flag(BAD_FLAGS))
          .field("forced_movement"_n, &F::forcedMovement, orFalse(forcedMovement()))
          .field("block_edits"_n, &F::blockEdits,
                 risingList("Gen 2 field block edits", MOST_BLOCK_EDITS, blockEdit(), &BlockEdit::fieldId,
                            "Gen 2 field block edits are not strictly ordered"))
          .custom("objects"_n,
                  [](F& field, const Value& value) {
                    field.objects = listInTurn("Gen 2 field objects", MOST_FIELD_OBJECTS, fieldObject(field.mapId),
                                               checkObject)(value);
                  })
          .field("intents"_n, &F::intents, listInTurn("Gen 2 field intents", MOST_INTENTS, fieldIntent(), checkIntent));
  // Refers to the argument of this call, which is why the outer schema is not static like its two
  // parts.
  const auto isInFocus = [&](const F& field) { return !focusZone || field.mapId == *focusZone; };
  return Schema<F>::exact("Gen 2 field state")
      .also(place)
      .check(isInFocus, "Gen 2 field map conflicts with the snapshot focus")
      .also(contents)(record);
}

}  // namespace kirvane::gen2::wire
