// The gentleman who boards a monster. He keeps it on the server, which counts its steps.
#include "base/text/Json.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/MutationAnswer.h"
#include "online/client/Prompts.h"
#include "online/protocol/AgreedIds.h"
#include "online/protocol/Wording.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

// The offer is made, taken, settled and withdrawn under this one name, so all those calls must use
// the same.
constexpr auto BOARDING = "daycare";

// One row of the keeper's list. The selection is its place counted from 1, since 0 stands for a
// refusal.
struct BoardingOption {
  int selection = 0, speciesId = 0, level = 0;
  MonsterId kirvaneId = 0;
  std::string nickname;

  // Without a nickname, species 25 reads "KIRVANE 25".
  std::string label() const { return nickname.empty() ? "KIRVANE " + std::to_string(speciesId) : boxText(nickname); }
};

// What the keeper proposes. Once read, isRetrieval agrees with whether daycare has a boarder, and
// a retrieval has exactly one option.
struct BoardingOffer {
  std::string id;
  bool isRetrieval = false;
  std::vector<BoardingOption> options;
  DaycareState daycare;
};

// Needs a boarder in the state, which the caller has made sure of. Growth and fee are read from
// the raw record, because BoardingOption doesn't hold them.
void checkQuote(const BoardingOption& option, const DaycareState& state, const Table& record) {
  require(option.kirvaneId == state.boarder->kirvaneId && option.level == state.boarder->projectedLevel &&
              record.get("levels_grown"_n).is(state.levelsGrown) && record.get("fee"_n).is(state.boarder->fee),
          "Day Care retrieval quote is invalid");
}

// The schemas check each field by itself. What follows checks the fields against each other and
// against the party that the client holds.
BoardingOffer readBoardingOffer(AuthoritativeClient& client, const Message& message) {
  using O = BoardingOffer;
  using P = BoardingOption;
  constexpr auto INVALID = "Day Care offer is invalid", BAD_OPTION = "Day Care offer option is invalid";
  const auto option = Schema<P>::open(BAD_OPTION)
                          .field("selection"_n, &P::selection, whole(1, PARTY_SLOTS, BAD_OPTION))
                          .field("kirvane_id"_n, &P::kirvaneId, whole<MonsterId>(1, MAX_SAFE_INTEGER, BAD_OPTION))
                          .field("species_id"_n, &P::speciesId, whole(1, HIGHEST_SPECIES, BAD_OPTION))
                          .field("level"_n, &P::level, whole(1, HIGHEST_WIRE_LEVEL, BAD_OPTION))
                          .optional("nickname"_n, &P::nickname, text(0, MAX_NAME_BYTES, BAD_OPTION));
  const O offer = Schema<O>::open()
                      .field("offer_id"_n, &O::id, text(0, ANY_SIZE, INVALID))
                      .custom("offer_kind"_n,
                              [](O& read, const Value& kind) {
                                read.isRetrieval = oneOf({"deposit", "retrieve"}, INVALID)(kind) == "retrieve";
                              })
                      .expect("map_id"_n, oneOf({agreed::DAY_CARE_KEEPER.map}, INVALID))
                      .expect("source_id"_n, oneOf({agreed::DAY_CARE_KEEPER.key()}, INVALID))
                      .field("daycare"_n, &O::daycare, &validateDaycare)
                      .field("options"_n, &O::options, listOf(option, PARTY_SLOTS, INVALID))(message.body);
  // A deposit while someone is boarded raises Error, and so does a retrieval while nobody is.
  require(offer.isRetrieval == offer.daycare.boarder.has_value(), "Day Care offer kind differs from state");
  // askKeeper and its caller rely on this: the first option is read without a look at the size.
  require(!offer.isRetrieval || offer.options.size() == 1, "Day Care retrieval must contain one option");
  const Table records(message.body.get("options"_n));
  for (int at = 0; at < std::ssize(offer.options); at++) {
    // The rows must be numbered 1, 2, 3 in order, because the place that the player picks is sent
    // back as the selection.
    require(offer.options[at].selection == at + 1, BAD_OPTION);
    if (offer.isRetrieval)
      checkQuote(offer.options[at], offer.daycare, records.table(at + 1));
    else
      require(client.holdings().roster().member(offer.options[at].kirvaneId),
              "Day Care offered a Kirvane outside the party");
  }
  return offer;
}

