/*
 * Builds the messages that one connection sends, and judges those that come back against what it
 * already holds. A field intent goes from fieldRequest through request to acceptFieldResult, which
 * shares fieldState_ with acceptSnapshot. A battle runs from acceptBattleState through
 * battleCommand to battleClose and clearBattle, while watched battles are kept apart from it, by
 * encounter. The accept methods finish their checks before they store a state, so a message that
 * raises leaves the earlier one in force.
 */
#include "online/gen2/protocol/Protocol.h"

#include "base/text/Json.h"
#include "online/gen2/protocol/Message.h"
#include "online/gen2/protocol/SnapshotReader.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int64_t REMEMBERED_PRESSES = 128;
constexpr int FARTHEST_PRESENTED = 1023;
// In the order of FieldResult::Outcome. word gets only the enum type and these names, so position
// is what ties the two: the third name, item_nearby, stands for itemNearby.
constexpr std::string_view OUTCOMES[] = {"nothing_found", "healed", "item_nearby", "no_bite"};
const std::vector<std::string> FIELD_REASONS{
    "applied",       "busy",      "stale_epoch", "stale_revision",     "stale_map",        "move_unavailable",
    "invalid_state", "no_target", "blocked",     "persistence_failed", "item_unavailable", "destination_unavailable",
    "authority_lost"};

Table recordOf(const PresentedStep& step) {
  const std::string label = "Gen 2 presented ";
  const auto place = [&](const char* name, int value) {
    return integer(label + name, 0).atMost(FARTHEST_PRESENTED, label + "coordinate is invalid")(value);
  };
  const auto tick = [&](const char* name, Tick value) { return integer<Tick>(label + name, 0)(value); };
  Table made = Table::make({{"map_id"_n, routeIdentifier(label + "map")(step.mapId)},
                            {"direction"_n, directionName(step.direction)},
                            {"field_epoch"_n, uuid(label + "epoch is invalid")(step.fieldEpoch)},
                            {"from_x"_n, place("from_x", step.from.x)},
                            {"from_y"_n, place("from_y", step.from.y)},
                            {"predecessor_start_tick"_n, tick("predecessor_start_tick", step.predecessorStartTick)},
                            {"predecessor_end_tick"_n, tick("predecessor_end_tick", step.predecessorEndTick)},
                            {"snapshot_tick"_n, tick("snapshot_tick", step.snapshotTick)},
                            {"ack_seq"_n, revisionNumber(label + "ack")(step.ackSeq)},
                            {"field_revision"_n, revisionNumber(label + "field revision")(step.fieldRevision)}});
  // The step before must have taken time: from tick 40 to 41 will do, from 40 to 40 raises.
  require(step.predecessorEndTick > step.predecessorStartTick, label + "duration is invalid");
  return made;
}

bool opensBattles(FieldAction action) {
  using A = FieldAction;
  return action == A::rockSmash || action == A::headbutt || action == A::sweetScent || action == A::oldRod ||
         action == A::goodRod || action == A::superRod;
}

bool comesBeforeBinding(std::string_view reason) {
  return reason == "stale_epoch" || reason == "stale_revision" || reason == "stale_map" || reason == "invalid_state";
}

// What the answer says besides the field state.
Schema<FieldResult> fieldResult(const FieldRequest& pending) {
  using R = FieldResult;
  constexpr auto BAD_CONTRACT = "Gen 2 field result contract is invalid";
  constexpr auto MISMATCH = "Gen 2 field result operation does not match";
  constexpr auto UNBOUND = "Gen 2 field result action does not match its server binding";
  constexpr auto BAD_OUTCOME = "Gen 2 field result outcome is invalid";
  const auto isPending = [=](std::string_view id) { return id == pending.operationId && isOperationId(id); };
  // A named action must be the pending one, whatever the reason. Without an action, stale_map
  // passes but busy raises.
  const auto isBound = [=](const R& result) {
    return result.action ? result.action == pending.intent.action : comesBeforeBinding(result.reason);
  };
  // The flag repeats what the reason says, so true with busy raises. It is compared with the
  // stored reason, which therefore has to be read before it.
  const auto isApplied = [](R& result, const Value& value) {
    require(flag(BAD_OUTCOME)(value) == result.applied(), BAD_OUTCOME);
  };
  // A battle can be pending only after an applied action of the kinds above, and only without
  // another outcome: an oldRod result with no_bite can't announce one as well.
  const auto mayOpenBattle = [](const R& result) {
    return !result.encounterPending ||
           (result.applied() && result.action && opensBattles(*result.action) && !result.outcome);
  };
  // The reason is read twice: first as bare text, since isBound needs it beside the action, then
  // against the known list. The field part is let through here, and acceptFieldResult reads it on
  // its own.
  return Schema<R>::exact("Gen 2 field result")
      .expect("type"_n, oneOf({"field_result"}, BAD_CONTRACT))
      .expect("contract_version"_n, whole(1, 1, BAD_CONTRACT))
      .expect("operation_id"_n, textThat(isPending, MISMATCH))
      .field("action"_n, &R::action, orFalse(fieldAction(UNBOUND)))
      .field("reason"_n, &R::reason, [](const Value& value) { return value.text(); })
      .check(isBound, UNBOUND)
      .field("reason"_n, &R::reason, oneOf(FIELD_REASONS, BAD_OUTCOME))
      .custom("applied"_n, isApplied)
      .field("encounter_pending"_n, &R::encounterPending, flag(BAD_OUTCOME))
      .field("outcome"_n, &R::outcome, orFalse(word<R::Outcome>(OUTCOMES, BAD_OUTCOME)))
      .check(mayOpenBattle, "Gen 2 field encounter handoff is invalid")
      .check([](const R& result) { return !result.outcome || result.applied(); },
             "Gen 2 field result detail is invalid")
      .expect("server_tick"_n, integer<Tick>("Gen 2 field result server tick", 0))
      .expect("field"_n, anything);
}

}  // namespace

