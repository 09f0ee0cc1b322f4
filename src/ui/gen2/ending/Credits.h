#pragma once
#include "ui/gen2/show/Show.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// The roll between two banners of monsters, and "The End", which waits for a press. Options: save, skippable (A, B or
// START then go straight to the end), onDone.
class Credits : public Show {
 public:
  Credits(Game& game, const Table& options);
  void draw() override;

 private:
  using Card = std::vector<std::string>;  // its lines
  Table art() const { return game().data().table("gen2Credits"_n); }
  std::vector<Card> cards() const;
  const ShadePalette& colors() const { return paletteAt(palettes_, scene_); }
  Rgb paper() const override { return GbcPalette::color(colors(), 0); }

  void perform() override;
  void eachFrame() override;
  void drawSurround(double width, double height, const Fit& picture) override;
  void drawBackdrop(double from, double to) const;
  void drawMonster(Point at, int beat) const;

  std::vector<ShadePalette> palettes_;
  Card card_;
  int scene_ = 0, lightness_ = 3, wordsLightness_ = 3;
  bool skipped_ = false, atEnd_ = false;
};

}  // namespace kirvane::gen2
