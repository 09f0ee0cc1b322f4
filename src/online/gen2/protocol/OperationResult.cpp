/*
 * Reads the server's answer to an operation, or its notice of an item picked up on the map, and
 * raises an error unless it fits both the request and what the client holds. For an answer, Echoes
 * gives the members that must repeat the request, Outcomes those that tell what came of it, and
 * checkRevisions compares the revisions at the end. A starter's answer has a reader of its own.
 * The client must take over a new profile before it reads an applied answer, which is refused
 * while the held revision is behind the reported one. Later rules use what earlier members have
 * set, so the order of the members matters.
 */
#include "online/gen2/protocol/OperationWording.h"
#include "online/gen2/protocol/SharedItems.h"
#include "online/gen2/protocol/StarterReader.h"

namespace kirvane::gen2::wire {

namespace {

// The highest price of the largest quantity. Its negative is the lowest money_delta that a Mart
// answer may carry.
constexpr int MOST_PURCHASE = MOST_OF_AN_ITEM * MartOperation::MOST_PRICE;

using ResultFields = Schema<OperationResult>;

// What the answer must repeat of the request.
template <class R, class T>
Rule<bool> echo(R rule, T asked, std::string failure) {
  // The rule reads the value first, so a malformed one fails with the rule's text and a
  // well-formed but different one with failure. Everything is captured by copy, because the result
  // is run after the function that made the labels has returned.
  return [=](const Value& value) {
    require(rule(value) == asked, failure);
    return true;
  };
}
// For plain texts, which have no form to be checked besides being equal.
Rule<bool> echo(const std::string& asked, std::string failure) {
  return echo([](const Value& value) { return value.text(); }, asked, std::move(failure));
}

// Takes two texts for the runtime revision: revision names it when it is malformed, and changed is
// raised when it differs from the request.
ResultFields echoOf(const OperationTarget& target, const std::string& label, const std::string& revision,
                    const std::string& changed) {
  return ResultFields::open()
      .expect("kirvane_id"_n,
              echo(integer<MonsterId>(label + " Kirvane id", 1), target.kirvaneId, label + " Kirvane identity changed"))
      .expect("expected_runtime_revision"_n, echo(revisionNumber(revision), target.runtimeRevision, changed));
}

// What each operation's answer repeats, and then what it says of the outcome.
struct Echoes {
  // Nothing of the new order is repeated. The operation id and the expected revision, which
  // readOperationResult checks itself, tie the answer to the request.
  ResultFields operator()(const PartyReorder&) const { return ResultFields::open(); }

  ResultFields operator()(const PcTransfer& asked) const {
    const std::string label = "Gen 2 PC transfer state", badParty = label + " party identity changed";
    ResultFields fields =
        ResultFields::open()
            .expect("action"_n, echo(nameOf(TRANSFER_ACTIONS, asked.action), label + " action changed"))
            .expect("kirvane_id"_n, echo(integer<MonsterId>(label + " Kirvane id", 1), asked.kirvaneId,
                                         label + " Kirvane identity changed"));
    // Without a swap the member must be missing from the answer. One that is there is an error and
    // isn't passed over.
    if (!asked.partyKirvaneId)
      return std::move(fields).forbid("party_kirvane_id"_n, label + " has an unexpected party identity");
    return std::move(fields).expect("party_kirvane_id"_n, echo(integer<MonsterId>(label + " party Kirvane id", 1),
                                                               *asked.partyKirvaneId, badParty));
  }

