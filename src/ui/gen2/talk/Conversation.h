#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

// A screen that is nothing but texts, questions and other screens. It begins in its first step, and ends by calling
// the callback of this name with what `converse` has given.
class Conversation : public Panel {
 public:
  void update(double) override;

 protected:
  Conversation(Game& game, const Table& options, const Name& ending) : Panel(game, options), ending_(ending) {}
  virtual Value converse(Dialogue& then) = 0;

 private:
  Name ending_;
  bool begun_ = false;
};

}  // namespace kirvane::gen2
