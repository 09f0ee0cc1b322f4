/*
 * Places a monster's or trainer's picture on its side of the field and draws it whole or one tile
 * at a time. Both ways end in drawMoved, which keeps the feet on the floor at any scale, while
 * clips set beforehand cut off what mustn't show.
 */
#include "battle/gen2/view/Figure.h"

#include "battle/picture/PicPlacement.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

// A scale given for the image itself wins over the one of the species, and zero or less falls back
// to 1.
Figure Figure::ofSpecies(const Table& data, Camp side, const std::string& species, MonPicture picture) {
  const double own =
      Species::of(data, species).get(side == Camp::player ? "battleScaleBack"_n : "battleScaleFront"_n).finite(1);
  const double scale =
      PicPlacement::imageBattleScale(data.table("battle_sprite_scales"_n), picture.path()).value_or(own);
  return {side, std::move(picture), scale > 0 ? scale : 1};
}

Figure Figure::shrunk() const {
  Figure small = *this;
  small.scale_ /= 3;
  return small;
}

// It stands on the floor of its place, in the middle, at any scale.
void Figure::drawMoved(Point by, double scale, uint8_t shade) const {
  // In the player's place, a 48 pixel picture at scale 0.5 is 24 wide and high, so its corner is
  // at 16 + 12 = 28 and 96 - 24 = 72.
  const Rect place = placeOf(side_), whole = Rect::of(picture.size());
  const Point corner{place.x + std::floor((place.width - whole.width * scale) / 2) + by.x,
                     place.bottom() - std::floor(whole.height * scale) + by.y};
  std::optional<GbcPalette::Byte> own;
  if (shade != BgState::NORMAL_PAL) own.emplace(shade);
  picture.drawPart(whole, {corner.x, corner.y, scale, scale}, picture.colors());
}

void Figure::draw(const PicState& state) const {
  if (!picture || state.hidden) return;
  const Rect place = placeOf(side_);
  double top = 0, bottom = place.bottom();
  // Lifted rows are left out by the clip: 2 rows from row 0 start the enemy at 16, and rows from 5
  // on end it at 40. The floor is the lowest limit, so a sunk picture vanishes below it.
  if (state.liftedRows && state.liftedRows->first == 0) top = place.y + state.liftedRows->count * TileBox::SIDE;
  if (state.liftedRows && state.liftedRows->first > 0) bottom = place.y + state.liftedRows->first * TileBox::SIDE;
  const Chrome::Clip above({0, top, Chrome::SCREEN.pixels().width, bottom - top});
  const double part = state.size ? BgState::tilesOfSize(*state.size) * TileBox::SIDE / place.width : 1;
  drawMoved({1.0 * slide + state.slide, 1.0 * sunk}, scale_ * part, state.shade);
}

void Figure::drawTile(int column, int row, Point at) const {
  const Rect place = placeOf(side_);
  const Chrome::Clip tile({at.x, at.y, TileBox::SIDE, TileBox::SIDE});
  // The whole picture is moved until the wanted tile lies at the given point, and the clip hides
  // the rest.
  drawMoved({at.x - place.x - column * TileBox::SIDE, at.y - place.y - row * TileBox::SIDE}, scale_,
            BgState::NORMAL_PAL);
}

}  // namespace kirvane::gen2
