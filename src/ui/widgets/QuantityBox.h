#pragma once
#include "ui/widgets/Widget.h"

namespace kirvane {

// Asks how many. It leaves the stack, then calls `onDone` with the count, or with nothing after B. Options: max = 99,
// start = 1, onDone, and a unitPrice to show the total.
class QuantityBox : public Widget {
 public:
  static constexpr int MOST = 99;
  explicit QuantityBox(Game& game, const Table& options = {});
  void update(double) override;
  void draw() override;
  static const ObjectClass& type();

  int quantity() const { return get("qty"_n).integer(1); }
  int max() const { return get("max"_n).integer(MOST); }

 private:
  void close(const Value& count);
};

}  // namespace kirvane
