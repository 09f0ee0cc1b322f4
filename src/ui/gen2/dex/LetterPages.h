#pragma once
#include "ui/gen2/dex/DexPage.h"

namespace kirvane::gen2 {

// The forms of the letter species that the player has caught, in the order in which they were.
class CaughtLetters {
 public:
  CaughtLetters(const Table& data, const Save& save);
  void turn(int way);
  const std::vector<int>& all() const { return letters_; }
  int letter() const { return letters_.empty() ? 0 : letters_[at_]; }
  const MonPicture& picture() const { return picture_; }

 private:
  Table data_;
  std::vector<int> letters_;
  int at_ = 0;
  MonPicture picture_;
};

// The catalogue's page of them. Options: save, onClose.
class LetterAlbum : public DexPage {
 public:
  LetterAlbum(Game& game, const Table& options) : DexPage(game, options), letters_(game.data(), save()) {}
  void update(double) override;
  void draw() override;

 private:
  CaughtLetters letters_;
};

// Their stamps, at the researchers' machine. Options: save, onDone.
class GlyphidPrinter : public Page {
 public:
  GlyphidPrinter(Game& game, const Table& options) : Page(game, options), letters_(game.data(), save()) {}
  void update(double) override;
  void draw() override;

 private:
  CaughtLetters letters_;
};

}  // namespace kirvane::gen2
