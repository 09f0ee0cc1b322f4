/*
 * Turns an Operation into the message that asks the server for it, and finds the wording that
 * belongs to an operation or to the type of an answer. request() sets the operation id, the
 * expected revision and the contract version where they apply, and then a visitor adds what the
 * operation itself says. Values are checked on their way into the message, so an error leaves the
 * caller without one to send. The wordings stand in the order of the variant's alternatives and
 * are picked by its index, so a change to one order needs the same change to the other.
 */
#include "online/gen2/protocol/Operation.h"

#include <set>

#include "base/Tables.h"
#include "online/gen2/protocol/Message.h"
#include "online/gen2/protocol/OperationWording.h"
#include "online/gen2/protocol/SharedItems.h"
#include "online/gen2/protocol/StarterReader.h"

namespace kirvane::gen2::wire {

namespace {

// In the order of the operations. The starter's answer has a form of its own.
const OperationWording WORDINGS[] = {
    {.request = "party_reorder",
     .result = "party_reorder_state",
     .subject = "party reorder",
     .record = "party reorder state",
     .state = "party reorder state",
     .fence = "party reorder state revision",
     .reasons = {"stale_profile", "party_mismatch", "busy", "backend_rejected", "backend_unavailable", "party_drift"},
     .hasContract = false},
    {.request = "pc_transfer",
     .result = "pc_transfer_state",
     .subject = "PC transfer",
     .record = "PC transfer state",
     .state = "PC transfer state",
     .fence = "PC transfer state revision",
     .stale = "Gen 2 stale PC transfer did not report the current profile",
     .reasons = {"stale_profile", "roster_drift", "last_party_kirvane", "party_full", "storage_full",
                 "target_not_party", "target_not_storage", "target_protected", "not_at_pc", "busy", "backend_rejected",
                 "backend_unavailable"},
     .hasContract = false},
    {.request = "mart_operation",
     .result = "mart_operation_state",
     .subject = "Mart",
     .record = "Mart operation state",
     .state = "Mart state",
     .fence = "Mart state revision",
     .stale = "Gen 2 stale Mart operation did not report canonical profile drift",
     .reasons = {"stale_profile", "busy", "not_at_mart", "mart_unavailable", "item_not_stocked", "item_not_sellable",
                 "selling_unavailable", "quantity_limit", "sold_out", "insufficient_items", "insufficient_money",
                 "inventory_full", "backend_unavailable", "backend_rejected"}},
    {.request = "center_heal",
     .result = "center_heal_state",
     .subject = "Center heal",
     .record = "Center heal state",
     .state = "Center heal state",
     .fence = "Center heal state revision",
     .stale = "Gen 2 stale Center heal did not report canonical profile drift",
     .reasons = {"stale_profile", "busy", "not_at_center", "backend_unavailable", "backend_rejected"}},
    {.request = "use_field_item",
     .result = "field_item_state",
     .subject = "field item",
     .record = "field item state",
     .state = "field item state",
     .fence = "field item state revision",
     .stale = "Gen 2 stale field item did not report canonical profile drift",
     .reasons = {"stale_profile", "target_not_party", "stale_kirvane", "runtime_not_ready", "item_unavailable",
                 "inventory_drift", "invalid_move_slot", "no_effect", "busy", "backend_rejected",
                 "backend_unavailable"}},
    {.request = "discard_item",
     .result = "discard_item_state",
     .subject = "discard",
     .record = "discard item state",
     .state = "discard item state",
     .fence = "discard state revision",
     .stale = "Gen 2 stale discard did not report canonical profile drift",
     .reasons = {"stale_profile", "item_unavailable", "inventory_drift", "busy", "backend_rejected",
                 "backend_unavailable"}},
    {.request = "use_kirvane_item",
     .result = "kirvane_item_state",
     .subject = "Kirvane item",
     .record = "Kirvane item state",
     .state = "Kirvane item state",
     .fence = "Kirvane item state revision",
     .stale = "Gen 2 stale Kirvane item did not report canonical profile drift",
     .reasons = {"stale_profile", "target_not_party", "stale_kirvane", "inventory_drift", "backend_rejected",
                 "backend_unavailable", "item_unavailable", "no_effect", "invalid_selection", "cannot_forget_hm",
                 "incompatible", "move_known", "evolution_disabled", "max_level", "runtime_not_ready", "busy"}},
    {.request = "held_item_change",
     .result = "held_item_state",
     .subject = "held-item",
     .record = "held-item state",
     .state = "held-item state",
     .fence = "held-item state profile",
     .stale = "Gen 2 stale held-item ACK did not report profile drift",
     .reasons = {"stale_profile", "target_not_party", "stale_kirvane", "runtime_not_ready", "held_item_drift",
                 "item_unavailable", "inventory_drift", "busy", "backend_rejected", "backend_unavailable"}},
    {.request = "starter_choice",
     .result = "starter_choice_state",
     .subject = "starter",
     .record = "starter choice state",
     .hasContract = false}};

// Adds what one operation says besides its fences. The members are checked in the order in which they are added.
class RequestMembers {
 public:
  RequestMembers(Table message, const std::string& label) : message_(message), label_(label) {}

