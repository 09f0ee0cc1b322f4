#pragma once
#include <string>
#include <vector>

#include "ui/widgets/Widget.h"

namespace kirvane {

// A question whose YES can only be the player's own: a press of his on the box that he sees. A mod that works the box,
// or calls what follows it, gets a NO or nothing. What he reads is in no face either: the fields only tell of it.
class Consent : public Widget {
 public:
  // Begins on NO. `answer` gets true or false, once.
  static void ask(Game& game, const std::string& text, const Function& answer);

  Consent(Game& game, const std::string& text, const Function& answer);
  void update(double) override;
  void draw() override;

 private:
  using Lines = std::vector<std::string>;
  bool asks() const { return pages_.size() == 1; }
  void take(Button button);
  void tell();
  void close();

  std::vector<Lines> pages_;  // from the one in view; the answers are on the last
  Function answer_;
  bool yes_ = false;
  int holdFrames_ = 0;
};

}  // namespace kirvane
