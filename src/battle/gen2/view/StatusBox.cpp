/*
 * Draws the two status boxes of the battle screen and the rows of balls that show the state of a
 * party. Both share the border tiles and palettes read from the dataset, and place things in tile
 * units, with fractions for finer shifts. The player's side mirrors the enemy's and has more in
 * its box.
 */
#include "battle/gen2/view/StatusBox.h"

#include "base/text/Format.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"
#include "ui/gen2/hud/HpBar.h"
#include "ui/gen2/party/Marks.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

constexpr int NAME_COLUMNS = 10;

class HudArt {
 public:
  // The order matters, since tile() takes everything below RIGHT_POST from the enemy's sheet and
  // the rest from the player's. LEFT_TIP follows as 0x74, RIGHT_FOOT as 0x77.
  enum Tile { LEFT_POST = 0x6D, LEFT_FOOT = 0x6F, RIGHT_POST = 0x73, LEFT_TIP, LINE = 0x76, RIGHT_FOOT, RIGHT_TIP };
  explicit HudArt(const Table& data)
      : hud_(data.table("gen2MenuGfx"_n).table("battleHud"_n)), palettes_(data.table("gen2Palettes"_n)) {}

  void tile(Tile number, double tx, double ty) const {
    const Chrome::Colors ink(Chrome::DEFAULT_BOX_PALETTE);
    (number < RIGHT_POST ? sheet("enemyBorder"_n, "enemyBorderFirstTile"_n)
                         : sheet("playerBorder"_n, "playerBorderFirstTile"_n))
        .draw(number, tx, ty);
  }

  // The line under a side, with its post at the screen's edge.
  void bracket(Camp side, int postRows) const {
    const bool player = side == Camp::player;
    // The player's line runs from the post at column 18 leftwards over 17 to 10, with its tip at
    // 9. The enemy's runs from 1 over 2 to 9, with its tip at 10.
    const int post = player ? 18 : 1, foot = player ? 11 : 3, inwards = player ? -1 : 1;
    for (int row = 1; row <= postRows; row++) tile(player ? RIGHT_POST : LEFT_POST, post, foot - row);
    tile(player ? RIGHT_FOOT : LEFT_FOOT, post, foot);
    for (int column = 1; column < 9; column++) tile(LINE, post + column * inwards, foot);
    tile(player ? LEFT_TIP : RIGHT_TIP, post + 9 * inwards, foot);
  }

  void hpBar(int hp, int maxHp, int tx, int ty) const {
    {
      // The label's colours are bound for this block alone, and the bar then starts two tiles
      // further on, behind the label.
      const Chrome::Colors colors(Chrome::palette(palettes_.table("hpBar"_n).get(Value(HpBar::paletteFor(hp, maxHp)))));
      sheet("hpBar"_n, "battleExtraFirstTile"_n).drawMap(hud_.table("hpLabelTiles"_n), {tx, ty, 2, 1});
    }
    HpBar::draw(palettes_, hp, maxHp, (tx + 2) * TileBox::SIDE, ty * TileBox::SIDE + 3);
  }

  void ball(BallRow::Ball kind, double tx, double ty) const {
    const Value colors = palettes_.table("battleObjects"_n).get("PAL_BATTLE_OB_RED"_n);
    const Chrome::Colors bound(Chrome::palette(kind == BallRow::healthy ? colors : Value()));
    TileSheet(hud_.get("balls"_n)).draw(kind, tx, ty);
  }

  Table palettes() const { return palettes_; }

 private:
  TileSheet sheet(const Name& path, const Name& firstTile) const {
    return TileSheet(hud_.get(path), hud_.get(firstTile).integer());
  }
  Table hud_, palettes_;
};

// Any other value, such as an empty one, draws no sign.
void drawGenderSign(const std::string& gender, int tx, double ty) {
  constexpr Rgb PAPER{255, 255, 255}, BLUE{49, 99, 222}, ROSE{230, 66, 107};
  if (gender == MALE) Chrome::print("♂", tx, ty, Chrome::onPaper(PAPER, BLUE));
  if (gender == FEMALE) Chrome::print("♀", tx, ty, Chrome::onPaper(PAPER, ROSE));
}

}  // namespace

void StatusBox::draw(const Table& data, Camp side) const {
  const HudArt art(data);
  const bool player = side == Camp::player;
  const int left = player ? 10 : 2, top = player ? 7 : 0;
  const double lines = player ? top : 0.125;  // off the top edge
  Chrome::print(cutToColumns(name, NAME_COLUMNS), player ? left : left - 1, lines);
  // A status takes the place of the level. A level of 100 or more starts one column earlier to
  // make room for its third digit.
  if (!status.empty()) {
    Chrome::print(cutToColumns(status, 3), left + 4, lines + 1);
  } else {
    Marks::drawLevel(level, left + (level < 100 ? 4 : 3), lines + 1);
  }
  drawGenderSign(gender, left + 7, lines + 1);
  art.hpBar(hp, maxHp, left, top + 2);
  art.bracket(side, player ? 2 : 1);
  if (caughtBefore) art.ball(BallRow::healthy, 1, 1);
  // The enemy's box ends here, without HP in numbers or an experience bar.
  if (!player) return;
  Chrome::printRight(formatText("%d/%3d", hp, maxHp), left + 8, top + 3.125);
  HpBar::drawExp(art.palettes(), experience, (left + 2) * TileBox::SIDE, (top + 4) * TileBox::SIDE + 2);
  Graphics::setColor(WHITE);
}

// Party places count from 1 and the balls from 0. Places beyond the party's length stay empty, and
// a fainted monster counts as fainted even if it has a status.
BallRow BallRow::of(const Party& party) {
  BallRow row{std::vector(Party::MAX, empty)};
  for (int at = 1; at <= std::min(party.length(), Party::MAX); at++)
    row.balls[at - 1] = party.at(at).isFainted() ? fainted : party.at(at).status() ? ailing : healthy;
  return row;
}

void BallRow::draw(const Table& data, Camp side) const {
  const HudArt art(data);
  art.bracket(side, 1);
  // Balls are 1.125 tiles apart and fill from opposite ends: the third stands at 10.75 + 2.25 = 13
  // for the player and at 8.25 - 2.25 = 6 for the enemy.
  for (int at = 0; at < std::ssize(balls); at++)
    side == Camp::player ? art.ball(balls[at], 10.75 + at * 1.125, 10) : art.ball(balls[at], 8.25 - at * 1.125, 2);
}

}  // namespace kirvane::gen2
