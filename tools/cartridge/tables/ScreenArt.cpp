// The pictures of screens and effects: which table each goes into, and how it is stored there.
#include "PictureFormats.h"
#include "TileStock.h"

namespace kirvane::cartridge {
namespace {

// By columns, the tiles of a picture are stored from top to bottom first. The order within a tile
// is not meant.
enum class Storage { twoBit, twoBitByColumns, oneBit };

// Width and height are in pixels, and a tile is 8 by 8: the font's 128 by 64 are 16 by 8 tiles,
// 128 in all.
struct Sheet {
  const char* table;
  const char* picture;
  int width, height;
  // Most sheets are stored in this way, so the list names a storage only where it differs.
  Storage storage = Storage::twoBit;
};

// Each table here holds one picture and nothing else. Tables made of several pictures, or of a map
// with its tiles, have functions of their own below.
constexpr Sheet SHEETS[] = {
    {tables::FONT, "fonts/font", 128, 64, Storage::oneBit},
    {tables::FLOWER_TILE_1, "tilesets/flower1", 8, 8},
    {tables::FLOWER_TILE_2, "tilesets/flower2", 8, 8},
    {tables::FLOWER_TILE_3, "tilesets/flower3", 8, 8},
    {tables::SPINNER_TILES, "tilesets/spinners", 32, 8},
    {tables::BALL_TILES, "battle/balls", 32, 8},
    {tables::BATTLE_STATUS_TILES, "battle/font_battle_extra", 120, 16},
    {tables::BATTLE_HUD_1, "battle/battle_hud_1", 24, 8, Storage::oneBit},
    {tables::BATTLE_HUD_2, "battle/battle_hud_2", 24, 8, Storage::oneBit},
    {tables::BATTLE_HUD_3, "battle/battle_hud_3", 24, 8, Storage::oneBit},
    {tables::TRAINER_INFO_TILES, "trainer_card/trainer_info", 24, 24},
    {tables::LEADERS_AND_BADGES, "trainer_card/badges", 16, 256},
    {tables::BADGE_NUMBERS, "trainer_card/badge_numbers", 16, 32},
    {tables::CIRCLE_TILE, "trainer_card/circle_tile", 8, 8},
    {tables::TITLE_EDITION, "title/oxa_version", 80, 8, Storage::oneBit},
    {tables::TITLE_PLAYER, "title/player", 40, 56},
    {tables::COPYRIGHT_LINE, "title/copyright", 152, 8},
    {tables::FALLING_STAR, "intro/falling_star", 8, 8},
    {tables::INTRO_FRONT_1, "intro/oxa_brannik_1", 48, 48, Storage::twoBitByColumns},
    {tables::INTRO_FRONT_2, "intro/oxa_brannik_2", 48, 48, Storage::twoBitByColumns},
    {tables::INTRO_FRONT_3, "intro/oxa_brannik_3", 48, 48, Storage::twoBitByColumns},
    {tables::SLOT_TILES_1, "slots/oxa_slots_1", 128, 24},
    {tables::SLOT_TILES_2, "slots/oxa_slots_2", 32, 48},
    {tables::EXCLAMATION_EMOTE, "emotes/exclamation", 16, 16},
    {tables::QUESTION_EMOTE, "emotes/question", 16, 16},
    {tables::SMILE_EMOTE, "emotes/smile", 16, 16},
    {tables::TRADE_BALL_TILES, "trade/ball", 16, 16},
    {tables::TRADE_BUBBLE, "trade/bubble", 16, 32},
    {tables::LEDGE_SHADOW, "fx/shadow", 8, 8, Storage::oneBit},
    {tables::FISHING_ROD, "fx/fishing_rod", 8, 24},
    {tables::FISHING_SIDE, "fx/oxa_fish_side", 16, 8},
    {tables::FISHING_FRONT, "fx/oxa_fish_front", 16, 8},
    {tables::FISHING_BACK, "fx/oxa_fish_back", 16, 8},
    {tables::HEALING_MACHINE, "fx/heal_machine", 8, 16},
    {tables::SMOKE_PUFF, "fx/smoke", 8, 8},
    {tables::BATTLE_TRANSITION, "fx/battle_transition", 8, 8},
    {tables::CATALOGUE_TILES, "fx/voskdex", 24, 48},
    {tables::THE_END, "credits/the_end", 40, 16, Storage::twoBitByColumns},
    {tables::WORLD_MAP_TILES, "townmap/tiles", 32, 32},
    {tables::TOWN_MAP_CURSOR, "townmap/cursor", 16, 16, Storage::oneBit},
};

// Unlike the sheets above, these give no size.
constexpr std::pair<const char*, const char*> COMPRESSED[] = {
    {tables::GHOST_PICTURE, "battle/front/ghost"},    {tables::PLAYER_BACK_PICTURE, "battle/oxab"},
    {tables::OLD_MAN_BACK_PICTURE, "battle/oldmanb"}, {tables::PLAYER_FRONT_PICTURE, "trainer_card/oxa"},
    {tables::SHRINKING_PICTURE_1, "intro/shrink1"},   {tables::SHRINKING_PICTURE_2, "intro/shrink2"},
};

void writeSheet(Build& build, const Sheet& sheet) {
  const Picture* picture = build.picture(sheet.picture, sheet.width, sheet.height);
  // Without the picture the table is still put down, blank, so that its label exists for whatever
  // refers to it.
  if (!picture) return build.putBlank(sheet.table);
  if (sheet.storage == Storage::oneBit) return build.putTiles(sheet.table, oneBitTiles(*picture));
  // Only the two storages with two bits get this far, so whatever is not twoBit is by columns.
  TileOrder order = sheet.storage == Storage::twoBit ? TileOrder::rows : TileOrder::columns;
  build.putTiles(sheet.table, twoBitTiles(*picture, order));
}

// An import knows the last digit of the third edition's years by its place between these two tables.
void writeMakerNameAndTextBox(Build& build) {
  Bytes name = tilesOrBlank(build, "title/harbek_inc", 72, 8);
  // The digit becomes the tenth tile, directly behind the nine of the 72 pixels wide name. In the
  // other editions the text box follows the ninth.
  if (build.isThirdEdition()) {
    const Bytes digit = tilesOrBlank(build, "title/last_digit", 8, 8);
    name.insert(name.end(), digit.begin(), digit.end());
  }
  const Bytes box = tilesOrBlank(build, "fonts/font_extra", 128, 16);
  // One bank is asked for with room for both. Put down separately, the two tables could end up
  // apart, and the distance between them would mean nothing.
  Bank& bank = build.pictureBank(name.size() + box.size());
  bank.table(tables::MAKER_NAME).bytes(name).table(tables::TEXT_BOX_TILES).bytes(box);
}

void writeMakerIntro(Build& build) {
  // Thirteen tiles of lettering, then the six of the logo, in a single table. Neither part has a
  // label of its own, so the order and the sizes must stay.
  Bytes tiles = tilesOrBlank(build, "intro/harbek_presents", 104, 8);
  Bytes logo = tilesOrBlank(build, "intro/harbek_logo", 16, 24);
  tiles.insert(tiles.end(), logo.begin(), logo.end());
  build.putTiles(tables::MAKER_INTRO_TILES, tiles);
}

void writeIntroPoses(Build& build) {
  // The run starts at tile 0 and has 96 tiles. Each pose covers 7 by 7 = 49, so three of them, 147
  // in all, fit only because equal tiles are stored once.
  constexpr TileStock::Run TILES{0, 96};
  TileStock stock(build, {TILES});
  int pose = 1;
  for (auto table : {tables::INTRO_BACK_TILEMAP_1, tables::INTRO_BACK_TILEMAP_2, tables::INTRO_BACK_TILEMAP_3}) {
    // The tables and the pictures are numbered alike, so the order of the list above decides which
    // pose goes where.
    stock.putMap(table, "intro/shadrel_" + std::to_string(pose++), 56, 56);
  }
  // The tiles can be written only after the last map, since each map may add some to the stock.
  build.putTiles(tables::INTRO_BACK_TILES, stock.tiles(TILES));
}

// The five pieces of the cable follow the tiles of the two plates.
void writeTradePlates(Build& build) {
  // The run starts at tile 0x31 and has 44 tiles. The plates cover 48 and 36 places, 84 together,
  // so they too depend on sharing equal tiles.
  constexpr TileStock::Run TILES{0x31, 44};
  TileStock stock(build, {TILES});
  stock.putMap(tables::TRADE_HANDHELD_TILEMAP, "trade/game_boy", 48, 64);
  stock.putMap(tables::TRADE_CABLE_TILEMAP, "trade/open_cable", 96, 24);
  // The cable gets no map here, so its tiles do not go through the stock and are added behind it
  // as they are.
  Bytes tiles = stock.tiles(TILES), cable = tilesOrBlank(build, "trade/cable", 40, 8);
  tiles.insert(tiles.end(), cable.begin(), cable.end());
  build.putTiles(tables::TRADE_TILES, tiles);
}

}  // namespace

void writeScreenArt(Build& build) {
  for (const Sheet& sheet : SHEETS) writeSheet(build, sheet);
  writeMakerNameAndTextBox(build);
  // The third edition's is a map over the tiles of its title.
  if (!build.isThirdEdition()) writeSheet(build, {tables::TITLE_LOGO, "title/kirvane_logo", 128, 56});
  // The size a putCompressed call returns is of no use here, whereas the species store it.
  for (auto [table, picture] : COMPRESSED) build.putCompressed(table, picture);
  // An import lays these two tiles over the first two of the text box's sheet.
  build.cartridge.share(tables::CATALOGUE_FRAME_TILES, tables::TEXT_BOX_TILES);
  writeMakerIntro(build);
  writeIntroPoses(build);
  writeTradePlates(build);
}

}  // namespace kirvane::cartridge
