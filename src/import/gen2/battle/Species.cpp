/*
 * Gathers all that is known of a species into one record: base data, evolutions, moves and
 * pictures. The list of teachable moves is read first, since each species only holds bits that
 * refer to it by position. The forms of the letter species come last, because they extend a record
 * that the loop has made. The result is both written and returned.
 */
#include "import/gen2/battle/SpeciesPictures.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int BASE_DATA = 32, SPECIES_NAME = 10;
constexpr int MACHINES = 57, MOST_TEACHERS = 64;  // the numbers behind the machines are tutors
constexpr int MOST_EVOLUTIONS = 16, MOST_LEVEL_MOVES = 64, MOST_EGG_MOVES = 16;

// Stops before the end byte or after `most` moves, whichever comes first. The end byte is a
// parameter because the two lists that are read this way end differently: 0 for the machines,
// END_OF_LIST for egg moves.
Table readMoveList(const RomExtractorGen2& in, RomPlace at, int end, int most) {
  Table moves = Table::make();
  for (int i = 0; i < most && in.byte(at + i) != end; i++) moves.append(in.manifest().moves()[in.byte(at + i)]);
  return moves;
}

Table readGrowthRates(const RomExtractorGen2& in, RomPlace table) {
  Table rates = Table::make();
  for (const auto& [number, name] : in.manifest().growthRates().entries()) {
    // The first byte holds a fraction: 0x65 is 6/5. The second is a sign bit and a magnitude, not
    // two's complement: 0x8F is -15 and 0x0F is 15.
    const ByteView row = in.row(table, number, 4);
    rates.set(Value(name), Table::make({{"id"_n, name},
                                        {"index"_n, number},
                                        {"numerator"_n, row[0] >> 4},
                                        {"denominator"_n, row[0] & 15},
                                        {"squared"_n, row[1] & 0x80 ? -(row[1] & 0x7F) : row[1]},
                                        {"linear"_n, row[2]},
                                        {"constant"_n, row[3]}}));
  }
  return rates;
}

// The caller has already read the method. What follows is a parameter, one more byte for
// EVOLVE_STAT alone, and then the target species, so the cursor must have passed the extra byte
// before `into` is read.
Table readEvolution(const RomExtractorGen2& in, int method, RomCursor& cursor) {
  const int parameter = cursor.byte();
  // Lists count from 1, so a parameter of 2 gives MORNDAY.
  const auto oneOf = [](int number, std::initializer_list<Value> names) { return Table::list(names).get(number); };
  Table row = Table::make();
  switch (method) {
    case 1:
      add(row, {{"method"_n, "EVOLVE_LEVEL"}, {"level"_n, parameter}});
      break;
    case 2:
      add(row, {{"method"_n, "EVOLVE_ITEM"}, {"item"_n, in.manifest().items().find(parameter)}});
      break;
    case 3:
      // END_OF_LIST in place of an item means that the trade needs none.
      add(row, {{"method"_n, "EVOLVE_TRADE"},
                {"item"_n, parameter == END_OF_LIST ? Value() : in.manifest().items().find(parameter)}});
      break;
    case 4:
      add(row, {{"method"_n, "EVOLVE_HAPPINESS"}, {"time"_n, oneOf(parameter, {"ANYTIME", "MORNDAY", "NITE"})}});
      break;
    case 5:
      add(row, {{"method"_n, "EVOLVE_STAT"},
                {"level"_n, parameter},
                {"comparison"_n, oneOf(cursor.byte(), {"ATK_GT_DEF", "ATK_LT_DEF", "ATK_EQ_DEF"})}});
      break;
    default:
      // An unknown method keeps its raw number and is taken to have one parameter, like most of
      // the others.
      add(row, {{"method"_n, method}, {"parameter"_n, parameter}});
  }
  row.set("into"_n, in.speciesName(cursor.byte()));
  return row;
}

// Two lists lie back to back, each ended by a 0. Reading the 0 of the evolutions leaves the cursor
// on the first level move. The limits keep damaged data from filling the record without end.
void readEvosAttacks(const RomExtractorGen2& in, RomPlace at, Table record) {
  RomCursor cursor{in.rom(), at};
  Table evolutions = record.ensure("evolutions"_n), levelMoves = record.ensure("levelMoves"_n);
  for (int method; evolutions.length() < MOST_EVOLUTIONS && (method = cursor.byte()) != 0;)
    evolutions.append(readEvolution(in, method, cursor));
  for (int level; levelMoves.length() < MOST_LEVEL_MOVES && (level = cursor.byte()) != 0;)
    levelMoves.append(Table::make({{"level"_n, level}, {"move"_n, in.manifest().moves()[cursor.byte()]}}));
}

