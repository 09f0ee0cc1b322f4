// `src.battle.gen2.Mon` as mods require it. Whatever they pass may be a table of their own, or nothing.
#include <climits>
#include <cmath>

#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

// Writes through an empty monster record, so that mods find the fields under the same names as on
// a monster.
Table caughtRecord(const Monster::Caught& caught) {
  Monster record(Table::make());
  record.caught(caught);
  return record;
}

// What the context lacks stays absent in the roll; for the species, Mon::gender then falls back on
// the definition's own id.
Mon::Roll rollOf(const Table& context) {
  return {context.get("species"_n), Species(context.get("def"_n)), context.get("level"_n)};
}

// The options are spelled as the fields of a monster are.
Value newForMod(Table data, std::string species, Value level, Monster given) {
  // `of` leaves out HP, virus and caught data, which suits building a monster anew; the lines
  // below add them, since a mod may ask for them.
  MonOptions options = MonOptions::of(given);
  // Anything but a number leaves the option empty, and `make` then gives full HP.
  if (given.get("hp"_n).kind() == Kind::number) options.hp = given.hp();
  options.voskrus = given.voskrus().integer();
  options.caught = given.caught();
  // The upper limit is applied while the level is still a double, so a huge number is already down
  // to 100 when it becomes an int. The lower limit is left to the clamp in `make`. Without a level
  // it is 5.
  return Mon::make(data, species, Value(std::fmin(level.number(Mon::DEFAULT_LEVEL), Mon::MAX_LEVEL)).integer(),
                   options);
}

Values eachSaveMonForMod(Save save, Function visit) {
  if (!visit.absent())
    for (const Monster& monster : Mon::saveMons(save)) ModCode::run(visit, {monster});
  return {};
}

void registerIntoForMod(Table registry, Table data, Value owner) {
  // Goes by sorted id, so the curves are registered in the same order each time. The registry's
  // own `register` does the work, with the owner passed along.
  for (const auto& [id, curve] : sortedEntries(Mon::curves(data))) registry.call("register"_n, {id, curve, owner});
}

Value setCaughtDataForMod(Value monster, Table site) {
  // Only a number counts as a level. For anything else the option stays empty, and setCaughtData
  // takes the monster's own level.
  const Value level = site.get("level"_n);
  Mon::setCaughtData(Monster(monster), {site.get("timeOfDay"_n), site.get("landmark"_n), site.get("playerGender"_n),
                                        level.kind() == Kind::number ? std::optional(level.integer()) : std::nullopt});
  // Gives back the value as it came, even when it is no monster and nothing was written.
  return monster;
}

int experienceGainForMod(Species defeated, Value level, int participants, bool trainer, Table boosts) {
  // A missing level counts as 1. The boosts go by truthiness, so a mod need not pass real
  // booleans.
  return Mon::experienceGain(
      defeated, level.integer(1), participants, trainer,
      {boosts.get("halved"_n).truthy(), boosts.get("traded"_n).truthy(), boosts.get("luckyEgg"_n).truthy()});
}

Table gainExperienceForMod(Monster monster, Value amount, Table data) {
  // Capped as a double, so that an amount beyond the range of int becomes INT_MAX before it is
  // converted.
  const Mon::LevelUp gained = Mon::gainExperience(monster, Value(std::fmin(amount.number(), INT_MAX)).integer(), data);
  // LevelUp has 0 for both ends when no level was gained; mods get absent values instead. Going
  // from 5 to 7 gives `levels` 2, `from` 5 and `to` 7.
  const auto ifAny = [&](int level) { return gained.levels() ? Value(level) : Value(); };
  return Table::make({{"levels"_n, gained.levels()},
                      {"learned"_n, listFrom(gained.learned)},
                      {"from"_n, ifAny(gained.from)},
                      {"to"_n, ifAny(gained.to)}});
}

Values learnMoveForMod(Monster monster, std::string move, Table data) {
  using Outcome = Mon::Learning::Outcome;
  // Without a monster or a move the answer is a bare false, with no word for the reason.
  if (monster.absent() || move.empty()) return {false};
  const Mon::Learning learning = Mon::learnMove(monster, move, data);
  if (learning.outcome == Outcome::learned) return {true};
  // The second value tells the two refusals apart. With "full" comes the entry that learnMove
  // prepared, for the mod to write over a move of its choice.
  return learning.outcome == Outcome::known ? Values{false, "known"} : Values{false, "full", learning.entry};
}

// For what changes a record and gives it back, be it one or not.
Function givingBack(size_t argument, const Function& change) {
  // What `change` returns is dropped. `argument` counts from 0 and must be the record's place in
  // the mod's call: 0 for most users below, but 1 for stampOT, which takes the save first.
  return Function([=](const Values& given) {
    change(given);
    return Values{given[argument]};
  });
}

