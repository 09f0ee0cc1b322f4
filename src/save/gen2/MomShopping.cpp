/*
 * Spends the player's savings on items and dolls. For each attempt tryBuy fills in the mother's
 * fields, lets pickPurchase choose a row, delivers it and only then takes the money. The ladder is
 * tried first, and the trifles are looked at only when no rung is due. Progress lives in the save
 * as the number of the next rung and the next multiple to wait for.
 */
#include "save/gen2/MomShopping.h"

#include <algorithm>

#include "inventory/gen2/PcItems.h"
#include "save/gen2/Decorations.h"

namespace kirvane::gen2 {

// The trigger is not read for these rows, as the dice choose among them.
const std::array<MomShopping::Row, 5> MomShopping::ITEMS_1{{
    {0, 600, "SUPER_POTION"},
    {0, 90, "ANTIDOTE"},
    {0, 180, "VOSK_BALL"},
    {0, 450, "DOZUZE_VARE"},
    {0, 500, "GREAT_BALL"},
}};

// The index is the mother's whichItem. Where the item is null, the last number is a decoration's
// id.
const std::array<MomShopping::Row, 10> MomShopping::ITEMS_2{{
    {900, 600, "SUPER_POTION"},
    {4000, 270, "REPEL"},
    {7000, 600, "SUPER_POTION"},
    {10000, 1800, nullptr, 35},
    {15000, 3000, "MOON_STONE"},
    {19000, 600, "SUPER_POTION"},
    {30000, 4800, nullptr, 32},
    {40000, 900, "HYPER_POTION"},
    {50000, 8000, nullptr, 30},
    {100000, 22800, nullptr, 26},
}};

namespace {

std::optional<MomShopping::Purchase> pickPurchase(Save::Mother mother, int savings, const Dice& dice) {
  const size_t rung = mother.whichItem();
  if (rung < MomShopping::ITEMS_2.size() && savings >= MomShopping::ITEMS_2[rung].trigger)
    return MomShopping::Purchase{MomShopping::ITEMS_2[rung], true};

  // Needs the balance that state has filled in. From 2300, savings of 5000 move it to 6900 and buy
  // nothing. Savings of 4600 land on it, so a trifle is bought and 6900 is stored as the next one.
  int threshold = *mother.triggerBalance();
  while (threshold < savings) threshold += MomShopping::MOM_MONEY;
  const bool landed = threshold == savings;
  mother.triggerBalance(landed ? threshold + MomShopping::MOM_MONEY : threshold);
  if (!landed) return std::nullopt;
  return MomShopping::Purchase{MomShopping::ITEMS_1.at(dice.below(MomShopping::ITEMS_1.size())), false};
}

}  // namespace

Save::Mother MomShopping::state(const Save& save) {
  Save::Mother mother = save.mom();
  if (mother.absent()) return mother;
  // Reading and writing back stores the value that the getter gives for a missing field.
  mother.whichItem(mother.whichItem());
  mother.triggerBalance(mother.triggerBalance().value_or(MOM_MONEY));
  return mother;
}

std::optional<MomShopping::Purchase> MomShopping::tryBuy(const Save& save, const Table& data, bool phoneService,
                                                         const Dice& dice) {
  if (!phoneService || save.mom().absent()) return std::nullopt;
  Save::Mother mother = state(save);
  const int savings = std::min(mother.savedMoney(), Save::MAX_MONEY);
  std::optional<Purchase> purchase = pickPurchase(mother, savings, dice);
  if (!purchase) return std::nullopt;

  const Row& row = purchase->row;
  if (!row.item)
    Decorations(data).give(EventFlags(save), row.doll);
  else if (!PcItems(save, data).add(row.item))
    return std::nullopt;
  // Never below zero: savings of 500 and a cost of 600 leave 0.
  purchase->saved = std::max(savings, row.cost) - row.cost;
  mother.savedMoney(purchase->saved);
  // Reached only after delivery, so a rung that the PC had no room for is tried again next time.
  if (purchase->ofTheLadder) mother.whichItem(mother.whichItem() + 1);
  return purchase;
}

std::array<const char*, 4> MomShopping::pages(const Purchase& purchase) {
  const bool doll = !purchase.row.item;
  return {Strings::source("{PLAYER}, dear!\nAre you well?"),
          doll ? Strings::source("At the shops today\nwas the dearest\vlittle doll, and")
               : Strings::source("The shop had such\na good thing, and"),
          Strings::source("I paid for it with\nyour cash. Sorry!"),
          doll ? Strings::source("It's in your room.\nYou'll love it!")
               : Strings::source("It's in your PC.\nYou'll love it!")};
}

}  // namespace kirvane::gen2
