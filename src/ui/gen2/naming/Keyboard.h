#pragma once
#include "ui/LetterPage.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// The page on which names and letters are spelled: five rows of keys, and below them the case, DEL and END. Its face
// has `glyphs`, `lower`, `row` and `col`, `title` and `maxLen`, and mods change its keys through "ui.naming.grid".
class Keyboard : public Page {
 public:
  void update(double) override;
  void draw() override;

 protected:
  Keyboard(Game& game, const Table& options) : Page(game, options) {}
  void begin(int maxLen, std::string_view text);

  virtual void confirm(const std::string& text) = 0;
  virtual void drawHeader() const = 0;  // into rows 1 to 4
  virtual ShadePalette colors() const = 0;
  void drawEntry(int first, int count, double tx, double ty) const;  // these places of the text, from 1
  int maxLen() const { return get("maxLen"_n).integer(); }

 private:
  enum Command { CASE = 1, DELETE, END };

  LetterPage keys() const;
  LetterPage::Spot cursor(const LetterPage& page) const;
  void moveTo(LetterPage::Spot spot);
  void moveDown(const LetterPage& page, int way);
  void pressKey(const LetterPage& page);
  void run(int command);
  Table glyphs() const { return face().ensure("glyphs"_n); }
  void drawKeys() const;

  int clock_ = 0;
};

}  // namespace kirvane::gen2
