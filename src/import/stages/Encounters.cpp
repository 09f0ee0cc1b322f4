/*
 * Builds the "encounters" module, which gives the chance of a meeting and ten slots of level and
 * species for a map's grass and water. Maps whose pointer leads to the common empty table are left
 * out.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr int SLOTS = 10;

// Absent where nothing lives: then no slots are stored either.
Table habitat(const RomExtractor& in, RomCursor& cursor) {
  const int rate = cursor.byte();
  if (rate == 0) return {};
  Table slots = Table::make();
  while (slots.length() < SLOTS) {
    const ByteView slot = cursor.bytes(2);
    slots.append(Table::make({{"level"_n, slot[0]}, {"species"_n, in.species(slot[1])}}));
  }
  return Table::make({{"rate"_n, rate}, {"slots"_n, slots}});
}

Table wildTable(const RomExtractor& in, RomPlace at) {
  RomCursor cursor{in.rom(), at};
  // Both calls move the same cursor, and braces run them in this order: the water's rate lies
  // right behind the grass's data, which is a single 0 byte where no monsters live there.
  return Table::make(
      {{"source"_n, placeSource(at)}, {"grass"_n, habitat(in, cursor)}, {"water"_n, habitat(in, cursor)}});
}

}  // namespace

void extractEncounters(const RomExtractor& in) {
  const auto maps = in.manifest().constants().mapOrder();
  const RomPlace pointers = in.symbol(tables::WILD_DATA), none = in.symbol(tables::NO_WILD_DATA);
  Table encounters = Table::make();
  for (int number = 0; number < count(maps); number++) {
    const RomPlace at = in.rom().pointer(pointers, number);
    if (at.address != none.address) encounters.set(Value(maps[number]), wildTable(in, at));
    in.tick(number + 1, count(maps));
  }
  in.write("encounters", encounters);
}

}  // namespace kirvane::stages
