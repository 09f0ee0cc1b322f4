/*
 * Runs a shop visit: shelf() turns the dataset's rows into offers, buy() trades one for money, and
 * sell() pays for what worth() accepts. The bag is changed before the money, so a refused purchase
 * costs nothing. Bargains already bought are remembered in this object, while the save gets only a
 * flag; buy() doesn't check them, so soldOut() must be asked first.
 */
#include "inventory/gen2/Mart.h"

#include "inventory/Bag.h"
#include "kirvane/gen2/Item.h"

namespace kirvane::gen2 {

Mart::Mart(Save save, Table data, int type, int id)
    : save_(std::move(save)),
      data_(std::move(data)),
      type_(type >= STANDARD && type <= PHARMACY ? static_cast<Type>(type) : STANDARD),
      id_(std::clamp(id, -1, 0xFFFF)) {}

std::vector<Mart::Offer> Mart::shelf() const {
  const Table marts = data_.table("gen2Marts"_n);
  std::vector<Offer> offers;
  // The lists are read one higher than the id: id 0 takes entry 1.
  for (const Value& row :
       ListOf<Value>(type_ == BARGAIN ? marts.get("bargain"_n) : marts.table("lists"_n).get(id_ + 1))) {
    // A row is either a record with `item` and maybe its own `price`, or just the id as text.
    // Items that the dataset doesn't know are left out.
    const std::string id = Table(row).get("item"_n).text(row.text());
    if (const Item item = Item::of(Data(data_), id); !item.absent())
      offers.push_back({id, std::max(0, Table(row).get("price"_n).integer(item.price()))});
  }
  return offers;
}

bool Mart::soldOut(const Offer& offer) const {
  return sold_.contains(offer.item);
}

Mart::Purchase Mart::buy(const Offer& offer, int quantity) {
  Save::Player player = save_.player();
  const int64_t cost = int64_t{offer.price} * quantity;
  if (cost > player.money()) return Purchase::noMoney;
  if (!Bag(save_, data_).add(offer.item, quantity)) return Purchase::noRoom;
  player.money(player.money() - cost);
  if (type_ == BARGAIN) {
    sold_.insert(offer.item);
    save_.engineFlag(ENGINE_MERCHANT_CLOSED, true);
  }
  return Purchase::bought;
}

std::optional<int> Mart::worth(const std::string& item) const {
  const Item record = Item::of(Data(data_), item);
  return record.canToss() && record.price() > 0 ? std::optional(record.price()) : std::nullopt;
}

int Mart::sellingPrice(int worth, int quantity) {
  // The whole sum is halved, so at most one half is lost: three items at 25 bring 37, not three
  // times 12.
  return std::min<int64_t>(int64_t{worth} * quantity / 2, Save::MAX_MONEY);
}

bool Mart::sell(const std::string& item, int quantity) {
  Bag bag(save_, data_);
  const auto worth = this->worth(item);
  if (!worth || bag.count(item) < quantity) return false;
  bag.remove(item, quantity);
  Save::Player player = save_.player();
  player.money(std::min<int64_t>(int64_t{player.money()} + sellingPrice(*worth, quantity), Save::MAX_MONEY));
  return true;
}

}  // namespace kirvane::gen2
