#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Asks for a level group until one is picked that the party may enter. Options: party, `rows` of {group, level},
// monName(species), and onDone(group), with nothing for giving up.
class BattleTowerMenu : public Conversation {
 public:
  BattleTowerMenu(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}

 private:
  Value converse(Dialogue& then) override;
};

}  // namespace kirvane::gen2
