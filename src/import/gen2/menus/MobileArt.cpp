// The third edition's screens for a mobile adapter. The game shows none of them, so a damaged one is no failure.
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

// `key` names the record in the module and `file` the picture below "mobile/", without its ending.
// `wide` is counted in tiles, and `form` takes the same flags as any other sheet.
struct MobileSheet {
  const char *key, *file, *label;
  int tiles, wide;
  unsigned form = 0;
  int skipped = 0;  // bytes behind the label
};
// Two rows may read from one label. The large sprite's 8 tiles take 8 * 16 = 128 bytes, so the
// folder skips 128 to start right behind them. A change to the sprite's tile count has to change
// that skip too.
constexpr MobileSheet MOBILE_SHEETS[] = {
    {"asciiFont", "ascii_font", "AsciiFontGFX", 110, 16},
    {"zippetAnimated", "zippet_animated", "ZippetAnimatedMobileGFX", 193, 16, PACKED},
    {"electroBall", "electro_ball", "ElectroBallMobileGFX", 83, 16, PACKED},
    {"zippetBorder", "zippet_border", "ZippetBorderMobileGFX", 24, 4},
    {"velmoor", "velmoor", "VelmoorGFX", 73, 11},
    {"card", "card", "MobileCardGFX", 32, 16},
    {"tovalSilhouette", "toval_silhouette", "TovalSilhouetteGFX", 35, 5},
    {"mirvaSilhouette", "mirva_silhouette", "MirvaSilhouetteGFX", 35, 5},
    {"card2", "card_2", "MobileCard2GFX", 23, 12},
    {"cardLargeSprite", "card_large_sprite", "CardLargeSpriteAndFolderGFX", 8, 4},
    {"cardFolder", "card_folder", "CardLargeSpriteAndFolderGFX", 65, 6, 0, 128},
    {"cardSprite", "card_sprite", "CardSpriteGFX", 4, 2},
    {"dialpad", "dialpad", "DialpadGFX", 76, 16},
    {"dialpadCursor", "dialpad_cursor", "DialpadCursorGFX", 5, 2},
    {"cardList", "card_list", "MobileCardListGFX", 24, 12},
    {"haveWant", "havewant", "HaveWantGFX", 144, 16},
    {"select", "select", "MobileSelectGFX", 32, 4},
    {"kirvaneNews", "kirvane_news", "KirvaneNewsGFX", 72, 8},
    {"splash", "mobile_splash", "MobileSystemSplashScreen_InitGFX.Tiles", 76, 14},
    {"adapterCheck", "mobile_splash_check", "MobileAdapterCheckGFX", 48, 16},
    {"trade", "mobile_trade", "MobileTradeGFX", 128, 8, PACKED},
    {"tradeSprites", "mobile_trade_sprites", "MobileTradeSpritesGFX", 16, 4, PACKED},
    {"cable1", "mobile_cable_1", "MobileCable1GFX", 16, 4},
    {"cable2", "mobile_cable_2", "MobileCable2GFX", 16, 4},
    {"tradeLights", "mobile_trade_lights", "MobileTradeLightsGFX", 4, 2},
    {"dialing", "dialing", "MobileDialingGFX", 20, 2},
    {"dialingFrame", "dialing_frame", "MobileDialingFrameGFX", 8, 2},
    {"ezChatCursor", "ez_chat_cursor", "EZChatCursorGFX", 2, 1},
    {"selectStart", "select_start", "SelectStartGFX", 6, 3},
    {"upArrow", "up_arrow", "MobileUpArrowGFX", 1, 1, ONE_BIT},
    {"downArrow", "down_arrow", "MobileDownArrowGFX", 1, 1, ONE_BIT},
    {"menu", "mobile_menu", "MobileMenuGFX", 13, 13},
    {"phoneTiles", "phone_tiles", "MobilePhoneTilesGFX", 17, 2},
    {"mysteryGift", "mystery_gift/mystery_gift", "MysteryGiftGFX", 67, 16},
    {"cardTrade", "mystery_gift/card_trade", "CardTradeGFX", 64, 16},
    {"cardTradeSprite", "mystery_gift/card_sprite", "CardTradeSpriteGFX", 8, 4},
};

// Like a sheet's row, but measured in bytes, and the result is written raw. Of the flags in
// `form`, only PACKED has an effect here.
struct MobileMap {
  const char *key, *file, *label;
  int bytes;
  unsigned form = 0;
  int skipped = 0;
};
// A whole screen is 20 by 18 cells, or 360 bytes; the password screen's top and bottom, 140 and
// 220, add up to one. The border's tiles and attributes lie one after the other under a single
// label, hence the second row's skip of 384. For packed maps, `bytes` is the length after
// unpacking.
constexpr MobileMap MOBILE_MAPS[] = {
    {"passwordTop", "password_top", "PasswordTopTilemap", 140},
    {"passwordBottom", "password_bottom", "PasswordBottomTilemap", 220},
    {"passwordShift", "password_shift", "PasswordShiftTilemap", 140},
    {"passwordAttrmap", "password_attrmap", "MobilePasswordAttrmap", 360},
    {"centerTilemap", "mobile_center_tilemap", "ChooseMobileCenterTilemap", 360},
    {"centerAttrmap", "mobile_center_attrmap", "ChooseMobileCenterAttrmap", 360},
    {"velmoorTilemap", "velmoor_tilemap", "VelmoorTilemap", 360},
    {"velmoorAttrmap", "velmoor_attrmap", "VelmoorAttrmap", 360},
    {"dialpadTilemap", "dialpad_tilemap", "DialpadTilemap", 360},
    {"dialpadAttrmap", "dialpad_attrmap", "DialpadAttrmap", 360},
    {"haveWantMap", "havewant_map", "HaveWantMap", 1136},
    {"newsAttrmap", "kirvane_news_attrmap", "KirvaneNewsTileAttrmap", 1128},
    {"splashTilemap", "mobile_splash_tilemap", "MobileSystemSplashScreen_InitGFX.Tilemap", 360},
    {"splashAttrmap", "mobile_splash_attrmap", "MobileSystemSplashScreen_InitGFX.Attrmap", 360},
    {"zippetBorderTilemap", "zippet_border_tilemap", "ZippetBorderMobileTilemapAttrmap", 384},
    {"zippetBorderAttrmap", "zippet_border_attrmap", "ZippetBorderMobileTilemapAttrmap", 384, 0, 384},
    {"tradeTilemap", "mobile_trade_tilemap", "MobileTradeTilemapLZ", 1024, PACKED},
    {"tradeAttrmap", "mobile_trade_attrmap", "MobileTradeAttrmapLZ", 1024, PACKED},
};

