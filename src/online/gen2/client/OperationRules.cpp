/*
 * Judges an operation against the profile and the open interaction before anything is sent, with
 * one overload for each kind, chosen by std::visit. Overloads that take a plain reference also
 * write into the request: sequence numbers, prices, amounts, the held item. Those values count
 * only when the overload returns true, because possibleOperation drops the request otherwise.
 */
#include "online/gen2/client/OperationRules.h"

#include "online/gen2/protocol/SharedItems.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int MOST_QUANTITY = 99, MOST_MONEY = 999999;

bool isQuantity(int quantity) {
  return quantity >= 1 && quantity <= MOST_QUANTITY;
}

template <class Row>
const Row* rowOf(const std::vector<Row>& rows, const std::string& itemKey) {
  const auto found = std::ranges::find(rows, itemKey, &Row::itemKey);
  return found == rows.end() ? nullptr : &*found;
}

// Each says whether it can be done, and completes what was asked.
class OperationRule {
 public:
  OperationRule(const Profile& profile, const Interaction* open) : profile_(profile), open_(open) {}

  // The new order must hold the very same monsters, each once, and differ from the present one.
  // With a party of A, B, C the order C, A, B passes, while A, B, C and A, B, B do not.
  bool operator()(const PartyReorder& asked) const {
    const auto idOf = [](const PartyMember& mon) { return mon.kirvaneId; };
    return asked.partyOrder.size() >= 2 &&
           std::ranges::is_permutation(asked.partyOrder, profile_.party, {}, {}, idOf) &&
           !std::ranges::equal(asked.partyOrder, profile_.party, {}, {}, idOf);
  }

  bool operator()(const PcTransfer& asked) const {
    using Action = PcTransfer::Action;
    // The slots are numbered through: the party has the first ones and the boxes all that follow,
    // so the storage count is what remains after the party's places.
    constexpr int PARTY_PLACES = Profile::LAST_PARTY_SLOT + 1, STORAGE_PLACES = Profile::LAST_SLOT + 1 - PARTY_PLACES;
    const bool isStored = std::ranges::count(profile_.storage, asked.kirvaneId, &StoredMon::kirvaneId) > 0;
    if (asked.action == Action::swap) return isStored && asked.partyKirvaneId && profile_.member(*asked.partyKirvaneId);
    if (asked.partyKirvaneId) return false;
    // The last monster of the party can't be deposited, and a box place must be free.
    if (asked.action == Action::deposit)
      return profile_.member(asked.kirvaneId) && profile_.party.size() > 1 &&
             profile_.occupiedSlots(PARTY_PLACES, Profile::LAST_SLOT) < STORAGE_PLACES;
    // A release needs no room. What is left is a withdrawal, which needs a free place in the
    // party.
    return isStored &&
           (asked.action == Action::release || profile_.occupiedSlots(0, Profile::LAST_PARTY_SLOT) < PARTY_PLACES);
  }

  bool operator()(MartOperation& asked) const {
    const SharedItem* item = SharedItems::all().find(asked.itemKey);
    if (!item || !open_ || !open_->mart || !isQuantity(asked.quantity)) return false;
    const Mart& mart = *open_->mart;
    const Mart::Stock* stock = rowOf(mart.stock, asked.itemKey);
    // Sequence, mart and variant come from the open mart, so whatever the caller put there is
    // overwritten.
    asked.interactionSeq = open_->interactionSeq;
    asked.martId = mart.martId;
    asked.variantId = mart.variantId;
    asked.oldAmount = profile_.amountOf(asked.itemKey);
    if (asked.action == MartOperation::Action::buy) {
      if (!stock || stock->soldOut || asked.quantity > stock->quantityLimit) return false;
      asked.unitPrice = stock->unitPrice;
      asked.moneyDelta = -asked.totalPrice();
      return true;
    }
    const Mart::SellItem* sold = rowOf(mart.sellItems, asked.itemKey);
    // A row among the sell items is enough; without one the stock row must exist and be sellable.
    // The next line relies on this when it reads the stock's price.
    if (!mart.sellEnabled() || (!sold && !(stock && stock->sellable)) || asked.oldAmount < asked.quantity) return false;
    asked.unitPrice = sold ? sold->unitPrice : stock->unitPrice;
    // A sale pays only up to the most money a player can have. With 999900 in hand and goods worth
    // 250, the change is 99. Taking the smaller value in 64 bits first keeps the cast within
    // range.
    const int64_t room = std::max<int64_t>(0, MOST_MONEY - profile_.money);
    asked.moneyDelta = static_cast<int>(std::min<int64_t>(asked.totalPrice(), room));
    return true;
  }

