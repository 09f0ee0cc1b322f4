// The one legendary that only a single player can have, and the guide through the museum's town.
#include "base/text/Ascii.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/BattleEnd.h"
#include "online/client/Dispatch.h"
#include "online/protocol/AgreedIds.h"
#include "online/protocol/Evolutions.h"
#include "online/protocol/Wording.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

// The walk comes with the snapshots, as any forced step does. These only announce it.
struct Escort {
  int startX = 0, startY = 0, destinationX = 0, destinationY = 0, headStart = 0;
  std::vector<std::string> playerSteps, guySteps;

  Cell start() const { return {startX, startY}; }
  bool leadsToGym() const { return destinationX == 11 && destinationY == 18; }
};
using EscortFields = Schema<Escort>;

// The schema lets these three fields pass as they are, because escortState judges them itself
// before it applies a schema.
EscortFields escortNotice(const std::string& label) {
  return exactMessage<Escort>(label)
      .expect("phase"_n, anything)
      .expect("map_id"_n, anything)
      .expect("source_id"_n, anything);
}

// The failure text is a parameter so that the start and the notice can share these rules and still
// report different errors.
EscortFields withStart(EscortFields schema, const char* failure) {
  return std::move(schema)
      .field("start_x"_n, &Escort::startX, whole(0, FARTHEST_CELL, failure))
      .field("start_y"_n, &Escort::startY, whole(0, FARTHEST_CELL, failure));
}

EscortFields withDestination(EscortFields schema, const char* failure) {
  return std::move(schema)
      .field("destination_x"_n, &Escort::destinationX, whole(0, FARTHEST_CELL, failure))
      .field("destination_y"_n, &Escort::destinationY, whole(0, FARTHEST_CELL, failure));
}

// The order of the chain matters. The check on the cells needs both positions read, and the check
// on the head start needs the length of guy_steps, so it stands last. With 10 guy steps a head
// start of 10 passes and 11 is refused.
EscortFields escortStart() {
  constexpr size_t MOST_STEPS = 64;
  constexpr auto ROUTE = "Brennock escort route is invalid", HEAD_START = "Brennock youngster head start is invalid";
  // Accepts 1 to 64 steps in the four directions. An empty route is refused here, since the list
  // rule only sets the upper limit.
  const auto steps = [](const char* failure) {
    return where(
        listOf(oneOf({"up", "down", "left", "right"}, failure), MOST_STEPS, failure),
        [](const auto& list) { return !list.empty(); }, failure);
  };
  // Only these five cells may begin the walk, and it must lead to (11, 18). A start at (35, 17)
  // passes, while (35, 16) fails even with the right destination.
  const auto startsWell = [](const Escort& escort) {
    constexpr Cell STARTS[] = {{34, 16}, {35, 17}, {36, 17}, {37, 18}, {37, 19}};
    return std::ranges::count(STARTS, escort.start()) > 0 && escort.leadsToGym();
  };
  return withDestination(withStart(escortNotice("Brennock escort start"), ROUTE), ROUTE)
      .field("guy_head_start"_n, &Escort::headStart, whole(0, FARTHEST_CELL, ROUTE))
      .check(startsWell, ROUTE)
      .field("player_steps"_n, &Escort::playerSteps, steps("Brennock player route is invalid"))
      .field("guy_steps"_n, &Escort::guySteps, steps("Brennock youngster route is invalid"))
      .check([](const Escort& escort) { return escort.headStart <= std::ssize(escort.guySteps); }, HEAD_START);
}

// Checks the message against the rules of its phase and changes nothing in the client.
void escortState(AuthoritativeClient&, const Message& message) {
  constexpr auto INVALID = "Brennock escort state is invalid", DESTINATION = "Brennock escort destination is invalid";
  // The schemas don't depend on the client or the message, so they are built at the first call and
  // used again after that.
  static const auto start = escortStart(),
                    completion = withDestination(escortNotice("Brennock escort completion"), DESTINATION),
                    notice =
                        withStart(escortNotice("Brennock escort notice"), "Brennock escort notice position is invalid");
  // The phase is read before anything else because it decides which schema the rest of the body
  // must fit.
  const std::string phase =
      oneOf({"started", "follow_only", "completed", "aborted"}, INVALID)(message.body.get("phase"_n));
  require(message.body.get("map_id"_n).text() == agreed::MUSEUM_CITY &&
              message.body.get("source_id"_n).text() == agreed::GYM_ESCORT.key(),
          INVALID);
  // Both "completed" and "aborted" use the completion schema, which has a destination but no
  // start. The next check asks for the gym only of a completed walk, so an aborted one may name
  // another cell on the map.
  const Escort escort = (phase == "started" ? start : phase == "follow_only" ? notice : completion)(message.body);
  require(phase != "completed" || escort.leadsToGym(), DESTINATION);
}

std::string legendaryName(const AuthoritativeClient& client) {
  return upperCase(Data(client.game().data()).speciesName(agreed::RAREST_SPECIES));
}

// The part that the announcement and the claim have in common. Claim derives from it, which lets
// withWinner fill the name of either.
struct Winner {
  std::string name;
};

// The event id and the winner's id have to be valid but aren't kept; of the three fields only the
// name is stored, for the text on the screen.
template <class T>
Schema<T> withWinner(Schema<T> schema, const std::string& invalid) {
  return std::move(schema)
      .expect("legendary_event_id"_n, text(0, ANY_SIZE, invalid))
      .expect("winner_player_id"_n, whole<PlayerId>(1, Whole<PlayerId>::HIGHEST, invalid))
      .field("winner_name"_n, &T::name, text(1, MAX_NAME_BYTES, invalid));
}

