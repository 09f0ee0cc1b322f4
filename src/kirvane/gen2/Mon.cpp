/*
 * Builds monster records and works out again what follows from their species, DVs, level and stat
 * experience. `make` fills a record in stages, stats before HP because the most HP is read from
 * them, and ends with deriveLooks, which syncIdentity shares. Shininess and gender each have a
 * vanilla rule, used directly when no hook is wanted and otherwise handed to askMods as the
 * built-in answer. refreshStats goes through syncIdentity before it recomputes stats, and
 * syncSaveIdentity applies it to all that saveMons gathers from party, boxes and day care.
 */
#include "kirvane/gen2/Mon.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/Stats.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Glyphid.h"

namespace kirvane::gen2 {

namespace {

constexpr int ALL_FEMALE = 254, GENDERLESS = 255;

// The first DV ends up as the highest bit, so callers must keep the order attack, defense, speed,
// special.
int lowBitsOf(std::initializer_list<int> dvs) {
  int bits = 0;
  for (const int dv : dvs) bits = bits << 1 | (dv & 1);
  return bits;
}

// In doubles, so that no number of a mod's can overflow it. Unlike the first generation's, the root has no cap.
double grownPart(const Value& base, int dv, double statExp, int level) {
  // A negative word counts as 0 here, which keeps it out of the root. The full 65535 has a root
  // just under 256, is rounded up to 256 and gives 64.
  const double bonus = std::floor(std::ceil(std::sqrt(std::fmax(statExp, 0))) / 4);
  // Base 100, DV 15 and bonus 64 at level 50 give (200 + 30 + 64) * 50 / 100 = 147.
  return std::floor((base.finite(1) * 2 + dv * 2.0 + bonus) * level / 100);
}

// All that follows from species and DVs. Shininess is asked for first, and not at all of one that has it.
void deriveLooks(Monster monster, const Species& species, bool shiny) {
  const Mon::Roll roll{monster.species(), species, monster.get("level"_n)};
  monster.set("shiny"_n, shiny || Mon::isShiny(monster.dvs(), roll));
  monster.set("gender"_n, Mon::gender(species, monster.dvs(), roll));
  // Every other species gets an absent letter, so a record whose species has changed does not keep
  // an old one.
  monster.set("glyphidLetter"_n,
              monster.species() == Glyphid::SPECIES ? orAbsent(Glyphid::letterFromDVs(monster.dvs())) : Value());
}

}  // namespace

MonOptions MonOptions::of(const Monster& monster) {
  // Species and level are left out because `make` takes them as arguments. Passing `shiny` on
  // keeps a monster shiny even where its DVs alone would not make it so.
  return {.dvs = monster.dvs(),
          .statExp = monster.statExp(),
          .moves = monster.moves(),
          .item = monster.item(),
          .nickname = monster.nickname(),
          .happiness = monster.get("happiness"_n).integer(Happiness::BASE),
          .shiny = monster.shiny()};
}

Monster Mon::make(const Table& data, const std::string& species, int level, const MonOptions& options) {
  const Species def = Species::of(data, species);
  if (def.absent()) return {};
  // From here on only the clamped level is used: 0 becomes 1 and 120 becomes 100, in moves,
  // experience, stats and caught level alike.
  level = std::clamp(level, 1, MAX_LEVEL);
  StatBlock dvs = options.dvs.absent() ? randomDVs() : options.dvs;
  // Overwrites any `hp` that came with the options, since that DV is not free but follows from the
  // other four.
  dvs.put(Stat::hp, hpDV(dvs));

  Monster monster(Table::make({
      {"species"_n, species},
      {"name"_n, def.name().value_or(species)},
      {"types"_n, def.types()},
      {"dvs"_n, dvs},
      {"moves"_n, options.moves.absent() ? movesAtLevel(def, level, Data(data).moves()) : options.moves},
  }));
  monster.nickname(options.nickname);
  monster.level(level);
  monster.experience(experienceForLevel(growthFor(data, def.growthRate()), level));
  monster.statExp(options.statExp.absent() ? newStatExp() : options.statExp);
  monster.stats(stats(def.baseStats(), dvs, level, monster.statExp()));
  // Must follow the line that sets the stats, as maxHp depends on them. HP from the options are
  // not compared with that most here.
  monster.hp(options.hp.value_or(monster.maxHp()));
  monster.item(options.item);
  monster.happiness(options.happiness);
  monster.voskrus(options.voskrus);
  Monster::Caught caught = options.caught;
  caught.level = caught.level.value_or(level);
  monster.caught(caught);
  // Comes last because it reads species, DVs and level back from the record and tells them to the
  // hooks.
  deriveLooks(monster, def, options.shiny);
  return monster;
}

StatBlock Mon::randomDVs() {
  StatBlock dvs = Stats::randomDVs();
  // `make` puts `hp` back through hpDV.
  dvs.set(StatBlock::key(Stat::hp), {});
  return dvs;
}

int Mon::hpDV(const StatBlock& dvs) {
  // Attack counts 8, defense 4, speed 2 and special 1. DVs of 15, 10, 11 and 6 have the low bits
  // 1, 0, 1, 0 and give 10.
  return lowBitsOf({dvs[Stat::attack], dvs[Stat::defense], dvs[Stat::speed], dvs[Stat::special]});
}

StatBlock Mon::dvsOfBytes(int first, int second) {
  StatBlock dvs(Table::make());
  // The high half of a byte comes first, and the mask drops whatever lies above the byte. 0xA5 and
  // 0xF3 give attack 10, defense 5, speed 15, special 3, and from their low bits `hp` 7.
  dvs.put(Stat::attack, first >> 4 & MAX_DV);
  dvs.put(Stat::defense, first & MAX_DV);
  dvs.put(Stat::speed, second >> 4 & MAX_DV);
  dvs.put(Stat::special, second & MAX_DV);
  dvs.put(Stat::hp, hpDV(dvs));
  return dvs;
}

StatBlock Mon::newStatExp() {
  StatBlock words(Table::make());
  for (const Stat stat : STAT_EXP_ORDER) words.put(stat, 0);
  return words;
}

StatSet Mon::stats(const StatSet& base, const StatBlock& dvs, int level, const StatBlock& statExp) {
  // Old records have a DV and a word under the name of each special stat.
  const int specialDV =
      dvs.get("special"_n).integer(dvs.get("specialAttack"_n).integer(dvs.get("specialDefense"_n).integer()));
  // Kept as a Value, so that the last loop can tell an absent word from 0 and then read the one
  // under each special stat's own name.
  const Value specialWord = statExp.get("special"_n);

  StatSet stats(Table::make());
  const auto work = [&](const Name& stat, int dv, double word, double plus) {
    stats.set(stat, Value(grownPart(base.get(stat), dv, word, level) + plus).integer());
  };
  // The HP DV is worked out here and not read, so a missing or stale `hp` does no harm; specialDV
  // makes this hold for old records too. With base 100, DVs of 15 and no stat experience, level 50
  // gives 115 + 60 = 175 HP, where another stat would get 115 + 5 = 120.
  work("hp"_n, lowBitsOf({dvs[Stat::attack], dvs[Stat::defense], dvs[Stat::speed], specialDV}), statExp[Stat::hp],
       level + 10.0);
  for (const Stat stat : {Stat::attack, Stat::defense, Stat::speed})
    work(StatBlock::key(stat), dvs[stat], statExp[stat], 5);
  for (const Name& stat : {"specialAttack"_n, "specialDefense"_n})
    work(stat, specialDV, specialWord.integer(statExp.get(stat).integer()), 5);
  return stats;
}

MoveList Mon::movesAtLevel(const Species& species, int level, const Table& moves) {
  MoveList known(Table::make());
  // INT_MIN leaves the range open below. A move still in the list is not pushed again, so it takes
  // no second place.
  for (const std::string& move : species.movesBetween(INT_MIN, level))
    if (!known.has(move)) known.push(MoveEntry::fresh(moves, move));
  return known;
}

bool Mon::vanillaShiny(const StatBlock& dvs) {
  return Stats::isShiny(dvs);
}

bool Mon::isShiny(const StatBlock& dvs, const Roll& roll) {
  if (!Runtime::wantsHook("shiny.roll"_n)) return vanillaShiny(dvs);
  // Judges the DVs in the context it is handed, not the caller's, so it also answers for a context
  // with other DVs.
  const auto builtIn = [](const Values& given) {
    return Values{vanillaShiny(StatBlock(Table(given[0]).get("dvs"_n)))};
  };
  const Table context =
      Table::make({{"dvs"_n, dvs}, {"species"_n, roll.species}, {"def"_n, roll.def}, {"level"_n, roll.level}});
  return askMods("shiny.roll"_n, builtIn, {context})[0].truthy();
}

std::string Mon::vanillaGender(const Species& species, const StatBlock& dvs) {
  // A species without a ratio counts as genderless.
  const int ratio = species.genderRatio().value_or(GENDERLESS);
  if (ratio == GENDERLESS) return NO_GENDER;
  // With DVs from 0 to 15 the sum runs from 0 to 255. For ratio 127, attack 7 and speed 14 give
  // 126, a female, while speed 15 gives 127, a male. 254 needs its own test, because sums of 254
  // and 255 are not below it.
  return ratio == ALL_FEMALE || dvs[Stat::attack] * 16.0 + dvs[Stat::speed] < ratio ? FEMALE : MALE;
}

std::string Mon::gender(const Species& species, const StatBlock& dvs, const Roll& roll) {
  if (!Runtime::wantsHook("gender.roll"_n)) return vanillaGender(species, dvs);
  const auto builtIn = [](const Values& given) {
    const Table asked(given[0]);
    return Values{vanillaGender(Species(asked.get("def"_n)), StatBlock(asked.get("dvs"_n)))};
  };
  // Hooks see an absent `ratio` when the species has none, not the 255 that vanillaGender puts in
  // its place.
  const Table context = Table::make({{"def"_n, species},
                                     {"dvs"_n, dvs},
                                     {"ratio"_n, orAbsent(species.genderRatio())},
                                     {"species"_n, roll.species.absent() ? orAbsent(species.id()) : roll.species},
                                     {"level"_n, roll.level}});
  const auto isGender = [](const Values& answer) {
    return answer[0].is(MALE) || answer[0].is(FEMALE) || answer[0].is(NO_GENDER);
  };
  return askMods("gender.roll"_n, builtIn, {context}, isGender)[0].text();
}

void Mon::syncIdentity(Monster monster, const Table& data) {
  const Species species = monster.speciesIn(data);
  // A record whose species the dataset lacks keeps the name, types and looks it has.
  if (species.absent()) return;
  monster.set("name"_n, species.name().value_or(monster.species()));
  if (!species.types().absent()) monster.set("types"_n, species.types());
  if (!monster.dvs().absent()) deriveLooks(monster, species, monster.shiny());
}

void Mon::refreshStats(Monster monster, const Table& data) {
  const StatSet base = monster.speciesIn(data).baseStats();
  const bool transformed = !monster.table("volatile"_n).table("preTransform"_n).absent();  // its species is borrowed
  // Leaves before anything is written, identity included; otherwise a transformed monster would
  // take its name and stats from the borrowed species.
  if (base.absent() || transformed) return;
  syncIdentity(monster, data);
  monster.stats(stats(base, monster.dvs(), monster.level(), monster.statExp()));
  // Compares with the new most, as the stats have just been replaced. 30 HP stay 30 when the most
  // rises to 60 and become 25 when it falls to 25; a record without HP gets them all.
  monster.hp(std::min(monster.hpOr(monster.maxHp()), monster.maxHp()));
}

// The boxes by their numbers, so that a mod's hook that draws from the generator does the same in every run.
std::vector<Monster> Mon::partyAndBoxes(const Save& save) {
  std::vector<Monster> monsters = recordsOf<Monster>(save.party());
  for (const auto& box : sortedEntries(save.table("boxes"_n)))
    std::ranges::copy(recordsOf<Monster>(Table(box.second)), std::back_inserter(monsters));
  return monsters;
}

std::vector<Monster> Mon::saveMons(const Save& save) {
  std::vector<Monster> monsters = partyAndBoxes(save);
  const DayCareRecord dayCare(save.get("dayCare"_n));
  // A different key from `dayCare`: this one holds a single side, the other two sides and an egg.
  const DayCareSide onlySideOfOld(save.get("daycare"_n));
  for (const Monster& monster : {dayCare.man().mon(), dayCare.lady().mon(), dayCare.egg(), onlySideOfOld.mon()})
    if (!monster.absent()) monsters.push_back(monster);
  return monsters;
}

void Mon::syncSaveIdentity(const Save& save, const Table& data) {
  for (const Monster& monster : saveMons(save)) syncIdentity(monster, data);
}

std::string Mon::displayName(const Monster& monster) {
  return monster.nickname().value_or(monster.name().value_or(monster.get("species"_n).text("?")));
}

void Mon::stampOT(const Save& save, Monster monster) {
  Save::Player player = save.player();
  if (monster.absent() || player.absent()) return;
  // Has to come before player.id() is read below.
  player.ensureId();
  if (!monster.ot()) monster.ot(player.name());
  // Copies `ot`, which the line above may only just have filled in, so these two keep their order.
  // Fields already filled are left as they are, so stamping twice does not change the owner.
  if (!monster.otName()) monster.otName(monster.ot());
  if (!monster.traded() && !monster.otId()) monster.otId(player.id());
}

}  // namespace kirvane::gen2
