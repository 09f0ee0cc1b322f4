#pragma once
#include "ui/widgets/Widget.h"

namespace kirvane {

// The small box that asks YES or NO. The answer stays in view for a moment; then the box leaves the stack and calls
// `onChoose` with true for its first row. Options: defaultNo, noSound, anchor, labels, a geometry as `box`, and tx, ty,
// tw, th and firstItem over that.
class ChoiceBox : public Widget {
 public:
  ChoiceBox(Game& game, const Value& onChoose, const Table& options = {});
  void update(double) override;
  void draw() override;
  static const ObjectClass& type();

  int index() const { return get("index"_n).integer(YES); }

 private:
  static constexpr int YES = 1, NO = 2;
  void answer(int row);
  void holdAnswer();
  double rowY(const TileBox& box, int row) const;
  bool onVRPointer(double x, double y);
};

}  // namespace kirvane
