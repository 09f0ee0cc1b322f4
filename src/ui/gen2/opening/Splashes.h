#pragma once
#include "ui/gen2/opening/Movie.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// The notice with which a boot begins. Options: title, onDone.
class CopyrightSplash : public Movie {
 public:
  CopyrightSplash(Game& game, const Table& options);
  void enter(const Values&) override;
  void draw() override;

 private:
  Rgb paper() const override { return GbcPalette::color(Chrome::DEFAULT_BOX_PALETTE, onBlack_ ? 3 : 0); }

  TileSheet card_;
  bool onBlack_;
};

// The maker's logo over its name, on a night sky. Options: tobrinSpeech, onDone(skipped).
class MakersSplash : public Movie {
 protected:
  MakersSplash(Game& game, const Table& options, int length);
  static constexpr Point LOGO{68, 40};
  Table art() const { return Table(get("tobrinSpeech"_n)).table("splash"_n); }
  Rgb paper() const override { return GbcPalette::color(sky_, 0); }
  int lightness(int since) const;  // for Faded: of what appears in that frame, and goes with the end

  void drawLogo(int since) const;
  void drawName(int since) const;  // it is written from left to right
  ShadePalette sky_;
};

// A star falls into the lighthouse and lights it.
class HarbekPresents : public MakersSplash {
 public:
  HarbekPresents(Game& game, const Table& options);
  void draw() override;

 private:
  void sound(int frame) override;
};

// A monster drops in, and turns into the logo.
class BelmireSplash : public MakersSplash {
 public:
  BelmireSplash(Game& game, const Table& options);
  void draw() override;

 private:
  void sound(int frame) override;
};

}  // namespace kirvane::gen2
