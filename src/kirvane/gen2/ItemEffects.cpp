/*
 * Applies an item to one monster and answers with a record that says whether it was used and what
 * to print. The tables of medicine become one record per item, each with a `use` function bound to
 * its row. A use looks up the record by item, packs its arguments into a table and calls that
 * function, so built-in and modded items take the same path. The handlers change the monster in
 * place, except that a stone only reports the evolution it found.
 */
#include "kirvane/gen2/ItemEffects.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/Medicine.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

using namespace medicine;

namespace {

constexpr int VITAMIN_LIMIT = 25600, MOST_PP_OF_A_RAISE = 7;

// What a record's `use` is given.
struct ItemUse {
  std::string item;
  Monster mon;
  Table data;
  std::optional<int> slot;

  Table record() const {
    return Table::make({{"item"_n, item}, {"mon"_n, mon}, {"data"_n, data}, {"slot"_n, orAbsent(slot)}});
  }
  static ItemUse of(const Table& record) {
    return {record.get("item"_n).text(), Monster(record.get("mon"_n)), record.table("data"_n),
            record.get("slot"_n).integer()};
  }
  std::string name() const { return Mon::displayName(mon); }
  MoveEntry move() const { return mon.moves().at(slot.value_or(0)); }
};

ItemUseResult refusedUse(const std::string& text = Strings::get(ItemEffects::TEXT_NO_EFFECT)) {
  return ItemUseResult(Table::make({{"used"_n, false}, {"text"_n, text}}));
}

ItemUseResult spent(const Value& text) {
  return ItemUseResult(Table::make({{"used"_n, true}, {"text"_n, text}}));
}

void taste(const Monster& monster, const char* bitter) {
  if (bitter) Happiness::change(monster, bitter);
}

// False for a species without base stats.
bool workOutStats(ItemUse& use) {
  const StatSet base = use.mon.speciesIn(use.data).baseStats();
  // Level and stat experience are read from the monster, so a caller has to store the new ones
  // before it calls.
  if (!base.absent()) use.mon.stats(Mon::stats(base, use.mon.dvs(), use.mon.level(), use.mon.statExp()));
  return !base.absent();
}

ItemUseResult giveCure(ItemUse& use, const Cure& cure) {
  const auto healClass = Status::healClassOf(use.data, use.mon.status().value_or(""));
  // A cure works on its own class or on any: ANTIDOTE ("psn") is refused for a monster whose class
  // is "brn", FULL_HEAL is not.
  if (use.mon.isFainted() || !healClass || (cure.healClass != ANY_STATUS && cure.healClass != *healClass))
    return refusedUse();
  use.mon.cure();
  taste(use.mon, cure.bitter);
  return spent(Strings::get(Status::curedText(cure.healClass), use.name()));
}

ItemUseResult giveMedicine(ItemUse& use, const Medicine& medicine) {
  if (use.mon.isFainted()) return refusedUse();
  // At full HP a FULL_RESTORE is still spent if there is a status to heal, which giveCure decides;
  // a POTION is refused.
  if (use.mon.hp() >= use.mon.maxHp())
    return medicine.cures ? giveCure(use, {medicine.item, ANY_STATUS}) : refusedUse();
  // Capped at what is missing, and the text tells the capped figure: a POTION at 95 of 100 HP
  // gives 5, not 20.
  const int gained = std::min(medicine.amount, use.mon.maxHp() - use.mon.hp());
  use.mon.hp(use.mon.hp() + gained);
  if (medicine.cures) use.mon.cure();
  taste(use.mon, medicine.bitter);
  return spent(Strings::get("%s\nrecovered %d HP!", use.name(), gained));
}

ItemUseResult giveReviver(ItemUse& use, const Reviver& reviver) {
  if (!use.mon.isFainted()) return refusedUse();
  // Half is rounded down, and the floor of 1 keeps a monster with a maximum of 1 from staying at
  // 0.
  use.mon.hp(reviver.fully ? use.mon.maxHp() : std::max(use.mon.maxHp() / 2, 1));
  use.mon.cure();
  taste(use.mon, reviver.bitter);
  return spent(Strings::get("%s\nis revitalized.", use.name()));
}

// A fainted one is not refused: it stands up with the HP that it gains.
ItemUseResult giveCandy(ItemUse& use, const PlainItem&) {
  if (use.mon.level() >= Mon::MAX_LEVEL) return refusedUse();
  // The old maximum has to be read here, before workOutStats replaces it, as hpAfterGrowing is
  // given it below.
  const int level = use.mon.level() + 1, mostBefore = use.mon.maxHp();
  use.mon.level(level);
  use.mon.experience(Mon::experienceForLevel(Mon::growthOf(use.data, use.mon), level));
  if (workOutStats(use)) use.mon.hpAfterGrowing(mostBefore);
  Happiness::change(use.mon, Happiness::GAINLEVEL);
  return ItemUseResult(with(spent(Strings::get("%s grew to\nlevel %d!", use.name(), level)),
                            {{"level"_n, level},
                             {"learned"_n, listFrom(use.mon.speciesIn(use.data).movesAt(level))},
                             {"sfx"_n, "Sfx_DexFanfare5079"}}));
}

ItemUseResult giveVitamin(ItemUse& use, const Vitamin& vitamin) {
  if (use.mon.statExp().absent()) use.mon.statExp(Mon::newStatExp());
  StatBlock words = use.mon.statExp();
  // Tested before the gain: from 0, ten vitamins of 2560 reach 25600 and the eleventh is refused,
  // while 24000 still passes.
  if (words[vitamin.stat] >= VITAMIN_LIMIT) return refusedUse();
  words.put(vitamin.stat, words[vitamin.stat] + VITAMIN_GAIN);
  workOutStats(use);
  Happiness::change(use.mon, Happiness::USEDITEM);
  return spent(Strings::get("%s's\n%s rose.", use.name(), Strings::get(vitamin.label)));
}

ItemUseResult giveStone(ItemUse& use, const PlainItem&) {
  const auto match = Evolution::checkMon(use.data, use.mon, {.force = true, .item = use.item});
  return match ? ItemUseResult(with(spent({}), {{"evolution"_n, match->entry}})) : refusedUse();
}

ItemUseResult givePpDrink(ItemUse& use, const PpDrink& drink) {
  bool restored = false;
  for (MoveEntry entry : drink.each ? recordsOf<MoveEntry>(use.mon.moves()) : std::vector{use.move()}) {
    if (entry.id().empty() || entry.pp() >= entry.maxPp()) continue;
    // The sum is made in 64 bits because FILLS_PP is INT_MAX, which would overflow an int as soon
    // as any PP were left.
    entry.pp(static_cast<int>(std::min<int64_t>(int64_t{entry.pp()} + drink.amount, entry.maxPp())));
    restored = true;
  }
  return restored ? spent(Strings::get(ItemEffects::TEXT_PP_RESTORED)) : refusedUse();
}

ItemUseResult givePpRaiser(ItemUse& use, const PlainItem&) {
  MoveEntry entry = use.move();
  if (entry.id().empty()) return refusedUse();
  const std::string name = Data(use.data).moveName(entry.id());
  // The PP in the moves table comes first, then the entry's own maximum for a move that the table
  // lacks; -1 means that neither is known and leads to a refusal.
  const int base =
      Data(use.data).moves().table(Value(entry.id())).get("pp"_n).integer(entry.get("maxPp"_n).integer(-1));
  if (entry.id() == roles::COPY_FOR_GOOD || entry.ppUps() >= MoveEntry::MOST_PP_UPS || base < 0)
    return refusedUse(Strings::get(ItemEffects::TEXT_PP_MAXED, name));
  // A raise is a fifth of the base, at most 7, and the maximum is built up from the base again
  // each time: 35 with a second raise gives 35 + 2 * 7 = 49. For a base of 40 the fifth is 8, cut
  // to 7.
  const double bonus = std::min(base / 5, MOST_PP_OF_A_RAISE);
  entry.ppUps(entry.ppUps() + 1);
  entry.maxPp(Value(base + entry.ppUps() * bonus).integer());
  entry.pp(Value(entry.pp() + bonus).integer());
  return spent(Strings::get(ItemEffects::TEXT_PP_INCREASED, name));
}

template <class Row, size_t COUNT>
void addFamily(BuiltInRecords& records, const char* action, const Row (&rows)[COUNT],
               ItemUseResult (*give)(ItemUse&, const Row&)) {
  for (const Row& row : rows) {
    // The function outlives this loop and holds the row by reference, so `rows` has to be a table
    // of static lifetime, as those of medicine are.
    const Function use([give, &row](const Values& given) {
      ItemUse asked = ItemUse::of(Table(given[0]));
      return Values{asked.mon.absent() ? refusedUse() : give(asked, row)};
    });
    records.add(row.item,
                Table::make({{"use"_n, use}, {"action"_n, action}, {"field"_n, true}, {"needsTarget"_n, true}}));
  }
}

// An answer that is no record is a refusal.
ItemUseResult runUse(const ItemUse& use, bool asPpItem) {
  if (use.mon.isEgg()) return refusedUse(Strings::get(ItemEffects::TEXT_CANT_USE_ON_EGG));
  const Table record = ItemEffects::recordFor(use.item, use.data);
  // The two public entries split the items by action: a PP item is refused through useOnMon, and
  // any other through usePpItem.
  if (use.mon.absent() || (record.get("action"_n).text() == ItemEffects::PP) != asPpItem) return refusedUse();
  const ItemUseResult result(
      ItemEffects::records().call(record, use.item, "use"_n, {use.record()}).value_or(Values{})[0]);
  // A refusal with its own text is passed on; one without gets the default text. A use without
  // text stands, as a stone's does.
  return result.used() || result.text() ? result : refusedUse();
}

}  // namespace

