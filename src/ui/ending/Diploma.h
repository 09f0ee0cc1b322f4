#pragma once
#include "ui/widgets/Page.h"

namespace kirvane {

// The certificate for a complete catalogue. A or B closes it; then `onDone` is called.
class Diploma : public Page {
 public:
  static void render(const Game& game);  // into whatever is the target, such as a print

  Diploma(Game& game, const Value& onDone) : Page(game, onDone) {}
  void update(double) override;
  void draw() override { render(game()); }
};

}  // namespace kirvane
