/*
 * Extracts the interface artwork of a cartridge as pictures and writes the module "field".
 * extractField runs the parts in a fixed order and hands one Steps counter to those that count
 * their own progress. The trade table that extractTradeArt returns is carried along until
 * fieldModule puts it into the record, which is written last. Sheets that only some editions have
 * go through calls that take no Steps.
 */
#include "base/Merge.h"
#include "import/stages/FieldArt.h"

namespace kirvane::stages {

namespace {

// Announced to Steps before any picture is written. A picture that is added with a step of its own
// has to raise it: the slot machine takes 3 of these steps and the intro art 14.
constexpr int FIELD_STEPS = 51;

// A symbol of the reels is two blocks of 16 x 8, which may lie anywhere on the sheet.
PixelData slotSymbols(const RomExtractor& in) {
  const PixelData sheet = in.sheet(tables::SLOT_TILES_2, 32, 48, Backdrop::transparent);
  const manifest::SlotSymbols known = in.manifest().field().slotSymbols();
  const auto order = known.order();
  PixelData symbols(16 * count(order), 16);
  for (int at = 0; at < count(order); at++) {
    const int tiles = known.tiles(order[at]);
    // The high byte is the upper block and the low byte the lower one, both as tile numbers on a
    // sheet four tiles wide. 0x0406 takes its top from (0, 8) and its bottom from (16, 8). A block
    // also covers the tile to its right, so its number must not lie in the last column.
    for (const auto& [tile, y] : {std::pair{tiles >> 8, 0}, std::pair{tiles & 0xFF, 8}})
      ImageWriter::blit(symbols, sheet, 16 * at, y, {tile % 4 * 8, tile / 4 * 8, 16, 8});
  }
  return symbols;
}

void writeSlotMachine(const RomExtractor& in, Steps& steps) {
  // A sheet of 128 x 24 has room for 48 tiles, but 37 are stored. Reading all 48 would take in
  // whatever bytes come after them.
  constexpr int STORED_BYTES = 37 * ImageWriter::TILE_BYTES;
  in.save(in.shortSheet(in.symbol(tables::SLOT_TILES_1), STORED_BYTES, 128, 24), "slots/oxa_slots_1.png");
  steps.step();
  in.raw2bpp(tables::SLOT_TILES_2, 32, 48, "slots/oxa_slots_2.png");
  steps.step();
  in.save(slotSymbols(in), "slots/symbols.png");
  steps.step();
}

// Puts the bubbles side by side in the order of the manifest's list. A name without a key here is
// left out, which moves the later ones 16 pixels to the left.
PixelData emotes(const RomExtractor& in) {
  const std::map<std::string, const char*> keyOf = {{"EXCLAMATION_BUBBLE", tables::EXCLAMATION_EMOTE},
                                                    {"QUESTION_BUBBLE", tables::QUESTION_EMOTE},
                                                    {"SMILE_BUBBLE", tables::SMILE_EMOTE},
                                                    {"SKULL_BUBBLE", tables::SKULL_EMOTE},
                                                    {"HEART_BUBBLE", tables::HEART_EMOTE},
                                                    {"BOLT_BUBBLE", tables::BOLT_EMOTE},
                                                    {"ZZZ_BUBBLE", tables::SLEEP_EMOTE},
                                                    {"FISH_BUBBLE", tables::FISH_EMOTE}};
  std::vector<const char*> keys;
  for (const std::string& bubble : in.manifest().field().bubbles())
    if (keyOf.contains(bubble)) keys.push_back(keyOf.at(bubble));
  // A manifest without a known bubble still gets a picture of 48 x 16 instead of one with no
  // width.
  if (keys.empty()) keys = {tables::EXCLAMATION_EMOTE, tables::QUESTION_EMOTE, tables::SMILE_EMOTE};
  PixelData sheet(16 * count(keys), 16);
  for (int at = 0; at < count(keys); at++)
    ImageWriter::blit(sheet, in.sheet(keys[at], 16, 16, Backdrop::transparent), 16 * at, 0);
  return sheet;
}

// The tree that falls apart when it is cut is the one that stands on the maps.
PixelData cutTree(const RomExtractor& in) {
  const auto order = in.manifest().constants().tilesetOrder();
  // A name that is not found gives count(order), which the next line rejects before it can lead to
  // a header behind the last one.
  const int number = static_cast<int>(std::ranges::find(order, "OVERWORLD") - order.begin());
  require(number < count(order), "OVERWORLD tileset not found in tilesetOrder");
  const ByteView header =
      in.rom().bytes(in.symbol(tables::TILESET_HEADERS) + number * TILESET_HEADER_BYTES, TILESET_HEADER_BYTES);
  Bytes tiles;
  // Upper left, upper right, lower left, lower right: the order in which decode2bpp lays out a
  // picture two tiles wide.
  for (const int tile : {0x2D, 0x2E, 0x3D, 0x3E}) {
    // Byte 0 of the header is the bank of the tileset's tiles, and the word at byte 3 is their
    // address in it.
    const ByteView stored =
        in.rom().bytes({header[0], word(header, 3) + tile * ImageWriter::TILE_BYTES}, ImageWriter::TILE_BYTES);
    tiles.insert(tiles.end(), stored.begin(), stored.end());
  }
  return ImageWriter::decode2bpp(tiles, 16, 16, Backdrop::transparent);
}

void writeEffectsAndMarks(const RomExtractor& in, Steps& steps) {
  writeSheets(in, steps,
              {
                  {tables::LEDGE_SHADOW, 8, 8, "fx/shadow.png", Backdrop::transparent, 1},
                  {tables::FISHING_ROD, 8, 24, "fx/fishing_rod.png", Backdrop::transparent},
                  {tables::FISHING_SIDE, 16, 8, "fx/oxa_fish_side.png", Backdrop::transparent},
                  {tables::FISHING_FRONT, 16, 8, "fx/oxa_fish_front.png", Backdrop::transparent},
                  {tables::FISHING_BACK, 16, 8, "fx/oxa_fish_back.png", Backdrop::transparent},
                  {tables::HEALING_MACHINE, 8, 16, "fx/heal_machine.png", Backdrop::transparent},
                  {tables::SMOKE_PUFF, 8, 8, "fx/smoke.png", Backdrop::transparent},
                  {tables::BATTLE_TRANSITION, 8, 8, "fx/battle_transition.png", Backdrop::opaque},
                  {tables::CATALOGUE_TILES, 24, 48, "fx/voskdex.png", Backdrop::opaque},
                  {tables::BATTLE_STATUS_TILES, 120, 16, "battle/font_battle_extra.png", Backdrop::transparent},
                  {tables::BATTLE_HUD_1, 24, 8, "battle/battle_hud_1.png", Backdrop::transparent, 1},
                  {tables::BATTLE_HUD_2, 24, 8, "battle/battle_hud_2.png", Backdrop::transparent, 1},
                  {tables::BATTLE_HUD_3, 24, 8, "battle/battle_hud_3.png", Backdrop::transparent, 1},
                  {tables::WORLD_MAP_TILES, 32, 32, "townmap/tiles.png", Backdrop::opaque},
                  {tables::TOWN_MAP_CURSOR, 16, 16, "townmap/cursor.png", Backdrop::transparent, 1},
              });
  in.save(cutTree(in), "fx/cut_tree.png");
  steps.step();
  // The tiles are stored column by column and have to be put into rows before they are decoded. At
  // four pixels to a byte, 40 x 16 pixels are 160 bytes, or 5 by 2 tiles.
  const Bytes theEnd = ImageWriter::columnsToRows(in.table(tables::THE_END, 40 * 16 / 4), 5, 2);
  in.save(ImageWriter::decode2bpp(theEnd, 40, 16), "credits/the_end.png");
  steps.step();
}

Table fieldModule(const RomExtractor& in, const Table& tradeArt) {
  const manifest::Field copy(Merge::deepCopy(in.manifest().field().fields()));
  const manifest::TrashCans cans = copy.trashCans();
  // This relies on tables sharing their contents: setting the key through a temporary changes the
  // record inside the copy. Without the deep copy above, the manifest itself would be changed.
  Table(cans.fields()).set("adjacent"_n, withNumberKeys(cans.adjacent()));
  Table field = copy.fields();
  field.set("tradeArt"_n, tradeArt);
  field.set("source"_n, "canonical Kirvane Oxa ROM + bundled port metadata");
  return field;
}

}  // namespace

void extractField(const RomExtractor& in) {
  Steps steps(in, FIELD_STEPS);
  extractTitleArt(in, steps);
  extractIntroArt(in, steps);
  writeSlotMachine(in, steps);
  in.save(emotes(in), "emotes.png");
  steps.step();
  const Table tradeArt = extractTradeArt(in);
  steps.step();

  // Neither these sheets nor the two calls after them take a step, so the total is the same for an
  // edition that lacks them.
  writeSheetsPresent(in, {
                             {tables::MINIGAME_TILES_1, 40, 104, "minigame/surf_1a.png", Backdrop::opaque},
                             {tables::MINIGAME_TILES_2, 128, 128, "minigame/surf_1b.png", Backdrop::transparent},
                             {tables::MINIGAME_TILES_3, 96, 96, "minigame/surf_1c.png", Backdrop::transparent},
                         });
  extractSurfingBramblitTitleArt(in);
  extractBramblitPortraits(in);

  writeEffectsAndMarks(in, steps);
  in.write("field", fieldModule(in, tradeArt));
  steps.finish();
}

}  // namespace kirvane::stages
