/*
 * Turns the battle animations into the "battle_anims" module and saves their tile pictures. One
 * reader object does it in a fixed order, from the smallest parts up to the scripts. On the way it
 * notes how many tiles a frame block needs, then a subanimation, and finally compares that with
 * the tile set a script picks. Tile sets that name the same picture are merged into one atlas
 * before it is saved.
 */
#include "import/stages/AnimationScript.h"

namespace kirvane::stages {

namespace {

constexpr int TILE_SETS = 3;
constexpr const char* TILE_SET_KEYS[TILE_SETS] = {tables::ANIMATION_TILES_0, tables::ANIMATION_TILES_1,
                                                  tables::ANIMATION_TILES_2};
constexpr uint8_t SECOND_PALETTE = 0x10, FLIP_X = 0x20, FLIP_Y = 0x40, BEHIND = 0x80;

// Scripts play subanimations, which put frame blocks at base coordinates; frame blocks are made of a tile set's tiles.
// Each table is checked against those before it.
class AnimationReader {
 public:
  // Members are initialised in the order of their declaration, so known_ and moves_ have to stay
  // declared ahead of steps_, whose total is worked out from them.
  explicit AnimationReader(const RomExtractor& in)
      : in_(in),
        known_(in.manifest().battleAnimations()),
        moves_(in.manifest().constants().moveOrder()),
        steps_(in, known_.baseCoordCount() + known_.frameBlockCount() + known_.subanimCount() + TILE_SETS +
                       count(moves_) + count(known_.miscAnimations())) {
    // The other animations are numbered right after the moves, so a wrong move count would give
    // them the wrong scripts.
    require(known_.moveCount() == count(moves_), "battle animation move count does not match constants");
  }

  // The order of the entries matters, and braces keep it: subanimations need the frame blocks'
  // tile counts, and scripts need those of the subanimations and of the tile sets.
  Table read() {
    return Table::make({
        {"baseCoords"_n, numbered(known_.baseCoordCount(), &AnimationReader::baseCoord)},
        {"frameBlocks"_n, numbered(known_.frameBlockCount(), &AnimationReader::frameBlock)},
        {"subanims"_n, numbered(known_.subanimCount(), &AnimationReader::subanimation)},
        {"tilesheets"_n, tileSheets()},
        {"moveAnims"_n, scripts()},
    });
  }

 private:
  // One picture file, the place its tiles come from, and the largest tile count among the sets
  // that use it.
  struct Atlas {
    manifest::AnimationSheet sheet;
    RomPlace at;
    int tiles = 0;
  };

  // Calls the reader for 0 up to total - 1 and keys the records by those numbers. The rising order
  // also lets the readers add their tile needs at the matching index.
  Table numbered(int total, Table (AnimationReader::*one)(int)) {
    Table records = Table::make();
    for (int number = 0; number < total; number++) {
      records.set(number, (this->*one)(number));
      steps_.step();
    }
    return records;
  }

  RomCursor follow(const char* pointers, int number) const {
    return {in_.rom(), in_.rom().pointer(in_.symbol(pointers), number)};
  }

  Table baseCoord(int number) {
    const ByteView row = in_.rom().bytes(in_.symbol(tables::BASE_COORDS) + 2 * number, 2);
    return Table::make({{"y"_n, row[0]}, {"x"_n, row[1]}});
  }

  Table frameBlock(int number) {
    RomCursor cursor = follow(tables::FRAME_BLOCK_POINTERS, number);
    Table tiles = Table::make();
    // The reference stays valid because nothing else is added to the vector during this call. A
    // block without tiles keeps a need of 0.
    int& needs = blockNeeds_.emplace_back();
    for (int left = cursor.byte(); left > 0; left--) {
      const ByteView tile = cursor.bytes(4);
      // Tiles count from 0, so a block that uses tiles 3, 17 and 5 needs a set of 18.
      needs = std::max(needs, tile[2] + 1);
      tiles.append(Table::make({
          {"y"_n, tile[0]},
          {"x"_n, tile[1]},
          {"tile"_n, tile[2]},
          {"xflip"_n, (tile[3] & FLIP_X) != 0},
          {"yflip"_n, (tile[3] & FLIP_Y) != 0},
          {"prio"_n, trueOrAbsent(tile[3] & BEHIND)},
          {"pal1"_n, trueOrAbsent(tile[3] & SECOND_PALETTE)},
      }));
    }
    return tiles;
  }

  Table subanimation(int number) {
    const std::string which = formatText("subanimation %d", number);
    const auto types = known_.subanimTypes();
    RomCursor cursor = follow(tables::SUBANIMATION_POINTERS, number);
    // The upper three bits are the type and the lower five the number of entries: 0x43 is type 2
    // with 3 entries.
    const int head = cursor.byte(), type = head >> 5;
    require(type < count(types), which + " has unknown type");
    Table blocks = Table::make();
    int& needs = subanimationNeeds_.emplace_back();
    for (int left = head & 0x1F; left > 0; left--) {
      const ByteView entry = cursor.bytes(3);
      // Has to come before the block's need is looked up, as the number indexes the vector
      // directly.
      require(entry[0] < blockNeeds_.size(), which + " has invalid frame block");
      require(entry[1] < known_.baseCoordCount(), which + " has invalid base coord");
      // A subanimation needs as many tiles as its most demanding block.
      needs = std::max(needs, blockNeeds_[entry[0]]);
      blocks.append(Table::make({{"block"_n, entry[0]}, {"coord"_n, entry[1]}, {"mode"_n, entry[2]}}));
    }
    return Table::make({{"type"_n, types[type]}, {"blocks"_n, blocks}});
  }