// The place in the list, or 0.
int askKeeper(Sequence& then, const BoardingOffer& offer) {
  if (offer.isRetrieval) {
    const int grown = offer.daycare.levelsGrown;
    const std::string name = offer.options[0].label();
    const std::string status =
        grown > 0 ? name + " grew by " + std::to_string(grown) + " level(s)!" : name + " needs more\ntime with me.";
    // Yes gives 1, the place of the only option, and no gives 0.
    return then.ask(status + "\fYou owe me $" + std::to_string(offer.daycare.boarder->fee) + ".\fTake it back?") ? 1
                                                                                                                 : 0;
  }
  // Nothing can be chosen, so the answer is 0 without a question. daycareOffer tells the player
  // why.
  if (offer.options.empty()) return 0;
  std::vector<std::string> labels;
  for (const BoardingOption& option : offer.options) labels.push_back(option.label());
  then.say("I run a DAYCARE.\nWhich KIRVANE\nshould I raise?");
  return chooseRow(then, "PARTY", labels);
}

// Takes the server's state of the boarding at once, before the player has answered. The ids of the
// options are kept in their order, so that selection 2 belongs to the second id.
void daycareOffer(AuthoritativeClient& client, const Message& message) {
  const BoardingOffer offer = readBoardingOffer(client, message);
  client.holdings().daycare = offer.daycare;
  client.offers().boarders.clear();
  for (const BoardingOption& option : offer.options) client.offers().boarders.push_back(option.kirvaneId);
  // The conversation may run after this handler has returned, so it holds its own copy of the
  // offer.
  client.offer(BOARDING, offer.id, [&client, offer](Sequence& then) {
    const int selection = askKeeper(then, offer);
    // A choice of 0 is sent too, as the server answers a decline with a message of its own. If the
    // offer can no longer be taken, nothing is sent.
    if (const auto id = client.offers().take(BOARDING)) client.requests().sendDaycareChoice(*id, selection);
    if (offer.options.empty()) then.say("You only have one\nKIRVANE with you.");
  });
}

// Results. What was asked is known from the request and from who is boarded.
struct BoardingRequest {
  // Whether this is a retrieval is told by the boarder that the client still holds. So it must be
  // made before the answer replaces held.daycare. It copies what it needs and stays valid
  // afterwards.
  BoardingRequest(const PendingMutation& pending, const Holdings& held)
      : isRetrieval(held.daycare && held.daycare->boarder),
        selection(pending.request.get("selection"_n).integer()),
        kirvaneId(pending.boarder) {}
  std::string type() const { return isRetrieval ? "retrieve" : "deposit"; }

  bool isRetrieval;
  int selection;
  MonsterId kirvaneId;
};

// The answer gives the whole roster, money and boarding as they are now, along with the
// differences, so each can be checked against the other. An absent fee leaves 0 here.
struct Boarded : MutationResult {
  Roster roster;
  DaycareState daycare;
  int money = 0, moneyDelta = 0, levelsGrown = 0, fee = 0;
};

// What both answers carry.
Schema<Boarded> boardedFields(AuthoritativeClient& client, const std::string& invalid) {
  using B = Boarded;
  // The readers of party and storage below refer to these holdings, so the schema must not outlive
  // them. Both callers use it up at once.
  const Holdings& held = client.holdings();
  constexpr int MOST_PAID = 999999, MOST_GROWN = 99;
  return Schema<B>::open()
      .expect("map_id"_n, oneOf({agreed::DAY_CARE_KEEPER.map}, invalid))
      .expect("source_id"_n, oneOf({agreed::DAY_CARE_KEEPER.key()}, invalid))
      .field("money_delta"_n, &B::moneyDelta, whole(-MOST_PAID, INT32_MAX, invalid))
      .field("money"_n, &B::money, whole(0, INT32_MAX, invalid))
      .field("levels_grown"_n, &B::levelsGrown, whole(0, MOST_GROWN, invalid))
      .optional("fee"_n, &B::fee, whole(0, INT32_MAX, invalid))
      .field("daycare"_n, &B::daycare, &validateDaycare)
      .custom("party"_n, [&held](B& read, const Value& party) { read.roster.party = held.readParty(party); })
      .custom("storage"_n, [&held](B& read, const Value& storage) { read.roster.storage = held.readStorage(storage); });
}

// A delta of 0 isn't enough: the amount itself, the roster and the boarding must equal what the
// client holds.
bool changedNothing(const Boarded& result, const Holdings& held) {
  return result.daycare == held.daycare && result.roster == held.roster() && result.moneyDelta == 0 &&
         result.money == held.money();
}

// It names the same kind of mutation as BOARDED, since one choice is answered either by a decline
// or by a result.
const AnswerWords DECLINED{
    .kind = Mutation::daycareChoice,
    .label = "authoritative Day Care declined offer",
    .unsolicited = "unsolicited Day Care declined offer",
    .refusals = {{"declined", ""}},
};

