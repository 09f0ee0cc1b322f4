#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Value.h"
#include "tables/Parties.h"

namespace kirvane::cartridge {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

std::vector<std::string> planOf(const std::string& id, const std::map<std::string, std::string>& written) {
  MapSources all;
  for (const auto& [name, text] : written) all[name] = parseSource(name + ".txt", text);
  const std::vector<Section> source = withPlan(all.at(id), all);
  std::vector<std::string> rows{sectionNamed(source, "map").line("tileset").word(1)};
  for (const Line& row : sectionNamed(source, "plan").lines) rows.push_back(row.text);
  return rows;
}

TEST(BorrowedPlan, ComesWithTheChangesOfEveryLenderOnTheWay) {
  const std::map<std::string, std::string> maps{{"HUT", "[map]\ntileset HOUSE\nborder X\n[plan]\naaaa\naaaa"},
                                                {"SHED", "[map]\nlike HUT\n[changes]\n1 0 bb"},
                                                {"BARN", "[map]\nlike SHED\ntileset GYM\n[changes]\n2 0 c\n3 1 d"}};
  EXPECT_THAT(planOf("SHED", maps), ElementsAre("HOUSE", "abba", "aaaa"));
  EXPECT_THAT(planOf("BARN", maps), ElementsAre("GYM", "abca", "aaad"));
}

TEST(BorrowedPlan, IsRefusedWhenItCannotBeHad) {
  const std::string hut = "[map]\ntileset HOUSE\nborder X\n[plan]\naa\naa";
  for (const auto& [source, why] : {std::pair{"[map]\nlike CASTLE", "no map or plan"},
                                    {"[map]\nlike A", "in a ring"},
                                    {"[map]\nlike HUT\n[changes]\n1 0 bb", "A.txt:4"}}) {
    EXPECT_THAT([&] { planOf("A", {{"A", source}, {"HUT", hut}}); }, ThrowsMessage<Error>(HasSubstr(why)));
  }
}

MapLayout mapWithTrainers(int count, int namedParty = 0) {
  MapLayout map;
  for (int place = 1; place <= count; place++) {
    const Line party{"maps/a.txt", place, "", {std::to_string(place), "OWN"}};
    map.objects.push_back({.trainerClass = "GRUNT", .trainerParty = namedParty, .party = party});
  }
  return map;
}

const std::vector<Section> CLASSES = parseSource("trainers.txt", "[GRUNT]\nparty 7 FIRST\nfrom 5\nparty 9 DUO");

TEST(Parties, OfMapsTakeTheFreePositionsAndLeaveTheNumberedOnesInPlace) {
  const MapLayout map = mapWithTrainers(2);
  const Parties parties(CLASSES, {{"A", map}});
  std::vector<std::string> listed;
  for (const Line& party : parties.of("GRUNT")) listed.push_back(party.word(0) + party.word(1));
  EXPECT_THAT(listed, ElementsAre("7FIRST", "1OWN", "2OWN", "7FIRST", "9DUO"));
  EXPECT_EQ(parties.numberOf(map.objects[1]), 3);
}

TEST(Parties, AreRefusedBeyondASkipOrWithAnUnknownNumber) {
  EXPECT_THAT([] { Parties(CLASSES, {{"A", mapWithTrainers(4)}}); }, ThrowsMessage<Error>(HasSubstr("no position")));
  EXPECT_THAT([] { Parties(CLASSES, {{"A", mapWithTrainers(1, 2)}}); }, ThrowsMessage<Error>(HasSubstr("no such")));
}

}  // namespace
}  // namespace kirvane::cartridge
