#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/scenes/ScriptedPage.h"

namespace kirvane::gen2 {

// A monster evolves, unless B stops it. Options: mon, entry (the row that fires), index, party, save, and `force` for a
// stone, which can't be stopped. The new record takes the old one's place, and `onDone` gets {evolved, mon}.
class EvolutionAnim : public ScriptedPage {
 public:
  EvolutionAnim(Game& game, const Table& options);
  void draw() override;

 private:
  Value run() override;
  void advance() override { pictures_[changed_].update(); }
  bool flicker();  // false when it was stopped
  Monster evolve();
  void present(const std::string& species);
  void drawLights() const;

  Monster mon_;
  EvolutionRow entry_;
  std::array<MonPicture, 2> pictures_;
  bool changed_ = false, dark_ = false;
  std::optional<int> lightAge_;
};

}  // namespace kirvane::gen2
