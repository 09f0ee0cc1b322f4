/*
 * Works out what a won battle pays and writes it into the save. The prize is reckoned as one
 * quarter, and the mother's saving mode decides how many of the four go to her account and how
 * many to the wallet. The record that `award` returns is what `message` later words, so the text
 * follows the mode that held when the money was paid.
 */
#include "battle/gen2/rules/Prize.h"

#include "base/Numbers.h"
#include "battle/gen2/records/Slots.h"
#include "core/Strings.h"

namespace kirvane::gen2 {

namespace {

constexpr int QUARTERS = 4;
constexpr const char* CURRENCY = "¥";

int savingMode(const Save::Mother& mom) {
  // A full account turns saving off, so the whole prize goes to the wallet.
  if (!mom.active() || !mom.savingMoney() || mom.savedMoney() >= Save::MAX_MONEY) return Prize::MOM_SAVING_NONE;
  // The remainder lies between 0 and 7, so modes above MOM_SAVING_ALL can come out.
  return flooredMod(mom.get("savingMoney"_n).integer(Prize::MOM_SAVING_SOME), 8);
}

int paidInto(int account, int amount) {
  // What would pass MAX_MONEY is lost; it does not move over to the other account.
  return std::min(amountOf(account) + amount, Save::MAX_MONEY);
}

std::string winnerName(const Save& save) {
  return save.player().name().value_or("PLAYER");
}

}  // namespace

Table PrizeAward::record() const {
  return Table::make({{"quarter"_n, quarter},
                      {"total"_n, total},
                      {"toMom"_n, toMom},
                      {"mode"_n, mode},
                      {"wallet"_n, wallet},
                      {"saved"_n, saved}});
}

int Prize::rewardLevel(const Party& roster) {
  return roster.length() ? roster.at(roster.length()).level() : 0;
}

PrizeAward Prize::award(const Save& save, const Value& baseMoney, int level, bool amuletCoin) {
  Save::Player player = save.player();
  Save::Mother mom = save.mom();
  PrizeAward award{.mode = savingMode(mom)};
  const int64_t reward = int64_t{amountOf(baseMoney.numeric().value_or(0))} * amountOf(level);
  // Only the low 16 bits of the product are kept, and the coin doubles after that. A base of 100
  // at level 50 gives a quarter of 5,000 and a total of 20,000, or 40,000 with the coin.
  award.quarter = flooredMod(reward, 0x10000) * (amuletCoin ? 2 : 1);
  award.total = award.quarter * QUARTERS;
  // Modes 1 and 2 are themselves the number of quarters, ALL stands for four, and anything higher
  // sends nothing.
  award.toMom = award.mode == MOM_SAVING_ALL ? QUARTERS : award.mode < MOM_SAVING_ALL ? award.mode : 0;
  award.saved = paidInto(mom.savedMoney(), award.quarter * award.toMom);
  award.wallet = paidInto(player.money(), award.quarter * (QUARTERS - award.toMom));
  if (!player.absent()) player.money(award.wallet);
  if (!mom.absent()) mom.savedMoney(award.saved);
  return award;
}

std::string Prize::message(const PrizeAward& award, const Save& save) {
  switch (award.mode) {
    case MOM_SAVING_ALL:
      return Strings::get("Sent all to MOM!");
    case MOM_SAVING_HALF:
      return Strings::get("Sent half to MOM!");
    case MOM_SAVING_SOME:
      return Strings::get("%s got %s%d\nfor winning!\vSent some to MOM!", winnerName(save), CURRENCY, award.total);
    default:
      return Strings::get("%s got %s%d for winning!", winnerName(save), CURRENCY, award.total);
  }
}

int Prize::payDay(const Save& save, int amount, bool amuletCoin) {
  Save::Player player = save.player();
  const int found = amountOf(amount) * (amuletCoin ? 2 : 1);
  if (player.absent() || found == 0) return 0;
  player.money(paidInto(player.money(), found));
  // The amount found is returned even if the wallet was too full to take it all.
  return found;
}

std::string Prize::payDayMessage(int amount, const Save& save) {
  return Strings::get("%s picked up %s%d!", winnerName(save), CURRENCY, amount);
}

}  // namespace kirvane::gen2
