/*
 * Builds the item records from several parallel ROM tables: names, attribute rows and
 * descriptions. One pass over the manifest's order makes the records. A second pass then adds to
 * the machines what they teach, so it has to follow the first.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int CANNOT_SELECT = 0x40, CANNOT_TOSS = 0x80;
constexpr std::pair<int, const char*> ITEM_MENU_NAME[] = {
    {0, "ITEMMENU_NOUSE"}, {4, "ITEMMENU_CURRENT"}, {5, "ITEMMENU_PARTY"}, {6, "ITEMMENU_CLOSE"}};

// An action that is not listed gives an empty value, not an error.
Value itemMenuName(int action) {
  for (const auto& [number, name] : ITEM_MENU_NAME)
    if (number == action) return name;
  return {};
}

// Items count from 1 and rows from 0. The last byte holds two menus: 0x56 gives ITEMMENU_PARTY in
// the field and ITEMMENU_CLOSE in battle. The two property flags forbid, so they are negated here.
Table readItem(const RomExtractorGen2& in, const Order::Entry& item, const Value& name) {
  const ByteView row = in.row(in.symbol("ItemAttributes"), item.number - 1, 7);
  return Table::make({
      {"id"_n, item.name},
      {"index"_n, item.number},
      {"name"_n, name},
      {"source"_n, rowSource("ItemNames", item.number)},
      {"price"_n, word(row, 0)},
      {"heldEffect"_n, in.manifest().heldEffects().find(row[2])},
      {"heldParameter"_n, row[3]},
      {"canSelect"_n, !(row[4] & CANNOT_SELECT)},
      {"canToss"_n, !(row[4] & CANNOT_TOSS)},
      {"propertyRaw"_n, row[4]},
      {"pocket"_n, in.manifest().pockets()[row[5]]},
      {"pocketId"_n, row[5]},
      {"fieldMenu"_n, itemMenuName(row[6] >> 4)},
      {"battleMenu"_n, itemMenuName(row[6] & 15)},
      {"description"_n, in.string(in.rom().pointer(in.symbol("ItemDescriptions"), item.number - 1), 128)},
  });
}

// Both kinds of machine are numbered together, but the labels of the hidden ones count from 1 again.
void addMachines(const RomExtractorGen2& in, const Table& items) {
  // One byte is taken per machine, so the manifest must list the machines in the order of this
  // table. Other items are skipped before a byte is read.
  RomCursor moves{in.rom(), in.symbol("TMHMMoves")};
  int machines = 0, hidden = 0;
  for (const Order::Entry& item : in.manifest().items().entries()) {
    const bool isHidden = item.name.starts_with("HM_");
    if (!isHidden && !item.name.starts_with("TM_")) continue;
    machines++;
    // With 50 TMs in front, the first HM gets `tmNumber` 51 but the label HM01. The label also
    // serves as the name where the record has none.
    const std::string label = isHidden ? formatText("HM%02d", ++hidden) : formatText("TM%02d", machines);
    const Table record = items.table(Value(item.name));
    add(record, {{"tmNumber"_n, machines},
                 {"teaches"_n, in.manifest().moves()[moves.byte()]},
                 {"tmLabel"_n, label},
                 {"name"_n, record.get("name"_n).text(label)}});
  }
}

}  // namespace

void extractItems(const RomExtractorGen2& in) {
  in.manifest().require("itemOrder"_n);
  const Order order = in.manifest().items();
  const int named = in.manifest().itemNameCount();
  RomCursor names{in.rom(), in.symbol("ItemNames")};
  Table items = moduleFrom("ROM:ItemNames + ItemAttributes + constants/item_constants.asm");
  items.set("pockets"_n, in.manifest().pockets().list());
  for (const Order::Entry& item : order.entries()) {
    // The names are strings of varying length in a row, so the name of an unused item must be read
    // too, or the later items would get the wrong names. Items beyond the named count get none.
    const Value name = item.number <= named ? Value(names.string(in.charmap(), 32)) : Value();
    if (item.used()) items.set(Value(item.name), readItem(in, item, name));
    if (item.number % 32 == 0) in.tick(item.number, order.size());
  }
  addMachines(in, items);
  in.write("items", items);
  in.tick(order.size(), order.size());
}

}  // namespace kirvane::gen2::stages
