// The game hall: its coins, its machines and its prizes. All of it is the server's, down to the luck.
#include "kirvane/Save.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "online/client/Prompts.h"
#include "online/protocol/AgreedIds.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

constexpr auto KIND = "game_corner";
constexpr int MOST_PAYOUT = 300;
// Bounds both the option labels of an offer and the symbol shown after a spin.
constexpr size_t LONGEST_LABEL = 32;

// Of each option only the label is kept. Costs, keys and bets are checked against the agreed
// offers and later read from there.
struct CoinOffer {
  std::string offerId, kind, map, source;
  std::vector<std::string> labels;
};

// Finds the agreed offer with the same kind, map and source. For a spin, the agreed source is only
// a prefix, so many machines can share one entry. For the other kinds it must match in full. If
// nothing fits, refuse ends the call, and isKnown decides whether the source or the kind is
// blamed.
const agreed::GameCornerOffer& windowOf(const CoinOffer& offer) {
  bool isKnown = false;
  for (const agreed::GameCornerOffer& known : agreed::gameCornerOffers()) {
    if (known.kind != offer.kind) continue;
    isKnown = true;
    const bool isSource = known.kind == "spin" ? offer.source.starts_with(known.source) : offer.source == known.source;
    if (isSource && known.map == offer.map) return known;
  }
  refuse(isKnown ? "Game Corner offer source is invalid" : "Game Corner offer kind is unknown");
}

std::string readOption(const Value& value, const agreed::GameCornerOption& expected) {
  constexpr auto INVALID = "Game Corner offer option is invalid";
  const Table option(value);
  // Cost, key and bet must equal the agreed ones. The label alone is the server's to word, up to
  // the length limit.
  require(option.get("cost"_n).number() == expected.cost && option.get("selection_key"_n).text() == expected.key &&
              option.get("bet"_n).number() == expected.bet,
          INVALID);
  return text(0, LONGEST_LABEL, INVALID)(option.get("label"_n));
}

CoinOffer readCoinOffer(const Table& message) {
  constexpr auto INVALID = "Game Corner offer is invalid";
  using C = CoinOffer;
  static const auto schema =
      Schema<C>::open()
          .field("offer_id"_n, &C::offerId, uuid(INVALID))
          .field("offer_kind"_n, &C::kind, text(1, 64, INVALID))
          .field("map_id"_n, &C::map, text(1, 64, INVALID))
          .field("source_id"_n, &C::source, text(1, 64, INVALID))
          .custom("options"_n, [](C& read, const Value& options) {
            // windowOf needs the kind, the map and the source, so those fields are declared before
            // the options.
            const auto& window = windowOf(read).options;
            // The length is tested before any option is read, because the rule below steps through
            // the window by its own index. With three agreed options it uses 0, 1 and 2, and a
            // fourth would run past the end.
            require(Table(options).length() == std::ssize(window), "Game Corner offer window is invalid");
            const auto option = [&, at = 0](const Value& value) mutable { return readOption(value, window[at++]); };
            read.labels = optionsOf(Rule<std::string>(option), 1, window.size(), INVALID,
                                    "Game Corner offer option is invalid")(options);
          });
  return schema(message);
}

// Gives the selection that is sent to the server. For buying coins that is 1 for yes and 0 for no,
// and for the other kinds it is whatever chooseRow returns.
int askForChoice(Sequence& then, const CoinOffer& offer) {
  if (offer.kind == "buy_coins") return then.ask("50 coins for\n$1000?") ? 1 : 0;
  const bool isMachine = offer.kind == "spin";
  const auto& options = windowOf(offer).options;
  std::vector<std::string> rows;
  // Label and cost share an index, which holds because readCoinOffer takes exactly as many labels
  // as the window has options.
  for (size_t at = 0; at < options.size(); at++)
    rows.push_back(boxText(offer.labels[at]) + "  " + std::to_string(options[at].cost));
  then.say(isMachine ? "A slot machine!\nChoose your bet." : "Exchange coins\nfor prizes?");
  return chooseRow(then, isMachine ? "BET" : "PRIZES", rows);
}

