// The verb by which someone swaps a monster with the player.
#include "base/Logger.h"
#include "base/Random.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"
#include "script/verbs/TextVerbs.h"
#include "ui/Screens.h"
#include "ui/field/party/PartyMenu.h"

namespace kirvane {

namespace {

// Serves both as the `ot` of the monster received and as the other side's name in the film.
constexpr const char* TRADER = "TRAINER";

// One kind of line: its key among a trade's own `texts`, the label of the usual one, with %s for the trader's temper,
// and what is said where the dataset has neither.
struct TradeLine {
  Name key;
  const char *label, *wording;
};
constexpr TradeLine WISH{"wannaTrade"_n, "_Swap%sWishText",
                         "Will you trade a\n{RAM:wInGameTradeGiveMonName} for\vmy {RAM:wInGameTradeReceiveMonName}?"};
constexpr TradeLine DECLINED{"noTrade"_n, "_Swap%sSighText", "What a pity."};
constexpr TradeLine WRONG_ONE{"wrongMon"_n, "_Swap%sDoubtText", "That is no\n{RAM:wInGameTradeGiveMonName}."};
// Without a %s in the label, all tempers share this line.
constexpr TradeLine CABLE{"connectCable"_n, "_SwapBeginsText", "Take this end of\nthe cable."};
constexpr TradeLine TRADED{"tradedFor"_n, "_SwapDoneText", "{PLAYER} received\n{RAM:wInGameTradeReceiveMonName}!"};
constexpr TradeLine THANKS{"thanks"_n, "_Swap%sJoyText", "Thank you!"};
constexpr TradeLine AFTERWARDS{"afterTrade"_n, "_Swap%sNewsText", "How is my old\n{RAM:wInGameTradeReceiveMonName}?"};

// An entry of the dataset's `field.trades`.
class TradeOffer : public Record {
 public:
  using Record::Record;
  // `give` and `get` are meant from the player's side: `give` is the species the player hands
  // over, `get` the one that comes back.
  std::string wanted() const { return get("give"_n).text(); }
  std::string offered() const { return get("get"_n).text(); }
  std::optional<std::string> nickname() const { return optionalText("nickname"_n); }

  // Looks for a line in three places: the trade's own texts, the dataset's label for the trader's
  // temper, and the built-in wording.
  Value text(const Data& data, const TradeLine& line) const {
    constexpr const char* TEMPERS[] = {"Child", "OldHand", "Dreamer"};
    if (const Value own = table("texts"_n).get(line.key); own.truthy()) return own;
    // `dialogset` counts from 1 and is held to 1 to 3. A 2 picks "OldHand" and so
    // "_SwapOldHandWishText", a missing value gives "Child", and a 7 gives "Dreamer".
    const Value label(formatText(line.label, TEMPERS[std::clamp(get("dialogset"_n).integer(1), 1, 3) - 1]));
    // A label that the dataset lacks must not be returned, since `resolveText` would end up
    // treating the label itself as the text.
    return data.text().get(label).absent() ? Value(line.wording) : label;
  }
  // The keys are full tokens and not the plain "RAM", so one text can name both species and a
  // pending gift name is left alone.
  Table names(const Data& data) const {
    return Table::make({{"RAM:wInGameTradeGiveMonName"_n, data.speciesName(wanted())},
                        {"RAM:wInGameTradeReceiveMonName"_n, data.speciesName(offered())}});
  }
};

// Absent when the player backs out.
Monster pickMember(const ScriptContext& ctx) {
  return Monster(ctx.runner().await([&](const Function& done) { PartyMenu::pickOne(ctx.game(), done); })[0]);
}

// The monster is made anew at the level of the one handed over: a level 12 monster brings back one
// of level 12. Its `otId` is drawn at random for each trade.
Monster makeTraded(const Table& data, const TradeOffer& offer, int level) {
  Monster monster = Kirvane::make(data, offer.offered(), level);
  if (offer.nickname()) monster.nickname(*offer.nickname());
  with(monster, {{"traded"_n, true}, {"ot"_n, TRADER}, {"otId"_n, gameRandom().between(0, 65535)}});
  return monster;
}

// Only shows the swap, which `trade` has already made, and holds the script until the film calls
// `onDone`.
void showFilm(const ScriptContext& ctx, const Monster& sent, const Monster& received) {
  const Player player = Save(ctx.save()).player();
  ctx.runner().await([&](const Function& done) {
    Screens::push(ctx.game(), "TradeAnim",
                  {Table::make({{"sent"_n, sent},
                                {"received"_n, received},
                                {"enemyName"_n, TRADER},
                                {"playerOt"_n, player.name()},
                                {"playerOtId"_n, sent.otId().value_or(player.id().value_or(0))},
                                {"enemyOtId"_n, *received.otId()},
                                {"onDone"_n, done}})});
  });
}

// Runs the whole conversation: wish, choice of a monster, swap, film and thanks. Each refusal
// returns before anything has changed, so the player can come back and try again. An empty
// `doneFlag` makes a trade that can be repeated and never reaches the AFTERWARDS line.
void trade(ScriptContext ctx, Value index, std::string doneFlag) {
  const Data data(ctx.data());
  const TradeOffer offer(data.field().table("trades"_n).get(index));
  if (offer.absent()) return Logger::warn("trade: no trade %s", index);
  const auto say = [&](const TradeLine& line) { showText(ctx, offer.text(data, line), offer.names(data)); };
  Save save(ctx.save());

  if (!doneFlag.empty() && Flags::get(save, doneFlag)) return say(AFTERWARDS);
  if (!askText(ctx, offer.text(data, WISH), offer.names(data))) return say(DECLINED);
  const Monster sent = pickMember(ctx);
  if (sent.absent()) return say(DECLINED);
  // The species is compared with `give` only after the pick, as the menu offers the party without
  // knowing the trade.
  if (sent.species() != offer.wanted()) return say(WRONG_ONE);

  // Before the flag: a species that the dataset lacks must not use the trade up.
  const Monster received = makeTraded(ctx.data(), offer, sent.level());
  if (!doneFlag.empty()) Flags::set(save, doneFlag);
  say(CABLE);
  // The old monster leaves before the new one is appended, so a full party has room. A box was
  // open in between, hence the check that the monster is still there.
  if (!removeFrom(save.party(), sent)) throw Error("trade: the monster has left the party");
  save.party().append(received);
  // The new monster goes straight into the party, so its species is marked as owned here.
  save.markOwned(received.species());

  showFilm(ctx, sent, received);
  // The sound is armed for the next box only, so TRADED has to follow directly. THANKS then comes
  // without it.
  textSound(ctx, "Get_Keepsake");
  say(TRADED);
  say(THANKS);
}

}  // namespace

void addTradeVerbs(VerbList& verbs) {
  verbs.add("trade"_n, trade, VerbList::foreground);
}

}  // namespace kirvane