void announcement(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "legendary announcement is invalid";
  // The species is checked twice, by key and by number. Giving the same number as the lowest and
  // the highest leaves exactly one value that passes.
  const Winner winner =
      withWinner(Schema<Winner>::open(), INVALID)
          .expect("legendary_key"_n, oneOf({agreed::RAREST_SPECIES}, INVALID))
          .expect("species_id"_n, whole(agreed::RAREST_NUMBER, agreed::RAREST_NUMBER, INVALID))(message.body);
  client.say(Strings::get("%s caught\n%s!", boxText(winner.name), legendaryName(client)));
}

// Another player has caught it first. What the player's own monsters have gone through is kept, and no money changes.
struct Claim : Winner {
  // Decides which of the two branches in claimed() applies: with a checkpoint the party and the
  // history must be there, without one they must be absent.
  bool isCheckpointed = false;
  // The amount that is left, not a difference, so it replaces the held count and isn't added to
  // it.
  std::optional<BattleBoundary::ItemBalance> item;
};

// Tells whether the party already looks as the evolution history says it should. An empty history
// fits any party.
bool showsHistory(const std::vector<ServerMon>& party, const std::vector<EvolutionRecord>& history) {
  return std::ranges::all_of(history, [&](const EvolutionRecord& record) {
    // The record counts slots from one and the party from zero: slot 3 is looked up at index 2,
    // and that monster must have 2 as its own slot. A slot of 0 wraps to a huge index and fails
    // the test of the size.
    const size_t at = record.partySlot - 1;
    return at < party.size() && party[at].kirvaneId == record.kirvaneId &&
           party[at].partySlot == record.partySlot - 1 &&
           party[at].speciesId == (record.accepted ? record.toSpeciesId : record.fromSpeciesId) &&
           party[at].level == record.level;
  });
}

// Ends the battle for a player who was too late. The checks on the party, the history and the
// money come before the holdings are written, so a message they refuse leaves party and bag as
// they were.
void claimed(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "legendary claim message is invalid", BAD_ITEM = "legendary item balance is invalid";
  using Item = BattleBoundary::ItemBalance;
  const auto item = Schema<Item>::open(BAD_ITEM)
                        .field("item_key"_n, &Item::itemKey, gameKey(ANY_SIZE, BAD_ITEM))
                        .field("amount"_n, &Item::amount, whole(0, Whole<int>::HIGHEST, BAD_ITEM));
  auto schema = exactMessage<Claim>("legendary claim message");
  // The schema must know these fields but doesn't judge them. The party, the history and the money
  // are read from the body further down, since what they may hold depends on party_checkpointed.
  for (const Name& passed :
       {"encounter_id"_n, "legendary_key"_n, "species_id"_n, "evolution_history"_n, "party"_n, "money"_n})
    schema = std::move(schema).expect(passed, anything);
  const Claim claim = withWinner(std::move(schema), INVALID)
                          .expect("reason"_n, oneOf({"claimed_by_other"}, INVALID))
                          .field("party_checkpointed"_n, &Claim::isCheckpointed, flag(INVALID))
                          .optional("item_balance"_n, &Claim::item, item)(message.body);

  Holdings& held = client.holdings();
  const Value party = message.body.get("party"_n), history = message.body.get("evolution_history"_n),
              money = message.body.get("money"_n);
  if (claim.isCheckpointed) {
    // The money must be present and equal to what is held, because nothing in this function would
    // store a new amount.
    require(!Table(party).absent() && !Table(history).absent() && money.is(held.money()),
            "legendary claim omitted its committed party checkpoint or evolution history");
    const std::vector<ServerMon> before = held.roster().party, after = held.readParty(party);
    const std::vector<EvolutionRecord> evolutions = validateEvolutionHistory(history);
    // With the party unchanged there is nothing to store. The history and the item balance are
    // only compared with what is held, and the return skips the end of the battle and the text
    // below.
    if (after == before) {  // it had been told already
      require(showsHistory(before, evolutions), "recovered legendary claim conflicts with its evolution history");
      return require(!claim.item || claim.item->amount == held.count(claim.item->itemKey),
                     "recovered legendary item balance is inconsistent");
    }
    // Has to run while the old party is still held, as it judges the way from the one to the
    // other, with the evolutions as part of the explanation.
    requirePartyAfterBattle(client.game().data(), before, after, {.evolutions = evolutions});
    if (claim.item) held.keepItem(claim.item->itemKey, claim.item->amount);
    held.keepParty(after);
  } else {
    // Without a checkpoint nothing of the battle may show in the message, apart from an item
    // balance, which is taken over all the same.
    require(party.absent() && history.absent() && money.absent(),
            "uncheckpointed legendary abort exposed persistent battle state");
    if (claim.item) held.keepItem(claim.item->itemKey, claim.item->amount);
  }
  client.battles().endAtOnce();
  client.say(Strings::get("%s was caught\nby %s!", legendaryName(client), boxText(claim.name)));
}

}  // namespace

// The third entry of each row is the failure text for a message that comes before the player has
// been admitted.
MessageHandlers legendaryMessages() {
  return {{"brennock_escort_state", escortState, "Brennock escort arrived before admission"},
          {"legendary_claimed", claimed, "legendary claim arrived before admission"},
          {"legendary_announcement", announcement, "legendary announcement arrived before admission"}};
}

}  // namespace kirvane::online
