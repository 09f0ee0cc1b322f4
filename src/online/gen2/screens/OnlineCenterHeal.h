#pragma once
#include "online/gen2/screens/Counter.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2::wire {

// "Gen2OnlineCenterHeal": a nurse of the server's looks after the party. Options: Counter's.
class OnlineCenterHeal : public Conversation {
 public:
  OnlineCenterHeal(Game& game, const Table& options) : Conversation(game, Counter::withSave(options), "onClose"_n) {}

 private:
  Value converse(Dialogue& then) override;
};

}  // namespace kirvane::gen2::wire
