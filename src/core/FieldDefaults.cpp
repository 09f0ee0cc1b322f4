#include "core/FieldDefaults.h"

#include "core/Data.h"

namespace kirvane {

namespace {

Table defaultField() {
  return Table::make({
      {"outsideTilesets"_n, Table::list({"OVERWORLD", "PLATEAU"})},
      {"palettes"_n, Table::make({{"byMap"_n, Table::make()},
                                  {"byTileset"_n, Table::make({{"CAVERN"_n, "CAVE"}, {"CEMETERY"_n, "GRAYMON"}})},
                                  {"default"_n, "ROUTE"}})},
      {"bikeRiding"_n,
       Table::make({{"tilesets"_n, Table::list({"OVERWORLD", "FOREST", "UNDERGROUND", "SHIP_PORT", "CAVERN"})},
                    {"maps"_n, Table::list({"VALDRA_PLATEAU"})}})},
      {"ownComputerMap"_n, "OXAS_ATTIC"},
      {"talksWithoutTurning"_n, Table::list({"TEXT_SS_CORVELLE_CAPTAIN", "TEXT_EMBERHOLM_GYM_QUIZ_GUARD"})},
      {"playerSprites"_n, Table::make({{"walk"_n, "SPRITE_OXA"},
                                       {"bike"_n, "SPRITE_OXA_BIKE"},
                                       {"surf"_n, "SPRITE_WATER_MONSTER"},
                                       {"fly"_n, "SPRITE_BIRD"}})},
      {"playerPics"_n, Table::make({{"back"_n, "assets/generated/battle/oxab.png"},
                                    {"demoBack"_n, "assets/generated/battle/oldmanb.png"},
                                    {"tobrinBack"_n, "assets/generated/battle/proftobrinb.png"},
                                    {"front"_n, "assets/generated/trainer_card/oxa.png"}})},
  });
}

Table defaultConstants() {
  return Table::make({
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

bool isRecord(const Value& value) {
  return value.kind() == Kind::table && Table(value).length() == 0;
}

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
  complete(Data(data).ensure("field"), defaultField());
  complete(Data(data).ensure("constants"), defaultConstants());
}

Value FieldDefaults::field(const Table& data, const Name& key) {
  const Value value = Data(data).field().get(key);
  return value.absent() ? defaultField().get(key) : value;
}

Value FieldDefaults::fieldValue(const Table& data, const Name& key, const Name& leaf) {
  const Value value = Data(data).field().table(key).get(leaf);
  return value.absent() ? defaultField().table(key).get(leaf) : value;
}

Value FieldDefaults::constant(const Table& data, const Name& key) {
  const Value value = Data(data).constants().get(key);
  return value.absent() ? defaultConstants().get(key) : value;
}

Value FieldDefaults::world(const Table& data, const Name& key) {
  const Value value = Data(data).constants().table("world"_n).get(key);
  return value.absent() ? defaultConstants().table("world"_n).get(key) : value;
}

}  // namespace kirvane
