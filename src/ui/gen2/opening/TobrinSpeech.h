#pragma once
#include "ui/gen2/show/Show.h"

namespace kirvane::gen2 {

// The professor's welcome to a new game, which writes gender, clock and name into the save. With
// `authoritativePresentation` it asks nothing and writes nothing. Options: data (its texts and pictures), onDone.
class TobrinSpeech : public Show {
 public:
  TobrinSpeech(Game& game, const Table& options) : Show(game, options) {}
  void draw() override;

 private:
  using Picture = std::function<void(Point corner)>;
  Table record() const { return Table(get("data"_n)); }
  Picture sheetPicture(const Name& field, const ShadePalette& colors) const;

  void perform() override;
  void say(int number);
  void bringOn(Picture picture);
  void showDemo();
  void slideTo(int offset);
  void shrink();

  Picture picture_;
  int lightness_ = 3, offset_ = 0;
};

}  // namespace kirvane::gen2