  Table tileSheets() {
    require(known_.tilesheets().size() == TILE_SETS, "expected three battle animation tilesheets");
    // All the sets are read before a picture is saved, since a later set may raise a shared
    // atlas's tile count.
    Table sheets = numbered(TILE_SETS, &AnimationReader::tileSheet);
    for (const auto& [path, atlas] : atlases_) {
      const int stored = atlas.tiles * ImageWriter::TILE_BYTES, width = atlas.sheet.width(),
                height = atlas.sheet.height();
      // Pixels take two bits, so a picture of 128 by 40 has room for 1280 bytes, or 80 tiles.
      require(stored <= width * height / 4, path + ": battle animation atlas is too large");
      require(path.starts_with(assetPath("")), "invalid generated asset path");
      ImageWriter::save(in_.cache(), in_.shortSheet(atlas.at, stored, width, height, Backdrop::transparent), path);
    }
    return sheets;
  }

  Table tileSheet(int number) {
    const std::string which = formatText("battle animation tilesheet %d", number);
    const manifest::AnimationSheet sheet = known_.tilesheets()[number];
    const RomPlace table = in_.symbol(tables::ANIMATION_TILE_SETS);
    const ByteView row = in_.rom().bytes(table + 4 * number, 4);
    // The row holds a tile count, an address and a padding byte, but no bank: the tiles are in the
    // table's own bank.
    const RomPlace at{table.bank, word(row, 1)};
    require(row[3] == 0xFF, which + " has invalid padding");
    require(at == in_.symbol(TILE_SET_KEYS[number]), which + " pointer differs");
    tileCounts_[number] = row[0];

    // An atlas already known by this path is left as it is, so the check below compares the new
    // address with the first one. Counts of 64 and 79 then leave an atlas of 79 tiles.
    Atlas& atlas = atlases_.try_emplace(sheet.path(), Atlas{sheet, at}).first->second;
    require(atlas.at == at, "shared battle animation atlas has two pointers");
    atlas.tiles = std::max(atlas.tiles, tileCounts_[number]);
    return Table::make({{"path"_n, sheet.path()},
                        {"width"_n, sheet.width()},
                        {"height"_n, sheet.height()},
                        {"tiles"_n, row[0]},
                        {"source"_n, sheet.source()}});
  }

  // The moves come first and the other animations after them, so a name's index is also its
  // script's number. With 165 moves, the first of the others is script 165.
  Table scripts() {
    std::vector<std::string> names = moves_;
    for (const std::string& name : known_.miscAnimations()) names.push_back(name);
    Table animations = Table::make();
    for (int number = 0; number < count(names); number++) {
      const auto script = readAnimationScript(in_, number);
      require(script.has_value(), names[number] + ": unterminated battle animation");
      Table rows = Table::make();
      for (const AnimationRow& row : *script) rows.append(scriptRow(names[number], row));
      animations.set(Value(names[number]),
                     Table::make({{"source"_n, rowSource(tables::ANIMATION_POINTERS, number)}, {"seq"_n, rows}}));
      steps_.step();
    }
    return animations;
  }

  Table scriptRow(const std::string& animation, const AnimationRow& row) const {
    Table record = row.subanimation ? subanimationRow(animation, row) : effectRow(animation, row);
    // Sounds are move numbers counted from 0, and a silent row gets no "sound" key at all.
    if (row.sound == AnimationRow::SILENT) return record;
    require(row.sound < moves_.size(), animation + ": unknown animation sound");
    record.set("sound"_n, moves_[row.sound]);
    return record;
  }

  Table effectRow(const std::string& animation, const AnimationRow& row) const {
    // The manifest keys its effects by the decimal number written as text.
    const Value effect = known_.specialEffects().get(Value(std::to_string(row.first)));
    require(!effect.absent(), animation + ": unknown special effect");
    return Table::make({{"effect"_n, effect}});
  }

  // The row's first byte packs the tile set in its upper two bits and the delay in the rest: 0x46
  // is set 1 with a delay of 6. Two bits can also say 3, for which there is no tile set.
  Table subanimationRow(const std::string& animation, const AnimationRow& row) const {
    require(row.delay() > 0, animation + ": zero animation delay");
    require(*row.subanimation < subanimationNeeds_.size(), animation + ": unknown subanimation");
    require(row.tileSet() < TILE_SETS, animation + ": unknown animation tileset");
    // The need is a count, so being equal to the set's size is still in range.
    require(subanimationNeeds_[*row.subanimation] <= tileCounts_[row.tileSet()],
            animation + ": animation tile is out of range");
    return Table::make({{"subanim"_n, *row.subanimation}, {"tileset"_n, row.tileSet()}, {"delay"_n, row.delay()}});
  }

  const RomExtractor& in_;
  manifest::BattleAnimations known_;
  std::vector<std::string> moves_;
  Steps steps_;
  std::vector<int> blockNeeds_, subanimationNeeds_;  // how many tiles a set must have for each
  // Filled by tileSheet and read by the scripts, which is why the sheets come first.
  int tileCounts_[TILE_SETS] = {};
  std::map<std::string, Atlas> atlases_;  // by path: tile sets may share a picture
};

}  // namespace

void extractBattleAnimations(const RomExtractor& in) {
  in.write("battle_anims", AnimationReader(in).read());
}

}  // namespace kirvane::stages
