#pragma once
#include "ui/widgets/Widget.h"

namespace kirvane {

// The price of a bicycle, over the last words of the clerk's question. It calls `onChoose` once, with true for the
// bicycle, and stays on the stack until its owner takes it off.
class BikeShopWindow : public Widget {
 public:
  BikeShopWindow(Game& game, const std::string& footer, const Value& onChoose);
  void update(double) override;
  void draw() override;

 private:
  static constexpr int BICYCLE = 1, CANCEL = 2;
  int index() const { return get("index"_n).is(CANCEL) ? CANCEL : BICYCLE; }
};

}  // namespace kirvane
