/*
 * Writes the module "palettes" with the colours of each palette and the palette of each species.
 * Both rest on paletteOrder: colours are read in its order, and a species' number is an index into
 * it. An edition with HANDHELD_PALETTES gets a second set under the same ids.
 */
#include "import/SpeciesNames.h"
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

Table colour(int packed) {
  // Five bits for each channel, the lowest first: 0x03E0 becomes 0, 255, 0.
  const auto channel = [&](int number) { return rescaled(packed >> 5 * number & 31, 31, 255); };
  return Table::list({channel(0), channel(1), channel(2)});
}

Table palettes(const RomExtractor& in, const char* key, const std::vector<std::string>& order) {
  RomCursor colours{in.rom(), in.symbol(key)};
  Table byId = Table::make();
  for (const std::string& id : order) {
    Table palette = Table::make();
    for (int shade = 0; shade < 4; shade++) palette.append(colour(colours.word()));
    byId.set(Value(id), palette);
  }
  return byId;
}

Table speciesPalettes(const RomExtractor& in, const std::vector<std::string>& order) {
  // The table has one entry ahead of the first species of the dex order, which is skipped.
  RomCursor numbers{in.rom(), in.symbol(tables::SPECIES_PALETTES) + 1};
  Table bySpecies = Table::make();
  // The byte is read before anything is tested, so a species that is left out still uses up its
  // own. Otherwise all later ones would get their neighbour's palette.
  for (const std::string& species : in.manifest().dexOrder())
    if (const size_t number = numbers.byte(); number < order.size() && isSpecies(species))
      bySpecies.set(Value(species), order[number]);
  return bySpecies;
}

}  // namespace

void extractPalettes(const RomExtractor& in) {
  const auto order = in.manifest().paletteOrder();
  std::string source = formatText("ROM:%s + %s", tables::COLOR_PALETTES, tables::SPECIES_PALETTES);
  Table record = Table::make({{"palettes"_n, palettes(in, tables::COLOR_PALETTES, order)},
                              {"order"_n, in.manifest().fields().get("paletteOrder"_n)},
                              {"kirvane"_n, speciesPalettes(in, order)}});
  if (in.hasSymbol(tables::HANDHELD_PALETTES)) {
    record.set("cgbBase"_n, palettes(in, tables::HANDHELD_PALETTES, order));
    source += formatText(" + %s", tables::HANDHELD_PALETTES);
  }
  record.set("source"_n, source);
  in.write("palettes", record);
  in.tick(1, 1);
}

}  // namespace kirvane::stages
