/*
 * Turns the names, monsters and item lists of a battery image into tables and back. Bytes become
 * ids through the maps of a CrosswalkSet and ids become bytes through the same maps, so each
 * decoder and its encoder must agree on fields, order and end marks. decodeMon and encodeMon put a
 * record together from the helpers for moves, stats, DVs, status and types, and go by the record's
 * size to tell whether party fields are there.
 */
#include "save/battery/Records.h"

#include <algorithm>
#include <set>

#include "base/Tables.h"
#include "base/text/Format.h"
#include "base/text/Utf8.h"
#include "inventory/Bag.h"
#include "kirvane/Stats.h"

namespace kirvane::battery {

namespace {

constexpr int END_OF_NAME = 0x50;
constexpr const char* UNKNOWN_GLYPH = "?";
constexpr int PP_BITS = 6, PP_MASK = 0x3F, DV_BITS = 4;
constexpr Stat STORED_DVS[] = {Stat::attack, Stat::defense, Stat::speed, Stat::special};

struct Coded {
  std::string_view name;
  int code;
};
constexpr Coded STATUS_MASKS[] = {{"SLP", 0x07}, {"PSN", 0x08}, {"BRN", 0x10}, {"FRZ", 0x20}, {"PAR", 0x40}};
constexpr Coded TYPE_BYTES[] = {{"NORMAL", 0},    {"FIGHTING", 1},      {"FLYING", 2}, {"POISON", 3},
                                {"GROUND", 4},    {"ROCK", 5},          {"BIRD", 6},   {"BUG", 7},
                                {"GHOST", 8},     {"FIRE", 20},         {"WATER", 21}, {"GRASS", 22},
                                {"ELECTRIC", 23}, {"PSYCHIC_TYPE", 24}, {"ICE", 25},   {"DRAGON", 26}};

// A name that the table lacks gives 0, which for a status means none and for a type is the same
// byte as NORMAL.
int codeOf(std::span<const Coded> table, const Value& name) {
  const auto found = std::ranges::find(table, name.text(), &Coded::name);
  return found == table.end() ? 0 : found->code;
}

// A token that the map knows, or else one character.
std::string takeGlyph(std::string_view& text, const Crosswalk& glyphs) {
  // Without a closing '>' find gives npos, and npos + 1 wraps to 0, so an open '<' falls through
  // to the single character. The text must not be empty; encodeName sees to that.
  size_t length = text.starts_with('<') ? text.find('>') + 1 : 0;
  if (length == 0 || !glyphs.index(std::string(text.substr(0, length)))) nextCharacter(text, length = 0);
  const std::string glyph(text.substr(0, length));
  text.remove_prefix(length);
  return glyph;
}

// The first mask that shares a bit with the byte wins. Any of the low three bits reads as SLP and
// their value is not kept: 0x02 comes back from encodeMon as 0x07.
Value decodeStatus(int byte) {
  for (const auto& [name, mask] : STATUS_MASKS)
    if (byte & mask) return name;
  return {};
}

StatBlock decodeStats(ImageView record, Field first) {
  StatBlock stats(Table::make());
  for (const Stat stat : Stats::ORDER) stats.put(stat, record[first.repeated(static_cast<size_t>(stat))].number());
  return stats;
}

void encodeStats(ImageView record, Field first, const StatBlock& stats) {
  for (const Stat stat : Stats::ORDER) record[first.repeated(static_cast<size_t>(stat))].put(stats[stat]);
}

// Four bits each, the first of STORED_DVS on top: 0xABCD gives attack 10, defense 11, speed 12 and
// special 13. HP has no bits of its own but is made of the lowest bit of each, in the same order:
// 0, 1, 0, 1 gives 5.
StatBlock decodeDVs(int packed) {
  StatBlock dvs(Table::make());
  int shift = DV_BITS * std::size(STORED_DVS), lowBits = 0;
  for (const Stat stat : STORED_DVS) {
    dvs.put(stat, packed >> (shift -= DV_BITS) & Stats::HIGHEST_DV);
    lowBits = lowBits * 2 + dvs[stat] % 2;
  }
  dvs.put(Stat::hp, lowBits);
  return dvs;
}

// HP is left out, since decodeDVs derives it from the other four. The mask keeps a value that is
// too large from spilling into its neighbour.
int encodeDVs(const StatBlock& dvs) {
  int packed = 0;
  for (const Stat stat : STORED_DVS) packed = packed << DV_BITS | (dvs[stat] & Stats::HIGHEST_DV);
  return packed;
}

Table decodeMoves(ImageView record, const Crosswalk& known) {
  Table moves = Table::make();
  for (size_t slot = 0; slot < Monster::MOST_MOVES; slot++) {
    // The PP byte holds the PP in its low six bits and the PP Ups in the top two: 0xC5 is 5 PP
    // with 3 PP Ups.
    const int index = record[RECORD.move.repeated(slot)].number(), pp = record[RECORD.pp.repeated(slot)].number();
    // An empty slot adds nothing, so a move behind a gap moves up, and encodeMoves writes it in
    // its new place.
    if (index == 0) continue;
    moves.append(Table::make({{"id"_n, known.id(index)}, {"pp"_n, pp & PP_MASK}, {"ppUps"_n, pp >> PP_BITS}}));
  }
  return moves;
}

void encodeMoves(ImageView record, const ListOf<MoveSlot>& moves, const Crosswalk& known) {
  for (int slot = 0; slot < Monster::MOST_MOVES; slot++) {
    // The list counts from 1, the record's slots from 0.
    const MoveSlot move = moves.at(slot + 1);
    record[RECORD.move.repeated(slot)].put(known.index(move.id()).value_or(0));
    // Both parts are capped before they are joined: more than 63 PP would run into the bits of the
    // PP Ups.
    record[RECORD.pp.repeated(slot)].put(std::min(move.ppUps(), MoveSlot::MOST_PP_UPS) << PP_BITS |
                                         std::min(move.pp(), PP_MASK));
  }
}

// One that came from a cartridge keeps the types that it had there.
void encodeTypes(ImageView record, const Table& stored, const Table& ofSpecies) {
  const auto byte = [&](int position) {
    if (!stored.absent()) return stored.get(position).integer();
    // A species with one type has it written twice: for position 2 the length of 1 is the smaller,
    // so the first type is taken again.
    return codeOf(TYPE_BYTES, ofSpecies.get(std::min(position, ofSpecies.length())));
  };
  record[RECORD.firstType].put(byte(1));
  record[RECORD.secondType].put(byte(2));
}

}  // namespace

std::string decodeName(ImageView field, const CrosswalkSet& set) {
  std::string text;
  for (size_t at = 0; at < field.size() && field[{at}].number() != END_OF_NAME; at++)
    text += set.glyphs.id(field[{at}].number()).text(UNKNOWN_GLYPH);
  return text;
}

void encodeName(ImageView field, std::string_view text, bool padTail, const CrosswalkSet& set) {
  // Stands in for a glyph without a number. If the map has no "?" either, the end mark is written,
  // and decodeName will stop there.
  const int unknown = set.glyphs.index(UNKNOWN_GLYPH).value_or(END_OF_NAME);
  size_t at = 0;
  // The last byte is held back for the end mark: a field of 11 bytes takes 10 glyphs, and the rest
  // of the text is dropped.
  while (!text.empty() && at + 1 < field.size())
    field[{at++}].put(set.glyphs.index(takeGlyph(text, set.glyphs)).value_or(unknown));
  for (const size_t end = padTail ? field.size() : at + 1; at < end; at++) field[{at}].put(END_OF_NAME);
}

std::string speciesName(const CrosswalkSet& set, const std::string& species) {
  return set.speciesDef(species).get("name"_n).text(species);
}

Monster decodeMon(ImageView record, const CrosswalkSet& set) {
  const auto number = [&](Field field) { return record[field].number(); };
  if (number(RECORD.species) == 0) return {};
  const bool inParty = record.size() == PARTY_STRUCT_SIZE;
  // The type bytes and the catch rate are kept as raw numbers, so that encodeMon can write back
  // what the cartridge held instead of what the species would give.
  return Monster(Table::make({{"species"_n, set.species.id(number(RECORD.species))},
                              {"hp"_n, number(RECORD.hp)},
                              {"level"_n, number(inParty ? RECORD.partyLevel : RECORD.level)},
                              {"status"_n, decodeStatus(number(RECORD.status))},
                              {"typeBytes"_n, Table::list({number(RECORD.firstType), number(RECORD.secondType)})},
                              {"catchRate"_n, number(RECORD.catchRate)},
                              {"moves"_n, decodeMoves(record, set.moves)},
                              {"otId"_n, number(RECORD.otId)},
                              {"exp"_n, number(RECORD.exp)},
                              {"statExp"_n, decodeStats(record, RECORD.statExp)},
                              {"dvs"_n, decodeDVs(number(RECORD.dvs))},
                              {"stats"_n, inParty ? decodeStats(record, RECORD.stat) : StatBlock()}}));
}

void encodeMon(ImageView record, const Monster& monster, const CrosswalkSet& set) {
  const Species species = set.speciesDef(monster.species());
  // A species without a number is written as 0, which decodeMon reads as an empty slot.
  record[RECORD.species].put(set.species.index(monster.species()).value_or(0));
  record[RECORD.hp].put(monster.hp());
  record[RECORD.level].put(monster.level());
  record[RECORD.status].put(codeOf(STATUS_MASKS, monster.status().value_or("")));
  encodeTypes(record, monster.table("typeBytes"_n), species.types());
  record[RECORD.catchRate].put(monster.get("catchRate"_n).integer(species.catchRate()));
  encodeMoves(record, monster.moves(), set.moves);
  record[RECORD.otId].put(monster.otId().value_or(0));
  record[RECORD.exp].put(monster.exp());
  encodeStats(record, RECORD.statExp, monster.statExp());
  record[RECORD.dvs].put(encodeDVs(monster.dvs()));
  // The shorter record ends before the second level and the stats, so nothing more may be written
  // to it.
  if (record.size() != PARTY_STRUCT_SIZE) return;
  record[RECORD.partyLevel].put(monster.level());
  encodeStats(record, RECORD.stat, monster.stats());
}

ItemList decodeItemList(ImageView list, const CrosswalkSet& set) {
  ItemList items{Table::make(), Table::make()};
  for (size_t at = 0; at + 1 < list.size() && list[{at}].number() != END_OF_LIST; at += 2) {
    const Value id = set.items.id(list[{at}].number());
    if (id.absent()) continue;
    // A cartridge may hold more than one stack of an item.
    const Value before = items.counts.get(id);
    // Stacks of the same item are added up, while the order keeps only the place of the first: 99
    // and later 3 become one entry of 102.
    items.counts.set(id, before.integer() + list[{at + 1}].number());
    if (before.absent()) items.order.append(id);
  }
  return items;
}

int encodeItemList(ImageView list, const ItemList& items, const CrosswalkSet& set, std::vector<std::string>& left) {
  // Both passes below go through this set, so an id that is in the order and in the counts, or
  // twice in the order, is written once.
  std::set<std::string> written;
  size_t at = 0;
  const auto write = [&](const Value& id) {
    const Value count = items.counts.get(id);
    if (count.absent() || !written.insert(id.text()).second) return;
    const auto index = set.items.index(id.text());
    // Only an item that has a number can raise this; SaveConvert turns it into a failure.
    if (index && count.kind() != Kind::number) throw Error(formatText("the quantity of %s is not a number", id));
    double rest = count.number();
    // A large count takes several stacks: if STACK is 99, then 200 gives 99, 99 and 2. A list of
    // 2n + 1 bytes takes n pairs and keeps its last byte for the end mark.
    for (; index && rest >= 1 && at + 1 < list.size(); at += 2) {
      const int stack = static_cast<int>(std::min<double>(rest, Bag::STACK));
      list[{at}].put(*index);
      list[{at + 1}].put(stack);
      rest -= stack;
    }
    // Also reached when only some of the stacks found room; those stay written. A remainder below
    // 1 is dropped without a word.
    if (rest >= 1) left.push_back(set.tables.items.table(id).get("name"_n).text(id.text()));
  };
  for (const Value& id : ListOf<Value>(items.order)) write(id);
  // Items that the order does not name come last, sorted, so that the same save gives the same
  // bytes.
  for (const auto& [id, count] : sortedEntries(items.counts)) write(id);
  list[{at}].put(END_OF_LIST);
  return static_cast<int>(at / 2);
}

}  // namespace kirvane::battery
