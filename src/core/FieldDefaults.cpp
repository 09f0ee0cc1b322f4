/*
 * Holds the fallback values for the dataset's `field` and `constants` and offers them in two ways.
 * `seed` writes the missing ones into the dataset, where mods can change them. The look-ups
 * replace one absent value at a time and leave the dataset as it is, so they also work on one that
 * was never seeded.
 */
#include "core/FieldDefaults.h"

#include "core/Data.h"

namespace kirvane {

namespace {

// "PIER_ROAD_SLEEPER" gets the flag "EVENT_PIER_ROAD_SLEEPER_BEATEN", so renaming the object
// renames its flag as well.
Table sleeper(const std::string& object) {
  return Table::make({{"obj"_n, object}, {"beatFlag"_n, "EVENT_" + object + "_BEATEN"}});
}

// Built anew at each call and not kept in a static, because `seed` puts these very tables into the
// dataset, where later changes would otherwise alter the defaults for everyone.
Table defaultField() {
  return Table::make({
      {"outsideTilesets"_n, Table::list({"OVERWORLD", "PLATEAU"})},
      {"palettes"_n, Table::make({{"byMap"_n, Table::make()},
                                  {"byTileset"_n, Table::make({{"CAVERN"_n, "CAVE"}, {"CEMETERY"_n, "GRAYMON"}})},
                                  {"default"_n, "ROUTE"}})},
      {"bikeRiding"_n,
       Table::make({{"tilesets"_n, Table::list({"OVERWORLD", "FOREST", "UNDERGROUND", "SHIP_PORT", "CAVERN"})},
                    {"maps"_n, Table::list({"VALDRA_PLATEAU", "BADGE_ROAD"})}})},
      {"escapeTilesets"_n, Table::list({"FOREST", "CEMETERY", "CAVERN", "FACILITY", "INTERIOR"})},
      {"noEscapeMaps"_n, Table::list({"OMBRINES_ROOM"})},
      {"dozmundRoutes"_n,
       Table::make({{"PIER_ROAD"_n, sleeper("PIER_ROAD_SLEEPER")}, {"MEADOW_ROAD"_n, sleeper("MEADOW_ROAD_SLEEPER")}})},
      {"followerSleepMap"_n, "BRACKWELL_VOSKCENTER"},
      {"meetingSongs"_n, Table::make({{"default"_n, "Music_MeetBoy"},
                                      {"OPP_COOLTRAINER_F"_n, "Music_MeetGirl"},
                                      {"OPP_CORVAX"_n, "Music_MeetVillain"},
                                      {"OPP_JUGGLER"_n, "Music_MeetVillain"}})},
      {"boulderSprites"_n, Table::list({"SPRITE_BOULDER"})},
      {"ghostBattles"_n, Table::make({{"tilesets"_n, Table::list({"CEMETERY"})}, {"unlessItem"_n, "SPIRIT_LENS"}})},
      {"ownComputerMap"_n, "OXAS_ATTIC"},
      {"talksWithoutTurning"_n,
       Table::list({"TEXT_SS_CORVELLE_CAPTAIN", "TEXT_EMBERHOLM_GYM_TRAINER_2", "TEXT_EMBERHOLM_GYM_TRAINER_3",
                    "TEXT_EMBERHOLM_GYM_TRAINER_4", "TEXT_EMBERHOLM_GYM_TRAINER_5", "TEXT_EMBERHOLM_GYM_TRAINER_6",
                    "TEXT_EMBERHOLM_GYM_TRAINER_7"})},
      {"playerSprites"_n, Table::make({{"walk"_n, "SPRITE_OXA"},
                                       {"bike"_n, "SPRITE_OXA_BIKE"},
                                       {"surf"_n, "SPRITE_WATER_MONSTER"},
                                       {"surfMascot"_n, "SPRITE_SURFING_BRAMBLIT"},
                                       {"fly"_n, "SPRITE_BIRD"}})},
      {"playerPics"_n, Table::make({{"back"_n, "assets/generated/battle/oxab.png"},
                                    {"demoBack"_n, "assets/generated/battle/oldmanb.png"},
                                    {"tobrinBack"_n, "assets/generated/battle/proftobrinb.png"},
                                    {"front"_n, "assets/generated/trainer_card/oxa.png"}})},
  });
}

// `seed` completes `hmBadges` and `world` key by key, but takes `encounterBuckets` only as a
// whole: a dataset with its own list keeps that list, however short.
Table defaultConstants() {
  return Table::make({
      {"encounterBuckets"_n, Table::list({51, 102, 141, 166, 191, 216, 229, 242, 253, 256})},
      {"hmBadges"_n, Table::make({{"FLASH"_n, "BOULDERBADGE"},
                                  {"CUT"_n, "TIDEBADGE"},
                                  {"FLY"_n, "THUNDERBADGE"},
                                  {"STRENGTH"_n, "FERNBADGE"},
                                  {"SURF"_n, "SOULBADGE"}})},
      {"world"_n, Table::make({{"stepFrames"_n, 16},
                               {"bikeStepFrames"_n, 8},
                               {"turnFrames"_n, 4},
                               {"neighborHops"_n, 2},
                               {"poisonStepInterval"_n, 4},
                               {"poisonDamage"_n, 1},
                               {"blackoutMoneyDivisor"_n, 2},
                               {"daycareExpPerStep"_n, 1}})},
  });
}

// A table with list items is no record. An empty table counts as one, so where the default is a
// record, an empty table in the dataset is filled.
bool isRecord(const Value& value) {
  return value.kind() == Kind::table && Table(value).length() == 0;
}

// Only fills gaps. If `world` holds just a `stepFrames` of 8, the 8 stays and the other seven keys
// are added. A present value of another kind than its default also stays. Missing values are set
// without copying them here, so the defaults passed in must be fresh.
void complete(Table record, const Table& defaults) {
  for (const auto& [key, fallback] : defaults.entries()) {
    const Value present = record.get(key);
    if (present.absent())
      record.set(key, fallback);
    else if (isRecord(present) && isRecord(fallback))
      complete(Table(present), Table(fallback));
  }
}

}  // namespace

void FieldDefaults::seed(const Table& data) {
  // `ensure` makes the record when the dataset has none, so an empty dataset can be seeded too.
  complete(Data(data).ensure("field"), defaultField());
  complete(Data(data).ensure("constants"), defaultConstants());
}

// Falls back for the key as a whole: a record that the dataset has comes back as it is, even with
// leaves missing. `fieldValue` is the one to ask for a single leaf.
Value FieldDefaults::field(const Table& data, const Name& key) {
  const Value value = Data(data).field().get(key);
  return value.absent() ? defaultField().get(key) : value;
}

// If the dataset's `playerPics` has only `front`, asking for `back` still gives the default
// picture.
Value FieldDefaults::fieldValue(const Table& data, const Name& key, const Name& leaf) {
  const Value value = Data(data).field().table(key).get(leaf);
  return value.absent() ? defaultField().table(key).get(leaf) : value;
}

Value FieldDefaults::constant(const Table& data, const Name& key) {
  const Value value = Data(data).constants().get(key);
  return value.absent() ? defaultConstants().get(key) : value;
}

// Only an absent value falls back. A `poisonDamage` of 0 is present and stays 0, while a missing
// `turnFrames` gives 4.
Value FieldDefaults::world(const Table& data, const Name& key) {
  const Value value = Data(data).constants().table("world"_n).get(key);
  return value.absent() ? defaultConstants().table("world"_n).get(key) : value;
}

}  // namespace kirvane