void gameCornerOffer(AuthoritativeClient& client, const Message& message) {
  const CoinOffer offer = readCoinOffer(message.body);
  // The offer is captured by value, as the prompt has to outlast this handler's local copy.
  client.offer(KIND, offer.offerId, [&client, offer](Sequence& then) {
    const int selection = askForChoice(then, offer);
    // The offer is taken only after the player has chosen. If it is no longer there by then, no
    // choice is sent.
    if (const auto id = client.offers().take(KIND))
      client.requests().ask([&] { return outbound::gameCornerChoice(*id, selection); });
  });
}

void gameCornerOfferState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "Game Corner declined offer is invalid";
  // The one outcome accepted here is a refusal by the player: accepted must be false and the
  // reason "declined". Accepted offers are answered by gameCornerState.
  static const auto schema = Schema<CoinOffer>::open()
                                 .expect("accepted"_n, exactFlag(false, INVALID))
                                 .expect("reason"_n, oneOf({"declined"}, INVALID))
                                 .field("offer_id"_n, &CoinOffer::offerId, uuid(INVALID))
                                 .expect("offer_kind"_n, oneOf({"buy_coins", "spin", "redeem_prize"}, INVALID));
  const CoinOffer declined = schema(message.body);
  // The offer's id stands in for an operation id here, since a declined offer carries none.
  client.fence().settleAuthorityPending(declined.offerId, KIND);
  client.offers().withdraw(KIND);
  client.say("Maybe next time!");
}

// Money, reward and story are optional, and an absent one leaves the client's own value as it is.
// The coin balance and the revision are in every result, refused ones included.
struct CoinResult {
  std::string operationId, type, reason, symbol;
  bool applied = false, delivered = false;
  int coinDelta = 0, coins = 0, payout = 0;
  int64_t revision = 0;
  std::optional<int> money;
  std::optional<ServerItem> reward;
  std::optional<StoryState> story;
};

ServerItem readReward(const Value& value) {
  constexpr auto INVALID = "Game Corner item reward is invalid";
  using I = ServerItem;
  // The amount kept is what the bag holds afterwards, not what was gained. The gain must be 1 and
  // is only checked. If the player had 2 and now has 3, the reward reads 3 and keepItem gets that
  // total.
  static const auto schema = Schema<I>::open(INVALID)
                                 .field("item_key"_n, &I::key, gameKey(32, INVALID))
                                 .expect("item_number"_n, whole(1, Whole<>::HIGHEST, INVALID))
                                 .expect("amount"_n, whole(1, 1, INVALID))
                                 .field("remaining_amount"_n, &I::amount, whole(1, Whole<>::HIGHEST, INVALID));
  return schema(value);
}

CoinResult readCoinResult(const Table& message) {
  constexpr auto INVALID = "Game Corner result is invalid";
  using C = CoinResult;
  // The delta may be negative, as coins are also spent, while the balance stays between 0 and the
  // most a player can hold. The map and the source are checked but not kept.
  static const auto schema =
      Schema<C>::open()
          .field("operation_id"_n, &C::operationId, text(1, 64, INVALID))
          .field("operation_type"_n, &C::type, oneOf({"buy_coins", "claim_coins", "spin", "redeem_prize"}, INVALID))
          .expect("map_id"_n, oneOf({agreed::GAME_HALL, agreed::PRIZE_ROOM}, INVALID))
          .expect("source_id"_n, text(0, ANY_SIZE, INVALID))
          .field("applied"_n, &C::applied, flag(INVALID))
          .field("coin_delta"_n, &C::coinDelta, whole(-Holdings::MOST_COINS, Holdings::MOST_COINS, INVALID))
          .within("game_corner"_n,
                  Schema<C>::open(INVALID)
                      .field("revision"_n, &C::revision, whole<int64_t>(1, Whole<int64_t>::HIGHEST, INVALID))
                      .field("coins"_n, &C::coins, whole(0, Holdings::MOST_COINS, INVALID)))
          .field("payout"_n, &C::payout, whole(0, MOST_PAYOUT, INVALID))
          .field("delivered"_n, &C::delivered, flag(INVALID))
          .optional("money"_n, &C::money, whole(0, Whole<>::HIGHEST, "Game Corner money is invalid"))
          .optional("item_reward"_n, &C::reward, readReward)
          .optional("story"_n, &C::story, validateStory)
          .custom("reason"_n, [](C& read, const Value& reason) { read.reason = reason.text(); })
          .custom("symbol"_n,
                  [](C& read, const Value& symbol) { read.symbol = boxText(symbol.text("Symbols"), LONGEST_LABEL); });
  return schema(message);
}

