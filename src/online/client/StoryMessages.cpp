// Offers that the player has declined, the safari game, the league, and a gym's locks.
#include "core/Flags.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "online/client/StoryActions.h"
#include "online/protocol/AgreedIds.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::online {

namespace {

// An interaction that the server had to put off is known by its operation, or by the offer that led to it.
void settle(AuthoritativeClient& client, const Message& message, const std::string& kind) {
  // The operation id wins where both are present; the offer id is read only when there is no
  // operation.
  const Value operation = message.body.get("operation_id"_n);
  client.fence().settleAuthorityPending((operation.absent() ? message.body.get("offer_id"_n) : operation).text(), kind);
}

// Offers that the player has declined.

struct Nothing {};

// The rules that both kinds of declined offer share; callers add what ties the message to their
// own offer. "accepted" must be false and the reason "declined", so a message telling of an
// accepted offer fails here.
Schema<Nothing> declinedOffer(const std::string& invalid) {
  return Schema<Nothing>::open(invalid)
      .expect("offer_id"_n, text(0, ANY_SIZE, invalid))
      .expect("accepted"_n, exactFlag(false, invalid))
      .expect("reason"_n, oneOf({"declined"}, invalid));
}

// One offer of this kind is known, so map and object must be exactly the drink girl's. The body is
// checked before anything is settled or withdrawn, which leaves a malformed message without
// effect.
void storyItemOfferState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "story item offer result is invalid";
  declinedOffer(INVALID)
      .expect("map_id"_n, oneOf({agreed::DRINK_GIRL.map}, INVALID))
      .expect("object_id"_n, oneOf({agreed::DRINK_GIRL.key()}, INVALID))(message.body);
  settle(client, message, "story_item");
  client.offers().withdraw("story_item");
  client.say("No thank you?\nMaybe next time!");
}

// The action id picks the agreed offer, and the rest of the message must repeat that offer's
// source, map, species, level and price. An unknown action is refused first, as there would be
// nothing to compare with.
void storyKirvaneOfferState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "story Kirvane offer result is invalid";
  const agreed::StoryKirvane* offer = agreed::storyKirvane(message.body.get("action_id"_n).text());
  require(offer, "story Kirvane offer result action is unknown");
  // A range with equal ends admits one number: exactly(25) takes 25 and refuses 24 and 26.
  const auto exactly = [=](int number) { return whole(number, number, INVALID); };
  declinedOffer(INVALID)
      .expect("source_id"_n, oneOf({offer->source.key()}, INVALID))
      .expect("map_id"_n, oneOf({offer->source.map}, INVALID))
      .expect("species_id"_n, exactly(offer->speciesId))
      .expect("level"_n, exactly(offer->level))
      .expect("money_cost"_n, exactly(offer->moneyCost))(message.body);
  settle(client, message, "story_kirvane");
  client.offers().withdraw("story_kirvane");
  // After a declined starter nothing is said here.
  if (!offer->starterOffer) client.say("No? I'm only doing\nthis as a favor!");
}

// The safari game.

void safariOffer(AuthoritativeClient& client, const Message& message) {
  // Puts the server's offer to the player as a question and sends the answer back. The same
  // handler serves going in and leaving early.
  constexpr auto INVALID = "Safari offer is invalid";
  struct Offer {
    std::string id, kind;
  };
  const auto count = whole(0, INT32_MAX, INVALID);
  // Only the id and the kind are kept. Fee, balls and steps must be whole numbers from 0 up, but
  // the question's wording is fixed and doesn't use them.
  const Offer offer = Schema<Offer>::open()
                          .field("offer_id"_n, &Offer::id, text(0, ANY_SIZE, INVALID))
                          .field("offer_kind"_n, &Offer::kind, oneOf({"entry", "exit"}, INVALID))
                          .expect("fee"_n, count)
                          .expect("balls"_n, count)
                          .expect("steps"_n, count)(message.body);
  // The schema has let through just "entry" and "exit", so whatever isn't an entry is an exit.
  // Both texts are literals, which is why the pointer may outlive this call inside the closure
  // below.
  const char* question = offer.kind == "entry"
                             ? "For just ¥500 you\ncan join the hunt!\fWould you like to\njoin the hunt?"
                             : "Leaving early?\fReturn your remaining\nSAFARI BALLs?";
  // The question runs later, as a sequence, when this function has long returned. So the closure
  // copies the pointer to the text and refers to nothing else but the client.
  client.offer("safari_admission", offer.id, [&client, question](Sequence& then) {
    const bool accepted = then.ask(scrolledByHand(question));
    // Taken after the player has answered, since the offer may have been withdrawn while the
    // question stood open. Then there is no id, and no choice is sent.
    if (const auto id = client.offers().take("safari_admission"))
      client.requests().ask([&] { return outbound::safariChoice(*id, accepted); });
  });
}

// Keyed by the reason that the server gives for a safari's change of state. Each reason occurs
// once, so one message says at most one of these.
constexpr std::pair<std::string_view, const char*> SAFARI_TEXTS[] = {
    {"admitted", "Received 30\nSAFARI BALLs!\fGood luck!"},
    {"insufficient_money", "Oops! Not enough\nmoney!"},
    {"declined", "OK! Please come\nagain!"},
    {"steps_exhausted", "PA: Ding-dong!\nTime's up!\fYour SAFARI GAME\nis over!"},
    {"balls_exhausted", "PA: You're out of\nSAFARI BALLs!\fYour SAFARI GAME\nis over!"},
    {"left_early", "Returned the SAFARI\nBALLs. Come again!"},
    {"continued", "Good luck!"}};

