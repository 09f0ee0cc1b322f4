#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// The player's card. Its lower half has their standing on one page, and the leaders with the badges won from them on
// the other. Options: save, limitedPlayTime (the time is not known), onClose.
class TrainerCard : public Page {
 public:
  TrainerCard(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  Table art() const { return game().data().table("gen2MenuGfx"_n).table("trainerCard"_n); }
  const ShadePalette& colorsAt(int tx, int ty) const;
  void drawTile(const TileSheet& sheet, int tile, int tx, int ty, TileSheet::Flip flip = TileSheet::upright) const;
  void drawFrame() const;
  void drawOwner() const;
  void drawStanding() const;
  void drawLeaders() const;

  TileSheet card_;
  std::vector<ShadePalette> palettes_;  // the player's, then the leaders'
  std::array<uint8_t, TileBox::COLUMNS * TileBox::ROWS> zones_;
  bool showsLeaders_ = false;
  int frame_ = 0;
};

}  // namespace kirvane::gen2
