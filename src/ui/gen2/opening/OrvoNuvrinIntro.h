#pragma once
#include "ui/gen2/opening/Movie.h"
#include "ui/gen2/opening/Scenery.h"

namespace kirvane::gen2 {

// The first two editions' movie, a day in three acts: dawn in the lake, noon on the meadow, and the fire at dusk.
// Option: onDone.
class OrvoNuvrinIntro : public Movie {
 public:
  OrvoNuvrinIntro(Game& game, const Table& options);
  void draw() override;

 private:
  Table record() const { return game().data().table("gen2Intro"_n); }
  ShadePalette colors(const Name& name) const { return Chrome::palette(record().table("palettes"_n).get(name)); }
  Rgb paper() const override { return GbcPalette::color(Chrome::DEFAULT_BOX_PALETTE, 3); }
  void sound(int frame) override;

  // Each is given the frame of its own act.
  void drawLake(int now) const;
  void drawMeadow(int now) const;
  void drawStarter(int which, int now) const;
  void drawBlaze(int now) const;
  void drawRidge(int scroll, const ShadePalette& sky) const;

  Scenery lake_, meadow_;
};

}  // namespace kirvane::gen2
