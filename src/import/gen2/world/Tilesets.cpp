/*
 * Writes the "tilesets" and "roofs" modules with their pictures. A tileset's header row leads to
 * compressed tiles, blocks, collisions, a palette map and a program that animates tiles.
 * TileAnimations turns such a program into a list of named steps and collects the strips of frames
 * they use. One instance serves all the tilesets, so its strips are complete only after the last
 * one has been read. Roofs are a separate pass that shares no state with the tilesets.
 */
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int TILESET_ROW = 15, BLOCKS = 128, TILES_A_BANK = 96, SECOND_BANK_TILE = 128;
constexpr int TILE_ANIMATION_BANK = 0x3F, LONGEST_TILE_ANIMATION = 32;

// A step is a routine of the cartridge, known by its address. Those that only have a name come first.
enum class TileStep { plain, done, read, sway, down, up, write, whirlpool, tower, lava1, lava2 };
using NamedTileStep = std::pair<const char*, TileStep>;
// Names that an edition lacks are skipped when the address map is built, so this list may cover
// more than one edition's routines.
constexpr NamedTileStep TILE_STEPS[] = {
    {"WaitTileAnimation", TileStep::plain},
    {"StandingTileFrame", TileStep::plain},
    {"StandingTileFrame8", TileStep::plain},
    {"AnimateWaterTile", TileStep::plain},
    {"AnimateFlowerTile", TileStep::plain},
    {"AnimateWaterPalette", TileStep::plain},
    {"FlickeringCaveEntrancePalette", TileStep::plain},
    {"AnimateFountainTile", TileStep::plain},
    {"ForestTreeLeftAnimation", TileStep::plain},
    {"ForestTreeRightAnimation", TileStep::plain},
    {"ForestTreeLeftAnimation2", TileStep::plain},
    {"ForestTreeRightAnimation2", TileStep::plain},
    {"ScrollTileLeft", TileStep::plain},
    {"ScrollTileRight", TileStep::plain},
    {"DoneTileAnimation", TileStep::done},
    {"ReadTileToAnimBuffer", TileStep::read},
    {"ScrollTileRightLeft", TileStep::sway},
    {"ScrollTileDown", TileStep::down},
    {"ScrollTileUp", TileStep::up},
    {"WriteTileFromAnimBuffer", TileStep::write},
    {"AnimateWhirlpoolTile", TileStep::whirlpool},
    {"AnimateTowerPillarTile", TileStep::tower},
    {"AnimateLavaBubbleTile1", TileStep::lava1},
    {"AnimateLavaBubbleTile2", TileStep::lava2},
};

// The number of the tile at an address of the handheld's video memory.
Value videoTile(int address) {
  // Only 0x9000 to 0x97FF counts: 0x9140 is tile 20, while any other address gives an absent
  // value.
  return address >= 0x9000 && address < 0x9800 ? Value((address - 0x9000) / TILE_BYTES) : Value();
}

// Reads the programs that move tiles, and writes each strip of frames that they name once.
class TileAnimations {
 public:
  explicit TileAnimations(const RomExtractorGen2& in) : in_(in) {
    // A program stores only a routine's address, not its bank. Without the bank check, a routine
    // of another bank could be mistaken for one at the same address here. Where two names share an
    // address, the later one wins.
    for (const NamedTileStep& step : TILE_STEPS)
      if (in.hasSymbol(step.first) && in.symbol(step.first).bank == TILE_ANIMATION_BANK)
        byAddress_[in.symbol(step.first).address] = step;
  }
  const Table& strips() const { return strips_; }

  // Follows rows of four bytes, an argument word and then a routine's address, until the done
  // step. That step is part of the list and counts in the period. Address 0 means no animation; a
  // program without an end is traced and also gives nothing.
  Value readTilesetAnim(int address) {
    if (address == 0) return {};
    Table steps = Table::make();
    scroll_.reset();
    // The last byte of a row must still lie inside the bank's window, and 32 steps are the limit,
    // so data that is no program can't keep the loop running.
    for (RomPlace at{TILE_ANIMATION_BANK, address};
         steps.length() < LONGEST_TILE_ANIMATION && at.address + 3 < 2 * Rom::BANK_SIZE; at = at + 4) {
      const ByteView row = in_.bytes(at, 4);
      const auto known = byAddress_.find(word(row, 2));
      if (known == byAddress_.end()) {
        steps.append(Table::make({{"func"_n, formatText("unknown_%04x", word(row, 2))}}));
        // What an unknown routine does to the buffer can't be told, so a later write gets no
        // scroll unless a new read comes first.
        scroll_.reset();
        continue;
      }
      steps.append(describe(known->second, word(row, 0)));
      if (known->second.second == TileStep::done)
        return Table::make({{"period"_n, steps.length()}, {"frames"_n, steps}});
    }
    in_.trace(formatText("tile animation %04x: it has no end", address));
    return {};
  }

