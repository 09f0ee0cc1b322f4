/*
 * Gathers the colours of the map, monsters, trainers and bars into the "palettes" module.
 * Background palettes are stored once as a pool, and the environments hold positions in that pool,
 * by time of day and slot. Map objects have whole sets of palettes instead, one for each time.
 * Tables of colour pairs all go through colorPair, and the extractor reports progress between the
 * larger parts.
 */
#include "import/gen2/Colors.h"

namespace kirvane::gen2::stages {

namespace {

constexpr const char* DAYTIMES[] = {"MORN", "DAY", "NITE", "DARK"};
constexpr int SLOTS = 8, POOLED_PALETTES = 0x2A, ENVIRONMENTS = 7, EGG_ROW = 0xFD;

// Pictures and bars store only the two colours between white and black.
Table colorPair(const RomExtractorGen2& in, RomPlace table, int index) {
  // The stride is 4 bytes, so index 3 starts 12 bytes into the table.
  return colors(in, table + 4 * index, 2);
}

// Calls read with 0 to 3 and files each result under that time's name, so a reader can use the
// number directly as a row or an offset.
Table byDaytime(const std::function<Value(int)>& read) {
  Table times = Table::make();
  for (int time = 0; time < std::ssize(DAYTIMES); time++) times.set(Value(DAYTIMES[time]), read(time));
  return times;
}

Table environmentSlots(const RomExtractorGen2& in) {
  const RomPlace pointers = in.symbol("EnvironmentColorsPointers");
  Table environments = Table::make();
  for (const Order::Entry& environment : in.manifest().environments().entries()) {
    // The first number above 7 ends the walk, which relies on the entries coming in rising order.
    if (environment.number > ENVIRONMENTS) break;
    environments.set(Value(environment.name), byDaytime([&](int time) {
                       Table slots = Table::make();
                       for (const uint8_t pooled : in.row(in.rom().pointer(pointers, environment.number), time, SLOTS))
                         slots.append(pooled + 1);
                       return slots;
                     }));
  }
  return environments;
}

Table roofColors(const RomExtractorGen2& in) {
  const RomPlace table = in.symbol("RoofPals");
  Table roofs = Table::make();
  // Group 0 has colours too, so the bound is inclusive. Group 3 takes pairs 6 and 7.
  for (int group = 0; group <= MAP_GROUPS; group++)
    roofs.set(group, Table::make({{"mornDay"_n, colorPair(in, table, 2 * group)},
                                  {"nite"_n, colorPair(in, table, 2 * group + 1)}}));
  return roofs;
}

Table monsterColors(const RomExtractorGen2& in) {
  const RomPlace table = in.symbol("KirvanePalettes");
  auto rows = in.manifest().species().entries();
  // The egg joins this function's own list of rows; its number 0xFD leads to pairs 506 and 507.
  rows.push_back({EGG_ROW, "EGG"});
  Table monsters = Table::make();
  for (const Order::Entry& row : rows)
    if (row.used())
      monsters.set(Value(row.name), Table::make({{"normal"_n, colorPair(in, table, 2 * row.number)},
                                                 {"shiny"_n, colorPair(in, table, 2 * row.number + 1)}}));
  return monsters;
}

Table trainerColors(const RomExtractorGen2& in) {
  const RomPlace table = in.symbol("TrainerPalettes");
  Table trainers = Table::make();
  for (const auto& [number, name] : in.manifest().trainerClasses().entries())
    trainers.set(Value(number == 0 ? "PLAYER" : name), colorPair(in, table, number));
  return trainers;
}

Value battleObjectPals(const RomExtractorGen2& in) {
  // Slots 2 to 7 are stored as list entries 1 to 6, so slot 5 is entry 4. A slot without a name in
  // the manifest is dropped.
  constexpr int FIRST_STORED = 2;  // the two before it are the battlers' own
  if (!in.hasSymbol("BattleObjectPals")) return {};
  const Table stored = palettes(in, in.symbol("BattleObjectPals"), SLOTS - FIRST_STORED);
  Table named = Table::make();
  for (int number = FIRST_STORED; number < SLOTS; number++)
    if (const Value name = in.manifest().animationPalettes().find(number); !name.absent())
      named.set(name, stored.get(number - FIRST_STORED + 1));
  return named;
}

}  // namespace

void extractPalettes(const RomExtractorGen2& in) {
  Table out = moduleFrom("ROM:TilesetBGPalette/EnvironmentColorsPointers/MapObjectPals/RoofPals");
  // The roof slot counts from 1, as the names do: ROOF is the seventh.
  add(out, {{"daytimes"_n, tableOf(DAYTIMES)},
            {"slotNames"_n, Table::list({"GRAY", "RED", "GREEN", "WATER", "YELLOW", "BROWN", "ROOF", "TEXT"})},
            {"roofSlot"_n, 7},
            {"bg"_n, palettes(in, in.symbol("TilesetBGPalette"), POOLED_PALETTES)}});
  in.tick(1, 6);
  out.set("environments"_n, environmentSlots(in));
  in.tick(2, 6);
  // A time's set is eight palettes long, so NITE, time 2, starts 16 palettes in.
  out.set("objects"_n, byDaytime([&](int time) {
            return palettes(in, in.symbol("MapObjectPals") + time * SLOTS * PALETTE_BYTES, SLOTS);
          }));
  in.tick(3, 6);
  out.set("roofs"_n, roofColors(in));
  in.tick(4, 6);
  out.set("kirvane"_n, monsterColors(in));
  in.tick(5, 6);
  const RomPlace bars = in.symbol("HPBarPals");
  add(out, {{"trainers"_n, trainerColors(in)},
            {"hpBar"_n, Table::make({{"green"_n, colorPair(in, bars, 0)},
                                     {"yellow"_n, colorPair(in, bars, 1)},
                                     {"red"_n, colorPair(in, bars, 2)},
                                     {"blue"_n, colorPair(in, bars, 3)}})},
            {"expBar"_n, colorPair(in, in.symbol("ExpBarPalette"), 0)},
            {"partyMenu"_n, palettes(in, in.symbol("PartyMenuOBPals"), 2)},
            {"battleObjects"_n, battleObjectPals(in)}});
  in.write("palettes", out);
  in.tick(6, 6);
}

}  // namespace kirvane::gen2::stages
