// The items and machines of data/items.txt.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

enum ItemColumn { ITEM_ID, ITEM_NAME, PRICE };
constexpr size_t LONGEST_ITEM_NAME = 12;
constexpr int PRICE_BYTES = 3, HIGHEST_PRICE = 999999;

// What has no price is never sold or thrown away.
bool isKeyItem(const Line& row) {
  // The word "key" stands in the price column, so this has to be asked before the column is read
  // as a number.
  return row.word(PRICE) == "key";
}

std::vector<int> machinePrices(const Section& prices, const Ids& ids) {
  std::vector<int> thousands;
  for (const std::string& move : ids.tms) {
    const Line& row = prices.line(move);
    int price = row.number(1, 0, 15000);
    // Only the thousands are stored, four bits each. The upper bound of 15000 gives 15, the most
    // that four bits hold, and a price such as 2500 would lose its 500.
    if (price % 1000 != 0) row.fail("machines cost whole thousands");
    thousands.push_back(price / 1000);
  }
  return thousands;
}

}  // namespace

void writeItems(Build& build) {
  const Ids& ids = build.ids;
  std::vector<Section> source = build.sources.read("data/items.txt");
  std::vector<Section> rows = rowsOf(sectionNamed(source, "items"));
  // The result points into rows, which must stay alive and unchanged until the tables are written.
  std::vector<const Section*> items = ids.items.match(rows);

  Bank& bank = build.cartridge.bank(banks::RULES).table(tables::ITEM_NAMES);
  for (const Section* item : items) bank.bytes(build.charmap.name(item->heading, ITEM_NAME, LONGEST_ITEM_NAME));
  bank.table(tables::ITEM_PRICES);
  // One bit for each item, rounded up to whole bytes: 17 items need (17 + 7) / 8 = 3.
  Bytes keyFlags((items.size() + 7) / 8);
  for (size_t at = 0; at < items.size(); at++) {
    const Line& row = items[at]->heading;
    // A key item still gets its three bytes, as zero, so that the table can be indexed by item.
    // Two digits go into a byte, so three bytes hold the six digits of the highest price.
    bank.packedDecimal(isKeyItem(row) ? 0 : row.number(PRICE, 0, HIGHEST_PRICE), PRICE_BYTES);
    // The lowest bit comes first: the item at index 10 sets bit 2 of byte 1.
    keyFlags[at / 8] |= isKeyItem(row) << at % 8;
  }
  bank.table(tables::KEY_ITEM_FLAGS).bytes(keyFlags);
  bank.table(tables::MACHINE_PRICES).bytes(packNibbles(machinePrices(sectionNamed(source, "machines"), ids)));

  build.manifest.set("items"_n, listOf(ids.items.names()));
  build.manifest.set("numItems"_n, ids.items.size());
  build.manifest.set("hms"_n, listOf(ids.hms));
  build.manifest.set("tms"_n, listOf(ids.tms));
}

}  // namespace kirvane::cartridge
