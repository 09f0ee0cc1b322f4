// The answers to what the player does with items and with the shared storage.
#include "audio/Sound.h"
#include "core/Data.h"
#include "inventory/Mart.h"
#include "kirvane/Item.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/MutationAnswer.h"

namespace kirvane::online {

namespace {

// Shared by tossing and selling, which refuse for the same lack under different reasons.
constexpr auto NO_SUCH_AMOUNT = "You don't have enough\nof that item anymore.";

// Read from the request as it was made, not from the answer, so that the answer is measured
// against what was asked for.
std::string itemOf(const PendingMutation& request) {
  return request.request.get("item_key"_n).text();
}

int quantityOf(const PendingMutation& request) {
  return request.request.get("quantity"_n).integer();
}

// Tossed items.

struct Discarded : MutationResult {
  int remaining = 0;
};

const AnswerWords DISCARD{
    .kind = Mutation::discardItem,
    .label = "authoritative item discard result",
    .unsolicited = "unsolicited authoritative item discard state",
    .refusals = {{"item_unavailable", NO_SUCH_AMOUNT},
                 {"item_protected", "That's too impor-\ntant to toss!"},
                 {"busy", "The bag is busy.\fPlease try again."},
                 {"backend_rejected", "The item change was\nrejected.\fPlease try again."},
                 {"backend_unavailable", "Item storage is\nunavailable.\fPlease try again."}},
};

// The answer has to agree with the bag as it is now: with 5 held and 2 tossed, remaining_amount
// must be 3, and after a refusal it must still be 5. Any other number raises before the bag or the
// request is touched.
void discardItemState(AuthoritativeClient& client, const Message& message) {
  const MutationAnswer answer(client, DISCARD);
  const auto result =
      answer.schema<Discarded>({"item_key"_n, "quantity"_n})
          .field("remaining_amount"_n, &Discarded::remaining, whole(0, INT32_MAX, answer.invalid()))(message.body);
  const std::string item = itemOf(answer.request());
  // A refusal tosses nothing, so the check below then asks for an unchanged count.
  const int tossed = result.applied ? quantityOf(answer.request()) : 0;
  require(result.remaining == client.holdings().count(item) - tossed, answer.invalid());

  client.holdings().keepItem(item, result.remaining);
  answer.settle(result);
  answer.tell(result, "Threw away\n" + Data(client.game().data()).itemName(item) + ".");
}

// The shared storage.

struct Transferred : MutationResult {
  // Filled from two members of the message, party and storage, and compared as a whole with the
  // roster held.
  Roster roster;
};

const AnswerWords TRANSFER{
    .kind = Mutation::pcTransfer,
    .label = "authoritative PC result",
    .unsolicited = "unsolicited authoritative PC state",
    .refusals = {{"last_party_kirvane", "You can't deposit\nyour last KIRVANE!"},
                 {"party_full", "Your party is full.\fUse SWAP instead."},
                 {"storage_full", "The shared PC\nis full.\fRELEASE a KIRVANE\nto free a slot."},
                 {"target_not_party", "That KIRVANE is no\nlonger in your party."},
                 {"target_not_storage", "That KIRVANE is no\nlonger in storage."},
                 {"target_protected", "That KIRVANE can't\nbe released."},
                 {"not_at_pc", "The PC link was lost.\fStand still at the\nterminal and retry."},
                 {"busy", "The shared PC is busy.\fPlease try again."},
                 {"backend_rejected", "The PC change was\nrejected.\fPlease try again."},
                 {"backend_unavailable", "The shared PC is\nunavailable.\fPlease retry this change."}},
    .namesSuccess = true,
};

// Looked up by the action of the request, so a new action needs a row here as well as its rule in
// checkTransfer.
constexpr std::pair<const char*, const char*> TRANSFERRED_TEXTS[] = {
    {"deposit", "KIRVANE was stored\nin the shared PC."},
    {"withdraw", "KIRVANE was taken\nout of the shared PC."},
    {"swap", "The two KIRVANE\nwere exchanged."},
    {"release", "KIRVANE was\nreleased outside.\fBye!"}};

// Only places change, and only of those that the request names.
void checkTransfer(const Roster& before, const Roster& after, const Table& request) {
  // The action comes from the request, so the roster is judged by what was asked. Each old monster
  // is looked up in the new roster and must be there unchanged but for its place. As the counts
  // must agree too, and pcState has made sure that no monster is listed twice, a stranger can't
  // slip in.
  const std::string action = request.get("action"_n).text();
  const auto idOf = [&](const Name& member) { return static_cast<MonsterId>(request.get(member).number()); };
  const MonsterId moved = idOf("kirvane_id"_n), partner = idOf("party_kirvane_id"_n);
  const bool released = action == "release", swapped = action == "swap";
  // The flag counts as 1: of 12 monsters a release must leave 11, and the other actions must leave
  // 12.
  require(after.count() + released == before.count(), "PC transfer changed Kirvane count");
  before.forEach([&](const ServerMon& was) {
    const ServerMon* is = after.find(was.kirvaneId);
    // The returns in here leave only the check of this one monster; forEach goes on with the next.
    if (released && was.kirvaneId == moved)
      return require(!is, "released KIRVANE is still in the authoritative roster");
    // The null check comes first, since a monster that has vanished gives no record to compare.
    require(is && is->runtimeRevision == was.runtimeRevision && is->state() == was.state(),
            "PC transfer changed stable Kirvane identity");
    // A monster that is deposited or withdrawn gets a new place, so only the side it ends up on is
    // checked, and the comparison of slots below is skipped for it.
    if (action == "deposit" && was.kirvaneId == moved)
      return require(!is->partySlot, "PC deposit did not enter shared storage");
    if (action == "withdraw" && was.kirvaneId == moved)
      return require(is->partySlot.has_value(), "PC withdrawal did not enter the party");
    const bool exchanges = swapped && (was.kirvaneId == moved || was.kirvaneId == partner);
    // In a swap each of the two must take the slot of the other: if the moved one had slotIndex 3
    // and its partner 20, they must now have 20 and 3. Everyone else is compared with their own
    // old slot. A partner that the old roster lacks gives null and fails.
    const ServerMon* place = exchanges ? before.find(was.kirvaneId == moved ? partner : moved) : &was;
    require(place && is->slotIndex == place->slotIndex, "PC transfer changed an unexpected Kirvane projection");
  });
}

void pcState(AuthoritativeClient& client, const Message& message) {
  const MutationAnswer answer(client, TRANSFER);
  Holdings& held = client.holdings();
  // Both lists are read through Holdings into one roster. The test for duplicates comes last
  // because it needs party and storage together. An empty party is refused whatever the action
  // was.
  const auto result =
      answer.schema<Transferred>({"action"_n, "kirvane_id"_n, "party_kirvane_id"_n})
          .custom("party"_n, [&](Transferred& read, const Value& party) { read.roster.party = held.readParty(party); })
          .custom("storage"_n,
                  [&](Transferred& read, const Value& storage) { read.roster.storage = held.readStorage(storage); })
          .check([](const Transferred& read) { return !read.roster.party.empty(); }, answer.invalid())
          .then([](Transferred& read) { read.roster.requireDistinct(); })(message.body);
  // The party in the save must still read as it did when the request was made. Otherwise keep()
  // would write the answer over a change that the server had no part in.
  require(held.projected("").party == answer.request().projected.party,
          "local PC projection changed while its operation was pending");
  const Table request = answer.request().request;
  // An applied transfer may differ from the held roster only as its action allows; a refused one
  // may not differ at all.
  if (result.applied)
    checkTransfer(held.roster(), result.roster, request);
  else
    require(result.roster == held.roster(), "PC transfer changed an unexpected Kirvane projection");

  // After a refusal there is nothing to keep, as the roster has just been found equal to the one
  // held.
  if (result.applied) held.keep(result.roster);
  answer.settle(result);
  const std::string action = request.get("action"_n).text();
  // The words for success are looked up even for a refusal; tell gets the result along with them.
  const auto done = std::ranges::find(TRANSFERRED_TEXTS, action, &std::pair<const char*, const char*>::first);
  answer.tell(result, done->second);
}

// Shops.

struct Traded : MutationResult {
  int money = 0;
};

// What sets buying and selling apart, so that settleTrade can serve both. The texts itemMissing
// and changed are failures to raise, while thanks is for the player.
struct Trade {
  AnswerWords words;
  std::string operationType, itemMissing, changed, thanks, sound;
  // 1 puts items into the bag and -1 takes them out; money goes the other way.
  int sign;  // of what it does to the bag
};

const Trade PURCHASE{
    .words = {.kind = Mutation::shopPurchase,
              .label = "authoritative shop result",
              .unsolicited = "unsolicited authoritative shop state",
              .refusals = {{"insufficient_money", "You don't have\nenough money."},
                           {"not_at_mart", "The shop link was lost.\fStand still at the\nclerk and retry."},
                           {"item_not_sold_here", "That item isn't sold\nat this counter."},
                           {"busy", "The shop is busy.\fPlease try again."},
                           {"backend_rejected", "The purchase was\nrejected.\fPlease try again."},
                           {"backend_unavailable", "The shop is unavailable.\fPlease retry this purchase."}}},
    .operationType = "shop_purchase",
    .itemMissing = "authoritative shop item is unavailable",
    .changed = "local shop projection changed while its operation was pending",
    .thanks = "Here you are!\nThank you!",
    .sound = "Purchase",
    .sign = 1,
};

const Trade SALE{
    .words = {.kind = Mutation::shopSale,
              .label = "authoritative shop sale result",
              .unsolicited = "unsolicited authoritative shop sale state",
              .refusals = {{"insufficient_items", NO_SUCH_AMOUNT},
                           {"selling_unavailable", "The shop link was lost.\fStand still at the\nclerk and retry."},
                           {"item_not_sellable", "I can't put a\nprice on that."},
                           {"busy", "The shop is busy.\fPlease try again."},
                           {"backend_rejected", "The sale was rejected.\fPlease try again."},
                           {"backend_unavailable", "The shop is unavailable.\fPlease retry this sale."}}},
    .operationType = "shop_sale",
    .itemMissing = "authoritative shop sale item is unavailable",
    .changed = "local shop sale projection changed while its operation was pending",
    .thanks = "Thank you!",
    .sound = "",
    .sign = -1,
};

// Works out the whole trade from the request and the local prices, then accepts only an answer
// that says the same. The save is changed after all checks have passed, and only if the trade was
// applied.
void settleTrade(AuthoritativeClient& client, const Message& message, const Trade& trade) {
  const MutationAnswer answer(client, trade.words);
  const PendingMutation& request = answer.request();
  const std::string item = itemOf(request), invalid = answer.invalid();
  const Table data = client.game().data();
  // Comes before the price is asked for, so that an item the dataset lacks fails with words of its
  // own.
  require(!Item::of(data, item).absent(), trade.itemMissing);
  const bool isSale = trade.sign < 0;
  const int unitPrice = isSale ? Mart::sellingPrice(data, item) : Mart::price(data, item);
  // Both are changes, not amounts. Buying 3 at 200 gives bought 3 and paid -600; selling 3 at 100
  // gives bought -3 and paid 300. The 64 bits keep a large quantity times its price from
  // overflowing.
  const int64_t bought = trade.sign * quantityOf(request), paid = -bought * unitPrice;
  Holdings& held = client.holdings();
  // Bag and money as they were when the request was made, which is what the answer has to build
  // on.
  const int had = request.projected.itemCount, money = request.projected.money;

  // All but the outcome is known beforehand.
  const auto exactly = [=](int64_t number) { return whole<int64_t>(number, number, invalid); };
  // Built anew for each answer, since its limits come from this request. The delta and the
  // remaining amount depend on read.applied, so the outcome has to be read before them. A purchase
  // needs a unit price of at least 1: a local price of 0 leaves a range from 1 to 0, which no
  // number fits, while a sale may be at 0.
  const auto result =
      answer.schema<Traded>({"item_key"_n, "quantity"_n})
          .expect("operation_type"_n, oneOf({trade.operationType}, invalid))
          .expect("map_id"_n, anything)
          .expect("source_id"_n, anything)
          .expect("item_number"_n, whole(1, INT32_MAX, invalid))
          .expect("unit_price"_n, whole(isSale ? unitPrice : std::max(1, unitPrice), unitPrice, invalid))
          .custom("money_delta"_n, [=](Traded& read, const Value& by) { exactly(read.applied ? paid : 0)(by); })
          .field("money"_n, &Traded::money, whole(0, INT32_MAX, invalid))
          .custom("remaining_amount"_n,
                  [=](Traded& read, const Value& left) {
                    // A refusal for lack of money may leave the amount out; with any other outcome
                    // it has to be there.
                    if (left.absent() && read.reason == "insufficient_money") return;
                    // With 5 in the bag, an applied sale of 2 must leave 3, and a refused one 5.
                    exactly(had + (read.applied ? bought : 0))(left);
                  })
          .check([=](const Traded& read) { return read.money == money + (read.applied ? paid : 0); },
                 invalid)(message.body);
  // The new totals are worked out from the request's projection. If the save has moved on since
  // then, writing them would undo that change, so the trade fails instead.
  require(held.money() == money && held.count(item) == had, trade.changed);

  answer.settle(result);
  if (result.applied) {
    held.keepMoney(result.money);
    // Sets the new total and doesn't add to the old one. A sale of the last piece gives 0, which
    // takes the item out of the bag order.
    held.keepItem(item, static_cast<int>(had + bought));
    if (!trade.sound.empty()) Sound::play(client.game().data(), trade.sound);
  }
  answer.tell(result, trade.thanks);
}

void shopState(AuthoritativeClient& client, const Message& message) {
  settleTrade(client, message, PURCHASE);
}

void shopSaleState(AuthoritativeClient& client, const Message& message) {
  settleTrade(client, message, SALE);
}

}  // namespace

// The third text of each row is the failure for an answer that comes before admission, apart from
// the labels that the handlers use for their own checks.
MessageHandlers itemMessages() {
  return {{"discard_item_state", discardItemState, "item discard arrived before admission"},
          {"pc_state", pcState, "PC state arrived before admission"},
          {"shop_state", shopState, "shop state arrived before admission"},
          {"shop_sale_state", shopSaleState, "shop sale state arrived before admission"}};
}

}  // namespace kirvane::online