// Settles a choice of 0. The answer must repeat the state that the client holds, so nothing is
// stored from it.
void daycareOfferState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "Day Care declined offer is invalid";
  const MutationAnswer answer(client, DECLINED);
  const BoardingRequest request(answer.request(), client.holdings());
  const auto result = answer.schema<Boarded>({"offer_id"_n, "selection"_n})
                          .expect("offer_kind"_n, oneOf({request.type()}, INVALID))
                          .expect("accepted"_n, exactFlag(false, INVALID))
                          .forbid("operation_type"_n, INVALID)
                          .forbid("kirvane_id"_n, INVALID)
                          .forbid("kirvane_entry"_n, INVALID)
                          .forbid("fee"_n, INVALID)
                          .also(boardedFields(client, INVALID))(message.body);
  // A decline is accepted only if the player did decline: with selection 2 sent, it raises Error.
  require(request.selection == 0 && !result.applied && result.levelsGrown == 0, INVALID);
  require(changedNothing(result, client.holdings()), "Day Care decline changed canonical state");
  // All checks lie before this, so an answer that fails one raises Error before anything is
  // settled here.
  client.fence().settleAuthorityPending(answer.request().operationId(), BOARDING);
  answer.settle(result);
  client.offers().withdraw(BOARDING);
}

// The reasons for which a choice may be refused, each with what the player is told. They reach the
// player through answer.tell in daycareState.
const AnswerWords BOARDED{
    .kind = Mutation::daycareChoice,
    .label = "authoritative Day Care result",
    .unsolicited = "unsolicited Day Care result",
    .refusals = {{"target_not_party", "The DAYCARE action\nwas not applied."},
                 {"last_party_kirvane", "You only have one\nKIRVANE with you."},
                 {"party_full", "You have no room\nfor this KIRVANE!"},
                 {"storage_full", "There is no room\nto keep this KIRVANE."},
                 {"insufficient_money", "Hey, you don't\nhave enough money!"},
                 {"backend_unavailable", "The DAYCARE change is\nstill being checked.\fRetry the same choice."},
                 {"backend_rejected", "The DAYCARE change\ncould not be saved.\fPlease try again."}},
};

// One monster has gone to the keeper or come back from him, and nothing has happened to the others.
void checkRoster(const Roster& before, const Roster& after, const BoardingRequest& request) {
  after.requireDistinct();
  // The flag adds 1 on one side. A deposit from six leaves five: 5 + 1 == 6 + 0. A retrieval to
  // five makes six: 6 + 0 == 5 + 1.
  require(after.count() + !request.isRetrieval == before.count() + request.isRetrieval,
          "Day Care changed the active roster count unexpectedly");
  // Each former member must still be there with the same slot, revision and state, except the one
  // deposited, which must be gone. The others don't move up into its slot.
  before.forEach([&](const ServerMon& was) {
    const ServerMon* is = after.find(was.kirvaneId);
    if (!request.isRetrieval && was.kirvaneId == request.kirvaneId)
      return require(!is, "Day Care deposit left the selected Kirvane in the active roster");
    require(is && is->slotIndex == was.slotIndex && is->runtimeRevision == was.runtimeRevision &&
                is->state() == was.state(),
            "Day Care changed an unrelated existing Kirvane");
  });
  // With all former members found and the count one higher, there is room for a single newcomer,
  // and this makes sure that it is the one asked for.
  require(!request.isRetrieval || after.find(request.kirvaneId), "Day Care introduced an unexpected Kirvane identity");
}

// Boarding costs nothing at this point, as the fee falls due on retrieval. The boarder and the
// entry must both match the monster as it was in the old roster, down to its revision.
void checkDeposit(const Roster& before, const BoardingRequest& request, const Boarded& result, const Table& entry) {
  require(result.fee == 0 && result.moneyDelta == 0 && result.levelsGrown == 0,
          "Day Care deposit changed money or growth");
  const auto& boarder = result.daycare.boarder;
  const ServerMon* left = before.find(request.kirvaneId);
  require(boarder && left && boarder->kirvaneId == left->kirvaneId && boarder->speciesId == left->speciesId &&
              boarder->runtimeRevision == left->runtimeRevision && entry.get("species_id"_n).is(left->speciesId) &&
              entry.get("runtime_revision"_n).is(left->runtimeRevision) &&
              Json::encode(entry.get("gen1"_n)) == boarder->gen1,
          "Day Care deposit did not project the selected Kirvane");
}