  // Takes from two to PARTY_SLOTS ids without a repeat. The size is checked first, so that a list
  // of the wrong length is reported as such and not by one of its ids.
  void operator()(const PartyReorder& asked) {
    Table order = Table::make();
    require(asked.partyOrder.size() <= PARTY_SLOTS, label_ + " order must be a bounded list");
    require(asked.partyOrder.size() >= 2, label_ + " needs at least two Kirvane");
    std::set<MonsterId> met;
    const std::string repeated = label_ + " Kirvane ids are invalid";
    for (const MonsterId id : asked.partyOrder) {
      order.append(idNumber(label_ + " Kirvane id", repeated)(id));
      // insert tells in second whether the id was new, so the second of two equal ids raises the
      // error.
      require(met.insert(id).second, repeated);
    }
    message_.set("party_order"_n, order);
  }

  void operator()(const PcTransfer& asked) {
    const std::string badParty = label_ + " party Kirvane id is invalid";
    message_.set("action"_n, nameOf(TRANSFER_ACTIONS, asked.action));
    kirvane(asked.kirvaneId);
    // A party member is named in a swap alone. The other three actions are refused if they carry
    // one, rather than sent without it.
    if (asked.action != PcTransfer::Action::swap)
      return require(!asked.partyKirvaneId, label_ + " party Kirvane id is allowed only for swap");
    // A Kirvane can't be swapped with itself. A missing party id passes here, since an empty
    // optional differs from a number, and is left to idNumber on the next step.
    require(asked.partyKirvaneId != asked.kirvaneId, badParty);
    message_.set("party_kirvane_id"_n,
                 idNumber(label_ + " party Kirvane id", badParty)(orAbsent(asked.partyKirvaneId)));
  }

  // The mart, its variant and the prices aren't sent. They stay in the Operation, and the answer
  // is held against them when it comes.
  void operator()(const MartOperation& asked) {
    interaction(asked.interactionSeq);
    message_.set("action"_n, nameOf(MART_ACTIONS, asked.action));
    item(asked.itemKey, [](const SharedItem&) { return true; });
    quantity(asked.quantity);
  }

  void operator()(const CenterHeal& asked) { interaction(asked.interactionSeq); }

  void operator()(const FieldItemUse& asked) {
    target(asked.target);
    const SharedItem& used =
        item(asked.itemKey, [](const SharedItem& known) { return known.fieldUse != SharedItem::Use::none; });
    // The flag is also the lower bound of the slot, true counting as 1. An item for one move thus
    // needs a slot from 1 to MOVE_SLOTS, and for another field item 0 is the one value that fits.
    const bool isOnMove = used.fieldUse == SharedItem::Use::onMove;
    slot("move_slot"_n, "move slot", asked.moveSlot, isOnMove, isOnMove ? MOVE_SLOTS : 0);
  }

  void operator()(const ItemDiscard& asked) {
    item(asked.itemKey, std::mem_fn(&SharedItem::canDiscard));
    quantity(asked.quantity);
  }

  void operator()(const KirvaneItemUse& asked) {
    target(asked.target);
    // The test makes sure that the item has a kind, so the optional taken from it here isn't
    // empty.
    const auto kind = item(asked.itemKey, [](const SharedItem& known) {
                        return known.kirvaneItemKind().has_value();
                      }).kirvaneItemKind();
    // Only these two kinds may name a move to give up. They accept 0 to MOVE_SLOTS, where 0 names
    // none, and the other kinds accept just 0.
    const bool mayForget = kind == KirvaneItemKind::rareCandy || kind == KirvaneItemKind::machine;
    slot("selection_slot"_n, "selection slot", asked.selectionSlot, 0, mayForget ? MOVE_SLOTS : 0);
  }

