/*
 * Builds the module "items" from the manifest's item list and the cartridge's names, prices and
 * key item flags. extractItems fills in the listed items first, and addMachines then adds the HMs
 * and TMs to the same table, under ids joined from kind and move.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

void addMachine(Table& items, const std::string& kind, int number, const std::string& move, int price,
                const std::string& source) {
  const std::string id = kind + "_" + move;
  items.set(Value(id), Table::make({
                           {"id"_n, id},
                           {"name"_n, formatText("%s%02d", kind, number)},
                           {"price"_n, price},
                           {"machine"_n, Table::make({{"kind"_n, kind}, {"number"_n, number}, {"move"_n, move}})},
                           {"source"_n, source},
                       }));
}

void addMachines(const RomExtractor& in, Table& items) {
  const auto hidden = in.manifest().hms(), technical = in.manifest().tms();
  for (int at = 0; at < count(hidden); at++)
    addMachine(items, "HM", at + 1, hidden[at], 0, "ROM metadata manifest (HM mapping)");
  // TM prices are stored as thousands, one nybble each, so 3 becomes 3000. The HMs above have no
  // entry in this table and get 0.
  const Bytes thousands = nybbles(in, tables::MACHINE_PRICES, count(technical));
  for (int at = 0; at < count(technical); at++)
    addMachine(items, "TM", at + 1, technical[at], thousands[at] * 1000, rowSource(tables::MACHINE_PRICES, at + 1));
}

}  // namespace

void extractItems(const RomExtractor& in) {
  const auto order = in.manifest().items();
  const auto names = in.readNames(tables::ITEM_NAMES, order.size());
  const int ordinary = in.manifest().numItems();
  // One bit for each ordinary item, rounded up to whole bytes: 83 items take 11.
  const ByteView keyItems = in.table(tables::KEY_ITEM_FLAGS, (ordinary + 7) / 8);
  RomCursor prices{in.rom(), in.symbol(tables::ITEM_PRICES)};
  Table items = Table::make();
  // Prices are read one after another, three bytes each, so every item must take its own in list
  // order. Items from numItems on have no flag bit; the test of at against ordinary keeps bit()
  // within keyItems.
  for (int at = 0; at < count(order); at++)
    items.set(Value(order[at]), Table::make({
                                    {"id"_n, order[at]},
                                    {"index"_n, at + 1},
                                    {"name"_n, names[at]},
                                    {"price"_n, Rom::bcd(prices.bytes(3))},
                                    {"source"_n, rowSource(tables::ITEM_NAMES, at + 1)},
                                    {"keyItem"_n, trueOrAbsent(at < ordinary && bit(keyItems, at))},
                                }));
  addMachines(in, items);
  in.write("items", items);
  in.tick(1, 1);
}

}  // namespace kirvane::stages