void checkRetrieval(const DaycareState& before, const BoardingRequest& request, const Boarded& result,
                    const Table& entry, const Table& message) {
  // The raw field is looked at because an absent fee would read as 0. A fee of 300 needs a money
  // delta of -300, and the growth must be what the client was told before.
  require(message.get("fee"_n).kind() == Kind::number && result.moneyDelta == -result.fee &&
              result.levelsGrown == before.levelsGrown,
          "Day Care retrieval fee or growth result is invalid");
  // The monster may have come back to the party or to storage, so both lists are searched. If
  // neither has it, this stays empty and can't match the entry, whose id has been checked already.
  Value returned;
  for (const Name& list : {"storage"_n, "party"_n})
    for (const Table& row : ListOf<Table>(message.get(list)))
      if (row.get("kirvane_id"_n).is(request.kirvaneId)) returned = row;
  require(!result.daycare.boarder && Json::encode(returned) == Json::encode(entry),
          "Day Care retrieval did not clear the deposited Kirvane");
}

void checkBoarded(const Holdings& held, const BoardingRequest& request, const Boarded& result, const Table& message) {
  require(held.daycare.has_value(), "Day Care result has no previous state");
  // The flag counts as 1 or 0: revision 4 becomes 5 when the change was applied, and stays 4 when
  // it was refused.
  require(result.daycare.revision == held.daycare->revision + result.applied, "Day Care revision is inconsistent");
  // The sum is made in 64 bits, since money near INT32_MAX plus a positive delta would overflow an
  // int. With 500 held and a delta of -300, the answer must say 200.
  require(int64_t{result.money} == int64_t{held.money()} + result.moneyDelta, "Day Care money delta is invalid");
  const Table entry(message.get("kirvane_entry"_n));
  // A refusal is checked no further than this: it carries no entry, and everything else must be as
  // before.
  if (!result.applied)
    return require(changedNothing(result, held) && entry.absent(), "rejected Day Care result changed canonical state");
  require(entry.get("kirvane_id"_n).is(request.kirvaneId), "applied Day Care result has an invalid Kirvane entry");
  checkRoster(held.roster(), result.roster, request);
  request.isRetrieval ? checkRetrieval(*held.daycare, request, result, entry, message)
                      : checkDeposit(held.roster(), request, result, entry);
}

// Takes the result of a deposit or a retrieval. It is read and checked in full, then the request
// is settled, and only an applied result replaces what the client holds.
void daycareState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "Day Care result is invalid";
  const MutationAnswer answer(client, BOARDED);
  Holdings& held = client.holdings();
  const BoardingRequest request(answer.request(), held);
  const auto revision = maybe(whole(1, INT32_MAX, INVALID));
  // The bounds for the id let through only the one asked for: for 42 they are 42 and 42. For 0
  // they would be 1 and 0, which no number meets. Revisions and steps are checked for their form
  // alone.
  const auto result = answer.schema<Boarded>({"offer_id"_n, "selection"_n})
                          .expect("accepted"_n, exactFlag(true, INVALID))
                          .expect("operation_type"_n, oneOf({request.type()}, INVALID))
                          .expect("kirvane_id"_n, whole<MonsterId>(std::max<MonsterId>(1, request.kirvaneId),
                                                                   request.kirvaneId, INVALID))
                          .expect("previous_revision"_n, revision)
                          .expect("runtime_revision"_n, revision)
                          .expect("steps"_n, maybe(whole(0, INT32_MAX, INVALID)))
                          .expect("kirvane_entry"_n, anything)
                          .also(boardedFields(client, INVALID))(message.body);
  // The result replaces party and money as a whole, so a local change made since the request would
  // be lost. It raises Error instead.
  const Projected before = answer.request().projected, now = held.projected("");
  require(now.party == before.party && now.money == before.money, "local Day Care projection changed while pending");
  checkBoarded(held, request, result, message.body);

  client.fence().settleAuthorityPending(answer.request().operationId(), BOARDING);
  answer.settle(result);
  // While a mutation is still in the fence after settling, the offer stays, so that it isn't taken
  // from under an open choice.
  if (!client.fence().mutation) client.offers().withdraw(BOARDING);
  if (!result.applied) return answer.tell(result, "");
  // Reached only by an applied result that has passed every check. Money, roster and boarding are
  // taken over together, as they were checked together.
  held.keepMoney(result.money);
  held.keep(result.roster);
  held.daycare = result.daycare;
  client.say(request.isRetrieval ? "Thank you! Here's\nyour KIRVANE!"
                                 : "Fine, I'll look\nafter your KIRVANE.\fCome see me in\na while.");
}

}  // namespace

// The offer opens the exchange, and one of the other two messages answers the choice that was sent
// for it.
MessageHandlers daycareMessages() {
  return {{"daycare_offer", daycareOffer, "Day Care offer is invalid"},
          {"daycare_offer_state", daycareOfferState, "Day Care decline arrived before admission"},
          {"daycare_state", daycareState, "Day Care result arrived before admission"}};
}

}  // namespace kirvane::online