  void operator()(const HeldItemChange& asked) {
    using Action = HeldItemChange::Action;
    target(asked.target);
    message_.set("action"_n, nameOf(HELD_ITEM_ACTIONS, asked.action));
    const SharedItems& items = SharedItems::all();
    require(!asked.heldItemId || items.findHeld(*asked.heldItemId), "Gen 2 expected held item id is invalid");
    // Null both when no key was given and when the key is unknown. The check below tells the two
    // apart by looking at the key first.
    const SharedItem* incoming = asked.incomingItemKey ? items.find(*asked.incomingItemKey) : nullptr;
    // The action settles which items must be named: give has an incoming one and no held one, take
    // has a held one and no incoming one, and swap has both. The incoming item also needs a
    // nativeId, because the answer tells what is held by that number. The reader of the answer
    // looks the same key up again and relies on finding it.
    require(asked.heldItemId.has_value() == (asked.action != Action::give) &&
                asked.incomingItemKey.has_value() == (asked.action != Action::take) &&
                (!asked.incomingItemKey || (incoming && incoming->nativeId)),
            label_ + " action shape is invalid");
    message_.set("expected_held_item_id"_n, orAbsent(asked.heldItemId));
    message_.set("incoming_item_key"_n, orAbsent(asked.incomingItemKey));
  }

  void operator()(const StarterPick& asked) {
    interaction(asked.interactionSeq);
    message_.set("species_id"_n, starterSpecies(label_ + " species is invalid")(asked.speciesId));
  }

 private:
  void interaction(int64_t seq) {
    message_.set("interaction_seq"_n, revisionNumber(label_ + " interaction sequence")(seq));
  }
  void kirvane(MonsterId id) {
    const std::string name = label_ + " Kirvane id";
    message_.set("kirvane_id"_n, idNumber(name, name + " is invalid")(id));
  }
  // The runtime revision is the state that the player saw. The answer must repeat it, and one that
  // was applied must report the revision after it.
  void target(const OperationTarget& asked) {
    kirvane(asked.kirvaneId);
    message_.set("expected_runtime_revision"_n, revisionNumber(label_ + " runtime revision")(asked.runtimeRevision));
  }
  // fits is asked only about an item that was found, so it needs no test for null. The item is
  // returned because its kind or use decides which slots the caller may accept.
  template <class Test>
  const SharedItem& item(const std::string& key, Test fits) {
    const SharedItem* known = SharedItems::all().find(key);
    require(known && fits(*known), label_ + " item key is invalid");
    message_.set("item_key"_n, key);
    return *known;
  }
  void quantity(int asked) {
    const std::string name = label_ + " quantity";
    message_.set("quantity"_n, integer(name, 1).atMost(MOST_OF_AN_ITEM, name + " is invalid")(asked));
  }
  // A negative slot is refused by integer with a text of its own, and the range is checked after
  // that. With least and most both 0, slot 2 of a field item gives "Gen 2 field item move slot is
  // invalid".
  void slot(Name member, const std::string& what, int asked, int least, int most) {
    const std::string name = label_ + " " + what;
    integer(name, 0)(asked);
    require(asked >= least && asked <= most, name + " is invalid");
    message_.set(member, asked);
  }

  Table message_;
  // A reference, so the label must outlive the visitor. In request() it does, as the visitor is a
  // temporary there.
  const std::string& label_;
};

}  // namespace

// The index of the alternative is the row: CenterHeal is the variant's index 3 and gets the fourth
// wording.
const OperationWording& wordingOf(const Operation& operation) {
  return WORDINGS[operation.what.index()];
}

// The type must be one for which isOperationResult is true. For another one find returns the end
// of the table, which mustn't be dereferenced.
const OperationWording& wordingOfResult(std::string_view messageType) {
  return *std::ranges::find(WORDINGS, messageType, &OperationWording::result);
}

Table request(const Operation& operation) {
  const OperationWording& wording = wordingOf(operation);
  const std::string label = "Gen 2 " + std::string(wording.subject);
  Table made =
      message(wording.request, {{"operation_id"_n, uuid(label + " operation id is invalid")(operation.operationId)}});
  // A starter pick goes out without an expected revision, and the reader of its answer compares
  // the reported revision with the held profile alone.
  if (!std::holds_alternative<StarterPick>(operation.what))
    made.set("expected_revision"_n, revisionNumber(label + " expected revision")(operation.expectedRevision));
  // The same flag makes readOperationResult ask for the version in the answer, so both directions
  // change together.
  if (wording.hasContract) made.set("contract_version"_n, 1);
  std::visit(RequestMembers(made, label), operation.what);
  return made;
}

std::string_view resultType(const Operation& pending) {
  return wordingOf(pending).result;
}

bool isOperationResult(std::string_view messageType) {
  return std::ranges::count(WORDINGS, messageType, &OperationWording::result) > 0;
}

}  // namespace kirvane::gen2::wire
