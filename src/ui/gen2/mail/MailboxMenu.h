#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// The letters in the PC: each can be read, wiped and put into the pack, or handed to a member. Options: save, onClose.
class MailboxMenu : public Conversation {
 public:
  MailboxMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

 private:
  Value converse(Dialogue& then) override;
  void putAway(Dialogue& then, int index);
  void attach(Dialogue& then, int index);
};

}  // namespace kirvane::gen2