 private:
  struct Scroll {
    int h = 0, v = 0;
  };

  // Follows the tile in the buffer from its read to its write, where the net movement is recorded.
  // Read, down, down, up and write give h 0 and v 1. Movements without a read before them aren't
  // counted.
  Table describe(const NamedTileStep& named, int argument) {
    Table step = Table::make({{"func"_n, named.first}, {"tile"_n, videoTile(argument)}});
    switch (const TileStep kind = named.second) {
      case TileStep::read:
        scroll_ = Scroll();
        break;
      case TileStep::sway:
        if (scroll_) scroll_->h++;
        break;
      case TileStep::down:
      case TileStep::up:
        if (scroll_) scroll_->v += kind == TileStep::down ? 1 : -1;
        break;
      case TileStep::write:
        // A write outside the tile area records no scroll, but it still ends the tracking below.
        if (scroll_ && !videoTile(argument).absent())
          step.set("scroll"_n, Table::make({{"h"_n, scroll_->h}, {"v"_n, scroll_->v}}));
        scroll_.reset();
        break;
      case TileStep::whirlpool:
        addPointedStrip(step, "whirlpool", 4, argument);
        break;
      case TileStep::tower:
        addPointedStrip(step, "tower", 5, argument);
        break;
      case TileStep::lava1:
      case TileStep::lava2:
        // The tile is fixed for each of the two routines and replaces the one worked out from the
        // argument. Both use the same strip.
        step.set("tile"_n, kind == TileStep::lava1 ? 0x5B : 0x38);
        if (in_.hasSymbol("LavaBubbleTileFrames")) addStrip(step, "lava", 4, in_.symbol("LavaBubbleTileFrames"));
        break;
      default:
        break;
    }
    return step;
  }

  // The argument leads to two addresses: where the frames go, and where they are.
  void addPointedStrip(Table step, const char* kind, int frames, int argument) {
    // The first word at the argument is the place in video memory and the second the frames'
    // address, in this same bank. When the first isn't a tile, the step keeps no strip.
    const RomPlace pair{TILE_ANIMATION_BANK, argument};
    const Value tile = videoTile(in_.rom().word(pair));
    if (tile.absent()) return;
    step.set("tile"_n, tile);
    // The tile is part of the name, so tile 0x32 of a whirlpool gets "whirlpool_32" and other
    // tiles get strips of their own.
    addStrip(step, formatText("%s_%02x", kind, tile), frames, in_.rom().pointer(pair, 1));
  }

  void addStrip(const Table& step, const std::string& name, int frames, RomPlace at) {
    // An empty record means that the name is new. Later steps with that name reuse the first
    // picture, whatever address they bring.
    Table strip = strips_.ensure(Value(name));
    if (strip.empty())
      add(strip,
          {{"image"_n, copySheet(in_, at, {"tilesets/anim/" + name + ".png", 1, frames})}, {"frames"_n, frames}});
    add(step, {{"sheet"_n, strip.get("image"_n)}, {"frames"_n, frames}});
  }

  const RomExtractorGen2& in_;
  std::map<int, NamedTileStep> byAddress_;
  Table strips_ = Table::make();
  // Empty while no read is being followed, which differs from a movement of 0.
  std::optional<Scroll> scroll_;  // how far the tile in the cartridge's buffer has been moved
};

