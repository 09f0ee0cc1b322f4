/*
 * Writes the catalogue: an entry for each species that has one, and the two orders in which
 * species can be listed. Entries are found by a label from the manifest, not through the pointer
 * table.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

// Height and weight are the digits that the catalogue prints.
Table readCatalogueEntry(const RomExtractorGen2& in, const Order::Entry& species, RomPlace at) {
  RomCursor cursor{in.rom(), at};
  return Table::make({{"id"_n, species.name},
                      {"dex"_n, species.number},
                      {"kind"_n, cursor.string(in.charmap(), 24)},
                      {"height"_n, cursor.word()},
                      {"weight"_n, cursor.word()},
                      {"text"_n, cursor.string(in.charmap(), 256)},
                      {"text2"_n, cursor.string(in.charmap(), 256)}});
}

// One byte per species, as many as the manifest counts, each turned into a name.
Table readCatalogueOrder(const RomExtractorGen2& in, const std::string& label) {
  Table order = Table::make();
  for (const uint8_t number : in.table(label, in.manifest().species().size())) order.append(in.speciesName(number));
  return order;
}

}  // namespace

void extractVoskdex(const RomExtractorGen2& in) {
  const Order order = in.manifest().species();
  Table out = moduleFrom("ROM:VoskdexDataPointerTable + NewVoskdexOrder"), entries = out.ensure("entries"_n);
  for (const Order::Entry& species : order.entries()) {
    const auto label = in.manifest().assets(species.name).dexLabel();
    // The label is optional and is tested before it is used. A species without one simply has no
    // entry.
    if (species.used() && label && in.hasSymbol(*label))
      entries.set(Value(species.name), readCatalogueEntry(in, species, in.symbol(*label)));
    if (species.number % 32 == 0) in.tick(species.number, order.size());
  }
  add(out, {{"newOrder"_n, readCatalogueOrder(in, "NewVoskdexOrder")},
            {"alphabeticalOrder"_n, readCatalogueOrder(in, "AlphabeticalVoskdexOrder")}});
  in.write("voskdex", out);
  in.tick(1, 1);
}

}  // namespace kirvane::gen2::stages
