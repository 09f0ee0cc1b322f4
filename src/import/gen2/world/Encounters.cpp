/*
 * Collects which species appear in the wild, where and at what level, and writes it all as one
 * module. extractEncounters runs through the kinds one by one, and passes over several tables when
 * the cartridge has no symbol for them. Grass, water and tree maps share readByMap, which gives
 * each record to a small reader and files the result under the map's name. The fishing groups that
 * depend on the time of day are read before the ordinary ones, whose rods copy from them. The
 * roamers are taken from a routine that is run step by step.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

// A grass record has 2 bytes for the map, 3 rates and 3 times 7 slots of 2 bytes, which makes 47.
// A water record has 2 for the map, 1 rate and 3 slots of 2 bytes, which makes 9.
constexpr int GRASS_SLOTS = 7, WATER_SLOTS = 3, GRASS_RECORD = 47, WATER_RECORD = 9, MOST_WILD_MAPS = 512;
constexpr int CONTEST_MON_RECORD = 4, ROAMMON_STRUCT_LENGTH = 7, ROAMERS = 3;
constexpr int LAST_SPECIES = 251;
constexpr int USUAL_TIME_FISH_GROUPS = 0x6BDE;  // in the bank of the other groups

// The rows of a table that may end with its bank.
std::vector<ByteView> rowsInBank(const RomExtractorGen2& in, RomPlace at, int size, int most) {
  std::vector<ByteView> rows;
  // The check is on the last byte of the row, so a row that would run over the end of the bank is
  // not read at all.
  for (; count(rows) < most && romAddrOk(at + (size - 1)); at = at + size) rows.push_back(in.bytes(at, size));
  return rows;
}

// Records that open with a map, up to an end mark. Those of maps that the manifest does not know are passed over.
void readByMap(const RomExtractorGen2& in, const std::string& label, int size, int most, Table into,
               const std::function<Value(const Value& map, ByteView)>& read) {
  const RomPlace table = in.symbol(label);
  // The end mark is a single byte, so it is looked for before a whole record is read at that
  // place.
  for (int index = 0; index < most && in.byte(table + index * size) != END_OF_LIST; index++) {
    const ByteView record = in.row(table, index, size);
    if (const Value map = in.mapNameByIds(record[0], record[1]); !map.absent()) into.set(map, read(map, record));
  }
}

// `pairs` may be longer than the slots need, as it is the whole rest of the record; `slots` alone
// sets the end. In each pair the level comes before the species.
Table wildSlots(const RomExtractorGen2& in, ByteView pairs, int slots) {
  Table list = Table::make();
  for (int slot = 0; slot < slots; slot++)
    list.append(Table::make({{"level"_n, pairs[2 * slot]}, {"species"_n, in.speciesName(pairs[2 * slot + 1])}}));
  return list;
}

void readGrassTable(const RomExtractorGen2& in, const std::string& label, const Table& into) {
  in.trace("grass " + label);
  readByMap(in, label, GRASS_RECORD, MOST_WILD_MAPS, into, [&](const Value& map, ByteView record) {
    Table rates = Table::make(), slots = Table::make();
    int time = 0;
    for (const Name& daytime : {"MORN"_n, "DAY"_n, "NITE"_n}) {
      rates.set(daytime, record[2 + time]);
      // The slots start behind the map and the three rates: at byte 5 for MORN, 19 for DAY and 33
      // for NITE, whose 14 bytes end the record at 47. `time` goes up here, after the rate has
      // used it.
      slots.set(daytime, wildSlots(in, record.subspan(5 + 2 * GRASS_SLOTS * time++), GRASS_SLOTS));
    }
    return Table::make({{"map"_n, map}, {"rates"_n, rates}, {"slots"_n, slots}});
  });
}

void readWaterTable(const RomExtractorGen2& in, const std::string& label, const Table& into) {
  in.trace("water " + label);
  readByMap(in, label, WATER_RECORD, MOST_WILD_MAPS, into, [&](const Value& map, ByteView record) {
    return Table::make(
        {{"map"_n, map}, {"rate"_n, record[2]}, {"slots"_n, wildSlots(in, record.subspan(3), WATER_SLOTS)}});
  });
}

void readTreeMonMaps(const RomExtractorGen2& in, const std::string& label, const Table& into) {
  // This comes to 171 rows of three bytes, the map's two numbers and the number of its tree set.
  // The map gets the name of that set, under which readTreeSets files the lists.
  constexpr int MOST = 0x200 / 3 + 1;
  readByMap(in, label, 3, MOST, into, [&](const Value&, ByteView row) { return in.manifest().treeSets()[row[2]]; });
}

Table readTimeFishGroups(const RomExtractorGen2& in) {
  const RomPlace at = in.hasSymbol("TimeFishGroups") ? in.symbol("TimeFishGroups")
                                                     : RomPlace{in.symbol("FishGroups").bank, USUAL_TIME_FISH_GROUPS};
  const auto isSpecies = [](int number) { return number > 0 && number <= LAST_SPECIES; };
  const auto half = [&](ByteView pair) {
    return Table::make({{"species"_n, in.speciesName(pair[0])}, {"level"_n, pair[1]}});
  };
  Table groups = Table::make();
  int index = 0;
  for (const ByteView row : rowsInBank(in, at, 4, 32)) {
    // The table has no end mark, so the first row where either species is not within 1 to 251 ends
    // it. Stopping there, and not passing over the row, keeps each index equal to the row's number
    // in the table, which the rods refer to.
    if (!isSpecies(row[0]) || !isSpecies(row[2])) break;
    groups.set(index++, Table::make({{"day"_n, half(row)}, {"nite"_n, half(row.subspan(2))}}));
  }
  return groups;
}

// A row without a species has the number of a time group in its level's place.
Table readRodList(const RomExtractorGen2& in, RomPlace at, const Table& timeGroups) {
  Table list = Table::make();
  for (const ByteView row : rowsInBank(in, at, 3, 8)) {
    Table bite = Table::make({{"chance"_n, row[0]}, {"species"_n, in.speciesName(row[1])}, {"level"_n, row[2]}});
    // A row with species 0 and level 3 means time group 3: it takes the day's species and level in
    // place of its own and keeps the night's under "nite". If there is no group 3, the row stays
    // as it was read, with timeGroup added.
    if (row[1] == 0) {
      bite.set("timeGroup"_n, row[2]);
      const Table group = timeGroups.table(static_cast<int>(row[2])), day = group.table("day"_n);
      if (!group.absent())
        add(bite, {{"day"_n, day},
                   {"nite"_n, group.get("nite"_n)},
                   {"species"_n, day.get("species"_n)},
                   {"level"_n, day.get("level"_n)}});
    }
    list.append(bite);
    // The row with the highest chance belongs to the list, so it is appended before the loop ends.
    if (row[0] >= 0xFE) break;
  }
  return list;
}

Table readFishGroups(const RomExtractorGen2& in, RomPlace table, const Table& timeGroups) {
  Table groups = Table::make();
  for (const auto& [number, name] : in.manifest().fishGroups().entries()) {
    if (number == 0) continue;  // no fishing
    // Group 0 has no row in the table, so group 1 is row 0. Behind the chance stand three
    // addresses of two bytes, at 1, 3 and 5, which count in the bank of the table.
    const ByteView row = in.row(table, number - 1, 7);
    const auto rod = [&](int at) { return readRodList(in, {table.bank, word(row, at)}, timeGroups); };
    groups.set(Value(name), Table::make({{"id"_n, name},
                                         {"index"_n, number},
                                         {"chance"_n, row[0]},
                                         {"old"_n, rod(1)},
                                         {"good"_n, rod(3)},
                                         {"super"_n, rod(5)}}));
  }
  return groups;
}

Table readTreeList(const RomExtractorGen2& in, RomCursor& cursor) {
  Table list = Table::make();
  // The three bytes of a row are read within braces, which C++ evaluates from left to right, so
  // the order of the fields here is the order in the cartridge. The cursor belongs to the caller
  // and ends up behind the end mark, where the next list starts.
  for (int chance; list.length() < 16 && (chance = cursor.byte()) != END_OF_LIST;)
    list.append(Table::make({{"chance"_n, chance},
                             {"species"_n, in.manifest().species().find(cursor.byte())},
                             {"level"_n, cursor.byte()}}));
  return list;
}

Table readTreeSets(const RomExtractorGen2& in) {
  Table sets = Table::make();
  if (!in.hasSymbol("TreeMons")) return sets;
  for (const auto& [number, name] : in.manifest().treeSets().entries()) {
    RomCursor cursor{in.rom(), in.rom().pointer(in.symbol("TreeMons"), number)};
    // The rare list lies directly behind the common one and is found only by reading that first,
    // so these two must not change places.
    sets.set(Value(name), Table::make({{"common"_n, readTreeList(in, cursor)}, {"rare"_n, readTreeList(in, cursor)}}));
  }
  return sets;
}

Table readContestMons(const RomExtractorGen2& in) {
  Table list = Table::make();
  for (const ByteView row : rowsInBank(in, in.symbol("ContestMons"), CONTEST_MON_RECORD, 32)) {
    list.append(Table::make(
        {{"chance"_n, row[0]}, {"species"_n, in.speciesName(row[1])}, {"min"_n, row[2]}, {"max"_n, row[3]}}));
    // The row that opens with the end mark is a full row itself, and is already in the list when
    // the loop ends.
    if (row[0] == END_OF_LIST) break;
  }
  return list;
}

Table readRoamMaps(const RomExtractorGen2& in) {
  RomCursor cursor{in.rom(), in.symbol("RoamMaps")};
  const auto nextMap = [&] {
    // The group is read in a statement of its own because C++ does not fix the order in which the
    // arguments of a call are evaluated.
    const int group = cursor.byte();
    return in.mapNameByIds(group, cursor.byte());
  };
  Table rows = Table::make();
  for (int row = 0; row < 64 && in.byte(cursor.at) != END_OF_LIST; row++) {
    const Value start = nextMap();
    Table neighbours = Table::make();
    // The rows differ in length, so every neighbour must be read to reach the next row, even one
    // whose map has no name and is left out. One more byte follows the neighbours and is passed
    // over.
    for (int left = cursor.byte(); left > 0; left--)
      if (const Value map = nextMap(); !map.absent()) neighbours.append(map);
    cursor.skip(1);
    if (!start.absent()) rows.append(Table::make({{"map"_n, start}, {"to"_n, neighbours}}));
  }
  return rows;
}

// The roamers have no table: a routine stores them byte by byte. This runs it, and gives what it has stored by the
// distance from its first store.
std::map<int, int> runStoringRoutine(const RomExtractorGen2& in, RomPlace at) {
  enum Instruction { LOAD = 0x3E, CLEAR = 0xAF, RETURN = 0xC9, STORE = 0xEA };
  RomCursor cursor{in.rom(), at};
  std::map<int, int> stored;
  for (int step = 0, accumulator = 0, first = 0; step < 128; step++) {
    // The longest of these instructions has three bytes, so two more must be readable behind the
    // first.
    require(romAddrOk(cursor.at + 2), "the routine leaves its bank");
    const int instruction = cursor.byte();
    if (instruction == RETURN) break;
    if (instruction == STORE) {
      const int address = cursor.word();
      if (stored.empty()) first = address;
      stored[address - first] = accumulator;
    } else {
      require(instruction == LOAD || instruction == CLEAR, formatText("unknown instruction %02X", instruction));
      accumulator = instruction == LOAD ? cursor.byte() : 0;
    }
  }
  return stored;
}

Value readRoamMons(const RomExtractorGen2& in) {
  const auto stored = runStoringRoutine(in, in.symbol("InitRoamMons"));
  Table roamers = Table::make();
  for (int slot = 0; slot < ROAMERS; slot++) {
    const auto field = [&](int offset) {
      // Field 2 of slot 1 is at distance 9. This holds because distances count from the routine's
      // first store, which has to be the species of the first roamer.
      const auto found = stored.find(slot * ROAMMON_STRUCT_LENGTH + offset);
      return found == stored.end() ? Value() : Value(found->second);
    };
    if (field(0).integer() == 0) break;
    roamers.append(Table::make({{"species"_n, in.speciesName(field(0).integer())},
                                {"level"_n, field(1)},
                                {"mapGroup"_n, field(2)},
                                {"mapNumber"_n, field(3)},
                                {"map"_n, in.mapNameByIds(field(2).integer(), field(3).integer())}}));
  }
  return unlessEmpty(roamers);
}

}  // namespace

void extractEncounters(const RomExtractorGen2& in) {
  Table out = moduleFrom("ROM:NevraGrassWildMons/AmbrelGrassWildMons/*WaterWildMons/FishGroups");
  // Both regions go into one table, since ensure gives the second round what the first has filled.
  for (const char* label : {"NevraGrassWildMons", "AmbrelGrassWildMons"})
    readGrassTable(in, label, out.ensure("grass"_n));
  in.tick(1, 3);
  for (const char* label : {"NevraWaterWildMons", "AmbrelWaterWildMons"})
    readWaterTable(in, label, out.ensure("water"_n));
  in.tick(2, 3);

  in.trace("fish groups");
  const RomPlace fish = in.symbol("FishGroups");
  const Table timeGroups = readTimeFishGroups(in);
  add(out, {{"timeFishGroups"_n, timeGroups}, {"fishGroups"_n, readFishGroups(in, fish, timeGroups)}});

  in.trace("headbutt trees");
  readTreeMonMaps(in, "TreeMonMaps", out.ensure("trees"_n));
  if (in.hasSymbol("RockMonMaps")) readTreeMonMaps(in, "RockMonMaps", out.ensure("rocks"_n));
  out.set("treeSets"_n, readTreeSets(in));

  in.trace("bug contest mons");
  if (in.hasSymbol("ContestMons")) out.set("bugContest"_n, readContestMons(in));

  in.trace("swarms and roam maps");
  if (in.hasSymbol("SwarmGrassWildMons")) readGrassTable(in, "SwarmGrassWildMons", out.ensure("swarmGrass"_n));
  if (in.hasSymbol("SwarmWaterWildMons")) readWaterTable(in, "SwarmWaterWildMons", out.ensure("swarmWater"_n));
  if (in.hasSymbol("RoamMaps")) out.set("roamMaps"_n, readRoamMaps(in));
  // A routine that runStoringRoutine cannot follow costs only the roamers, not the whole module.
  if (in.hasSymbol("InitRoamMons")) out.set("roamMons"_n, in.ifReadable("roam mons", [&] { return readRoamMons(in); }));

  in.trace("writing encounters.lua");
  in.write("encounters", out);
  in.tick(3, 3);
}

}  // namespace kirvane::gen2::stages