  bool operator()(CenterHeal& asked) const {
    if (open_) asked.interactionSeq = open_->interactionSeq;
    return open_;
  }

  bool operator()(const FieldItemUse& asked) const {
    const SharedItem* item = SharedItems::all().find(asked.itemKey);
    if (!item || item->fieldUse == SharedItem::Use::none) return false;
    const int most = item->fieldUse == SharedItem::Use::onMove ? 4 : 0;
    // An item used on a move needs a slot from 1 to 4. For the others both bounds are 0, so only
    // slot 0 passes.
    return asked.moveSlot >= std::min(1, most) && asked.moveSlot <= most && isReady(asked.target) &&
           profile_.amountOf(asked.itemKey) > 0;
  }

  bool operator()(const ItemDiscard& asked) const {
    const SharedItem* item = SharedItems::all().find(asked.itemKey);
    return item && item->canDiscard() && isQuantity(asked.quantity) &&
           profile_.amountOf(asked.itemKey) >= asked.quantity;
  }

  bool operator()(const KirvaneItemUse& asked) const {
    const SharedItem* item = SharedItems::all().find(asked.itemKey);
    const auto kind = item ? item->kirvaneItemKind() : std::nullopt;
    const bool teaches = kind == KirvaneItemKind::rareCandy || kind == KirvaneItemKind::machine;
    // Rare candy and machines accept 0 to 4 here, other kinds only 0.
    return kind && asked.selectionSlot >= 0 && asked.selectionSlot <= (teaches ? 4 : 0) && isReady(asked.target) &&
           profile_.amountOf(asked.itemKey) > 0;
  }

  bool operator()(HeldItemChange& asked) const {
    using Action = HeldItemChange::Action;
    if (!isReady(asked.target)) return false;
    // The member can be read without a check because isReady has just found it. The item is taken
    // from the profile, not from the request.
    asked.heldItemId = profile_.member(asked.target.kirvaneId)->gen2.heldItemId;
    const SharedItem* held = asked.heldItemId ? SharedItems::all().findHeld(*asked.heldItemId) : nullptr;
    const SharedItem* incoming = asked.incomingItemKey ? SharedItems::all().find(*asked.incomingItemKey) : nullptr;
    if (asked.action == Action::take) return held && !asked.incomingItemKey;
    // Giving needs empty hands, a replacement needs a held item that the list knows. An unknown
    // held item therefore rules out all three actions.
    const bool fits = asked.action == Action::give ? !asked.heldItemId : held != nullptr;
    return fits && incoming && incoming->nativeId && profile_.amountOf(incoming->key) > 0;
  }

  bool operator()(StarterPick& asked) const {
    if (open_) asked.interactionSeq = open_->interactionSeq;
    // A pick needs an open interaction, a profile that still requires a starter, and one of the
    // listed species.
    return open_ && profile_.starter.required() && std::ranges::count(STARTER_SPECIES, asked.speciesId) > 0;
  }

 private:
  // As the player saw it, and with all that an item could change.
  bool isReady(const OperationTarget& target) const {
    const PartyMember* mon = profile_.member(target.kirvaneId);
    return mon && mon->runtimeRevision == target.runtimeRevision && mon->gen2.runtimeReady;
  }

  const Profile& profile_;
  const Interaction* open_;
};

}  // namespace

std::optional<Operation::What> possibleOperation(const Profile& profile, const Interaction* open,
                                                 Operation::What asked) {
  // The rule works on this copy and is done before it is moved out, so the result carries the
  // filled-in values.
  return std::visit(OperationRule(profile, open), asked) ? std::optional(std::move(asked)) : std::nullopt;
}

}  // namespace kirvane::gen2::wire