// Bit 0 belongs to the first move of `taught`. Moves 1 to 57 go to `tmhm`, which exists even when
// empty; later ones go to `tutorMoves`, which exists only if the species learns one.
void addTeachable(ByteView bits, const Table& taught, Table record) {
  record.set("tmhmRaw"_n, listOf(bits));
  record.ensure("tmhm"_n);
  for (int number = 1; number <= taught.length(); number++)
    if (bit(bits, number - 1)) record.ensure(number > MACHINES ? "tutorMoves"_n : "tmhm"_n).append(taught.get(number));
}

Table readSpecies(const RomExtractorGen2& in, const Order::Entry& species, const Table& taught) {
  const Manifest& manifest = in.manifest();
  const int index = species.number - 1;
  const ByteView row = in.row(in.symbol("BaseData"), index, BASE_DATA);
  // The row repeats the species number. A mismatch shows that the manifest and the table are out
  // of step, in which case every other field would belong to the wrong species.
  require(row[0] == species.number, species.name + ": base data dex mismatch");
  Table record = Table::make({
      {"id"_n, species.name},
      {"index"_n, species.number},
      {"dex"_n, species.number},
      {"name"_n, Rom::decodeText(in.row(in.symbol("KirvaneNames"), index, SPECIES_NAME), in.charmap())},
      {"source"_n, rowSource("BaseData", species.number)},
      {"baseStats"_n, Table::make({{"hp"_n, row[1]},
                                   {"attack"_n, row[2]},
                                   {"defense"_n, row[3]},
                                   {"speed"_n, row[4]},
                                   {"specialAttack"_n, row[5]},
                                   {"specialDefense"_n, row[6]}})},
      {"types"_n, Table::list({in.typeName(row[7]), in.typeName(row[8])})},
      {"catchRate"_n, row[9]},
      {"baseExp"_n, row[10]},
      {"items"_n, Table::list({manifest.items().find(row[11]), manifest.items().find(row[12])})},
      {"genderRatio"_n, row[13]},
      {"eggSteps"_n, row[15]},
      {"picSize"_n, row[17] & 15},
      {"growthRateId"_n, row[22]},
      {"growthRate"_n, manifest.growthRates().find(row[22])},
      {"eggGroupsRaw"_n, row[23]},
      {"eggGroups"_n, Table::list({manifest.eggGroups().find(row[23] >> 4), manifest.eggGroups().find(row[23] & 15)})},
      {"eggMoves"_n, Table::make()},
  });
  // The low half of byte 17 is the side of the front picture in tiles, the same value that is kept
  // as `picSize`.
  addPictures(in, species, row[17] & 15, record);
  readEvosAttacks(in, in.rom().pointer(in.symbol("EvosAttacksPointers"), index), record);
  // Without this table the record keeps the empty list that it was made with.
  if (in.hasSymbol("EggMovePointers"))
    record.set("eggMoves"_n,
               readMoveList(in, in.rom().pointer(in.symbol("EggMovePointers"), index), END_OF_LIST, MOST_EGG_MOVES));
  // The 8 bytes from 24 to the end of the row hold 64 bits, exactly enough for MOST_TEACHERS
  // moves.
  addTeachable(row.subspan(24), taught, record);
  return record;
}

}  // namespace

Table extractKirvane(const RomExtractorGen2& in) {
  in.manifest().require("speciesOrder"_n);
  const Table taught = readMoveList(in, in.symbol("TMHMMoves"), 0, MOST_TEACHERS);
  Table out = Table::make({{"tmhmMoves"_n, taught}, {"growthRates"_n, readGrowthRates(in, in.symbol("GrowthRates"))}});
  // With 60 moves in the list, numbers 58 to 60 are repeated here as tutor moves. With 57 or
  // fewer, the field is not made.
  for (int number = MACHINES + 1; number <= taught.length(); number++)
    out.ensure("tutorMoves"_n).append(taught.get(number));
  const Order order = in.manifest().species();
  for (const Order::Entry& species : order.entries()) {
    if (species.used()) out.set(Value(species.name), readSpecies(in, species, taught));
    in.tick(species.number, order.size());
  }
  addLetterForms(in, out.table(Value(LETTER_SPECIES)));
  in.write("kirvane", out);
  return out;
}

}  // namespace kirvane::gen2::stages
