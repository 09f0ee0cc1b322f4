/*
 * Writes two modules: the moves, and the chart of types with their matchups. Moves join a fixed
 * row, a name read in sequence and a description reached by pointer. The chart is filled by two
 * independent readers that share one table.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

// Maps the byte range onto percent: 255 becomes 100 and 0 stays 0. The raw byte is kept beside the
// result in the record, since several raw values fall on the same percentage.
int percentOf(int raw) {
  return rescaled(raw, 255, 100);
}

Table readMove(const RomExtractorGen2& in, const Order::Entry& move, const std::string& name) {
  const ByteView row = in.row(in.symbol("Moves"), move.number - 1, 7);
  return Table::make({
      {"id"_n, move.name},
      {"index"_n, move.number},
      {"name"_n, name},
      {"source"_n, rowSource("Moves", move.number)},
      {"animation"_n, row[0]},
      {"effect"_n, in.manifest().moveEffects()[row[1]]},
      {"effectId"_n, row[1]},
      {"power"_n, row[2]},
      {"type"_n, in.typeName(row[3])},
      {"accuracy"_n, percentOf(row[4])},
      {"accuracyRaw"_n, row[4]},
      {"pp"_n, row[5]},
      {"effectChance"_n, percentOf(row[6])},
      {"effectChanceRaw"_n, row[6]},
      {"description"_n, in.string(in.rom().pointer(in.symbol("MoveDescriptions"), move.number - 1), 128)},
  });
}

// The rows behind the marker no longer hold for a foe that has been identified.
void readMatchups(const RomExtractorGen2& in, Table chart) {
  // The byte limit stops a table whose end marker is missing. The rows read up to then are kept
  // and the matter is only traced.
  constexpr int MARKER = 0xFE, MOST_BYTES = 0x400;
  const RomPlace table = in.symbol("TypeMatchups");
  Table rows = chart.ensure("matchups"_n);
  const Table behindMarker = chart.ensure("foresightMatchups"_n);
  for (RomCursor cursor{in.rom(), table}; cursor.at.address - table.address < MOST_BYTES;) {
    const int attacker = cursor.byte();
    if (attacker == END_OF_LIST) return;
    // The marker is a single byte, not a row of three, so nothing more is read for it. From here
    // on `rows` refers to the other list, and later rows are appended there.
    if (attacker == MARKER)
      rows = behindMarker;
    else
      rows.append(Table::make({{"attacker"_n, in.typeName(attacker)},
                               {"defender"_n, in.typeName(cursor.byte())},
                               {"multiplier"_n, cursor.byte()}}));
  }
  in.trace("TypeMatchups: it has no end");
}

void readTypes(const RomExtractorGen2& in, Table chart) {
  const RomPlace pointers = in.symbol("TypeNames");
  // Types numbered below FIRE are physical, the rest special. With the fallback 0x14, type 0x13 is
  // physical and 0x14 special.
  const int firstSpecial = in.manifest().types().get("FIRE"_n).integer(0x14);
  Table names = chart.ensure("names"_n), types = chart.ensure("types"_n);
  for (const auto& [id, value] : in.manifest().types().entries()) {
    // A value that is no number becomes -1 and so fails the range check, before it can be used as
    // an index into the pointers.
    const int number = value.integer(-1);
    require(number >= 0 && number <= 0xFF, "ROM import metadata has no usable type " + id.shown());
    const std::string name = in.string(in.rom().pointer(pointers, number), 16);
    names.set(id, name);
    types.set(id, Table::make({{"id"_n, id},
                               {"index"_n, number},
                               {"name"_n, name},
                               {"category"_n, number < firstSpecial ? "physical" : "special"}}));
  }
}

}  // namespace

void extractMoves(const RomExtractorGen2& in) {
  in.manifest().require("moveOrder"_n);
  const Order order = in.manifest().moves();
  RomCursor names{in.rom(), in.symbol("MoveNames")};
  Table moves = moduleFrom("ROM:Moves + MoveNames");
  for (const Order::Entry& move : order.entries()) {
    // Read for unused moves as well, because the cursor finds the next name only by passing this
    // one.
    const std::string name = names.string(in.charmap(), 32);
    if (move.used()) moves.set(Value(move.name), readMove(in, move, name));
    if (move.number % 32 == 0) in.tick(move.number, order.size());
  }
  in.write("moves", moves);

  const Table chart = moduleFrom("ROM:TypeMatchups + TypeNames");
  readMatchups(in, chart);
  readTypes(in, chart);
  in.write("type_chart", chart);
  in.tick(order.size(), order.size());
}

}  // namespace kirvane::gen2::stages