// The header holds far pointers to the tiles, blocks and collisions at bytes 0, 3 and 6, the
// animation's address at 9 and the palette map's at 13.
Table readTileset(const RomExtractorGen2& in, const Order::Entry& tileset, ByteView row, TileAnimations& animations) {
  const int tiles = in.thirdEdition() ? 256 : TILES_A_BANK;
  const Bytes stored = in.decompress(farPointer(row, 0));
  Bytes sheet;
  overlayTiles(sheet, 0, stored, TILES_A_BANK);
  // The stored tiles from 96 on go to 128 and up, so stored tile 100 becomes tile 132. These two
  // calls put nothing in 96 to 127.
  if (in.thirdEdition()) overlayTiles(sheet, SECOND_BANK_TILE, stored, TILES_A_BANK, TILES_A_BANK);
  const std::string file = "tilesets/" + fileStem(tileset.name, "tileset_") + ".png";
  // The header has no bank for the palette map; it comes from the extractor.
  const RomPlace palMap{in.palMapBank(), word(row, 13)};
  // The palette map is read at one byte for two tiles: a sheet of 96 tiles asks for 48 bytes.
  return Table::make({
      {"id"_n, tileset.name},
      {"generation"_n, 2},
      {"source"_n, rowSource("Tilesets", tileset.number)},
      {"header"_n, listOf(row)},
      {"image"_n, writeSheet(in, sheet, {file, SHEET_TILES, tiles})},
      {"imageWidth"_n, 8 * SHEET_TILES},
      {"imageHeight"_n, 8 * tiles / SHEET_TILES},
      {"tilesPerRow"_n, SHEET_TILES},
      {"blocks"_n, rowsOf(in.atMost(farPointer(row, 3), BLOCKS * 16), 16)},
      {"collision"_n, rowsOf(in.atMost(farPointer(row, 6), BLOCKS * 4), 4)},
      {"anim"_n, animations.readTilesetAnim(word(row, 9))},
      {"palMap"_n, placeRecord(palMap)},
      {"tilePalettes"_n, readPalMap(in.atMost(palMap, count(sheet) / TILE_BYTES / 2))},
  });
}

}  // namespace

void extractTilesets(const RomExtractorGen2& in) {
  in.manifest().require("tilesetOrder"_n);
  const RomPlace table = in.symbol("Tilesets");
  const Order order = in.manifest().tilesets();
  TileAnimations animations(in);
  Table out = Table::make();
  for (const Order::Entry& tileset : order.entries()) {
    out.set(Value(tileset.name), readTileset(in, tileset, in.row(table, tileset.number, TILESET_ROW), animations));
    in.tick(tileset.number, order.size());
  }
  // Both pictures are optional, so the flower's key has to be looked up after this call before its
  // frame numbers are added.
  copyArt(
      in, out,
      {{"waterFrames"_n, "AnimateWaterTile.WaterTileFrames", {"tilesets/water_frames.png", 1, 4}, Art::optional},
       {"flowerFrames"_n, "AnimateFlowerTile.FlowerTileFrames", {"tilesets/flower_frames.png", 1, 4}, Art::optional}});
  // The flower's frames for the grey and for the colour handheld take turns.
  if (!out.get("flowerFrames"_n).absent()) out.set("flowerCgbFrames"_n, Table::list({2, 4}));
  // Has to come after the loop, because reading the tilesets is what fills the strips.
  out.set("animFrames"_n, animations.strips());
  in.write("tilesets", out);
}

void extractRoofs(const RomExtractorGen2& in) {
  constexpr const char* ROOFS[] = {"FERNWICK", "ARDMOOR", "TUSKWELL", "SALTREACH", "MERRICK"};
  constexpr int ROOF_TILES = 9;
  const RomPlace tiles = in.symbol("Roofs"), choices = in.symbol("MapGroupRoofs");
  Table roofs = Table::make(), byGroup = Table::make();
  for (int index = 0; index < std::ssize(ROOFS); index++) {
    // A roof is a single row of nine tiles, and the roofs lie one behind the other.
    const Sheet sheet{"tilesets/roofs/" + lowerCase(ROOFS[index]) + ".png", ROOF_TILES, ROOF_TILES};
    roofs.set(Value(ROOFS[index]),
              Table::make({{"id"_n, ROOFS[index]},
                           {"index"_n, index},
                           {"image"_n, copySheet(in, tiles + index * ROOF_TILES * TILE_BYTES, sheet)}}));
  }
  // Groups count from 1 here, though the table has a byte for group 0. A number beyond the named
  // roofs means that the group gets no entry.
  for (int group = 1; group <= MAP_GROUPS; group++)
    if (const int index = in.byte(choices + group); index < std::ssize(ROOFS)) byGroup.set(group, ROOFS[index]);
  in.write("roofs", Table::make({{"generation"_n, 2}, {"roofs"_n, roofs}, {"mapGroupRoofs"_n, byGroup}}));
}

}  // namespace kirvane::gen2::stages
