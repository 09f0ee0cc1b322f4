#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// The player's own PC: items, the mailbox and, at `home`, the decorations. Options: save, home, onClose(changed), which
// is told whether a decoration has moved.
class ItemPcMenu : public Conversation {
 public:
  ItemPcMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

 private:
  Value converse(Dialogue& then) override;
};

}  // namespace kirvane::gen2
