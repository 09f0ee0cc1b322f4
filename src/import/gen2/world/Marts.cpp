/*
 * Turns the shops' stock into the "marts" module: a list of item lists for the shops, and one list
 * of bargains with their prices. Either part is left out where the edition lacks its symbol.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int NUM_MARTS = 34;

Table readShelves(const RomExtractorGen2& in, RomPlace pointers) {
  Table shelves = Table::make();
  for (int mart = 0; mart < NUM_MARTS; mart++) {
    RomCursor cursor{in.rom(), in.rom().pointer(pointers, mart)};
    Table shelf = Table::make();
    // A shelf ends at its count or at the end mark, whichever comes first; a count of 0 reads no
    // items.
    for (int left = cursor.byte(), item; left > 0 && (item = cursor.byte()) != END_OF_LIST; left--)
      shelf.append(in.manifest().items()[item]);
    shelves.append(shelf);
  }
  return shelves;
}

Table readBargains(const RomExtractorGen2& in, RomPlace at) {
  RomCursor cursor{in.rom(), at + 1};  // behind a count that the end mark makes needless
  Table bargains = Table::make();
  // A price word follows its item byte, so after both the cursor stands at the next item or the
  // mark.
  for (int item; (item = cursor.byte()) != END_OF_LIST;)
    bargains.append(Table::make({{"item"_n, in.manifest().items()[item]}, {"price"_n, cursor.word()}}));
  return bargains;
}

}  // namespace

void extractMarts(const RomExtractorGen2& in) {
  Table out = moduleFrom("ROM:Marts + BargainShopData (data/items/marts.asm)");
  if (in.hasSymbol("Marts")) out.set("lists"_n, readShelves(in, in.symbol("Marts")));
  if (in.hasSymbol("BargainShopData")) out.set("bargain"_n, readBargains(in, in.symbol("BargainShopData")));
  in.write("marts", out);
  in.tick(1, 1);
}

}  // namespace kirvane::gen2::stages
