/*
 * Builds the module of menu graphics and writes it once all its records are complete. Smaller
 * records, such as the pack, the emotes and the egg, are made here, and larger ones come from the
 * functions declared in the header. Making a record also saves its pictures, so the module holds
 * what those calls return. Symbols that some editions lack are tested or marked optional.
 */
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

Table packGfx(const RomExtractorGen2& in) {
  // A pocket's picture is 5 by 3 tiles, and the four follow each other in one sheet of 60.
  constexpr int MENU_TILES = 0x60, WIDE = 5, HIGH = 3, TILES = WIDE * HIGH, POCKETS = 4;
  // Pictures are found by tile offset, 0, 15, 30 and 45, in the sheet's order, which differs from
  // the order of the pockets on screen.
  const Table pack = Table::make({
      {"menu"_n, copySheet(in, "PackMenuGFX", {"pack/menu.png", SHEET_TILES, MENU_TILES})},
      {"menuTiles"_n, MENU_TILES},
      {"menuTilesWide"_n, SHEET_TILES},
      {"backgroundTile"_n, 0x24},
      {"headerFirstTile"_n, 0x28},
      {"pack"_n, copySheet(in, "PackGFX", {"pack/pack.png", WIDE, POCKETS * TILES})},
      {"packFirstTile"_n, 0x50},
      {"packTilesWide"_n, WIDE},
      {"packTilesHigh"_n, HIGH},
      {"pocketPicture"_n,
       Table::make({{"KEY_ITEM"_n, 0}, {"ITEM"_n, TILES}, {"TM_HM"_n, 2 * TILES}, {"BALL"_n, 3 * TILES}})},
      {"pocketName"_n, rowsOf(in.table("DrawPocketName.tilemap", POCKETS * TILES), TILES)},
      {"pocketOrder"_n, Table::list({"ITEM", "BALL", "KEY_ITEM", "TM_HM"})},
      // x, y, width, height and palette: the header's halves, the cursor's column, the pocket's name and its picture
      {"paletteZones"_n,
       tableOf({{0, 0, 10, 1, 2}, {10, 0, 10, 1, 3}, {7, 2, 1, 9, 4}, {0, 7, 5, 3, 5}, {0, 3, 5, 3, 6}})},
  });
  // The first label is for an edition with one set of colours, the others for one that has a set
  // for each player.
  addPlayerPalettes(in, pack, {"_CGB_PackPals.PackPals", "_CGB_PackPals.TovalPackPals", "_CGB_PackPals.MirvaPackPals"});
  return pack;
}

Table emoteGfx(const RomExtractorGen2& in) {
  Table emotes = Table::make(), order = emotes.ensure("order"_n);
  // In the order of the scripts' numbers.
  for (const std::string bubble : {"Shock", "Question", "Happy", "Sad", "Heart", "Bolt", "Sleep", "Fish"}) {
    // The key names both the entry and the file: "Shock" gives the label "ShockEmote" and the file
    // "emotes/shock.png".
    const std::string key = lowerCase(bubble), label = bubble + "Emote";
    // Appended even when the sheet is missing, or the later names would move up and no longer
    // match the scripts' numbers.
    order.append(key);
    if (in.hasSymbol(label))
      emotes.set(Value(key), copySheet(in, label, {"emotes/" + key + ".png", 2, 4, SEE_THROUGH}));
  }
  // Only the plain fishing sheet is not marked optional here.
  copyArt(in, emotes,
          {{"grassRustle"_n, "GrassRustleGFX", {"emotes/grass_rustle.png", 1, 1, SEE_THROUGH}, Art::optional},
           {"fishing"_n, "FishingGFX", {"emotes/fishing.png", 2, 8, SEE_THROUGH}},
           {"fishingFemale"_n, "MirvaFishingGFX", {"emotes/fishing_female.png", 2, 8, SEE_THROUGH}, Art::optional}});
  return emotes;
}