  // Repeats the whole deal, including the mart, variant and prices that the request didn't send.
  // The item's number is looked up by its key, which request() has found among the shared items
  // before. The total is worked out here as well: 3 items at 5 cost 15, and selling them brings 15
  // / 2 = 7, since the half is taken from the total and rounded down.
  ResultFields operator()(const MartOperation& asked) const {
    const std::string label = "Gen 2 Mart state ";
    const std::string bound = label + "binding changed", item = label + "item changed";
    // Fills in the common start of the texts. It refers to the local label, so it can be used only
    // while this method runs, but the rules it returns have copies.
    const auto number = [&](const char* name, int least, int value, const char* changed) {
      return echo(integer(label + name, least), value, label + changed + " changed");
    };
    return ResultFields::open()
        .expect("interaction_seq"_n, echo(revisionNumber(label + "interaction sequence"), asked.interactionSeq,
                                          label + "interaction changed"))
        .expect("action"_n, echo(nameOf(MART_ACTIONS, asked.action), bound))
        .expect("mart_id"_n, echo(asked.martId, bound))
        .expect("variant_id"_n, echo(asked.variantId, bound))
        .expect("item_key"_n, echo(asked.itemKey, item))
        .expect("item_number"_n,
                echo(integer("Gen 2 Mart item number", 1), SharedItems::all().find(asked.itemKey)->number, item))
        .expect("quantity"_n, number("quantity", 1, asked.quantity, "quantity"))
        .expect("unit_price"_n, number("unit price", 0, asked.unitPrice, "price"))
        .expect("total_price"_n, number("total price", 0, asked.totalPrice(), "total"));
  }

  ResultFields operator()(const CenterHeal& asked) const {
    const std::string label = "Gen 2 Center heal state interaction";
    return ResultFields::open().expect(
        "interaction_seq"_n, echo(revisionNumber(label + " sequence"), asked.interactionSeq, label + " changed"));
  }

  ResultFields operator()(const FieldItemUse& asked) const {
    return usedItem("Gen 2 field item state", asked.target, asked.itemKey)
        .expect("move_slot"_n, echo(integer("Gen 2 field item state move slot", 0), asked.moveSlot,
                                    "Gen 2 field item state move slot changed"));
  }

  ResultFields operator()(const ItemDiscard& asked) const {
    const std::string label = "Gen 2 discard state ";
    return ResultFields::open()
        .expect("item_key"_n, echo(asked.itemKey, label + "item changed"))
        .expect("quantity"_n, echo(integer(label + "quantity", 1), asked.quantity, label + "quantity changed"));
  }

  ResultFields operator()(const KirvaneItemUse& asked) const {
    return usedItem("Gen 2 Kirvane item state", asked.target, asked.itemKey)
        .expect("selection_slot"_n, echo(integer("Gen 2 Kirvane item state selection slot", 0), asked.selectionSlot,
                                         "Gen 2 Kirvane item state selection changed"));
  }

  // Both item members are compared as optionals, where an empty one equals just another empty one.
  // The answer to a give must therefore show no prior item, and the answer to a take no incoming
  // one.
  ResultFields operator()(const HeldItemChange& asked) const {
    const std::string intent = "Gen 2 held-item state intent changed";
    const std::string identity = "Gen 2 held-item state item identity changed";
    const auto held = maybe(integer("Gen 2 prior held item id", 1));
    return echoOf(asked.target, "Gen 2 held-item state", "Gen 2 held-item expected runtime revision", intent)
        .expect("action"_n, echo(nameOf(HELD_ITEM_ACTIONS, asked.action), intent))
        .expect("expected_held_item_id"_n, echo(held, asked.heldItemId, identity))
        .expect("incoming_item_key"_n, echo(maybe(text(1, ANY_SIZE, identity)), asked.incomingItemKey, identity));
  }

  // std::visit needs an overload for each alternative. readOperationResult turns to
  // readStarterResult before it gets here.
  ResultFields operator()(const StarterPick&) const { return ResultFields::open(); }

 private:
  static ResultFields usedItem(const std::string& label, const OperationTarget& target, const std::string& key) {
    return echoOf(target, label, label + " expected runtime revision", label + " runtime fence changed")
        .expect("item_key"_n, echo(key, label + " item changed"));
  }
};

// A refusal repeats what the request was made for, or tells what is held now: the server may have changed it meanwhile.
struct Outcomes {
  // The rules made below keep a pointer to this object, so it has to live until the schema has
  // run. readOperationResult builds it and runs the schema within one expression, which is enough.
  const Profile& held;

  // Taken by the operations whose answer has no outcome members of its own. An overload for the
  // exact type wins over this template.
  template <class Other>
  ResultFields operator()(const Other&) const {
    return ResultFields::open();
  }

