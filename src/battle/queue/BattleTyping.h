#pragma once
#include "battle/records/QueueRow.h"

namespace kirvane {

class BattleState;

// Types the current row into the text window, and ends it: by a press, by itself, or with a question.
class BattleTyping {
 public:
  explicit BattleTyping(BattleState& battle) : battle_(battle) {}

  void startMessage(const QueueRow& row);
  void step();
  Table visibleText() const;  // the lines in the window, whole; absent while it shows none

 private:
  int framesPerGlyph() const;
  void awaitLine();
  void ask(QueueRow row);
  void endByItself(const QueueRow& row);
  void prompt(QueueRow row);

  BattleState& battle_;
};

}  // namespace kirvane
