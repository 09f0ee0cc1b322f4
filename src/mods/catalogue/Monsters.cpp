/*
 * Gives the record shapes of species, moves and items. A species is joined from members of both
 * generations and those of one, with shared pieces for stats, level-up moves and evolutions. Moves
 * and items each have one function for both generations, and for moves the caller passes in the
 * one type that differs, that of the effect. Many fields are ids of other registries, such as
 * type_chart and growth_rates, and so depend on the records there.
 */
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

// These members go into both species shapes. A new one that is not optional has to be present in
// the species of both generations.
Members speciesOfBoth() {
  return {
      {"id", str},
      {"name", str},
      {"dex", integer(1)},
      {"index", opt(byte)},
      {"types", list(id("type_chart"))},
      {"catchRate", byte},
      {"baseExp", byte},
      {"growthRate", id("growth_rates")},
      {"tmhm", opt(list(moveId))},
      {"spriteFront", path},
      {"spriteBack", path},
      {"cry", opt(id("cries"))},
      {"trueColor", opt(boolean)},
      {"battleScaleFront", opt(battleScale)},
      {"battleScaleBack", opt(battleScale)},
  };
}

// Makes a record in which every named stat is required and lies between 1 and 255, so 0 is
// refused. The first generation passes 5 names with a single "special"; the second passes 6, with
// that stat split into attack and defense.
FieldType baseStats(std::initializer_list<const char*> names) {
  Members stats;
  for (const char* name : names) stats.emplace(name, integer(1, 255));
  return rec(stats);
}

// Both generations share this row but keep the list under different keys: "learnset" in the first,
// "levelMoves" in the second.
const FieldType levelUpMoves = list(rec({{"level", level}, {"move", moveId}}));
const FieldType pictureSide = integer(1, 7);
// Only the method is required. The target is missing here because its key differs: "species" in
// the first generation, "into" in the second.
const Members evolutionOfBoth = {{"method", id("evolution_methods")}, {"level", opt(level)}, {"item", opt(itemId)}};

// heightIn ends at 11 because 12 inches make another foot: a height of 72 inches is heightFt 6 and
// heightIn 0.
Members gen1Species() {
  return {
      {"baseStats", baseStats({"hp", "attack", "defense", "speed", "special"})},
      {"level1Moves", list(moveId)},
      {"learnset", levelUpMoves},
      {"evolutions", list(rec(evolutionOfBoth + Members{{"species", speciesId}}))},
      {"frontSize", pictureSide},
      {"dexEntry", opt(rec({{"kind", str},
                            {"heightFt", integer(0)},
                            {"heightIn", integer(0, 11)},
                            {"weight", num},
                            {"heightM", opt(num)},
                            {"weightKg", opt(num)},
                            {"text", str}}))},
      {"icon", opt(partyIcon)},
      {"palette", opt(id("palettes"))},
  };
}

// The shared members already require growthRate as an id of its registry. growthRateId is only an
// optional byte beside it and is not looked up.
Members gen2Species() {
  const Members evolution = {{"into", speciesId},
                             {"time", opt(oneOf({"ANYTIME", "MORNDAY", "NITE"}))},
                             {"comparison", opt(oneOf({"ATK_LT_DEF", "ATK_GT_DEF", "ATK_EQ_DEF"}))}};
  return {
      {"baseStats", baseStats({"hp", "attack", "defense", "speed", "specialAttack", "specialDefense"})},
      {"growthRateId", opt(byte)},
      {"levelMoves", levelUpMoves},
      {"tmhmRaw", opt(list(byte))},
      {"evolutions", list(rec(evolutionOfBoth + evolution))},
      {"eggGroups", opt(list(str))},
      {"eggGroupsRaw", opt(byte)},
      {"eggMoves", opt(list(moveId))},
      {"eggSteps", opt(integer(0))},
      {"genderRatio", opt(byte)},
      {"items", opt(list(itemId))},
      {"picSize", pictureSide},
      {"source", opt(str)},
  };
}

// fixedDamage is a number from 1 or a function, and multiHit a number or a list of numbers, so
// code that reads them has to look at the kind first. Priority may be negative, down to -7.
FieldType moveRecord(const FieldType& effect) {
  return fields({
      {"id", str},
      {"name", str},
      {"index", opt(byte)},
      {"type", id("type_chart")},
      {"power", byte},
      {"accuracy", integer(0, 100)},
      {"pp", integer(0, 64)},
      {"effect", effect},
      {"anim", opt(any)},
      {"category", opt(oneOf({"physical", "special", "status"}))},
      {"priority", opt(integer(-7, 7))},
      {"highCrit", opt(boolean)},
      {"fixedDamage", opt(anyOf({integer(1), fn}))},
      {"chargeText", opt(str)},
      {"semiInvulnerable", opt(boolean)},
      {"multiHit", opt(anyOf({integer(1), list(integer(1))}))},
      {"counterable", opt(boolean)},
  });
}

// An item needs no more than id, name and price. An effect, a ball or a machine's move has to be a
// known id only where one is given.
FieldType itemRecord() {
  return fields({
      {"id", str},
      {"name", str},
      {"index", opt(byte)},
      {"price", integer(0)},
      {"machine", opt(rec({{"kind", str}, {"move", moveId}, {"number", integer(0)}}))},
      {"effect", opt(id("item_effects"))},
      {"ball", opt(id("balls"))},
      {"tossable", opt(boolean)},
      {"needsTarget", opt(boolean)},
  });
}

}  // namespace

void Catalogue::addMonsters() {
  add("kirvane", {.value = fields(speciesOfBoth() + gen1Species())},
      {.value = fields(speciesOfBoth() + gen2Species()), .reservedIds = {"growthRates", "tmhmMoves", "tutorMoves"}});
  // Most effects of the second generation are rules of its battle and have no record to name.
  add("moves", {.value = moveRecord(id("move_effects"))},
      {.value = moveRecord(str), .reservedIds = {"generation", "source"}});
  // The shape is the same for both generations. The second also reserves three ids, so that no
  // item can be registered as "pockets", for example.
  add("items", {.value = itemRecord()}, {.value = itemRecord(), .reservedIds = {"generation", "source", "pockets"}});
}

}  // namespace kirvane::schema
