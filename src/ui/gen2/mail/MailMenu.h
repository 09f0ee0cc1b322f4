#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Reads or takes the letter of a party member. Options: save, slot, onClose.
class MailMenu : public Conversation {
 public:
  MailMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

 private:
  Value converse(Dialogue& then) override;
  void take(Dialogue& then, int slot);
};

}  // namespace kirvane::gen2
