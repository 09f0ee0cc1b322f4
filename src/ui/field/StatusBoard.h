#pragma once
#include "ui/widgets/Widget.h"

namespace kirvane {

// The headings on the school's blackboard: five ailments and QUIT, in two columns. Whoever pushes it pops it, and may
// push it again with the cursor where it was.
class StatusBoard : public Widget {
 public:
  explicit StatusBoard(Game& game);
  void answerTo(const Value& onPick, const Value& onQuit);  // the first is given the heading's place, from 1
  void update(double) override;
  void draw() override;
  int selection() const;

 private:
  static const ObjectClass& type();
  int column() const;
  int row() const;
};

}  // namespace kirvane