// Takes over the state of the visit and, where given, the money, then tells the player why it
// changed. Both are read before the pending interaction is settled, so that an invalid body
// changes nothing.
void safariState(AuthoritativeClient& client, const Message& message) {
  const SafariState visit = validateSafariState(message.body);
  // Absent money is allowed and leaves the held sum as it is. A sum of 0 is a value like any other
  // and is kept.
  const auto money = maybe(whole(0, INT32_MAX, "Safari money is invalid"))(message.body.get("money"_n));
  settle(client, message, "safari_admission");
  client.holdings().keepSafari(visit);
  if (money) client.holdings().keepMoney(*money);
  const std::string reason = message.body.get("reason"_n).text();
  // A reason that isn't in the table changes the holdings all the same, but without a word.
  for (const auto& [known, said] : SAFARI_TEXTS)
    if (known == reason) client.say(said);
}

// The league. Its ceremony begins elsewhere.

void leagueState(AuthoritativeClient& client, const Message& message) {
  // A league message carries the story along with it, and both are read before either is kept.
  struct League {
    LeagueState league;
    StoryState story;
  };
  constexpr auto HOME = "league home location is invalid";
  const auto cell = whole(0, FARTHEST_CELL, HOME);
  // The home location is only checked for its form: the cell must lie between 0 and FARTHEST_CELL,
  // and nothing of it is stored here.
  const League read = Schema<League>::open()
                          .field("league"_n, &League::league, &validateLeague)
                          .field("story"_n, &League::story, &validateStory)
                          .expect("location"_n, Schema<Nothing>::open(HOME)
                                                    .expect("zone_id"_n, text(0, ANY_SIZE, HOME))
                                                    .expect("x"_n, cell)
                                                    .expect("y"_n, cell)
                                                    .expect("facing"_n, text(0, ANY_SIZE, HOME)))(message.body);
  // Comes before the league is replaced, because it raises an error for a story older than the one
  // held. The league that came with such a story is then not taken over.
  client.holdings().advanceStory(read.story, "league story revision moved backwards");
  client.holdings().league = read.league;
}

// The trash cans that hide a gym's two locks.

struct CanSearched {
  // What a search came to, and how the two locks must stand after it.
  std::string_view result;
  bool firstLockOpen, doorOpen;
};
// The server's result and its two flags have to agree: "first" goes with an open first lock and a
// closed door, "already_open" with both open.
constexpr CanSearched CAN_RESULTS[] = {
    {"miss", false, false}, {"first", true, false}, {"reset", false, false}, {"already_open", true, true}};

// Writes the state of the locks straight into the save's flags and shows the text for the search.
void fieldPuzzleState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "Portulan trash puzzle state is invalid";
  // The cans are numbered from 0, so the index runs from 0 to 14.
  constexpr int CANS = 15;
  const std::string result = message.body.get("result"_n).text();
  // The row is needed to build the rules below, so a result without one is refused before the rest
  // of the body is checked.
  const auto found = std::ranges::find(CAN_RESULTS, result, &CanSearched::result);
  require(found != std::end(CAN_RESULTS), INVALID);
  // The flags are compared with the row's: a "miss" that claims an open first lock is refused, as
  // is a message for another puzzle or zone.
  Schema<Nothing>::open()
      .expect("puzzle"_n, oneOf({"portulan_trash"}, INVALID))
      .expect("zone_id"_n, oneOf({agreed::TRASH_GYM}, INVALID))
      .expect("can_index"_n, whole(0, CANS - 1, INVALID))
      .expect("first_lock_open"_n, exactFlag(found->firstLockOpen, INVALID))
      .expect("door_open"_n, exactFlag(found->doorOpen, INVALID))(message.body);
  Table save = client.game().save();
  // The flags table must exist before a flag is set or cleared in it.
  save.ensure("flags"_n);
  // The first lock follows each result, so a "miss" or a "reset" closes it again. The second is
  // only set: a result with a closed door leaves its flag untouched.
  found->firstLockOpen ? Flags::set(save, agreed::FIRST_LOCK_OPEN) : Flags::clear(save, agreed::FIRST_LOCK_OPEN);
  if (found->doorOpen) Flags::set(save, agreed::SECOND_LOCK_OPEN);
  // The result is the end of the key, as in "portulan_trash_first". A key that the agreed table
  // lacks gives an empty text.
  client.say(QuenvikStoryActions::textFor(client.game().data(), "portulan_trash_" + result));
}

}  // namespace

// Each of these needs an admitted player, and the third text is the complaint when there is none
// yet.
MessageHandlers storyMessages() {
  return {{"story_item_offer_state", storyItemOfferState, "story item offer state arrived before admission"},
          {"story_kirvane_offer_state", storyKirvaneOfferState, "story Kirvane offer state arrived before admission"},
          {"safari_offer", safariOffer, "Safari offer arrived before admission"},
          {"safari_state", safariState, "Safari state arrived before admission"},
          {"league_state", leagueState, "league state arrived before admission"},
          {"field_puzzle_state", fieldPuzzleState, "field puzzle arrived before admission"}};
}

}  // namespace kirvane::online
