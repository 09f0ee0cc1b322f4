#pragma once
#include <string>

#include "ui/field/ClerkLines.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

class Dialogue;
class ShopMenu;

// A list of what can be bought or sold, with the player's money and what the clerk says.
class ShopList : public ListMenu {
 protected:
  ShopList(Game& game, const std::string& title, const Table& rows, ClerkLine greeting,
           const Table& options = Table::make());
  virtual void deal(Dialogue& then, const std::string& item) = 0;

  // Each asks how many, and whether the clerk's price is all right. Nothing once the player has thought better of it.
  std::optional<int> agreeToBuy(Dialogue& then, const std::string& item);
  std::optional<int> agreeToSell(Dialogue& then, const std::string& item, int most);
  void greet();

 private:
  void choose(const ListMenuItem& row);
  double money() const;
  std::optional<int> agree(Dialogue& then, int most, int unitPrice, ClerkLine offer, Values about);

  ClerkLine greeting_;
};

// One that leads back to the counter.
class CounterList : public ShopList {
 protected:
  CounterList(Game& game, ShopMenu& counter, const std::string& title, const Table& rows, ClerkLine greeting);
  void refuse(Dialogue& then, ClerkLine reason);  // ends the list
};

class BuyList : public CounterList {
 public:
  BuyList(Game& game, ShopMenu& counter, const Table& stock);

 private:
  void deal(Dialogue& then, const std::string& item) override;
};

// SELECT on two of its rows swaps them in the bag.
class SellList : public CounterList {
 public:
  static Table rowsOfBag(const Game& game);
  SellList(Game& game, ShopMenu& counter, const Table& rows);

 private:
  void deal(Dialogue& then, const std::string& item) override;
  void markOrSwap(const ListMenuItem& row);
};

}  // namespace kirvane
