#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// The talks with the couple who keep the day care. Options: save, side ("man", "lady", or "outside" for the egg), and
// onDone(answer), with 1 when the egg had to stay for want of room, and 0 otherwise.
class DayCareMenu : public Conversation {
 public:
  DayCareMenu(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}

 private:
  Value converse(Dialogue& then) override;
  bool takeIn(Dialogue& then, const std::string& side);  // true when they have one more to raise
  void handBack(Dialogue& then, const std::string& side);
  bool offerEgg(Dialogue& then);  // true when it stays
};

}  // namespace kirvane::gen2
