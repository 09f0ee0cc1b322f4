#pragma once
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"

namespace kirvane {

// The player's name, id, money and time, and for each badge its picture once it is won, or until then the face of who
// gives it. With more than eight badges A turns the `page`; it closes the last one, and B any.
class TrainerCard : public Page {
 public:
  explicit TrainerCard(Game& game);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  int page() const;
  void drawHolder() const;
  void drawBadge(int number, Point at) const;  // counted from 1

  Portrait portrait_;
};

}  // namespace kirvane
