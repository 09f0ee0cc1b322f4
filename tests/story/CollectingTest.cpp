// What one game can own without a link, worked out from each cartridge. Gifts and prizes would come on top.
#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "base/Record.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/GameVersion.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using Ids = std::set<std::string>;

// The values of all fields of this name, however deep.
void gather(Ids& found, const Table& table, const char* field) {
  // Goes down into each value that is a table, including one just collected. Nothing stops the
  // descent but the end of the nesting, so a table must not contain itself. Values found twice
  // merge in the set.
  for (const auto& [key, value] : table.entries()) {
    if (key.is(field)) found.insert(value.text());
    if (const Table inner(value); !inner.absent()) gather(found, inner, field);
  }
}

// Joins three sources: items lying on the maps, hidden items, and the stock of shops, which is
// kept with the talk of the shopkeeper two levels down, by map and then by constant.
Ids itemsToBeHad(const Table& data) {
  Ids items;
  gather(items, Data(data).maps(), "item");
  gather(items, Data(data).field().table("hiddenItems"_n), "item");
  for (const auto& [map, talks] : data.table("text_pointers"_n).entries())
    for (const auto& [constant, talk] : Table(talks).entries())
      for (const Value& item : ListOf<Value>(Table(talk).get("mart"_n))) items.insert(item.text());
  return items;
}

// Starts from what can be met in the wild or fished, then adds evolutions and trades until nothing
// new turns up. A species counts once it could be owned at some time, so trading it away does not
// take it out again.
Ids speciesToBeOwned(const Table& data) {
  const Table field = Data(data).field();
  const Ids items = itemsToBeHad(data);
  Ids owned;
  gather(owned, data.table("encounters"_n), "species");
  gather(owned, field.table("rods"_n), "species");
  // The exchange stores the current size and compares the one before it, so the loop ends after a
  // pass that added nothing. More than one pass may be needed: a species got by trade can evolve,
  // and that form may be wanted by another trader.
  for (size_t before = 0; std::exchange(before, owned.size()) != owned.size();) {
    // Runs over a copy, so a pass deals with the species known at its start and leaves new ones to
    // the next. An evolution counts if it comes by level, however high, or if its item can be had.
    for (const std::string& species : Ids(owned))
      for (const Table& way : recordsOf(Data(data).species().table(Value(species)).table("evolutions"_n)))
        if (way.get("method"_n).is("LEVEL") || items.contains(way.get("item"_n).text()))
          owned.insert(way.get("species"_n).text());
    for (const Table& trade : recordsOf(field.table("trades"_n)))
      if (owned.contains(trade.get("give"_n).text())) owned.insert(trade.get("get"_n).text());
  }
  return owned;
}

TEST(Collecting, EveryEditionHasFiftySpeciesToOwnAndSomethingForEachTrader) {
  for (const char* edition : {"oxa", "tulm", "corsel"}) {
    SCOPED_TRACE(edition);
    const Table data = practice::dataset(edition);
    const Ids owned = speciesToBeOwned(data);
    EXPECT_GE(owned.size(), 50u);
    const std::vector<Table> trades = recordsOf(Data(data).field().table("trades"_n));
    EXPECT_EQ(trades.size(), 10u);
    // A trade is worth something only if the species asked for can be owned in the same edition.
    for (const Table& trade : trades) EXPECT_THAT(owned, testing::Contains(trade.get("give"_n).text()));
  }
  // The edition is shared by the whole program, so it is set back for the tests that run
  // afterwards.
  GameVersion::set("oxa");
}

// By this level, and without a machine.
bool learnsToBeat(const Table& data, const std::string& species, int level, const char* type) {
  // Collects the moves known from the start and those learned up to and including the level: with
  // 16, a lesson at 16 counts and one at 17 does not.
  const Table record = Data(data).species().table(Value(species));
  std::vector<Value> moves;
  for (const Value& move : ListOf<Value>(record.get("level1Moves"_n))) moves.push_back(move);
  for (const Table& lesson : recordsOf(record.table("learnset"_n)))
    if (lesson.get("level"_n).integer() <= level) moves.push_back(lesson.get("move"_n));
  // Rows for other defenders, or with a multiplier of 10 or less, are passed over. For the rest
  // one known move of the attacking type is enough, provided its power is above 1.
  for (const Table& row : recordsOf(data.table("type_chart"_n).table("matchups"_n))) {
    if (!row.get("defender"_n).is(type) || row.get("multiplier"_n).integer() <= 10) continue;
    for (const Value& id : moves) {
      const Table move = data.table("moves"_n).table(id);
      if (move.get("type"_n).is(row.get("attacker"_n)) && move.get("power"_n).integer() > 1) return true;
    }
  }
  return false;
}

TEST(Collecting, BeforeEachGymLivesSomethingThatBeatsIt) {
  struct Gym {
    const char* type;
    int level;
    std::vector<const char*> onTheWay;
  };
  // Each gym is judged by its own maps alone; what lived before an earlier gym is not carried
  // over.
  const Gym GYMS[] = {{"ROCK", 9, {"FERN_ROAD", "THRUMWOOD"}},
                      {"WATER", 16, {"BROOK_ROAD", "BRIDGE_ROAD"}},
                      {"ELECTRIC", 20, {"OSTMERE_SOUTH_ROAD"}},
                      {"GRASS", 24, {"OSTMERE_EAST_ROAD", "OSTMERE_WEST_ROAD"}},
                      {"POISON", 28, {"MARSH_ROAD"}},
                      {"PSYCHIC_TYPE", 30, {"PARK_EAST"}},
                      {"FIRE", 34, {"SHOAL_WAY", "CINDER_STRAIT"}},
                      {"GROUND", 36, {"WISKET_SOUND"}}};
  for (const char* edition : {"oxa", "tulm", "corsel"}) {
    const Table data = practice::dataset(edition);
    for (const Gym& gym : GYMS) {
      Ids wild;
      for (const char* map : gym.onTheWay) gather(wild, data.table("encounters"_n).table(Value(map)), "species");
      const auto beatsIt = [&](const std::string& species) { return learnsToBeat(data, species, gym.level, gym.type); };
      // With no species found this is false, so a map without encounters fails the test and does
      // not slip through.
      EXPECT_TRUE(std::ranges::any_of(wild, beatsIt)) << gym.type << " in " << edition;
    }
  }
  GameVersion::set("oxa");
}

}  // namespace
}  // namespace kirvane
