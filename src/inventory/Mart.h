#pragma once
#include "kirvane/Save.h"

namespace kirvane {

// What buying, selling and earning do to a save. Money is no int: an older save may hold any amount.
class Mart {
 public:
  Mart(Save save, Table data) : save_(std::move(save)), data_(std::move(data)) {}
  double money() const { return save_.get("money"_n).number(); }
  void earn(double amount);                      // without a limit, unless the dataset has one
  int mostToBuy(const std::string& item) const;  // a stack, or what the money is enough for
  enum class Purchase { done, noMoney, noRoom };
  Purchase buy(const std::string& item, int quantity);

  // Of one.
  static int price(const Table& data, const std::string& item);
  static int sellingPrice(const Table& data, const std::string& item);
  static bool buysFromPlayer(const Table& data, const std::string& item);
  bool sell(const std::string& item, int quantity);

 private:
  Save save_;
  Table data_;
};

}  // namespace kirvane
