#pragma once
#include "ui/gen2/naming/Keyboard.h"

namespace kirvane::gen2 {

// Writes a letter of two lines. Options: item, for the colours of its stationery; onDone(message).
class MailCompose : public Keyboard {
 public:
  MailCompose(Game& game, const Table& options);

 private:
  void confirm(const std::string& text) override { tell("onDone"_n, {text}); }
  void drawHeader() const override;
  ShadePalette colors() const override;
};

}  // namespace kirvane::gen2