const BuiltInRecords& ItemEffects::records() {
  static thread_local const BuiltInRecords RECORDS = [] {
    BuiltInRecords all("item effect");
    addFamily(all, PP, RESTORE_PP, givePpDrink);
    addFamily(all, PP, PP_RAISERS, givePpRaiser);
    addFamily(all, VITAMIN, VITAMINS, giveVitamin);
    addFamily(all, CANDY, LEVEL_CANDIES, giveCandy);
    addFamily(all, STONE, STONES, giveStone);
    addFamily(all, REVIVE, REVIVERS, giveReviver);
    addFamily(all, STATUS, HEAL_STATUS, giveCure);
    addFamily(all, HEAL, HEAL_HP, giveMedicine);
    return all;
  }();
  return RECORDS;
}

Table ItemEffects::recordFor(const std::string& item, const Table& data) {
  return records().findOrOurs(Data(data).itemEffects(), item);
}

std::optional<std::string> ItemEffects::partyAction(const std::string& item, const Table& data) {
  const Value action = recordFor(item, data).get("action"_n);
  return action.kind() == Kind::text ? std::optional(action.text()) : std::nullopt;
}

bool ItemEffects::curesEveryAilment(std::string_view item) {
  // Looks at the built-in rows alone, so a mod's record for the item does not count here.
  return std::ranges::any_of(HEAL_HP, [&](const Medicine& one) { return one.item == item && one.cures; }) ||
         std::ranges::any_of(HEAL_STATUS,
                             [&](const Cure& one) { return one.item == item && one.healClass == ANY_STATUS; });
}

bool ItemEffects::restoresEveryMove(std::string_view item) {
  return std::ranges::any_of(RESTORE_PP, [&](const PpDrink& drink) { return drink.each && drink.item == item; });
}

ItemUseResult ItemEffects::useOnMon(const std::string& item, const Monster& monster, const Table& data) {
  return runUse({item, monster, data}, false);
}

ItemUseResult ItemEffects::usePpItem(const std::string& item, const Monster& monster, std::optional<int> slot,
                                     const Table& data) {
  return runUse({item, monster, data, slot}, true);
}

}  // namespace kirvane::gen2
