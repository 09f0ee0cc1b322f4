/*
 * Builds the species table from ROM rows and manifest lists, and writes the pictures that go with
 * it. extractKirvane walks the manifest's species order and lets one SpeciesReader make a record
 * of each accepted id; fossil pictures, the other battle and trainer card pictures and the
 * finished table follow. Two numbers find the data: the dex number picks the base stats row, while
 * the 1-based place in the species order picks the name, evolutions, learnset and dex entry. The
 * reader is shared by all species because it remembers which picture files it has written.
 */
#include "base/text/Ascii.h"
#include "import/SpeciesNames.h"
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr int NAME_BYTES = 10, STATS_BYTES = 28;
constexpr uint8_t FAR_TEXT = 0x17;
// The values are the method bytes as the ROM stores them, so their order matters; NO_MORE ends a
// species' list.
enum Evolution { NO_MORE, BY_LEVEL, BY_ITEM, BY_TRADE };

// Names the offsets of one base stats row. The highest byte read is 26, the last of the machine
// flags, so the row must hold at least 27 bytes.
struct BaseStats {
  ByteView row;
  int dex() const { return row[0]; }
  Table stats() const {
    return Table::make(
        {{"hp"_n, row[1]}, {"attack"_n, row[2]}, {"defense"_n, row[3]}, {"speed"_n, row[4]}, {"special"_n, row[5]}});
  }
  int type(int which) const { return row[6 + which]; }
  int catchRate() const { return row[8]; }
  int baseExp() const { return row[9]; }
  // The high four bits: 0x55 gives 5. addPictures holds this against the size that the unpacked
  // front picture reports.
  int frontSize() const { return row[10] >> 4; }
  ByteView firstMoves() const { return row.subspan(15, 4); }
  int growth() const { return row[19]; }
  ByteView machineFlags() const { return row.subspan(20, 7); }
};

// Serves species and fossils alike; an id without an entry stops the import with that id in the
// message.
manifest::SpeciesAssets assetsOf(const RomExtractor& in, const std::string& id) {
  const Table assets = in.manifest().kirvaneAssets().table(Value(id));
  require(!assets.absent(), "ROM import metadata lacks the pictures of " + id);
  return manifest::SpeciesAssets(assets);
}

class SpeciesReader {
 public:
  explicit SpeciesReader(const RomExtractor& in) : in_(in) {}

  Table read(const std::string& id, int index) {
    // An id that is not in the list yields the list's size plus one, which the next check turns
    // down: with three entries a missing id gives 4.
    const int dex = static_cast<int>(std::ranges::find(dexOrder_, id) - dexOrder_.begin()) + 1;
    require(dex <= count(dexOrder_), "missing dex number for " + id);
    const BaseStats base = baseStats(id, dex);
    // Names have a fixed width and no gaps, and index starts at 1: index 3 begins 20 bytes into
    // the table.
    const ByteView name = in_.rom().bytes(in_.symbol(tables::SPECIES_NAMES) + (index - 1) * NAME_BYTES, NAME_BYTES);
    // One cursor serves both lists, since the learnset begins right after the byte that ends the
    // evolutions.
    RomCursor growing{in_.rom(), in_.rom().pointer(in_.symbol(tables::EVOLUTIONS_AND_LEARNSETS), index - 1)};
    // The entries of a braced list are evaluated from top to bottom, so evolutions moves the
    // cursor before learnset reads on. Swapping those two entries would decode each list as the
    // other. A growth number beyond the manifest's list becomes an empty value instead of an index
    // out of range.
    Table species = Table::make({
        {"id"_n, id},
        {"index"_n, index},
        {"dex"_n, dex},
        {"name"_n, Rom::decodeText(name, in_.charmap())},
        {"source"_n, rowSource(tables::BASE_STATS, dex)},
        {"types"_n, types(base)},
        {"baseStats"_n, base.stats()},
        {"catchRate"_n, base.catchRate()},
        {"baseExp"_n, base.baseExp()},
        {"level1Moves"_n, firstMoves(base)},
        {"growthRate"_n, base.growth() < count(growthRates_) ? Value(growthRates_[base.growth()]) : Value()},
        {"tmhm"_n, machineMoves(base)},
        {"evolutions"_n, evolutions(growing, index)},
        {"learnset"_n, learnset(growing)},
        {"frontSize"_n, base.frontSize()},
        {"dexEntry"_n, dexEntry(id, index)},
    });
    addPictures(species, id, base);
    return species;
  }

