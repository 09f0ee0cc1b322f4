/*
 * Reads the trainer classes with their trainers and parties, and puts the roster of the battle
 * tower beside them. Trainers have no fixed size: a party's type decides how many bytes each
 * member takes, so everything within a class is read by one cursor in strict sequence. A wrong
 * step in a party would therefore garble all the trainers behind it.
 */
#include "import/gen2/battle/BattleTower.h"

namespace kirvane::gen2::stages {

namespace {

enum PartyType { PARTY_WITH_MOVES = 1, PARTY_WITH_ITEMS, PARTY_WITH_BOTH };
constexpr int PARTY_SIZE = 6, CLASS_ATTRIBUTES = 7;

// A member takes 2 bytes at least: 3 with an item, 6 with moves and 7 with both. The cursor must
// already be past the type byte.
Table readParty(const RomExtractorGen2& in, RomCursor& cursor, int type) {
  Table party = Table::make();
  while (party.length() < PARTY_SIZE && in.byte(cursor.at) != END_OF_LIST) {
    Table member = Table::make({{"level"_n, cursor.byte()}, {"species"_n, in.speciesName(cursor.byte())}});
    if (type == PARTY_WITH_ITEMS || type == PARTY_WITH_BOTH)
      member.set("item"_n, in.manifest().items().find(cursor.byte()));
    if (type == PARTY_WITH_MOVES || type == PARTY_WITH_BOTH) {
      Table moves = member.ensure("moves"_n);
      // All four bytes are read even if a slot is empty, to keep the cursor in step. Empty slots
      // are dropped, so the list may be shorter than four.
      for (int slot = 0; slot < 4; slot++)
        if (const Value move = in.manifest().moves().find(cursor.byte()); !move.absent()) moves.append(move);
    }
    party.append(member);
  }
  // The loop only looks at the end marker without taking it. This passes it, also after a full
  // party of six, and leaves the cursor on the next trainer's name.
  cursor.skip(1);
  return party;
}

// Nothing marks the end of a class. The manifest tells how many it has, and the next class where they end at the
// latest.
Table readClassMembers(const RomExtractorGen2& in, const Order::Entry& trainerClass, bool last) {
  const RomPlace pointers = in.symbol("TrainerGroups");
  const int start = in.rom().pointer(pointers, trainerClass.number - 1).address;
  // The last class has no successor, and 0 turns the check against `next` off, as it can never
  // exceed `start`.
  const int next = last ? 0 : in.rom().pointer(pointers, trainerClass.number).address;
  const Order ids = in.manifest().members(trainerClass.name);
  RomCursor cursor{in.rom(), {in.symbol("Trainers").bank, start}};
  Table trainers = Table::make();
  // A class without named members is still tried for one trainer, whose id is then the class name
  // followed by 1.
  for (int index = 1; index <= std::max(ids.size(), 1); index++) {
    if ((next > start && cursor.at.address >= next) || !romAddrOk(cursor.at) || in.byte(cursor.at) == END_OF_LIST)
      break;
    const std::string name = cursor.string(in.charmap(), 16);
    const int type = cursor.byte();
    trainers.append(Table::make({{"id"_n, ids.find(index).text(trainerClass.name + std::to_string(index))},
                                 {"index"_n, index},
                                 {"name"_n, name},
                                 {"trainerType"_n, in.manifest().trainerTypes()[type]},
                                 {"party"_n, readParty(in, cursor, type)}}));
  }
  // Too few trainers is traced, not fatal; those that were read are kept.
  if (trainers.length() < ids.size())
    in.trace(formatText("trainers of %s: only %d of %d", trainerClass.name, trainers.length(), ids.size()));
  return trainers;
}

Table readClass(const RomExtractorGen2& in, const Order::Entry& trainerClass, const std::string& name, bool last) {
  const ByteView attributes = in.row(in.symbol("TrainerClassAttributes"), trainerClass.number - 1, CLASS_ATTRIBUTES);
  const int music = in.byte(in.symbol("TrainerEncounterMusic") + trainerClass.number);  // this table has class 0 too
  Table items = Table::make();
  // The first two bytes are the items the class carries, and an empty one leaves no gap in the
  // list. The third is the base money. All seven are kept raw as well.
  for (const uint8_t number : attributes.first(2))
    if (const Value item = carriedItem(in, number); !item.absent()) items.append(item);
  return Table::make({{"id"_n, trainerClass.name},
                      {"index"_n, trainerClass.number},
                      {"name"_n, name},
                      {"encounterMusic"_n, in.manifest().music().find(music)},
                      {"baseMoney"_n, attributes[2]},
                      {"attributes"_n, listOf(attributes)},
                      {"items"_n, items},
                      {"trainers"_n, readClassMembers(in, trainerClass, last)}});
}

}  // namespace

void extractTrainers(const RomExtractorGen2& in) {
  in.manifest().require("trainerClassOrder"_n);
  const Order order = in.manifest().trainerClasses();
  RomCursor names{in.rom(), in.symbol("TrainerClassNames")};
  Table out = moduleFrom("ROM:TrainerGroups + Trainers + TrainerClassNames + TrainerEncounterMusic");
  Table classes = out.ensure("classes"_n);
  for (const Order::Entry& trainerClass : order.entries()) {
    // Skipped before a name is read, since the names start with class 1.
    if (trainerClass.number == 0) continue;  // no trainer
    // The size includes class 0, so with 67 entries the last class is number 66.
    const bool last = trainerClass.number == order.size() - 1;
    classes.set(Value(trainerClass.name), readClass(in, trainerClass, names.string(in.charmap(), 24), last));
    in.tick(trainerClass.number + 1, order.size());
  }
  out.set("battleTower"_n, readBattleTowerRoster(in));
  in.write("trainers", out);
}

}  // namespace kirvane::gen2::stages
