#pragma once
#include <set>

#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// One visit to a shop: what it offers, and what buying and selling do to the save.
class Mart {
 public:
  enum Type { STANDARD, HERBS, BARGAIN, PHARMACY };  // as scripts number them
  static constexpr int ENGINE_MERCHANT_CLOSED = 85;  // after a bargain, for the rest of the day: his script asks
  struct Offer {
    std::string item;
    int price;
  };
  enum class Purchase { bought, noMoney, noRoom };

  Mart(Save save, Table data, int type, int id);
  Type type() const { return type_; }
  std::vector<Offer> shelf() const;
  bool soldOut(const Offer& offer) const;          // the bargain shop has one of each
  Purchase buy(const Offer& offer, int quantity);  // of what isn't sold out

  std::optional<int> worth(const std::string& item) const;  // to a buyer, if the shop takes it at all
  static int sellingPrice(int worth, int quantity);         // half of it
  bool sell(const std::string& item, int quantity);

 private:
  Save save_;
  Table data_;
  Type type_;
  int id_;
  std::set<std::string> sold_;
};

}  // namespace kirvane::gen2