// `colors` counts single colours, not palettes: 32 are eight palettes of four.
struct MobileColors {
  const char *key, *label;
  int colors;
};
constexpr MobileColors MOBILE_PALETTES[] = {
    {"splash", "MobileSplashScreenPalettes", 32},
    {"password", "MobilePasswordPalettes", 32},
    {"kirvaneNews", "KirvaneNewsPalettes", 32},
    {"zippetBorderOB", "ZippetBorderMobileOBPalettes", 32},
    {"zippetBorderBG", "ZippetBorderMobileBGPalettes", 4},
    {"tradeBG", "MobileTradeBGPalettes", 32},
    {"tradeOB1", "MobileTradeOB1Palettes", 32},
    {"tradeOB2", "MobileTradeOB2Palettes", 32},
    {"tradeLights", "MobileTradeLightsPalettes", 16},
    {"adapters", "MobileAdapterPalettes", 8},
    {"unusedPulses", "UnusedMobilePulsePalettes", 8},
};

// The record repeats the row's tile count and width, so the reader of the module can cut up the
// picture without this table.
Table copyMobileSheet(const RomExtractorGen2& in, const MobileSheet& row) {
  const Sheet sheet{formatText("mobile/%s.png", row.file), row.wide, row.tiles, row.form};
  return Table::make({{"path"_n, copySheet(in, in.symbol(row.label) + row.skipped, sheet)},
                      {"tiles"_n, row.tiles},
                      {"tilesWide"_n, row.wide}});
}

Table copyMobileMap(const RomExtractorGen2& in, const MobileMap& row) {
  // The skip is applied to the stored data, before any unpacking.
  const RomPlace at = in.symbol(row.label) + row.skipped;
  // Declared out here because `cells` may be a view of it, and it has to live until the file is
  // written.
  Bytes unpacked;
  // Brings the unpacked data to exactly the row's length, cutting a longer result and filling a
  // shorter one with zeros, so that the file agrees with the `bytes` entry.
  if (row.form & PACKED) (unpacked = in.decompress(at)).resize(row.bytes);
  const ByteView cells = row.form & PACKED ? unpacked : in.bytes(at, row.bytes);
  return Table::make({{"path"_n, in.writeRaw(formatText("mobile/%s.bin", row.file), cells)}, {"bytes"_n, row.bytes}});
}

}  // namespace

// It counts as no stage, but has a caption of its own.
void extractMobileGfx(const RomExtractorGen2& in) {
  // Sheets and maps count as steps, 36 + 18 = 54. The palettes do not, so new rows in either of
  // the first two tables are counted by themselves.
  constexpr int STEPS = std::size(MOBILE_SHEETS) + std::size(MOBILE_MAPS);
  in.trace("mobile graphics");
  // Shared by both calls of `copyRows`: the maps carry on from where the sheets stopped instead of
  // starting again at 1.
  int step = 0;
  // Works for both tables, since their rows each have a `key` and a `label`; `copy` is the
  // function that turns one row into its record.
  const auto copyRows = [&](const char* kind, const auto& rows, auto copy) {
    Table records = Table::make();
    for (const auto& row : rows) {
      // Comes before the test for the symbol, so rows that the edition lacks still advance the
      // progress and the last row reaches the full count.
      in.tick("Mobile graphics", ++step, STEPS);
      // A missing symbol leaves no entry under the key. A symbol that exists is copied inside
      // `ifReadable`, with a text such as "mobile sheet card" to tell which row it was.
      if (in.hasSymbol(row.label))
        records.set(Value(row.key),
                    in.ifReadable(formatText("mobile %s %s", kind, row.key), [&] { return copy(in, row); }));
    }
    return records;
  };
  // `colorBlocks` is the table under "palettes" within `out`. It is created here and filled
  // further down, so it must stay tied to `out` until the module is written.
  Table out = moduleFrom("ROM:mobile/*.asm + engine/link/mystery_gift.asm"), colorBlocks = out.ensure("palettes"_n);
  out.set("sheets"_n, copyRows("sheet", MOBILE_SHEETS, copyMobileSheet));
  out.set("maps"_n, copyRows("map", MOBILE_MAPS, copyMobileMap));
  // Palettes go straight into the module as colours and have no file of their own.
  for (const MobileColors& row : MOBILE_PALETTES)
    if (in.hasSymbol(row.label)) colorBlocks.set(Value(row.key), colors(in, in.symbol(row.label), row.colors));
  // Has to come last, after the palettes have been added.
  in.write("mobile_gfx", out);
}

}  // namespace kirvane::gen2::stages
