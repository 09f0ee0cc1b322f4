/*
 * Gathers the Battle Tower's trainers, its monsters in ten groups and the sprites of the trainer
 * classes into one roster, which goes back to the caller unsaved. Two lengths have to be worked
 * out before any row is read: the number of trainers from the distance between two tables, and the
 * monsters in a group from a limit inside the cartridge's machine code. If either main table has
 * no symbol, the roster is absent.
 */
#include "import/gen2/battle/BattleTower.h"

#include <utility>

namespace kirvane::gen2::stages {

namespace {

// Of the 59 bytes of a monster only the first 48 are read; the other 11 are stepped over.
constexpr int TOWER_NAME = 10, TOWER_TRAINER = TOWER_NAME + 1, TOWER_MONSTER = 59, PARTY_MONSTER = 48;
constexpr int LEVEL_GROUPS = 10;

// How many rows the cartridge draws from stands only in its code, which masks a random byte, compares it, and draws
// again unless it is lower.
int btSampleCeiling(const RomExtractorGen2& in, const std::string& label) {
  enum Instruction { AND = 0xE6, COMPARE = 0xFE, JUMP_UNLESS_LOWER = 0x30 };
  const Bytes routine = in.atMost(in.symbol(label), 24);
  // The window slides byte by byte, and the first match wins. Bytes E6 1F FE 15 30 give 0x15, so
  // draws run from 0 to 20. At least five bytes must remain, as code[4] is read.
  for (ByteView code = routine; code.size() >= 5; code = code.subspan(1))
    if (code[0] == AND && code[2] == COMPARE && code[4] == JUMP_UNLESS_LOWER) return code[3];
  throw Error("battle tower sample ceiling not found at " + label);
}

Table readBattleTowerMon(const RomExtractorGen2& in, ByteView stored) {
  const auto number = [&](int at) { return 256 * stored[at] + stored[at + 1]; };  // the high byte first
  const auto numbers = [&](int at, std::initializer_list<Name> names) {
    Table record = Table::make();
    // exchange hands over the old offset and moves on by two: from 11, the five values lie at 11,
    // 13, 15, 17 and 19.
    for (const Name& name : names) record.set(name, number(std::exchange(at, at + 2)));
    return record;
  };
  Table moves = Table::make(), pp = Table::make();
  for (int slot = 0; slot < 4; slot++) {
    // An empty slot is left out of both lists, so a move and its PP keep the same position.
    if (stored[2 + slot] == 0) continue;
    moves.append(in.manifest().moves()[stored[2 + slot]]);
    pp.append(stored[23 + slot] & 0x3F);
  }
  // Experience takes three bytes, high byte first: 01 02 03 is 66051. The six stats start at 36,
  // the same place as maxHp, and end with byte 47, the last one of the view.
  return Table::make({
      {"species"_n, in.speciesName(stored[0])},
      {"item"_n, carriedItem(in, stored[1])},
      {"moves"_n, moves},
      {"pp"_n, pp},
      {"otId"_n, number(6)},
      {"experience"_n, 256 * number(8) + stored[10]},
      {"statExp"_n, numbers(11, {"hp"_n, "attack"_n, "defense"_n, "speed"_n, "special"_n})},
      {"dvs"_n, Table::make({{"attack"_n, stored[21] >> 4},
                             {"defense"_n, stored[21] & 15},
                             {"speed"_n, stored[22] >> 4},
                             {"special"_n, stored[22] & 15}})},
      {"happiness"_n, stored[27]},
      {"level"_n, stored[31]},
      {"hp"_n, number(34)},
      {"maxHp"_n, number(36)},
      {"stats"_n, numbers(36, {"hp"_n, "attack"_n, "defense"_n, "speed"_n, "specialAttack"_n, "specialDefense"_n})},
  });
}

Table readTowerTrainers(const RomExtractorGen2& in, RomPlace table, int rows) {
  Table trainers = Table::make();
  for (int index = 0; index < rows; index++) {
    const ByteView row = in.row(table, index, TOWER_TRAINER);
    trainers.append(Table::make({{"index"_n, index},
                                 {"name"_n, Rom::decodeText(row.first(TOWER_NAME), in.charmap())},
                                 {"class"_n, row[TOWER_NAME]},
                                 {"classId"_n, in.manifest().trainerClasses().find(row[TOWER_NAME])}}));
  }
  return trainers;
}

Table readLevelGroups(const RomExtractorGen2& in, RomPlace at, int monsters) {
  Table groups = Table::make();
  while (groups.length() < LEVEL_GROUPS) {
    Table group = Table::make();
    // `at` is never reset between groups, as they lie back to back.
    for (int i = 0; i < monsters; i++, at = at + TOWER_MONSTER)
      group.append(readBattleTowerMon(in, in.bytes(at, PARTY_MONSTER)));
    groups.append(group);
  }
  return groups;
}

Table readClassSprites(const RomExtractorGen2& in) {
  Table sprites = Table::make();
  if (!in.hasSymbol("BTTrainerClassSprites")) return sprites;
  const Order classes = in.manifest().trainerClasses();
  // The last class has none.
  for (int number = 1; number < classes.size() - 1; number++)
    sprites.set(classes.find(number),
                in.manifest().sprites()[in.byte(in.symbol("BTTrainerClassSprites") + (number - 1))]);
  return sprites;
}

}  // namespace

Value carriedItem(const RomExtractorGen2& in, int number) {
  const Value item = in.manifest().items().find(number);
  return item.text() == "NO_ITEM" ? Value() : item;
}

Value readBattleTowerRoster(const RomExtractorGen2& in) {
  if (!in.hasSymbol("BattleTowerTrainers") || !in.hasSymbol("BattleTowerMons")) return {};
  const RomPlace trainers = in.symbol("BattleTowerTrainers"), monsters = in.symbol("BattleTowerMons");
  // Holds only if both tables share a bank and the trainers come first. A distance of 770 bytes
  // would mean 70 trainers.
  const int uniqueTrainers = (monsters.address - trainers.address) / TOWER_TRAINER;  // one table follows the other
  const int uniqueMon = btSampleCeiling(in, "LoadRandomBattleTowerMon.resample");
  // sampleTrainers is the limit of the cartridge's own draw, kept beside the table's row count
  // because the two are found independently.
  return Table::make({
      {"source"_n, "ROM:BattleTowerTrainers + BattleTowerMons + BTTrainerClassSprites"},
      {"partyLength"_n, 3},
      {"levelGroups"_n, LEVEL_GROUPS},
      {"uniqueMon"_n, uniqueMon},
      {"uniqueTrainers"_n, uniqueTrainers},
      {"trainers"_n, readTowerTrainers(in, trainers, uniqueTrainers)},
      {"groups"_n, readLevelGroups(in, monsters, uniqueMon)},
      {"classSprites"_n, readClassSprites(in)},
      {"sampleTrainers"_n, btSampleCeiling(in, "LoadOpponentTrainerAndKirvane.resample")},
  });
}

}  // namespace kirvane::gen2::stages
