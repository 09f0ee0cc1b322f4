/*
 * Trades a save's money for items through Bag, with prices from the dataset. Goods move first and
 * money follows, so a purchase that the bag refuses costs nothing.
 */
#include "inventory/Mart.h"

#include <algorithm>

#include "inventory/Bag.h"
#include "kirvane/Item.h"

namespace kirvane {

void Mart::earn(double amount) {
  const Value cap = data_.table("constants"_n).get("moneyCap"_n);
  const double sum = money() + amount;
  // Money already above the cap is kept, not cut: with a cap of 1000, 1200 in hand and 50 earned,
  // it stays at 1200.
  save_.set("money"_n, cap.absent() ? sum : std::max(money(), std::min(sum, cap.number())));
}

int Mart::mostToBuy(const std::string& item) const {
  const double each = price(data_, item);
  // With 1000 in hand and a price of 300 this gives 3. The divisor of at least 1 lets a free item
  // through.
  return money() < each ? 0 : static_cast<int>(std::clamp<double>(money() / std::max(1.0, each), 1, Bag::STACK));
}

Mart::Purchase Mart::buy(const std::string& item, int quantity) {
  const double cost = 1.0 * price(data_, item) * quantity;
  if (money() < cost) return Purchase::noMoney;
  if (!Bag(save_, data_).add(item, quantity)) return Purchase::noRoom;
  save_.set("money"_n, money() - cost);
  return Purchase::done;
}

int Mart::price(const Table& data, const std::string& item) {
  return Item::of(data, item).price();
}

int Mart::sellingPrice(const Table& data, const std::string& item) {
  // Halved for one and rounded down, so two items at 25 bring 24.
  return price(data, item) / 2;
}

bool Mart::buysFromPlayer(const Table& data, const std::string& item) {
  return !Item::of(data, item).absent() && !Bag({}, data).isKeyItem(item);
}

bool Mart::sell(const std::string& item, int quantity) {
  Bag bag(save_, data_);
  if (!buysFromPlayer(data_, item) || bag.count(item) < quantity) return false;
  bag.remove(item, quantity);
  earn(1.0 * sellingPrice(data_, item) * quantity);
  return true;
}

}  // namespace kirvane
