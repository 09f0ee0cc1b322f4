#pragma once
#include <string>

#include "ui/widgets/ChoiceBox.h"

namespace kirvane {

// A question whose YES can only be the player's own: a press of his on the box that he sees. A mod that works the box,
// or calls what follows it, gets a NO or nothing.
class Consent : public ChoiceBox {
 public:
  // In a text box, beginning on NO. `answer` gets true or false, once.
  static void ask(Game& game, const std::string& text, const Function& answer);

  Consent(Game& game, const Function& answer);
  void update(double) override;
  void draw() override;

 private:
  void pointAt(int row) override;
  void close();

  Function answer_;
  bool yes_ = false;  // the cursor, whatever mods make of the field
  int holdFrames_ = 0;
};

}  // namespace kirvane