  ResultFields operator()(const MartOperation& asked) const {
    const std::string badDelta = "Gen 2 Mart money delta offset must be a safe integer of at least 0";
    // The amount held now is looked up when the rule is made, and the message is read when it
    // runs. The rule asks result.applied(), so the reason must have been read by then.
    const auto balances = [=, heldAmount = held.amountOf(asked.itemKey)](OperationResult& result,
                                                                         const Table& message) {
      const int delta = whole(-MOST_PURCHASE, Whole<int>::HIGHEST, badDelta)(message.get("money_delta"_n));
      const int remaining = integer("Gen 2 Mart remaining amount", 0)(message.get("remaining_amount"_n));
      // Buying 3 with 2 in the bag needs the expected money_delta and 5 remaining. A refusal must
      // move no money, and may give the amount of the request, here 2, or the one in the held
      // profile, if that has changed since.
      const bool agrees = result.applied() ? delta == asked.moneyDelta && remaining == asked.newAmount()
                                           : delta == 0 && (remaining == asked.oldAmount || remaining == heldAmount);
      require(agrees, "Gen 2 Mart state balance changed");
    };
    // The two members are let through unread, because whether they are right depends on both of
    // them and on the reason. across then checks them together.
    return ResultFields::open()
        .expect("money_delta"_n, anything)
        .expect("remaining_amount"_n, anything)
        .across(balances);
  }

  ResultFields operator()(const FieldItemUse& asked) const { return runtime("field item", asked.target); }
  ResultFields operator()(const KirvaneItemUse& asked) const { return runtime("Kirvane item", asked.target); }

  ResultFields operator()(const HeldItemChange& asked) const {
    constexpr auto INVALID = "Gen 2 held item id is invalid";
    const auto isKnown = [](int id) { return SharedItems::all().findHeld(id) != nullptr; };
    // An item id must be known to the shared items, or be missing when nothing is held.
    const auto holds = [this, asked, id = maybe(where(integer("Gen 2 held item id", 1), isKnown, INVALID)),
                        revision = revisionNumber("Gen 2 held-item runtime revision")](OperationResult& result,
                                                                                       const Table& message) {
      const int64_t runtime = revision(message.get("runtime_revision"_n));
      const std::optional<int> now = id(message.get("held_item_id"_n));
      const PartyMember* member = held.member(asked.target.kirvaneId);
      // A refusal may tell the state that the request was made for or the one in the held profile,
      // with revision and item matching the same one of the two. If the member has left the party,
      // there is nothing to compare with and the answer is accepted.
      if (!result.applied())
        return require((runtime == asked.target.runtimeRevision && now == asked.heldItemId) || !member ||
                           (runtime == member->runtimeRevision && now == member->gen2.heldItemId),
                       "Gen 2 held-item rejection changed Kirvane state");
      const auto& incoming = asked.incomingItemKey;
      // After a give or swap the answer must show the incoming item's own number, and after a take
      // no item.
      const bool holdsIt = incoming ? now == SharedItems::all().find(*incoming)->nativeId : !now;
      // The held profile must have the change already. If the request was made at runtime revision
      // 7, the answer tells 8: a member at 9 passes with whatever it holds, one at 8 must hold the
      // same item, and one at 7 is refused. A member that has left the party passes too.
      const bool isSeen = !member || member->runtimeRevision > runtime ||
                          (member->runtimeRevision == runtime && member->gen2.heldItemId == now);
      require(runtime == asked.target.runtimeRevision + 1 && holdsIt && isSeen,
              "Gen 2 held-item ACK has no matching Kirvane profile");
    };
    return ResultFields::open().expect("runtime_revision"_n, anything).expect("held_item_id"_n, anything).across(holds);
  }

