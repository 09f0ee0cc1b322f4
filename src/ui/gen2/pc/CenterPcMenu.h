#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// The PC of a healing house, which asks whose is wanted. Options: save, onClose.
class CenterPcMenu : public Conversation {
 public:
  CenterPcMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

 private:
  Value converse(Dialogue& then) override;
};

}  // namespace kirvane::gen2
