#pragma once
#include "ui/gen2/naming/Keyboard.h"

namespace kirvane::gen2 {

// Spells a name. Options: kind ("player", "rival", "mon" or "box"), mon, `initial` to begin with, `default` for when
// nothing is entered, title and maxLen in place of the kind's, onDone(name).
class NamingScreen : public Keyboard {
 public:
  NamingScreen(Game& game, const Table& options);

 private:
  void confirm(const std::string& text) override;
  void drawHeader() const override;
  ShadePalette colors() const override;
};

// Asks whether to give it one, and has it spelled. A name that is its species' own is none.
void askNickname(Dialogue& then, Monster monster);

}  // namespace kirvane::gen2