 private:
  // The monster's own revision moves on with the operation.
  ResultFields runtime(const std::string& subject, const OperationTarget& target) const {
    // With 4 in the request, an applied answer must tell 5, whatever the held profile says. A
    // refusal must tell 4 or the revision of the held member, and is accepted with another number
    // only if that member is no longer in the party.
    const auto moves = [=, this, revision = revisionNumber("Gen 2 " + subject + " runtime revision")](
                           OperationResult& result, const Value& value) {
      const int64_t now = revision(value);
      const PartyMember* member = held.member(target.kirvaneId);
      if (result.applied())
        require(now == target.runtimeRevision + 1, "Gen 2 " + subject + " runtime revision did not advance");
      else
        require(now == target.runtimeRevision || !member || now == member->runtimeRevision,
                "Gen 2 rejected " + subject + " changed the runtime revision");
    };
    return ResultFields::open().custom("runtime_revision"_n, moves);
  }
};

// The answer's revision, against that of the request and that of the profile which is held now. The profile comes
// first, and the server may have changed it again since.
void checkRevisions(const OperationResult& result, const Operation& pending, int64_t held) {
  const OperationWording& wording = wordingOf(pending);
  const std::string subject = "Gen 2 " + std::string(wording.subject);
  // With 12 asked, an applied answer must report 13, and the held profile must be at 13 or later.
  // A party drift also reports 13, but is accepted just while 12 is still held, so its profile
  // follows the answer.
  const int64_t asked = pending.expectedRevision, reported = result.profileRevision;
  if (result.applied())
    return require(reported == asked + 1 && held >= reported, subject + " ACK has no matching profile revision");
  // What differs from the player's view of the party or the boxes comes as a profile of its own, before or after.
  if (result.reason == "party_drift")
    return require(held == asked && reported == asked + 1, "Gen 2 party drift has no correlated canonical refresh");
  // Here the profile may come first or second. With 12 asked and 14 reported, a held 14 or later
  // means that it has come, and a held 12 that it is still to come. A held 13 fits neither and is
  // refused.
  if (result.reason == "roster_drift")
    return require(reported >= asked && (held >= reported || held == asked),
                   "Gen 2 PC roster refresh is not correlated");
  // Has to stand before the test for a stale profile, because the wording of a party reorder has
  // no text for that. The reported revision isn't compared with the asked one here.
  if (std::holds_alternative<PartyReorder>(pending.what))
    return require(held >= reported, subject + " rejection changed the profile revision");
  // The condition is the same as for the other refusals below, and the reason changes just the
  // text of the error.
  if (result.reason == "stale_profile") return require(reported >= asked && held >= reported, wording.stale);
  require(reported >= asked && held >= reported, subject + " rejection changed the profile revision");
}

// One text serves both an id that is malformed and one that belongs to another operation.
Rule<bool> sameOperation(const Operation& pending, std::string failure) {
  return echo(uuid(failure), pending.operationId, failure);
}

OperationResult readStarterResult(const Value& message, const Operation& pending, const Profile& held) {
  using R = OperationResult;
  const StarterPick& asked = std::get<StarterPick>(pending.what);
  const std::string label = "Gen 2 starter choice", state = label + " state";
  const std::string request = state + " request identity changed", operation = state + " operation is invalid";
  const std::vector<std::string> rejections{"backend_unavailable", "choice_conflict", "not_at_starter", "busy",
                                            "backend_rejected",    "authority_lost"};
  // Turns a comparison into a rule that gives true or false, for echo to hold against true. A
  // value of the wrong type then fails with the same text as a wrong value.
  const auto is = [](const auto& expected) { return [=](const Value& value) { return value.is(expected); }; };
  // Members that can be judged only together are read from here in the last step. The schema just
  // lets them through.
  const Table answer(message);
  bool applied = false;

  const auto checkApplied = [&](R& result) {
    // idempotent may be true or false here, but it must be a boolean.
    require(answer.get("reason"_n).text() == "applied" && answer.get("idempotent"_n).kind() == Kind::boolean &&
                answer.get("starter_required"_n).isFalse(),
            "Gen 2 applied starter choice state is invalid");
    // The choice in the held profile must carry the id of this operation, so a starter that was
    // chosen by another request doesn't count. The request has no expected revision, so the
    // reported one is only kept from being ahead of the held one.
    const auto& choice = held.starter.choice;
    require(prologue(label + " prologue")(answer.get("prologue"_n)) && choice &&
                choice->choiceId == pending.operationId && result.profileRevision <= held.revision,
            label + " ACK has no matching profile");
    const Value id = answer.get("kirvane_id"_n);
    // Until the starter is delivered there must be no Kirvane id. After that the id must be the
    // one in the held profile.
    if (choice->pendingDelivery())
      return require(id.absent(), "Gen 2 pending starter ACK unexpectedly has a Kirvane id");
    require(integer<MonsterId>(label + " Kirvane id", 1)(id) == choice->kirvaneId,
            "Gen 2 delivered starter ACK changed the Kirvane id");
  };
  const auto checkRejected = [&](R& result) {
    require(answer.get("kirvane_id"_n).absent() && answer.get("idempotent"_n).isFalse() &&
                result.profileRevision <= held.revision,
            label + " rejection changed profile state");
    // A conflict means that a starter has been chosen already: starter_required must be false and
    // the prologue complete. For the other refusals it is the other way round, a starter still
    // required and the prologue not complete.
    const bool isDecided = result.reason == "choice_conflict";
    // Chooses just the texts of the two errors, not what is checked.
    const auto [required, begun] = isDecided ? std::pair("Gen 2 conflicting starter choice has no completed choice",
                                                         "Gen 2 conflicting starter prologue is not complete")
                                   : result.mayRetry()
                                       ? std::pair("Gen 2 retryable starter choice is not still required",
                                                   "Gen 2 retryable starter prologue changed")
                                       : std::pair("Gen 2 rejected starter choice changed required state",
                                                   "Gen 2 rejected starter prologue changed");
    require(answer.get("starter_required"_n).is(!isDecided), required);
    require(prologue(label + " prologue")(answer.get("prologue"_n)) == isDecided, begun);
  };
  // When applied is set, whatever text stands here goes through, and checkApplied then insists on
  // "applied". Otherwise the reason must be one of the listed refusals.
  const auto reason = [&](const Value& value) {
    return applied ? value.text() : oneOf(rejections, label + " rejection reason is invalid")(value);
  };
  // Keeps the flag for the reason and for the last step, so applied has to be read before reason
  // in the schema below.
  const auto isApplied = [&](const Value& value) { return applied = flag(state + " applied flag is invalid")(value); };

  return Schema<R>::exact(state)
      .expect("type"_n, oneOf({"starter_choice_state"}, operation))
      .expect("operation_id"_n, sameOperation(pending, operation))
      .expect("interaction_seq"_n, echo(is(asked.interactionSeq), true, request))
      .expect("species_id"_n, echo(is(asked.speciesId), true, request))
      .expect("applied"_n, isApplied)
      .field("profile_revision"_n, &R::profileRevision, revisionNumber(label + " profile revision"))
      .field("reason"_n, &R::reason, reason)
      .expect("idempotent"_n, anything)
      .expect("starter_required"_n, anything)
      .expect("prologue"_n, anything)
      .expect("kirvane_id"_n, anything)
      .then([&](R& result) { applied ? checkApplied(result) : checkRejected(result); })(message);
}

}  // namespace

OperationResult readOperationResult(const Value& message, const Operation& pending, const Profile& held) {
  using R = OperationResult;
  // Goes first because the starter's wording has no state, fence or reasons for the texts that are
  // put together below.
  if (std::holds_alternative<StarterPick>(pending.what)) return readStarterResult(message, pending, held);

  const OperationWording& wording = wordingOf(pending);
  const auto named = [](std::string_view what) { return "Gen 2 " + std::string(what); };
  const std::string state = named(wording.state), operation = state + " operation is invalid",
                    badReason = state + " reason is invalid";
  // Used whole and in part. "Gen 2 Mart state revision" gives "Gen 2 Mart state revision fence
  // changed" for a revision that differs, and without its last word "Gen 2 Mart state expected
  // revision" for a malformed one.
  const std::string fence = named(wording.fence);
  // A copy, so that adding "applied" leaves the shared wording as it is.
  std::vector<std::string> reasons = wording.reasons;
  reasons.push_back("applied");
  bool applied = false;
  const auto isApplied = [&](const Value& value) { return applied = flag(state + " applied flag is invalid")(value); };

  // The type must be the one that the pending operation expects, so an answer to another kind of
  // operation is refused at once.
  ResultFields head =
      ResultFields::exact(named(wording.record)).expect("type"_n, oneOf({std::string(wording.result)}, operation));
  if (wording.hasContract) head = std::move(head).expect("contract_version"_n, whole(1, 1, operation));
  // The reason comes before the outcomes, because they ask result.applied(), which looks at the
  // reason. The check between them makes sure that the flag says the same. The revisions are
  // compared in the last step, when profile_revision has been read.
  return std::move(head)
      .expect("operation_id"_n, sameOperation(pending, operation))
      .expect("expected_revision"_n, echo(revisionNumber(fence.substr(0, fence.rfind(' ')) + " expected revision"),
                                          pending.expectedRevision, fence + " fence changed"))
      .also(std::visit(Echoes(), pending.what))
      .expect("applied"_n, isApplied)
      .field("reason"_n, &R::reason, oneOf(reasons, badReason))
      .check([&](const R& result) { return result.applied() == applied; }, badReason)
      .also(std::visit(Outcomes{held}, pending.what))
      .field("profile_revision"_n, &R::profileRevision, revisionNumber(named(wording.subject) + " profile revision"))
      .then([&](R& result) { checkRevisions(result, pending, held.revision); })(message);
}

FieldLoot readFieldLoot(const Value& message, int64_t profileRevision, const FieldState& field) {
  using L = FieldLoot;
  // Both lists stand in the order of their enums, Source and Reason, and have to stay so.
  static constexpr std::string_view SOURCES[] = {"hidden", "visible", "fruit"};
  static constexpr std::string_view REASONS[] = {"applied",        "inventory_full", "already_collected",
                                                 "already_picked", "authority_lost", "persistence_failed"};
  const std::string label = "Gen 2 field-loot ", operation = label + "state operation is invalid",
                    identity = label + "item identity is invalid", result = label + "result is invalid";
  // Members that FieldLoot has no place for are put aside here. isHeld reads them, so its check
  // stands after all of them.
  std::string epoch;
  int64_t fieldRevision = 0, asked = 0, reported = 0;
  const auto isItem = [](std::string_view key) { return SharedItems::all().find(key) != nullptr; };
  // The flag must agree with the reason, which is read before it: true goes with "applied" and
  // false with the other reasons.
  const auto isApplied = [&](L& loot, const Value& value) {
    require(flag(result)(value) == (loot.reason == L::Reason::applied), result);
  };
  const auto isHeld = [&](const L& loot) {
    // With 20 expected, an applied pickup must report 21 and needs a held profile at 21 or later.
    // A refusal must report 20 again, with 20 or later held.
    if (loot.reason == L::Reason::applied)
      require(reported == asked + 1 && profileRevision >= reported, label + "ACK has no matching private profile");
    else
      require(reported == asked && profileRevision >= asked,
              "Gen 2 rejected field-loot ACK changed the private profile");
    // The field snapshot must have come first. It has to be of the same epoch and map and at least
    // as new as the notice. If not, the check fails with the text that the ACK came before the
    // snapshot.
    return field.epoch == epoch && field.mapId == loot.mapId && field.revision >= fieldRevision;
  };
  return Schema<L>::exact(label + "state")
      .expect("type"_n, oneOf({"field_loot_state"}, operation))
      .expect("contract_version"_n, whole(1, 1, operation))
      .expect("operation_id"_n, uuid(operation))
      .field("source"_n, &L::source, word<L::Source>(SOURCES, label + "source is invalid"))
      .field("map_id"_n, &L::mapId, routeIdentifier(label + "map"))
      .expect("field_epoch"_n, aside(epoch, uuid(label + "field epoch is invalid")))
      .expect("field_revision"_n, aside(fieldRevision, revisionNumber(label + "field revision")))
      .field("item_key"_n, &L::itemKey, textThat(isItem, identity))
      .expect("quantity"_n, whole(1, 1, identity))
      .field("reason"_n, &L::reason, word<L::Reason>(REASONS, result))
      .custom("applied"_n, isApplied)
      .expect("expected_revision"_n, aside(asked, revisionNumber(label + "expected profile revision")))
      .expect("profile_revision"_n, aside(reported, revisionNumber(label + "profile revision")))
      .check(isHeld, label + "ACK preceded its canonical field snapshot")(message);
}

}  // namespace kirvane::gen2::wire
