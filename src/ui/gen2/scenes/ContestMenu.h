#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/scenes/ScriptedPage.h"

namespace kirvane::gen2 {

// The contest allows one catch. This shows the one that is held beside the new one, `mon`, and asks which to keep.
// `onDone` gets true when they were swapped.
class ContestMenu : public ScriptedPage {
 public:
  ContestMenu(Game& game, const Table& options);
  void draw() override;

 private:
  Value run() override;
  void drawCandidate(const Monster& monster, const std::string& title, int top) const;
  Monster held_, fresh_;
};

}  // namespace kirvane::gen2
