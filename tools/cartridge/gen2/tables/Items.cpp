// The items of gen2/data/items.txt. A machine has no row there: it is described by the move that it teaches.
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {
namespace {

// ATTRIBUTE_BYTES must equal what both attribute writers put down, 2 + 2 + 3 and 2 + 4 + 1 bytes,
// or the items behind an undescribed one would shift.
constexpr size_t LONGEST_ITEM_NAME = 12, ATTRIBUTE_BYTES = 7;
constexpr int CANNOT_SELECT = 0x40, CANNOT_TOSS = 0x80, MACHINE_PRICE = 2000;

void writeAttributes(const Build& build, Bank& bank, const Line& row) {
  enum Column { ID, NAME, PRICE, POCKET, IN_THE_FIELD, IN_BATTLE, HELD_EFFECT, HELD_AMOUNT };
  // A "-" in either menu column is looked up as ITEMMENU_NOUSE.
  const auto menu = [&](size_t at) {
    return build.names["itemMenus"].number("ITEMMENU_" + (row.word(at) == "-" ? "NOUSE" : row.word(at)), row);
  };
  // The held effect and its amount may be left off the end of a row, and each then counts as 0.
  const bool isKey = row.word(PRICE) == "key", isHeld = row.size() > HELD_EFFECT;
  const bool selectable = isKey && row.word(IN_THE_FIELD) != "-";
  bank.word(isKey ? 0 : row.number(PRICE, 0, 0xFFFF));
  bank.row({isHeld ? build.number("heldEffects", row, HELD_EFFECT) : 0,
            row.size() > HELD_AMOUNT ? row.number(HELD_AMOUNT) : 0});
  // A key item that is used in the field gets 0x80, another key item 0xC0, and an ordinary item
  // 0x40. The last byte holds two menus, the field's in the high half: 5 and 6 give 0x56.
  bank.row({(selectable ? 0 : CANNOT_SELECT) | (isKey ? CANNOT_TOSS : 0), build.number("pockets", row, POCKET),
            menu(IN_THE_FIELD) << 4 | menu(IN_BATTLE)});
}

// A machine that is kept for good costs 0 and has the flags 0xC0; the others cost 2000 and have
// 0x40.
void writeMachineAttributes(const Build& build, Bank& bank, bool forGood) {
  bank.word(forGood ? 0 : MACHINE_PRICE)
      .row({0, 0, CANNOT_SELECT | (forGood ? CANNOT_TOSS : 0), build.names["pockets"].number("TM_HM")});
  bank.byte(build.names["itemMenus"].number("ITEMMENU_PARTY") << 4);
}

}  // namespace

void writeItems(Build& build) {
  const std::vector<std::string>& ids = build.names["items"].names();
  // The three letters of the prefix are cut off to find the move: TM_CUT is described by CUT.
  const auto describing = [&](const std::string& id) {
    return isMachine(id) ? build.describing("moves", id.substr(3)) : build.describing("items", id);
  };
  build.setOrder("itemOrder", build.names["items"], describing);

  // The index of the first machine, or the size of the list if it has none. Names are written only
  // up to there, so items with names of their own must stand before all machines.
  const size_t named = std::ranges::find_if(ids, isMachine) - ids.begin();
  build.constants().set("itemNameCount"_n, named);
  Bank& bank = build.bank(banks::ITEMS).table("ItemNames");
  for (size_t at = 0; at < named; at++)
    bank.bytes(describing(ids[at]) ? build.charmap.name(describing(ids[at])->heading, 1, LONGEST_ITEM_NAME)
                                   : Bytes{Charmap::END});
  bank.table("ItemAttributes");
  for (const std::string& id : ids) {
    if (isMachine(id)) {
      writeMachineAttributes(build, bank, id.starts_with("HM_"));
    } else {
      // Seven zero bytes hold the place of an undescribed id. The cast gives both branches the
      // type void.
      describing(id) ? writeAttributes(build, bank, describing(id)->heading) : void(bank.bytes(Bytes(ATTRIBUTE_BYTES)));
    }
  }
  bank.table("ItemDescriptions");
  for (const std::string& id : ids) describing(id) ? bank.pointer(id + ".is") : bank.word(0);
  for (const std::string& id : ids) {
    // Must test the same as the loop above, so that each ".is" label pointed to is also placed.
    if (describing(id)) bank.label(id + ".is").bytes(build.paragraph(describing(id)->lines[0], 0, 2));
  }
}

}  // namespace kirvane::cartridge::gen2