// Epoch, revision and map are those of the state that listed the intent, as fieldRequest copied
// them, even if a newer state has arrived since.
Table request(const FieldRequest& asked) {
  return message("field_intent", {{"contract_version"_n, 1},
                                  {"operation_id"_n, asked.operationId},
                                  {"intent_id"_n, asked.intent.intentId},
                                  {"expected_epoch"_n, asked.epoch},
                                  {"expected_revision"_n, asked.revision},
                                  {"expected_map_id"_n, asked.mapId}});
}

Table Protocol::input(int64_t clientTick, std::optional<Direction> held, bool action,
                      const std::optional<PresentedStep>& presentedStep) {
  // The arguments are checked before anything changes, so a refused tick or step uses up no number
  // and remembers no press.
  const int64_t seq = revisionNumber("Gen 2 input sequence")(nextSeq_);
  Table made = message("input", {{"client_tick"_n, integer<int64_t>("Gen 2 client tick", 0)(clientTick)},
                                 {"seq"_n, seq},
                                 {"direction"_n, held ? Value(directionName(*held)) : Value(Json::null())},
                                 {"action"_n, action}});
  // Before the first acknowledgement there is nothing that a step could follow.
  if (presentedStep && presentedStep->ackSeq > 0) made.set("presented_step"_n, recordOf(*presentedStep));

  if (action) actionSeqs_.insert(seq);
  // Keeps the set bounded: at number 200, presses below 72 are dropped and 72 itself stays. An
  // interaction that names a dropped press raises.
  actionSeqs_.erase(actionSeqs_.begin(), actionSeqs_.lower_bound(seq - REMEMBERED_PRESSES));
  nextSeq_++;
  return made;
}

bool Protocol::acceptSnapshot(const Value& message, PlayerId localPlayerId) {
  integer<PlayerId>("local player id", 1)(localPlayerId);
  auto next = readSnapshot(message, {localPlayerId, snapshot_ ? &*snapshot_ : nullptr,
                                     fieldState_ ? &*fieldState_ : nullptr, lastAckSeq_, nextSeq_});
  if (!next) return false;
  // The acknowledgement and a copy of the field state are taken out first, because next is moved
  // from in the line after them.
  lastAckSeq_ = next->player(localPlayerId)->ackSeq;
  fieldState_ = next->field;
  snapshot_ = std::move(next);
  return true;
}

// Changes nothing in the protocol. The intent is copied, since fieldState_ may be replaced before
// the answer comes.
FieldRequest Protocol::fieldRequest(const std::string& operationId, std::string_view intentId) const {
  uuid("Gen 2 field operation id is invalid")(operationId);
  uuid("Gen 2 field intent id is invalid")(intentId);
  require(fieldState_.has_value(), "Gen 2 field intent has no authoritative field state");
  const FieldIntent* intent = fieldState_->intent(intentId);
  require(intent && intent->enabled(), "Gen 2 field intent was not enabled by authority");
  return {operationId, *intent, fieldState_->epoch, fieldState_->mapId, fieldState_->revision};
}

std::optional<FieldResult> Protocol::acceptFieldResult(const Value& message, const FieldRequest& pending) {
  const FieldResult result = fieldResult(pending)(message);
  FieldState field = readFieldState(Table(message).get("field"_n));
  // This comes before the fence below, so an outdated answer is dropped without being held to it.
  // The caller then gets no result, even if the action was applied.
  if (isOutdated(field, fieldState_ ? &*fieldState_ : nullptr, "Gen 2 field result changed state without a revision"))
    return std::nullopt;
  const bool mayLeave = result.action && leadsToAnotherMap(*result.action);
  // An applied action must show in the state: asked at revision 7, the answer needs 8 or more
  // under the same epoch, and the same map unless the action leads to another. A refused action
  // skips this test, and its field state is still stored.
  require(!result.applied() || (field.epoch == pending.epoch && field.revision > pending.revision &&
                                (mayLeave || field.mapId == pending.mapId)),
          "Gen 2 applied field result did not advance its authority fence");
  fieldState_ = std::move(field);
  return result;
}