std::string outcomeOf(const CoinResult& result, const std::string& playerName) {
  constexpr std::pair<std::string_view, const char*> REFUSALS[] = {
      {"coin_case_required", "A COIN CASE is\nrequired!"},
      {"coin_case_full", "Your COIN CASE\nis full!"},
      {"insufficient_money", "You don't have\nenough money."},
      {"insufficient_coins", "Not enough coins!"},
      {"already_completed", "No more coins here."}};
  if (!result.applied) {
    // A reason that isn't in the table still gives a notice in general words, so a new refusal
    // from the server doesn't end in an Error here.
    const auto* row = std::ranges::find(REFUSALS, result.reason, &std::pair<std::string_view, const char*>::first);
    return row == std::end(REFUSALS) ? "Game Corner action\nwas not applied." : row->second;
  }
  if (result.type == "buy_coins") return "Received 50 coins!";
  if (result.type == "claim_coins") return playerName + " found\n" + std::to_string(result.coinDelta) + " coins!";
  if (result.type == "spin")
    return result.payout ? result.symbol + " lined up!\nScored " + std::to_string(result.payout) + " coins!"
                         : "Not this time!";
  // A delivered monster is named first, then an item. An applied prize with neither of them is
  // announced as waiting in reward storage.
  return result.delivered ? "KIRVANE received!" : result.reward ? "TM received!" : "KIRVANE sent to\nreward storage!";
}

// Every monster that was there is there, as it was, and at most the new one besides.
void requireOnlyANewcomer(const Roster& before, const Roster& now, bool isDelivered) {
  now.requireDistinct();
  // Together with distinct identities and the search below, the count proves the rule. From 10
  // monsters, a delivery must give 11 and anything else 10, so an exchange of one for another is
  // caught by the missing identity.
  require(now.count() == before.count() + isDelivered, "Game Corner changed the roster count unexpectedly");
  for (const auto* monsters : {&before.party, &before.storage})
    for (const ServerMon& mon : *monsters) {
      // The search covers the whole new roster, and what must match is the identity and its
      // revision.
      const ServerMon* found = now.find(mon.kirvaneId);
      require(found, "Game Corner removed a stable Kirvane identity");
      require(found->runtimeRevision == mon.runtimeRevision, "Game Corner changed an existing runtime revision");
    }
}

void gameCornerState(AuthoritativeClient& client, const Message& message) {
  Holdings& holdings = client.holdings();
  Save save(client.game().save());
  const CoinResult result = readCoinResult(message.body);
  // The new balance must follow from the old one: with 120 coins and a delta of 50 it must be 170.
  // The revision goes up by one for an applied action and stays for a refused one, so 7 becomes 8
  // or remains 7.
  require(result.coins - save.coins() == result.coinDelta &&
              result.revision == holdings.gameCornerRevision + result.applied,
          "Game Corner balance or revision is inconsistent");
  const Roster roster{holdings.readParty(message.body.get("party"_n)),
                      holdings.readStorage(message.body.get("storage"_n))};
  // This compares with the roster still held, so it must run before holdings.keep replaces it.
  requireOnlyANewcomer(holdings.roster(), roster, result.delivered);
  client.fence().settleAuthorityPending(result.operationId, KIND);

  // Each value here is the server's final amount and is stored as it is, with nothing added to the
  // client's own.
  if (result.reward) holdings.keepItem(result.reward->key, result.reward->amount);
  if (result.story) holdings.advanceStory(*result.story, "Game Corner story revision moved backwards");
  if (result.money) holdings.keepMoney(*result.money);
  holdings.keep(roster);
  holdings.gameCornerRevision = result.revision;
  // The balance check above reads the save's old coins, so they are replaced only now.
  save.coins(result.coins);
  // An offer still open was made before this result and goes with it.
  client.offers().withdraw(KIND);
  client.say(outcomeOf(result, client.playerName()));
}

}  // namespace

MessageHandlers gameCornerMessages() {
  return {{"game_corner_offer", gameCornerOffer, "Game Corner offer is invalid"},
          {"game_corner_offer_state", gameCornerOfferState, "Game Corner declined offer is invalid"},
          {"game_corner_state", gameCornerState, "Game Corner result is invalid"}};
}

}  // namespace kirvane::online
