/*
 * Registers trainer classes for both generations from common members and those of one. The second
 * generation has its classes in a "classes" table inside the node, so its spec brings a reader, a
 * lister of ids and a writer that go one level down. All three have to use the same table, or a
 * mod would patch one record and have another written.
 */
#include "mods/catalogue/Catalogue.h"
#include "mods/content/Registry.h"

namespace kirvane::schema {

namespace {

Members trainerClassOfBoth() {
  return {
      {"name", str},
      {"index", opt(byte)},
      {"pic", opt(path)},
      {"trueColor", opt(boolean)},
      {"baseMoney", opt(integer(0))},
  };
}

// A party here is a bare list of monsters, and a class holds a list of such parties. In the second
// generation the party is part of a trainer with a name, and its monsters may also hold an item.
Members gen1TrainerClass() {
  const FieldType monster = rec({{"level", level}, {"species", speciesId}, {"moves", opt(list(moveId))}});
  return {
      {"id", str},
      {"paletteSource", opt(str)},
      {"basePic", opt(id("trainers"))},
      {"parties", list(list(monster))},
      {"aiMods", opt(any)},
      {"aiClass", opt(id("ai_classes"))},
      {"brain", opt(fn)},
      {"battleTheme", opt(id("music"))},
  };
}

Members gen2TrainerClass() {
  const FieldType monster =
      rec({{"level", level}, {"species", speciesId}, {"item", opt(itemId)}, {"moves", opt(list(moveId))}});
  const FieldType type =
      oneOf({"TRAINERTYPE_NORMAL", "TRAINERTYPE_MOVES", "TRAINERTYPE_ITEM", "TRAINERTYPE_ITEM_MOVES"});
  const FieldType trainer = rec(
      {{"id", opt(str)}, {"name", str}, {"index", opt(byte)}, {"trainerType", opt(type)}, {"party", list(monster)}});
  const FieldType silence = oneOf({"Music_Nothing"});  // has a number in the cartridge, but is no song
  return {
      {"id", opt(str)},
      {"encounterMusic", opt(anyOf({silence, id("music")}))},
      {"items", opt(list(itemId))},
      {"attributes", opt(list(byte))},
      {"trainers", list(trainer)},
  };
}

// The second generation keeps its classes one level further down.
constexpr Name CLASSES = "classes"_n;

Value classAt(const Table& node, const std::string& id) {
  return node.table(CLASSES).get(Value(id));
}

// Only keys inside the "classes" table count as ids, so anything that stands beside it in the node
// is not taken for a class.
std::vector<std::string> classIds(const Table& node) {
  return textKeys(node.table(CLASSES));
}

// The table is made if the node has none. The records go into it and not into the node itself,
// whose other keys stay untouched.
ContentProblems writeClasses(Table node, const Registry& registry) {
  registry.storeIn(node.ensure(CLASSES));
  return {};
}

}  // namespace

void Catalogue::addTrainers() {
  add("trainers", {.value = fields(trainerClassOfBoth() + gen1TrainerClass())},
      {.value = fields(trainerClassOfBoth() + gen2TrainerClass()),
       .baseAt = classAt,
       .baseIds = classIds,
       .write = writeClasses});
}

}  // namespace kirvane::schema
