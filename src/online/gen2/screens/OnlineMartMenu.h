#pragma once
#include "online/gen2/screens/Counter.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2::wire {

// "Gen2OnlineMartMenu", a shop of the server's. Its options are Counter's, and `mart` as `record` makes it.
class OnlineMartMenu : public Conversation {
 public:
  static Table record(const Mart& mart);
  OnlineMartMenu(Game& game, const Table& options) : Conversation(game, Counter::withSave(options), "onClose"_n) {}

 private:
  class Stock;
  Value converse(Dialogue& then) override;
  void showShelf(Dialogue& then);
  void buy(Dialogue& then, Stock goods);
  void showPack(Dialogue& then);
  void sell(Dialogue& then, const std::string& item);

  Counter counter() const { return Counter(face()); }
  Table mart() const { return Table(get("mart"_n)); }
  int type() const;
  std::string clerkSays(const Dialogue& then, const std::string& what, const char* own,
                        const std::vector<std::string>& values = {}) const;
};

}  // namespace kirvane::gen2::wire
