#pragma once
#include "online/gen2/screens/Counter.h"
#include "ui/gen2/services/MartMenu.h"

namespace kirvane::gen2::wire {

// "Gen2OnlineMartMenu", a shop of the server's. Its options are Counter's, and `mart` as `record` makes it.
class OnlineMartMenu : public Shop {
 public:
  static Table record(const Mart& mart);
  OnlineMartMenu(Game& game, const Table& options) : Shop(game, Counter::withSave(options)) {}

 private:
  class Stock;
  gen2::Mart::Type type() const override;
  std::vector<Goods> shelf() const override;
  std::optional<int> worth(const std::string& item) const override;
  void buy(Dialogue& then, const gen2::Mart::Offer& offer, int count) override;
  void sell(Dialogue& then, const std::string& item, int count) override;

  bool settle(Dialogue& then, MartOperation::Action action, const std::string& item, int count);
  Table mart() const { return Table(get("mart"_n)); }
};

}  // namespace kirvane::gen2::wire
