#pragma once
#include <span>

#include "ui/gen2/opening/Movie.h"
#include "ui/gen2/opening/Scenery.h"

namespace kirvane::gen2 {

// The third edition's movie, in eight acts: the letters of the ruins wake and ask a question, and NYMBREL runs through
// the night to read the answer. Option: onDone.
class BelmireIntro : public Movie {
 public:
  BelmireIntro(Game& game, const Table& options);
  void draw() override;

 private:
  // An act as the cache has it.
  struct Set {
    explicit Set(const Table& act);
    Scenery scenery;
    TileSheet objects, moreObjects;
    std::vector<ShadePalette> background, coats;
  };
  struct Act {
    Name name;
    int frames;
    void (BelmireIntro::*draw)(const Set&, int now) const;
  };
  static std::span<const Act> acts();
  static int framesBefore(size_t act);

  Table record() const { return game().data().table("gen2Intro"_n); }
  Table fade(const Name& name) const { return record().table("fades"_n).table(name); }
  Rgb paper() const override { return GbcPalette::color(Chrome::DEFAULT_BOX_PALETTE, 3); }
  void sound(int frame) override;

  void drawPulse(const Set& set, Point middle, int age) const;
  void drawOneLetter(const Set& set, int now) const;
  void drawTwoLetters(const Set& set, int now) const;
  void drawQuestion(const Set& set, int now) const;
  void drawRun(const Set& set, int now) const;
  void drawLeap(const Set& set, int now) const;
  void drawFace(const Set& set, int now) const;
  void drawAnswer(const Set& set, int now) const;
  void drawWord(const Set& set, int now) const;

  std::vector<Set> sets_;
};

}  // namespace kirvane::gen2
