#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What a script puts on the stack: its texts and questions, and the windows that stand there while it goes on. None of
// them outlasts the script.
class ScriptBoxes {
 public:
  explicit ScriptBoxes(World& world) : world_(world) {}

  void showText(const std::string& text, const Function& done, bool stay, int hold);
  void askYesOrNo(const Function& done);
  void dropText();  // one that has stayed under a question or a menu

  void showPicture(const std::string& species);
  void hidePicture() { takeDown(picture_); }
  enum class Funds { money, coins, both };
  void showFunds(Funds shown);

  void clear();

 private:
  void putUp(Table& place, const Table& box);
  void takeDown(Table& place);

  World& world_;
  Table text_, picture_, funds_;
};

}  // namespace kirvane::gen2
