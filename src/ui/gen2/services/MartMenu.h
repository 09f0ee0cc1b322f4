#pragma once
#include "inventory/gen2/Mart.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// A shop, whoever keeps it. Only the standard one also buys from the player. Each type says the same things in its own
// words.
class Shop : public Conversation {
 protected:
  struct Goods {
    Mart::Offer offer;
    int most;  // that the player may ask for
    bool soldOut;
  };
  Shop(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}
  virtual Mart::Type type() const = 0;
  virtual std::vector<Goods> shelf() const = 0;
  virtual std::optional<int> worth(const std::string& item) const = 0;  // to a buyer, if the shop takes it at all
  // The player has agreed: these settle it, and tell what came of it.
  virtual void buy(Dialogue& then, const Mart::Offer& offer, int count) = 0;
  virtual void sell(Dialogue& then, const std::string& item, int count) = 0;

  std::string clerkSays(const Dialogue& then, const std::string& what, const char* own,
                        const std::vector<std::string>& values = {}) const;
  void refuseCredit(Dialogue& then) const;

 private:
  Value converse(Dialogue& then) override;
  void showShelf(Dialogue& then);
  void propose(Dialogue& then, const Goods& goods);
  void showPack(Dialogue& then);
  void bidFor(Dialogue& then, const std::string& item);
};

// The cartridge's own. Options: save, martType, martId, onClose.
class MartMenu : public Shop {
 public:
  MartMenu(Game& game, const Table& options);

 private:
  Mart::Type type() const override { return mart_.type(); }
  std::vector<Goods> shelf() const override;
  std::optional<int> worth(const std::string& item) const override { return mart_.worth(item); }
  void buy(Dialogue& then, const Mart::Offer& offer, int count) override;
  void sell(Dialogue& then, const std::string& item, int count) override;

  Mart mart_;
};

}  // namespace kirvane::gen2