 private:
  BaseStats baseStats(const std::string& id, int dex) const {
    // Where the ROM has a separate row for this species, that row is used as it stands; otherwise
    // the species sits in the common table like its neighbours.
    const bool apart = id == "QUIB" && in_.hasSymbol(tables::QUIB_BASE_STATS);
    const RomPlace at =
        apart ? in_.symbol(tables::QUIB_BASE_STATS) : in_.symbol(tables::BASE_STATS) + (dex - 1) * STATS_BYTES;
    const BaseStats base{in_.rom().bytes(at, STATS_BYTES)};
    // A row starts with its own dex number, so a wrong table address or a dex order that disagrees
    // with the ROM shows up here, before wrong stats reach a record.
    require(base.dex() == dex, id + ": base stats dex mismatch");
    return base;
  }

  Table types(const BaseStats& base) const {
    Table list = Table::list({in_.type(base.type(0))});
    // A species of one type has the same number in both bytes and gets a list of one.
    if (base.type(1) != base.type(0)) list.append(in_.type(base.type(1)));
    return list;
  }

  Table firstMoves(const BaseStats& base) const {
    Table list = Table::make();
    // The row has four places for moves; a zero marks an empty one and is left out, so the list
    // may be shorter than four.
    for (const uint8_t move : base.firstMoves())
      if (move != 0) list.append(in_.move(move));
    return list;
  }

  Table machineMoves(const BaseStats& base) const {
    Table list = Table::make();
    // Flag number n stands for the nth machine of the manifest's list, from zero. Seven bytes give
    // 56 flags, and the smaller of the two counts keeps both the flags and the list within bounds.
    for (int at = 0; at < std::min(count(machines_), 8 * count(base.machineFlags())); at++)
      if (bit(base.machineFlags(), at)) list.append(machines_[at]);
    return list;
  }

  // Reads up to and including the zero that ends the list, which leaves the cursor where learnset
  // has to start.
  Table evolutions(RomCursor& cursor, int index) const {
    Table list = Table::make();
    for (int method; (method = cursor.byte()) != NO_MORE;) {
      // Entries differ in length by method, so after an unknown one there would be no telling
      // where the next begins.
      require(method <= BY_TRADE, formatText("unknown evolution method %d for species index %d", method, index));
      Table evolution = Table::make({{"method"_n, method == BY_LEVEL  ? "LEVEL"
                                                  : method == BY_ITEM ? "ITEM"
                                                                      : "TRADE"}});
      // The item comes between the method and the level. An item entry therefore takes four bytes,
      // the other kinds three, and these reads must stay in this order.
      if (method == BY_ITEM) evolution.set("item"_n, in_.item(cursor.byte()));
      evolution.set("level"_n, cursor.byte());
      evolution.set("species"_n, in_.species(cursor.byte()));
      list.append(evolution);
    }
    return list;
  }

  Table learnset(RomCursor& cursor) const {
    Table list = Table::make();
    // Pairs of level and move; a level of zero ends the list and has no move after it.
    for (int level; (level = cursor.byte()) != 0;)
      list.append(Table::make({{"level"_n, level}, {"move"_n, in_.move(cursor.byte())}}));
    return list;
  }

  // An entry is a string followed by eight bytes: feet, inches, a weight word, the far text
  // command, and the text's address word and bank. The bytes are taken from where the string
  // leaves the cursor.
  Table dexEntry(const std::string& id, int index) const {
    RomCursor cursor{in_.rom(), in_.rom().pointer(in_.symbol(tables::CATALOGUE_ENTRIES), index - 1)};
    const std::string kind = cursor.string(in_.charmap(), LONGEST_NAME);
    const ByteView row = cursor.bytes(8);
    // Only behind this command are bytes 5 to 7 a far address, from which the label below is made:
    // bank 0x2B with address 0x4567 gives _DexEntry_2B_4567.
    require(row[4] == FAR_TEXT, formatText("dex entry %d has no TX_FAR command", index));
    const Value label = in_.manifest().dexEntryLabels().get(Value(id));
    return Table::make({{"kind"_n, kind},
                        {"heightFt"_n, row[0]},
                        {"heightIn"_n, row[1]},
                        {"weight"_n, word(row, 2)},
                        {"text"_n, label.text(formatText("_DexEntry_%02X_%04X", row[7], word(row, 5)))}});
  }