Value healMachineGfx(const RomExtractorGen2& in) {
  const std::string tiles = "HealMachineAnim.HealMachineGFX", colors = "HealMachineAnim.palettes";
  // Without the tiles there is no record at all, while missing colours still leave a record with
  // an empty palette.
  if (!in.hasSymbol(tiles)) return {};
  return Table::make({{"sheet"_n, copySheet(in, tiles, {"emotes/heal_machine.png", 2, 2, SEE_THROUGH})},
                      {"palette"_n, in.hasSymbol(colors) ? palette(in, colors) : Table()}});
}

Value eggHatchGfx(const RomExtractorGen2& in) {
  constexpr int SHELL_TILES = 2;
  Table hatch = Table::make();
  copyArt(in, hatch,
          {{"egg"_n, "EggPic", squareSheet("battle/front/egg.png", 5, PICTURE), Art::expendable},
           {"shell"_n, "EggHatchGFX", {"menu/egg_hatch.png", 1, SHELL_TILES, SEE_THROUGH}, Art::optional}});
  // The count is given only when a shell was really copied.
  if (!hatch.get("shell"_n).absent()) hatch.set("shellTiles"_n, SHELL_TILES);
  return unlessEmpty(hatch);
}

// These tiles have no label: they end where the enemy's border begins.
Table statsGfx(const RomExtractorGen2& in) {
  constexpr int TILES = 17;
  // The place is 17 * 16 = 272 bytes before the label.
  const RomPlace at = in.symbol("EnemyHPBarBorderGFX") + -TILES * TILE_BYTES;
  return Table::make({{"sheet"_n, copySheet(in, at, {"menu/stats_tiles.png", TILES, TILES})},
                      {"tiles"_n, TILES},
                      {"firstTile"_n, 0x31}});
}

}  // namespace

// Adds to the caller's table although `record` is passed by value; the callers rely on this, as
// they go on to return their own table.
void addPlayerPalettes(const RomExtractorGen2& in, Table record, const PlayerPalettes& labels) {
  // The shared label wins where it exists. Otherwise the male label must exist, as it is looked up
  // without a test.
  record.set("palettes"_n, palettes(in, in.symbol(in.hasSymbol(labels.shared) ? labels.shared : labels.male), 6));
  // Tested separately, so the key appears only where the female label exists.
  if (in.hasSymbol(labels.female)) record.set("palettesFemale"_n, palettes(in, in.symbol(labels.female), 6));
}

void extractMenuGfx(const RomExtractorGen2& in) {
  const Table out = moduleFrom("ROM:NamingScreenGFX_*");
  copyArt(in, out,
          {{"border"_n, "NamingScreenGFX_Border", {"naming/border.png"}},
           {"cursor"_n, "NamingScreenGFX_Cursor", {"naming/cursor.png", 1, 2, SEE_THROUGH}},
           {"middleLine"_n, "NamingScreenGFX_MiddleLine", {"naming/middleline.png", 1, 1, ONE_BIT | INK}},
           {"underLine"_n, "NamingScreenGFX_UnderLine", {"naming/underline.png", 1, 1, ONE_BIT | INK}}});
  // The entries of a braced list are evaluated in order, so the pictures are saved in the order
  // shown, ahead of the module itself.
  add(out, {{"battleHud"_n, battleHudGfx(in)},
            {"pack"_n, packGfx(in)},
            {"voskdex"_n, voskdexGfx(in)},
            {"tavishsPc"_n, tavishsPcGfx(in)},
            {"dozirive"_n, doziriveGfx(in)},
            {"trainerCard"_n, trainerCardGfx(in)},
            {"glyphidPuzzle"_n, glyphidPuzzleGfx(in)},
            {"emotes"_n, emoteGfx(in)},
            {"healMachine"_n, healMachineGfx(in)},
            {"eggHatch"_n, eggHatchGfx(in)},
            {"stats"_n, statsGfx(in)},
            {"slots"_n, slotsGfx(in)},
            {"cardFlip"_n, cardFlipGfx(in)}});
  in.write("menu_gfx", out);
  in.tick(1, 1);
}

}  // namespace kirvane::gen2::stages
