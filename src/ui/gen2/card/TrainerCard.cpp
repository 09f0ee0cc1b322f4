/*
 * Lays the card out in tiles and colors the portrait, headings and faces by the zone of the screen
 * they lie in. The constructor picks the sheet, gathers the palettes and fills zones_ with one
 * palette index for each screen tile, which drawTile then looks up through colorsAt. Each draw
 * paints the frame and the owner first, then the lower half that showsLeaders_ selects. update
 * counts the frames that time the blinking arrow and the badges' animation.
 */
#include "ui/gen2/card/TrainerCard.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Equipment.h"
#include "save/gen2/SaveFile.h"
#include "ui/gen2/show/PlayerPicture.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

// These are offsets from the art's frameFirstTile, so their order has to match the sheet.
enum CardFrameTile { CARD_CORNER, CARD_TOP, CARD_SIDE, CARD_RULE, CARD_DOT, CARD_ARROW };
constexpr int CARD_HEADING_TILES = 6, TILES_PER_LEADER = 10, LEADERS_ON_CARD = 8;

}  // namespace

TrainerCard::TrainerCard(Game& game, const Table& options)
    : Page(game, options),
      card_(save().isFemale() && art().get("cardFemale"_n).truthy() ? art().get("cardFemale"_n) : art().get("card"_n)),
      palettes_{PlayerPicture::colorsOf(game.data(), save().isFemale())} {
  // The player's palette is already at index 0, so the leaders' follow from 1 in the order of the
  // art's list.
  for (const Value& leader : ListOf<Value>(art().get("leaderClasses"_n)))
    palettes_.push_back(trainerColors(game.data(), leader));
  // A tile outside every zone keeps index 1, the first palette after the player's.
  zones_.fill(1);
  for (const Table& zone : recordsOf(art().table("paletteZones"_n))) {
    const Rect area{zone.get(1).finite(), zone.get(2).finite(), zone.get(3).finite(), zone.get(4).finite()};
    // The index runs row by row: with 20 columns, 45 is column 5 of row 2. Where zones overlap,
    // the later one wins. Their palettes count from 1, hence the - 1u.
    for (size_t at = 0; at < zones_.size(); at++)
      if (area.contains({1. * (at % TileBox::COLUMNS), 1. * (at / TileBox::COLUMNS)}))
        zones_[at] = zone.get(5).integer() - 1u;
  }
}

void TrainerCard::update(double) {
  frame_++;
  // A closes the card only from the leaders' page; on the first page it falls through and turns to
  // them. B closes from either.
  if (pressed(Button::b) || (pressed(Button::a) && showsLeaders_)) {
    beep();
    tell("onClose"_n);
  } else if (pressed(Button::a) || pressed(Button::right) || pressed(Button::left)) {
    showsLeaders_ = !pressed(Button::left);
  }
}

const ShadePalette& TrainerCard::colorsAt(int tx, int ty) const {
  return paletteAt(palettes_, zones_[ty * TileBox::COLUMNS + tx]);
}

void TrainerCard::drawTile(const TileSheet& sheet, int tile, int tx, int ty, TileSheet::Flip flip) const {
  const Chrome::Colors bound(colorsAt(tx, ty));
  sheet.draw(tile, tx, ty, flip);
}

void TrainerCard::draw() {
  Chrome::clear();
  drawFrame();
  drawOwner();
  showsLeaders_ ? drawLeaders() : drawStanding();
}

void TrainerCard::drawFrame() const {
  constexpr int RIGHT = TileBox::COLUMNS - 1, BOTTOM = TileBox::ROWS - 1;
  const int first = art().get("frameFirstTile"_n).integer() & 0xFF;
  const Chrome::Colors bound(colorsAt(0, 0));
  for (int ty = 0; ty <= BOTTOM; ty++) {
    const bool edgeRow = ty == 0 || ty == BOTTOM;
    // The top and bottom rows visit every column, the rows between only the first and the last, so
    // the inside is left alone.
    for (int tx = 0; tx <= RIGHT; tx += edgeRow ? 1 : RIGHT) {
      const int tile = !edgeRow ? CARD_SIDE : tx == 0 || tx == RIGHT ? CARD_CORNER : CARD_TOP;
      // Bit 1 mirrors the right column and bit 2 turns the bottom row over, so one corner tile
      // serves all four corners; the lower right one gets 1 + 2 = 3.
      card_.draw(first + tile, tx, ty, TileSheet::Flip((tx == RIGHT) + 2 * (ty == BOTTOM)));
    }
  }
  card_.fill(first + CARD_RULE, {8, 8, 11, 1});
  card_.fill(first + CARD_RULE, {2, 3, 11, 1});
  card_.draw(first + CARD_DOT, 1, 8);
  // The arrow shows for 24 frames and hides for 24. On the leaders' page it moves to the left side
  // and is mirrored.
  if (frame_ / 24 % 2 == 0)
    card_.draw(first + CARD_ARROW, showsLeaders_ ? 1 : 18, 16,
               showsLeaders_ ? TileSheet::mirrored : TileSheet::upright);
}

