/*
 * Reads the matchups of attacking and defending types and the list of type names out of the ROM,
 * and writes both as the one table "type_chart". The stage reports itself as a single unit of
 * work, once that table is written.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

Table matchups(const RomExtractor& in) {
  RomCursor rows{in.rom(), in.symbol(tables::TYPE_MATCHUPS)};
  Table list = Table::make();
  // The end mark is looked for in the first byte of a row only; the same value as defender or
  // multiplier ends nothing.
  while (in.rom().byte(rows.at) != END_OF_LIST) {
    const ByteView row = rows.bytes(3);
    list.append(
        Table::make({{"attacker"_n, in.type(row[0])}, {"defender"_n, in.type(row[1])}, {"multiplier"_n, row[2]}}));
  }
  return list;
}

// Type numbers that nothing has share one name.
Table names(const RomExtractor& in) {
  constexpr int LONGEST_TYPE_NAME = 16;
  std::set<size_t> seen;
  Table list = Table::make();
  for (const std::string& key : in.manifest().typeNameLabels()) {
    const RomPlace at = in.symbol(key);
    // The offset in the ROM decides, not the label or the text, and the first label that leads
    // there sets the place in the list.
    if (seen.insert(Rom::offset(at)).second) list.append(in.rom().readString(at, in.charmap(), LONGEST_TYPE_NAME).text);
  }
  return list;
}

}  // namespace

void extractTypeChart(const RomExtractor& in) {
  in.write("type_chart", Table::make({{"source"_n, formatText("ROM:%s + TypeNames", tables::TYPE_MATCHUPS)},
                                      {"matchups"_n, matchups(in)},
                                      {"names"_n, names(in)}}));
  in.tick(1, 1);
}

}  // namespace kirvane::stages
