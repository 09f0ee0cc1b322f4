#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

FieldType encountersOfMap() {
  const FieldType table = rec({{"rate", byte}, {"slots", list(speciesAtLevel)}});
  return fields({{"id", opt(str)}, {"grass", opt(table)}, {"water", opt(table)}});
}

Members fishing() {
  // Species 0 at level 0 is no fish: the map's water table is rolled in its place.
  const Members fish = {{"level", integer(0)}, {"species", anyOf({speciesId, integer(0, 0)})}};
  const FieldType rod = list(rec(
      fish + Members{{"chance", byte}, {"timeGroup", opt(byte)}, {"day", opt(rec(fish))}, {"nite", opt(rec(fish))}}));
  const FieldType group =
      rec({{"id", opt(str)}, {"index", opt(byte)}, {"chance", byte}, {"old", rod}, {"good", rod}, {"super", rod}});
  return {{"fishGroups", map(str, group)},
          {"timeFishGroups", map(anyOf({str, byte}), rec({{"day", rec(fish)}, {"nite", rec(fish)}}))}};
}

// The ids of the second generation are the kinds of encounter, each with all its maps. It is no deep registry all the
// same: a slot's position is its chance, so a patch has to replace a list.
Members encountersByKind() {
  const FieldType time = oneOf({"MORN", "DAY", "NITE"}), slots = list(speciesAtLevel);
  const FieldType grass = map(str, rec({{"map", opt(str)}, {"rates", map(time, byte)}, {"slots", map(time, slots)}}));
  const FieldType water = map(str, rec({{"map", opt(str)}, {"rate", byte}, {"slots", slots}}));
  // A table of rocks may lack its rare half, whose rows are then whatever follows in the cartridge.
  const FieldType treeSlots = list(rec({{"chance", byte}, {"level", integer(0)}, {"species", opt(speciesId)}}));
  return {
      {"grass", grass},
      {"swarmGrass", grass},
      {"water", water},
      {"swarmWater", water},
      {"trees", map(str, str)},
      {"rocks", map(str, str)},
      {"treeSets", map(str, rec({{"common", treeSlots}, {"rare", treeSlots}}))},
      {"bugContest", list(rec({{"species", speciesId}, {"min", level}, {"max", level}, {"chance", byte}}))},
      {"roamMaps", list(rec({{"map", str}, {"to", list(str)}}))},
  };
}

}  // namespace

void Catalogue::addEncounters() {
  add("encounters", {.value = encountersOfMap()}, {.keys = encountersByKind() + fishing() + extractorStamps});
}

}  // namespace kirvane::schema
