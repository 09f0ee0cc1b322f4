/*
 * Reads the names and places of the town map and the points where the player can appear, and
 * writes them as one module, keyed by the ids of the manifest.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

// The town map breaks a name where it has this space.
std::string withLineBreaks(std::string name) {
  constexpr std::string_view BREAKING_SPACE = "<BSP>";
  // Each round turns one mark of five characters into a single line break. A line break cannot
  // become part of a new mark, so the loop ends.
  for (size_t at; (at = name.find(BREAKING_SPACE)) != name.npos;) name.replace(at, BREAKING_SPACE.size(), "\n");
  return name;
}

}  // namespace

void extractLandmarks(const RomExtractorGen2& in) {
  const RomPlace places = in.symbol("Landmarks"), spawnPoints = in.symbol("SpawnPoints");
  const Order order = in.manifest().landmarks();
  Table out = moduleFrom("ROM:Landmarks"), landmarks = out.ensure("landmarks"_n), spawns = out.ensure("spawns"_n);
  out.set("order"_n, order.list());
  for (const auto& [number, id] : order.entries()) {
    // The row holds x, y and the address of the name in the bank of the table. A stored 100 and 84
    // become x 92 and y 68.
    const ByteView row = in.row(places, number, 4);
    // It is stored as the place of an object, which counts from outside the screen.
    landmarks.set(Value(id), Table::make({{"id"_n, id},
                                          {"index"_n, number},
                                          {"x"_n, row[0] - 8},
                                          {"y"_n, row[1] - 16},
                                          {"name"_n, withLineBreaks(in.string({places.bank, word(row, 2)}, 24))}}));
    in.tick(number + 1, order.size());
  }
  for (const auto& [number, id] : in.manifest().spawns().entries()) {
    // The row holds the map's group and number, then x and y, which are taken as they are.
    const ByteView row = in.row(spawnPoints, number, 4);
    spawns.set(Value(id), Table::make({{"id"_n, id},
                                       {"index"_n, number},
                                       {"map"_n, in.mapNameByIds(row[0], row[1])},
                                       {"x"_n, row[2]},
                                       {"y"_n, row[3]}}));
  }
  in.write("landmarks", out);
}

}  // namespace kirvane::gen2::stages
