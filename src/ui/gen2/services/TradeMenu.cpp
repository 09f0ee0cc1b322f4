/*
 * Plays out one trade with a character. bargain does the asking and the exchange and returns the
 * key of the closing line, which converse then says; lineOf makes the text for each key from the
 * event tables, or from the lines here when they have none.
 */
#include "ui/gen2/services/TradeMenu.h"

#include <map>

#include "core/Strings.h"

namespace kirvane::gen2 {

namespace {

constexpr std::string_view CABLE_TEXT = "_TradeCableText", TRADED_TEXT = "_TradedForText";
constexpr std::string_view OFFERED_BUFFER = "wStringBuffer2";

// Where these name two, the one that is wanted comes first.
const std::map<std::string_view, const char*> OWN_TRADE_LINES{
    {NpcTrade::DIALOG_INTRO, Strings::source("I'm looking for\n{STRBUF}.\fWant to trade it\nfor {STRBUF}?")},
    {NpcTrade::DIALOG_CANCEL, Strings::source("That's too bad.")},
    {NpcTrade::DIALOG_WRONG, Strings::source("That's not\n{STRBUF}.")},
    {NpcTrade::DIALOG_COMPLETE, Strings::source("Thank you!")},
    {NpcTrade::DIALOG_AFTER, Strings::source("That was a good\ntrade.")},
    {CABLE_TEXT, Strings::source("OK, connect the\ncable.")},
    {TRADED_TEXT, Strings::source("{PLAYER} traded\n{STRBUF} for\v{STRBUF}.")}};

}  // namespace

std::string TradeMenu::lineOf(const NpcTradeRow& row, std::string_view key) const {
  const auto under = [&](const Name& table) {
    const Value found = data().eventTables().table(table).get(Value(key));
    // Keys with a leading underscore lead straight to an entry. The others lead to a table with
    // one entry for each `dialog` that a row may have.
    return key.starts_with('_') ? found : Table(found).get(Value(row.dialog()));
  };
  const auto gender = row.wantedGender();
  const std::string offered = data().speciesName(row.offered()),
                    wanted = data().speciesName(row.wanted()) + (gender == NpcTrade::TRADE_GENDER_MALE     ? "♂"
                                                                 : gender == NpcTrade::TRADE_GENDER_FEMALE ? "♀"
                                                                                                           : "");
  const std::string text = under("tradeTexts"_n).text();
  // The lines here always take the wanted name first. `at` throws for an unknown key, so a new key
  // needs a line in the map.
  if (text.empty()) return Dialogue::filled(Strings::get(OWN_TRADE_LINES.at(key)), {wanted, offered});
  std::vector<std::string> names;
  // Lines from the tables bring their own order of names: one that lists OFFERED_BUFFER first gets
  // the offered name first.
  for (const Value& buffer : ListOf<Value>(under("tradeBuffers"_n)))
    names.push_back(buffer.is(OFFERED_BUFFER) ? offered : wanted);
  return Dialogue::filled(text, names);
}

Value TradeMenu::converse(Dialogue& then) {
  const int id = get("trade"_n).integer();
  if (const NpcTradeRow row = NpcTrade::row(data().eventTables(), id); !row.absent())
    then.say(lineOf(row, NpcTrade::done(save(), id) ? NpcTrade::DIALOG_AFTER : bargain(then, row)));
  return {};
}

std::string_view TradeMenu::bargain(Dialogue& then, const NpcTradeRow& row) {
  // A no to the offer and leaving the party without a pick both come out as an empty slot.
  const auto slot = then.ask(lineOf(row, NpcTrade::DIALOG_INTRO)) ? then.pickMember() : std::nullopt;
  if (!slot) return NpcTrade::DIALOG_CANCEL;
  const Monster picked = save().party().at(*slot);
  // Eggs are turned away before the row's own check is asked.
  if (picked.isEgg()) return NpcTrade::DIALOG_WRONG;
  if (const auto refusal = NpcTrade::check(row, picked)) return *refusal;

  then.say(lineOf(row, CABLE_TEXT));
  const auto swap = NpcTrade::perform(game().data(), save(), row, *slot);
  if (!swap) return NpcTrade::DIALOG_CANCEL;
  // Marked only once the swap has succeeded, so a trade that was called off can be offered again,
  // while a finished one leads to DIALOG_AFTER.
  NpcTrade::markDone(save(), get("trade"_n).integer());
  // The animation gets both sides from the result of the swap, as the party has already changed by
  // now.
  then.visit("Gen2TradeAnim", Table::make({{"row"_n, row}, {"given"_n, swap->given}, {"received"_n, swap->received}}));
  then.sequence().sayWithJingle(lineOf(row, TRADED_TEXT), "Sfx_KeyItem");
  return NpcTrade::DIALOG_COMPLETE;
}

}  // namespace kirvane::gen2
