#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"

namespace kirvane {

// All about one monster, `mon`, on two pages: its health, stats and first owner, then its experience and moves. Left
// and right turn the `page`; so does A, which closes the last one. B closes either.
class SummaryMenu : public Page {
 public:
  SummaryMenu(Game& game, const Monster& monster);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  Monster monster() const { return Monster(get("mon"_n)); }
  bool showsMoves() const { return get("page"_n).is(2); }

  void drawHead() const;
  void drawPanel(const std::string& title) const;
  void drawHealth() const;
  void drawStats() const;
  void drawOwner() const;
  void drawExperience() const;
  void drawMoves() const;

  Portrait portrait_;
};

}  // namespace kirvane
