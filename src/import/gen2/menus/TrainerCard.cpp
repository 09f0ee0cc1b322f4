/*
 * Builds the trainer card's record: the card sheet, the status and leader tiles, and the badges
 * with their sprite positions. Editions store the card either as one finished sheet or as two
 * portraits beside a shared frame. The second kind is joined into the layout of the first, so the
 * tile numbers in the record hold for both.
 */
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int PORTRAIT_WIDE = 5, PORTRAIT_HIGH = 7, PORTRAIT_TILES = PORTRAIT_WIDE * PORTRAIT_HIGH;
// The portrait takes tiles 0 to 34 and the frame 35 to 40, 41 in all.
constexpr int CARD_FRAME_TILES = 6, CARD_TILES = PORTRAIT_TILES + CARD_FRAME_TILES;
constexpr int STATUS_TILES = 6, LEADERS_WIDE = 10, BADGES = 8, BADGE_PALETTE = 36;

// Where there are two players, their portraits lie column by column, apart from the frame that they share.
std::string splitCardSheet(const RomExtractorGen2& in, const std::string& portrait, const std::string& file) {
  // Puts the tiles in reading order: stored tile 8 is column 1, row 1 of a portrait 7 high, and
  // becomes tile 1 * 5 + 1 = 6.
  Bytes tiles =
      ImageWriter::columnsToRows(in.table(portrait, PORTRAIT_TILES * TILE_BYTES), PORTRAIT_WIDE, PORTRAIT_HIGH);
  // The frame goes right behind the portrait, at the number given as `frameFirstTile`.
  overlayTiles(tiles, PORTRAIT_TILES, in.table("TrainerCardGFX", CARD_FRAME_TILES * TILE_BYTES), CARD_FRAME_TILES);
  return writeSheet(in, tiles, {file, SHEET_TILES, CARD_TILES});
}

Table readBadgeSprites(const RomExtractorGen2& in) {
  Table badges = Table::make();
  for (int badge = 0; badge < BADGES; badge++) {
    // Two bytes come before the rows. Each row has 11 bytes: y, x, palette and eight frames.
    const ByteView row = in.row(in.symbol("TrainerCard_NevraBadgesOAM") + 2, badge, 11);
    // Sprite hardware counts y from 16 and x from 8 beyond the screen's corner, so a stored 16 and
    // 8 become 0 and 0.
    badges.append(Table::make(
        {{"y"_n, row[0] - 16}, {"x"_n, row[1] - 8}, {"palette"_n, row[2]}, {"frames"_n, listOf(row.subspan(3))}}));
  }
  return badges;
}

}  // namespace

Table trainerCardGfx(const RomExtractorGen2& in) {
  Table card = Table::make();
  // Only an edition without the whole sheet gets a `cardFemale` entry; `card` is set either way
  // and uses the same file name.
  if (const std::string whole = "TovalPicAndTrainerCardGFX"; in.hasSymbol(whole)) {
    card.set("card"_n, copySheet(in, whole, {"trainer_card/card.png", SHEET_TILES, CARD_TILES}));
  } else {
    card.set("card"_n, splitCardSheet(in, "TovalCardPic", "trainer_card/card.png"));
    card.set("cardFemale"_n, splitCardSheet(in, "MirvaCardPic", "trainer_card/card_f.png"));
  }
  // The status and leader tiles both start at 41, directly behind the card, so the two sets take
  // each other's place.
  add(card, {
                {"cardTilesWide"_n, SHEET_TILES},
                {"portraitTiles"_n, PORTRAIT_TILES},
                {"portraitWide"_n, PORTRAIT_WIDE},
                {"frameFirstTile"_n, PORTRAIT_TILES},
                {"status"_n, copySheet(in, "CardStatusGFX", {"trainer_card/status.png", STATUS_TILES, STATUS_TILES})},
                {"statusWide"_n, STATUS_TILES},
                {"statusFirstTile"_n, CARD_TILES},
                {"leaders"_n, copySheet(in, "LeaderGFX", {"trainer_card/leaders.png", LEADERS_WIDE, 86})},
                {"leadersWide"_n, LEADERS_WIDE},
                {"leadersFirstTile"_n, CARD_TILES},
                {"badges"_n, copySheet(in, "BadgeGFX", {"trainer_card/badges.png", 2, 44, SEE_THROUGH})},
                {"badgesWide"_n, 2},
                {"badgeOam"_n, readBadgeSprites(in)},
                {"badgePalette"_n, predefPal(in, BADGE_PALETTE)},
                {"leaderClasses"_n, in.manifest().leaderClasses()},
                // x, y, width, height and palette: the player's is 1, and the leaders' follow in their order
                {"paletteZones"_n, tableOf({{14, 1, 5, 7, 1},
                                            {18, 1, 1, 1, 2},
                                            {2, 11, 4, 2, 2},
                                            {6, 11, 4, 2, 3},
                                            {10, 11, 4, 2, 4},
                                            {14, 11, 4, 2, 5},
                                            {2, 14, 4, 2, 6},
                                            {6, 14, 4, 2, 7},
                                            {10, 14, 4, 2, 8}})},
            });
  return card;
}

}  // namespace kirvane::gen2::stages