  void addPictures(Table& species, const std::string& id, const BaseStats& base) {
    const manifest::SpeciesAssets assets = assetsOf(in_, id);
    if (assets.front()) {
      const std::string name = "battle/front/" + *assets.front() + ".png";
      // Only the first insertion of a name succeeds, so a shared picture is unpacked once, and its
      // size is compared for the species that came first. The path is set below for each species
      // that has a front picture.
      if (written_.insert(name).second)
        require(in_.writeCompressedPic(assets.frontLabel(), name) == base.frontSize(),
                id + ": front picture size mismatch");
      species.set("spriteFront"_n, assetPath(name));
    }
    if (assets.back()) {
      const std::string name = "battle/back/" + *assets.back() + ".png";
      if (written_.insert(name).second) in_.writeCompressedPic(assets.backLabel(), name);
      species.set("spriteBack"_n, assetPath(name));
    }
  }

  const RomExtractor& in_;
  std::vector<std::string> dexOrder_ = in_.manifest().dexOrder();
  std::vector<std::string> growthRates_ = in_.manifest().growthRates();
  std::vector<std::string> machines_ = in_.manifest().tmhmMoves();
  std::set<std::string> written_;  // species may share a picture
};

// The id must start with FOSSIL, as the caller checks; what follows the prefix, in lower case,
// ends the file name.
void writeFossil(const RomExtractor& in, const std::string& id) {
  const std::string species = lowerCase(id.substr(FOSSIL.size()));
  in.writeCompressedPic(assetsOf(in, id).frontLabel(), "battle/front/fossil" + species + ".png");
}

// What battles and the trainer card show besides species.
void writeOtherPictures(const RomExtractor& in, Steps& steps) {
  for (const auto& [key, name] : {std::pair{tables::GHOST_PICTURE, "battle/front/ghost.png"},
                                  std::pair{tables::PLAYER_BACK_PICTURE, "battle/oxab.png"},
                                  std::pair{tables::OLD_MAN_BACK_PICTURE, "battle/oldmanb.png"}}) {
    in.writeCompressedPic(key, name);
    steps.step();
  }
  // Not all ROMs have this picture, so its symbol is looked up first, and it counts no step.
  if (in.hasSymbol(tables::PROFESSOR_BACK_PICTURE))
    in.writeCompressedPic(tables::PROFESSOR_BACK_PICTURE, "battle/proftobrinb.png");
  writeSheets(in, steps,
              {
                  {tables::BALL_TILES, 32, 8, "battle/balls.png", Backdrop::transparent},
                  {tables::TRAINER_INFO_TILES, 24, 24, "trainer_card/trainer_info.png", Backdrop::opaque},
                  {tables::LEADERS_AND_BADGES, 16, 256, "trainer_card/badges.png", Backdrop::transparent},
                  {tables::BADGE_NUMBERS, 16, 32, "trainer_card/badge_numbers.png", Backdrop::transparent},
                  {tables::CIRCLE_TILE, 8, 8, "trainer_card/circle_tile.png", Backdrop::transparent},
              });
  in.writeCompressedPic(tables::PLAYER_FRONT_PICTURE, "trainer_card/oxa.png");
}

}  // namespace

void extractKirvane(const RomExtractor& in) {
  const auto order = in.manifest().constants().speciesOrder();
  // Of the ten extra steps, writeOtherPictures takes eight, three for pictures and five for
  // sheets, which leaves two for fossils. Steps caps its count at the total, so a wrong number
  // here would only distort the progress shown.
  Steps steps(in, count(in.manifest().dexOrder()) + 10);
  SpeciesReader reader(in);
  Table species = Table::make();
  for (int at = 0; at < count(order); at++) {
    // Places that hold no species are skipped but still counted by at, which keeps at + 1 equal to
    // the index that the ROM's tables use.
    if (!isSpecies(order[at])) continue;
    species.set(Value(order[at]), reader.read(order[at], at + 1));
    steps.step();
  }
  for (const std::string& id : order) {
    if (!id.starts_with(FOSSIL)) continue;
    writeFossil(in, id);
    steps.step();
  }
  writeOtherPictures(in, steps);
  in.write("kirvane", species);
  steps.finish();
}

}  // namespace kirvane::stages