void TrainerCard::drawOwner() const {
  constexpr TileBox PORTRAIT{14, 1, 5, 7};
  // The portrait is the sheet's first 35 tiles, row by row: tile 7 goes to column 14 + 2, row 1 +
  // 1.
  for (int tile = 0; tile < PORTRAIT.tw * PORTRAIT.th; tile++)
    drawTile(card_, tile, PORTRAIT.tx + tile % PORTRAIT.tw, PORTRAIT.ty + tile / PORTRAIT.tw);
  const Save::Player player = save().player();
  Chrome::print(cutToColumns(player.name().value_or(""), 11), 2, 2);
  Chrome::print(Strings::get("ID"), 2, 4.25);
  Chrome::printRight(formatText("%05d", player.id().value_or(0)), 13.5, 4.25);
  Chrome::print(Strings::get("CASH"), 2, 6);
  Chrome::printRight(moneyText(player.money()), 13.5, 6);
}

void TrainerCard::drawStanding() const {
  const TileSheet heading(art().get("status"_n));
  for (int tile = 0; tile < CARD_HEADING_TILES; tile++) drawTile(heading, tile, 2 + tile, 8);
  const SaveSummary summary = SaveSummary::of(save());
  std::vector<std::pair<std::string, std::string>> rows{
      {Strings::get("PLAY TIME"),
       is("limitedPlayTime"_n) ? "--:--" : formatText("%d:%02d", summary.hours, summary.minutes)},
      {Strings::get("BADGES"), std::to_string(summary.badges)}};
  // The catalogue's row goes in front, and only once its flag is set. The loop below places rows
  // by their order, so the others move down by themselves.
  if (save().engineFlag(ENGINE_VOSKDEX))
    rows.insert(rows.begin(), {Strings::get("VOSKDEX"), std::to_string(summary.caught)});
  double ty = 8.25;
  for (const auto& [label, value] : rows) {
    Chrome::print(label, 2, ty += 2);
    Chrome::printRight(value, 18, ty);
  }
}

// A leader has a tile for the number and nine for the face. A badge's frames name its first tile, mirrored by the top
// bit.
void TrainerCard::drawLeaders() const {
  constexpr int MIRRORED = 0x80, FRAMES = 8, REST = 6;
  const TileSheet faces(art().get("leaders"_n)), badges(art().get("badges"_n));
  // The heading lies behind the leaders' tiles on the same sheet, from tile 8 * 10 = 80.
  for (int tile = 0; tile < CARD_HEADING_TILES; tile++)
    drawTile(faces, LEADERS_ON_CARD * TILES_PER_LEADER + tile, 2 + tile, 8);
  for (int leader = 0; leader < LEADERS_ON_CARD; leader++) {
    // Four leaders to a row: leader 5 stands at column 6, row 13, and its tiles start at 50.
    const int tx = 2 + leader % 4 * 4, ty = 10 + leader / 4 * 3, first = leader * TILES_PER_LEADER;
    drawTile(faces, first, tx, ty);
    for (int tile = 0; tile < 9; tile++) drawTile(faces, first + 1 + tile, tx + 1 + tile % 3, ty + tile / 3);
  }
  // A second pass, so that no face is drawn over a badge.
  for (int leader = 0; leader < LEADERS_ON_CARD; leader++) {
    if (!Badges::hasNevra(save(), leader + 1)) continue;
    const Table badge = art().table("badgeOam"_n).table(leader + 1);
    // A cycle has 14 steps of 7 frames. Steps 0 to 6 all give frame 0, a rest, and steps 7 to 13
    // give frames 1 to 7.
    const int step = std::max(0, frame_ / 7 % (FRAMES + REST) - REST);
    const int shown = badge.table("frames"_n).get(step + 1).integer();
    // The low seven bits are a tile number, and four tiles make one picture: 0x84 is picture 1,
    // mirrored.
    drawObject(badges, cellOf(0, (shown & (MIRRORED - 1)) / 4, 16, 16),
               {badge.get("x"_n).finite(), badge.get("y"_n).finite()}, Chrome::palette(art().get("badgePalette"_n)),
               shown & MIRRORED);
  }
}

}  // namespace kirvane::gen2
