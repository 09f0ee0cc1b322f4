#pragma once
#include "inventory/gen2/Mart.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// A shop. Only the standard one also buys from the player. Options: save, martType, martId, onClose.
class MartMenu : public Conversation {
 public:
  MartMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

  // Each type of shop has its sign, and says the same things in its own words, under labels that begin alike.
  static std::string sign(int type);
  static std::string clerkSays(const Dialogue& then, int type, const std::string& what, const char* own,
                               const std::vector<std::string>& values = {});

 private:
  Value converse(Dialogue& then) override;
  static void showShelf(Dialogue& then, Mart& mart);
  static void buy(Dialogue& then, Mart& mart, const Mart::Offer& offer);
  static void showPack(Dialogue& then, Mart& mart);
  static void sell(Dialogue& then, Mart& mart, const std::string& item);
};

}  // namespace kirvane::gen2