Table constantsForMods() {
  Table order = Table::make(), catchers = Table::make();
  for (const Stat stat : Mon::STAT_EXP_ORDER) order.append(StatBlock::key(stat).text());
  // Turns the array round: the word is the key and its code the value, so "girl" gives 1 and "boy"
  // 2.
  for (size_t code = 0; code < Mon::CAUGHT_BY.size(); code++) catchers.set(Value(Mon::CAUGHT_BY[code]), code);
  return Table::make({
      {"MAX_LEVEL"_n, Mon::MAX_LEVEL},
      {"PARTY_SIZE"_n, Mon::PARTY_SIZE},
      {"MAX_DV"_n, Mon::MAX_DV},
      {"STAT_EXP_ORDER"_n, order},
      {"MAX_STAT_EXP"_n, Mon::MAX_STAT_EXP},
      {"CAUGHT_TIME_MASK"_n, Mon::CAUGHT_TIME_MASK},
      {"CAUGHT_LEVEL_MASK"_n, Mon::CAUGHT_LEVEL_MASK},
      {"CAUGHT_GENDER_MASK"_n, Mon::CAUGHT_GENDER_MASK},
      {"CAUGHT_LOCATION_MASK"_n, Mon::CAUGHT_LOCATION_MASK},
      {"CAUGHT_EGG_LEVEL"_n, Mon::CAUGHT_EGG_LEVEL},
      {"LANDMARK_EVENT"_n, Mon::LANDMARK_EVENT},
      {"LANDMARK_GIFT"_n, Mon::LANDMARK_GIFT},
      {"CAUGHT_BY"_n, catchers},
  });
}

}  // namespace

// Functions whose arguments can come from a mod as they are get wrapped directly. Those that take
// a struct, an optional or a string view go through the adapters above or a small lambda, so a
// change to such a signature in Mon has to be followed there. The names are what mods call,
// whatever the C++ side is called.
Table Mon::face() {
  return with(
      constantsForMods(),
      {
          {"new"_n, plainFunction(newForMod)},
          {"randomDVs"_n, plainFunction(randomDVs)},
          {"hpDV"_n, plainFunction(hpDV)},
          {"newStatExp"_n, plainFunction(newStatExp)},
          {"stats"_n, plainFunction(stats)},
          {"movesAtLevel"_n, plainFunction(movesAtLevel)},
          {"vanillaShiny"_n, plainFunction(vanillaShiny)},
          {"isShiny"_n, plainFunction(+[](StatBlock dvs, Table context) { return isShiny(dvs, rollOf(context)); })},
          {"vanillaGender"_n, plainFunction(vanillaGender)},
          {"gender"_n, plainFunction(+[](Species species, StatBlock dvs, Table context) {
             // The context is an ordinary table to the mod and becomes a Roll only here, as for
             // isShiny.
             return gender(species, dvs, rollOf(context));
           })},

          {"syncIdentity"_n, givingBack(0, plainFunction(syncIdentity))},
          {"refreshStats"_n, givingBack(0, plainFunction(refreshStats))},
          {"eachSaveMon"_n, plainFunction(eachSaveMonForMod)},
          {"syncSaveIdentity"_n, plainFunction(syncSaveIdentity)},
          {"displayName"_n, plainFunction(displayName)},
          {"stampOT"_n, givingBack(1, plainFunction(stampOT))},

          {"hasCaughtData"_n, plainFunction(+[](std::string edition) { return hasCaughtData(edition); })},
          {"caughtTimeOf"_n, plainFunction(caughtTimeOf)},
          {"caughtGenderOf"_n, plainFunction(+[](Value given) { return orAbsent(caughtGenderOf(given)); })},
          {"setCaughtData"_n, plainFunction(setCaughtDataForMod)},
          {"setGiftCaughtData"_n, givingBack(0, plainFunction(+[](Monster monster, std::string catcher) {
                                               setGiftCaughtData(monster, catcher);
                                             }))},
          {"packCaughtData"_n, plainFunction(+[](Monster monster) {
             const auto bytes = packCaughtData(monster);
             // Two separate values, not a table, in the order in which unpackCaughtData takes
             // them.
             return Values{bytes[0], bytes[1]};
           })},
          {"unpackCaughtData"_n,
           plainFunction(+[](int first, int second) { return caughtRecord(unpackCaughtData(first, second)); })},

          {"growthFor"_n, plainFunction(growthFor)},
          {"registerInto"_n, plainFunction(registerIntoForMod)},
          {"experienceForLevel"_n, plainFunction(experienceForLevel)},
          {"levelForExperience"_n, plainFunction(levelForExperience)},
          {"gainStatExp"_n, plainFunction(gainStatExp)},
          {"experienceGain"_n, plainFunction(experienceGainForMod)},
          {"gainExperience"_n, plainFunction(gainExperienceForMod)},
          {"learnMove"_n, plainFunction(learnMoveForMod)},
          {"evolutionAtLevel"_n, plainFunction(evolutionAtLevel)},
      });
}

}  // namespace kirvane::gen2
