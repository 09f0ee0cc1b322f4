// The cartridge stores these sheets with tiles left out, shared or turned round. The screens get them whole.
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

// The reels' symbols are objects of 8 x 16, and the first has its bits the wrong way round.
Bytes restoreReelSymbols(Bytes stored) {
  constexpr int SYMBOL_BYTES = 4 * TILE_BYTES;
  const int length = count(stored);
  stored.resize((length + SYMBOL_BYTES - 1) / SYMBOL_BYTES * SYMBOL_BYTES);
  Bytes symbols = ImageWriter::deinterleave(stored, 16);
  for (int at = 0; at < std::min(length, SYMBOL_BYTES); at++) symbols[at] ^= 0xFF;
  return symbols;
}

// Seven poses of three by two tall objects, and an egg below them.
PixelData composeSlotsActors(ByteView stored) {
  struct Pose {
    int top, bottom;  // the first tile of each row
    bool symmetric = false;
  };
  constexpr Pose POSES[] = {{0x00, 0x04, true}, {0x08, 0x0C, true}, {0x10, 0x16}, {0x10, 0x1C},
                            {0x10, 0x22},       {0x10, 0x28},       {0x2E, 0x34}};
  constexpr int EGG = 0x3A;
  const TileSet tiles(stored, Backdrop::transparent);
  PixelData sheet = ImageWriter::blank(24, 240, ImageWriter::CLEAR);
  int y = 0;
  const auto draw = [&](int tile, int column, Mirror mirror = Mirror::no) {
    if (tiles.has(tile + 1)) tiles.drawTall(sheet, tile, 8 * column, y, mirror);
  };
  for (const Pose& pose : POSES)
    for (const int first : {pose.top, pose.bottom}) {
      draw(first, 0);
      draw(first + 2, 1);
      pose.symmetric ? draw(first, 2, Mirror::yes) : draw(first + 4, 2);
      y += 16;
    }
  draw(EGG, 0);
  return sheet;
}

// The third tile of each of the first eight rows is empty, and not stored.
Bytes expandCardFlip2(ByteView stored) {
  constexpr int SHORT_ROWS = 8, ROWS = 20;
  Bytes sheet;
  for (int row = 0; row < SHORT_ROWS; row++) overlayTiles(sheet, 3 * row, stored, 2, 2 * row);
  overlayTiles(sheet, 3 * SHORT_ROWS, stored, 3 * (ROWS - SHORT_ROWS), 2 * SHORT_ROWS);
  return sheet;
}

}  // namespace

Table slotsGfx(const RomExtractorGen2& in) {
  Table slots = Table::make({{"sheet1"_n, copySheet(in, "Slots1LZ", {"slots/orvo_slots_1.png", 2, 38, PACKED})}});
  if (in.hasSymbol("Slots2LZ"))
    slots.set("sheet2"_n, writeSheet(in, restoreReelSymbols(in.decompressLz3Symbol("Slots2LZ")),
                                     {"slots/orvo_slots_2.png", 2, 64}));
  if (in.hasSymbol("Slots3LZ")) {
    const PixelData actors = composeSlotsActors(in.decompressLz3Symbol("Slots3LZ"));
    slots.set("sheet3"_n, in.save(actors, "slots/orvo_slots_3.png"));
    in.save(actors, "slots/orvo_slots_actors.png");
  }
  if (in.hasSymbol("SlotsTilemap"))
    slots.set("tilemap"_n, in.writeRaw("slots/orvo_slots.tilemap", in.table("SlotsTilemap", SCREEN_COLUMNS * 12)));
  return slots;
}

Table cardFlipGfx(const RomExtractorGen2& in) {
  Table cards = Table::make();
  copyArt(in, cards,
          {{"sheet1"_n, "CardFlipLZ01", {"card_flip/card_flip_1.png", SHEET_TILES, 64, PACKED}},
           {"sheet3"_n, "CardFlipLZ03", {"card_flip/card_flip_3.png", 1, 7, PACKED}, Art::optional},
           {"on"_n, "CardFlipOnButtonGFX", {"card_flip/on.png"}, Art::optional},
           {"off"_n, "CardFlipOffButtonGFX", {"card_flip/off.png"}, Art::optional}});
  if (in.hasSymbol("CardFlipLZ02"))
    cards.set("sheet2"_n, writeSheet(in, expandCardFlip2(in.decompressLz3Symbol("CardFlipLZ02")),
                                     {"card_flip/card_flip_2.png", 3, 60}));
  if (in.hasSymbol("CardFlipTilemap"))
    cards.set("tilemap"_n, in.writeRaw("card_flip/card_flip.tilemap", in.table("CardFlipTilemap", 11 * 12)));
  return cards;
}

}  // namespace kirvane::gen2::stages
