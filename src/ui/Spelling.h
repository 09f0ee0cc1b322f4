#pragma once
#include "base/text/Join.h"
#include "ui/LetterPage.h"

namespace kirvane {

class Game;

// A name on its way, and the page of letters on which it is spelled.
struct Spelling {
  static constexpr int MAX_LEN = 7;
  // The built-in page, or the one that mods put in its place by "ui.naming.grid".
  Table grid(const Game& game) const;
  LetterPage page(const Game& game) const;
  void draw(const LetterPage& page) const;
  std::string text() const { return joinedBy("", glyphs); }

  std::string title;
  int most = MAX_LEN;
  std::vector<std::string> glyphs{};
  LetterPage::Spot cursor{};
  bool lower = false;
};

}  // namespace kirvane
