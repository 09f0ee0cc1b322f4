#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Teaches a move to a member whose species can learn it. Options: move, moveName, onDone(taught).
class MoveTutor : public Conversation {
 public:
  MoveTutor(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}

 private:
  Value converse(Dialogue& then) override;
  bool canLearn(const Monster& member) const;
  std::string ability(const Monster& member) const;
};

}  // namespace kirvane::gen2
