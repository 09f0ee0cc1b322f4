// Everybody who trades, and the four of which there is only one, on each edition's own maps.
#include "base/Tables.h"
#include "core/Data.h"
#include "kirvane/Save.h"
#include "script/MapScripts.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

// Each test below runs once per edition id, since the parameter goes straight to the base fixture.
struct TradersTest : StoryTest, testing::WithParamInterface<const char*> {
  TradersTest() : StoryTest(GetParam()) {}

  struct Talker {
    std::string map;
    Table object, row;
  };
  // Joins two tables: an object's text key picks its talk script, and the script's rows are
  // searched for the verb in their first column. An object with two matching rows is listed twice.
  std::vector<Talker> whoseTalkHas(const std::string& verb) const {
    std::vector<Talker> found;
    for (const auto& [id, map] : Data(data()).maps().entries()) {
      const Table talks = MapScripts::get(data(), id.text()).table("talk"_n);
      for (const Table& object : recordsOf(Table(map).table("objects"_n)))
        for (const Table& row : recordsOf(talks.table(object.get("text"_n))))
          if (row.get(1).is(verb)) found.push_back({id.text(), object, row});
    }
    return found;
  }
  // Enters the map afresh one cell below the object, so the player stands next to whoever is
  // addressed.
  std::string visit(const Talker& talker) {
    enter(talker.map, Cell::of(talker.object).toward(Direction::down));
    return talkTo(talker.object.get("name"_n).text());
  }
  // Puts a space after each species, so a party of one ORRERON reads "ORRERON " with the space at
  // its end.
  std::string party() {
    return lua("local all = '' for _, m in ipairs(game.save.party) do all = all .. m.species .. ' ' end return all")
        .text();
  }
};

// The order matters: a wrong species must not use up the trade, the wanted one then goes through
// at its own level 20, and a second wanted one is kept. Trade 3 is on neither edition's maps.
TEST_P(TradersTest, EachTakesOnlyWhatTheyAskForAndOnlyOnce) {
  std::vector<int> offered;
  for (const Talker& trader : whoseTalkHas("trade")) {
    SCOPED_TRACE(trader.map);
    offered.push_back(trader.row.get(2).integer());
    const Table trade = Data(data()).field().table("trades"_n).table(offered.back());
    const std::string wanted = trade.get("give"_n).text(), given = trade.get("get"_n).text();
    const auto offer = [&](const std::string& species) {
      save().set("party"_n, Table::make());
      addMonster(species, 20);
      visit(trader);
      return party();
    };
    EXPECT_EQ(offer("ORRERON"), "ORRERON ");
    // A COBBIN may arrive as a COBBARD, so both are accepted for that trade.
    EXPECT_THAT(offer(wanted), testing::AnyOf(given + " ", given == "COBBIN" ? "COBBARD " : ""));
    EXPECT_EQ(Save(save()).party().at(1).level(), 20);
    EXPECT_EQ(offer(wanted), wanted + " ");
  }
  EXPECT_THAT(offered, testing::UnorderedElementsAre(1, 2, 4, 5, 6, 7, 8, 9, 10));
}

// The second visit can only lead to a battle if the loss left the legend standing, which is why
// each name is expected twice.
TEST_P(TradersTest, ALegendStaysAfterALossAndIsGoneOnceCaught) {
  addMonster("RIPPLARN", 50);
  for (const Talker& legend : whoseTalkHas("static_battle")) {
    // Fixed battles below level 50 are not legends and would upset the list at the end.
    if (legend.row.get(3).integer() < 50) continue;
    for (const char* result : {"lose", "caught"}) {
      battleResult = result;
      visit(legend);
    }
    EXPECT_FALSE(present(legend.object.get("name"_n).text()));
  }
  EXPECT_THAT(battles, testing::UnorderedElementsAre("RIMESWAN 50", "RIMESWAN 50", "SQUALLTERN 50", "SQUALLTERN 50",
                                                     "PYREGRET 50", "PYREGRET 50", "ORRERON 70", "ORRERON 70"));
}

INSTANTIATE_TEST_SUITE_P(Editions, TradersTest, testing::Values("oxa", "corsel"));

}  // namespace
}  // namespace kirvane