Interaction Protocol::acceptInteraction(const Value& message) {
  Interaction interaction = readInteraction(message);
  // Numbers run from 1 without a gap: after 4 only 5 is taken. Tested first, so that a message out
  // of order doesn't use up the press it names.
  require(interaction.interactionSeq == lastInteractionSeq_ + 1,
          "Gen 2 interaction sequence is stale, duplicate or skipped");
  // Erasing the press is also the test that it was there, so one press answers for one interaction
  // at most.
  if (interaction.inputSeq)
    require(actionSeqs_.erase(*interaction.inputSeq) > 0, "Gen 2 interaction input sequence is not an action intent");
  lastInteractionSeq_ = interaction.interactionSeq;
  return interaction;
}

std::optional<BattleState> Protocol::acceptBattleState(const Value& message) {
  using Kind = BattleState::Kind;
  BattleState state = readBattleState(message);
  require(!closedBattles_.contains(state.encounterId), "Gen 2 battle state reopens a closed encounter");
  require(!battle_ || battle_->encounterId == state.encounterId, "Gen 2 authority opened more than one battle");
  if (!battle_) {
    require(state.kind == Kind::active, "Gen 2 battle encounter did not start active");
    nextBattleSeq_ = 1;
  } else if (state.revision == battle_->revision) {
    // An exact repeat is no news. Otherwise the same revision may return only as a rejection of an
    // active state with unchanged mechanics; a second, different rejection raises, since the held
    // kind is then no longer active.
    if (state == *battle_) return std::nullopt;
    require(state.kind == Kind::rejected && battle_->kind == Kind::active && haveSameMechanics(state, *battle_),
            "Gen 2 battle revision is duplicate or changed mechanics");
  } else {
    require(state.revision > battle_->revision && battle_->kind != Kind::complete && state.kind != Kind::rejected,
            "Gen 2 battle revision is stale or follows completion");
  }
  battle_ = state;
  return state;
}

// A rejected state counts as not over, so after a rejection battleCommand can be used again at the
// same revision.
bool Protocol::isAt(const std::string& encounterId, int64_t revision, bool isOver) const {
  return battle_ && battle_->encounterId == encounterId && battle_->revision == revision &&
         (battle_->kind == BattleState::Kind::complete) == isOver;
}

Table Protocol::battleCommand(const std::string& encounterId, int64_t revision, std::string_view choiceId) {
  require(isAt(encounterId, revision, false), "Gen 2 battle command context is stale");
  const auto choice = std::ranges::find(battle_->choices, choiceId, &BattleChoice::choiceId);
  require(choice != battle_->choices.end() && choice->enabled,
          "Gen 2 battle command choice was not listed by authority");
  // The number is taken after both checks, so a refused choice leaves no gap in the count.
  return message("battle_command", {{"encounter_id"_n, encounterId},
                                    {"revision"_n, revision},
                                    {"seq"_n, nextBattleSeq_++},
                                    {"choice_id"_n, choiceId}});
}

Table Protocol::battleClose(const std::string& encounterId, int64_t revision) const {
  require(isAt(encounterId, revision, true), "Gen 2 battle close context is not terminal");
  return message("battle_close", {{"encounter_id"_n, encounterId}, {"revision"_n, revision}});
}

void Protocol::clearBattle(const std::string& encounterId, int64_t revision) {
  require(isAt(encounterId, revision, true), "Gen 2 cleared battle context is invalid");
  // The id is kept as long as this object lives, so a late state of that battle raises instead of
  // opening it again.
  closedBattles_.insert(encounterId);
  battle_.reset();
}

// Holds one state for each encounter, so several can be watched side by side. After the initial
// frame each change needs a higher revision: at 5, an identical state gives nothing, and a
// different one with 5 raises.
std::optional<SpectatorState> Protocol::acceptSpectatorState(const Value& message,
                                                             std::string_view expectedEncounterId) {
  SpectatorState state = readSpectatorState(message);
  require(state.encounterId == expectedEncounterId, "Gen 2 PvP spectator state belongs to another encounter");
  const auto held = spectated_.find(state.encounterId);
  if (held == spectated_.end()) {
    require(state.initial && !state.complete, "Gen 2 PvP spectator state did not start from an initial frame");
  } else {
    if (state == held->second) return std::nullopt;
    require(!held->second.complete && state.revision > held->second.revision,
            "Gen 2 PvP spectator revision is stale or follows completion");
  }
  spectated_[state.encounterId] = state;
  return state;
}

// The encounter is forgotten entirely, unlike a closed battle, so a new initial frame may start it
// again.
void Protocol::clearSpectator(const std::string& encounterId) {
  require(spectated_.erase(encounterId) > 0, "Gen 2 PvP spectator close is invalid");
}

}  // namespace kirvane::gen2::wire
