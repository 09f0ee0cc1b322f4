#pragma once
#include <string>

#include "ui/field/ClerkLines.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

class ShopMenu;

// A list of what can be bought or sold, and the steps of a deal: an item, how many, YES or NO. At a counter it leads
// back there.
class ShopList : public ListMenu {
 protected:
  struct Deal {
    std::string item;
    int unitPrice = 0;
    int count = 0;
    double total() const { return 1.0 * unitPrice * count; }
  };

  ShopList(Game& game, const std::string& title, const Table& rows, ClerkLine greeting, Table options = Table::make());
  void standAt(ShopMenu& counter);

  virtual void choose(const ListMenuItem& row) = 0;
  virtual std::string quote(const Deal& deal) const = 0;
  virtual void settle(const Deal& deal) = 0;

  void askHowMany(Deal deal, int most);
  void greet();
  void refuse(ClerkLine reason);  // ends the list
  double money() const;

 private:
  void counted(const Value& count);
  void answered(bool yes);

  ClerkLine greeting_;
  Deal deal_;  // the one under way
};

class BuyList : public ShopList {
 public:
  BuyList(Game& game, ShopMenu& counter, const Table& stock);

 private:
  void choose(const ListMenuItem& row) override;
  std::string quote(const Deal& deal) const override;
  void settle(const Deal& deal) override;
};

// SELECT on two of its rows swaps them in the bag.
class SellList : public ShopList {
 public:
  static Table rowsOfBag(const Game& game);
  SellList(Game& game, ShopMenu& counter, const Table& rows);

 private:
  void choose(const ListMenuItem& row) override;
  std::string quote(const Deal& deal) const override;
  void settle(const Deal& deal) override;
  void markOrSwap(const ListMenuItem& row);
};

}  // namespace kirvane
