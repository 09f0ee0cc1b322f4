/*
 * Collects the art of the battle screen and the tile numbers needed to place it. The numbers are
 * fixed, while the images are copied from the ROM into a table that holds both. Pictures of
 * trainers are read one by one, so that a damaged one is left out without losing the others.
 */
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

// Used both for the size of the sheets and for the fields that describe them, so the two cannot
// drift apart.
constexpr int EXP_BAR_CELLS = 9, HP_BAR_TILES = 12;

Table trainerPictures(const RomExtractorGen2& in) {
  Table pictures = Table::make();
  // The way of reading is passed in because the sources differ: pictures of classes are
  // compressed, those of the players are plain tiles. An unreadable picture gets no entry.
  const auto addPicture = [&](const std::string& id, const std::function<Bytes(const Sheet&)>& read) {
    const Sheet sheet = squareSheet("battle/trainers/" + lowerCase(id) + ".png", 7, BY_COLUMNS);
    const Value path = in.ifReadable("trainer pic " + id, [&] { return writeSheet(in, read(sheet), sheet); });
    if (!path.absent()) pictures.set(Value(id), path);
  };
  for (const Order::Entry& trainerClass : in.manifest().trainerClasses().entries()) {
    if (trainerClass.number == 0) continue;  // no trainer
    // Class 0 has no pointer, so class 1 uses the first row of 3 bytes.
    const RomPlace stored = farPointer(in.row(in.symbol("TrainerPicPointers"), trainerClass.number - 1, 3), 0);
    addPicture(trainerClass.name, [&](const Sheet&) { return in.decompressPicture(stored); });
  }
  // Stored under the name in capitals, such as TOVAL, beside the trainer classes, and only if the
  // edition has the picture.
  for (const std::string player : {"Toval", "Mirva"})
    if (in.hasSymbol(player + "Pic"))
      addPicture(upperCase(player),
                 [&](const Sheet& sheet) { return readTiles(in, in.symbol(player + "Pic"), sheet); });
  return pictures;
}

}  // namespace

Table battleHudGfx(const RomExtractorGen2& in) {
  // The 12 tiles of the HP bar run from 0x60 to 0x6B: two for the label, nine from empty (0x62) to
  // full (0x6A), and one for the end. A change to one of these numbers must keep that sum.
  Table hud = Table::make({
      {"enemyBorderFirstTile"_n, 0x6C},
      {"playerBorderFirstTile"_n, 0x73},
      {"expBarFirstTile"_n, 0x55},
      {"expBarCells"_n, EXP_BAR_CELLS},
      {"ballsFirstTile"_n, 0x31},
      {"hpBarTiles"_n, HP_BAR_TILES},
      {"battleExtra"_n, assetPath("fonts/font_battle_extra.png")},
      {"battleExtraFirstTile"_n, 0x60},
      {"hpLabelTiles"_n, Table::list({0x60, 0x61})},
      {"hpBarEmptyTile"_n, 0x62},
      {"hpBarFullTile"_n, 0x6A},
      {"hpBarEndTile"_n, 0x6B},
  });
  // Mirva's back picture is required in the third edition and expendable in the others.
  copyArt(in, hud,
          {{"enemyBorder"_n, "EnemyHPBarBorderGFX", {"battle/hud/enemy_border.png", 4, 4, ONE_BIT | INK}},
           {"playerBorder"_n, "HPExpBarBorderGFX", {"battle/hud/player_border.png", 6, 6, ONE_BIT | INK}},
           {"playerBack"_n, "TovalBackpic", squareSheet("battle/player_back.png", 6, PICTURE), Art::expendable},
           {"playerBackFemale"_n, "MirvaBackpic", squareSheet("battle/player_back_female.png", 6, BY_COLUMNS | MATTE),
            in.thirdEdition() ? Art::required : Art::expendable},
           {"dudeBack"_n, "DudeBackpic", squareSheet("battle/dude_back.png", 6, PICTURE), Art::expendable},
           {"expBar"_n, "ExpBarGFX", {"battle/hud/exp_bar.png", EXP_BAR_CELLS, EXP_BAR_CELLS}},
           {"balls"_n, "LoadBallIconGFX.gfx", {"battle/hud/balls.png", 4, 4, SEE_THROUGH}},
           // No ink, unlike the same tiles in the font: the bar's rule and its filling differ in shade.
           {"hpBar"_n, "FontBattleExtra", {"battle/hud/hp_bar.png", HP_BAR_TILES, HP_BAR_TILES}}});
  hud.set("trainerPics"_n, trainerPictures(in));
  return hud;
}

}  // namespace kirvane::gen2::stages
