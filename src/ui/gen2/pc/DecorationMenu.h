#pragma once
#include "save/gen2/Decorations.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Sets up and puts away what the player owns for the bedroom. Options: save, onClose(changed).
class DecorationMenu : public Conversation {
 public:
  DecorationMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

 private:
  Value converse(Dialogue& then) override;
  bool arrange(Dialogue& then, const Decorations::Category& category);  // true when the room has changed
};

}  // namespace kirvane::gen2
