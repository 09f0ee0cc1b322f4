/*
 * Checks evolution from the verdict on a single row, through the plan for a whole party, to the
 * new record that is made. The fixture turns a verdict into one word, so that a table of cases can
 * name the reason for a refusal. Mods take part through their own methods, species rows and a
 * hook. The later tests build on the data and party of the shared fixture, which the mods' source
 * changes in place.
 */
#include "kirvane/gen2/Evolution.h"

#include "Menagerie.h"

namespace kirvane::gen2 {
namespace {

struct Gen2Evolution : Menagerie {
  // The fields come after `into`, so a case that names `into` again replaces DOG.
  static EvolutionRow row(const std::string& fields) { return EvolutionRow(literal("{into = 'DOG', " + fields + "}")); }
  std::string verdict(const std::string& fields, const std::string& monster = "",
                      const EvolutionContext& context = {}) {
    // The monster is a PUP of level 20 whose fields are overwritten without new stats, so `level =
    // 19` changes the level alone.
    const auto told = Evolution::rowMatches(row(fields), changed(make("PUP", 20), monster), context, data);
    return !told.fires ? told.reason : told.consumesHeldItem ? "consumes" : "fires";
  }
};

TEST_F(Gen2Evolution, EachMethodGivesItsReasonBehindTheTwoGates) {
  const char *level = "method = 'EVOLVE_LEVEL', level = 20", *stone = "method = 'EVOLVE_ITEM', item = 'MOON_STONE'",
             *trade = "method = 'EVOLVE_TRADE'", *holding = "method = 'EVOLVE_TRADE', item = 'BELL'",
             *night = "method = 'EVOLVE_HAPPINESS', time = 'NITE'",
             *day = "method = 'EVOLVE_HAPPINESS', time = 'MORNDAY'",
             *even = "method = 'EVOLVE_STAT', level = 20, comparison = 'ATK_EQ_DEF'";
  // Full friendship goes with the stopping item, so that a refusal can only be the item's doing.
  // 220 is the least friendship that is enough, as 219 is refused.
  const char *stopper = "item = 'STILLSTONE', happiness = 255", *fond = "happiness = 220";
  const EvolutionContext link{.link = true}, moon{.force = true, .item = "MOON_STONE"};
  const struct {
    const char *row, *monster;
    EvolutionContext context;
    const char* verdict;
  } CASES[] = {
      {level, "", {}, "fires"},
      {level, "level = 19", {}, "level"},
      {level, stopper, {}, "stillstone"},
      {level, "", link, "linked"},
      {level, "", moon, "forced"},
      {stone, stopper, moon, "fires"},
      {stone, "", {.force = true, .item = "FIRE_STONE"}, "wrong item"},
      {stone, "", {.item = "MOON_STONE"}, "not forced"},
      {stone, "", link, "linked"},
      {trade, "item = 'BELL'", link, "fires"},
      {trade, "", moon, "not trading"},
      {trade, stopper, link, "stillstone"},
      {holding, "item = 'BELL'", link, "consumes"},
      {holding, "item = 'ROD'", link, "wrong item"},
      {holding, "item = 'BELL'", {.link = true, .timeCapsule = true}, "time capsule"},
      {night, fond, {"NITE_F"}, "fires"},
      {night, "happiness = 219", {"NITE"}, "happiness"},
      {night, stopper, {"NITE"}, "stillstone"},
      {night, fond, {}, "daytime"},
      {day, fond, {"DARK"}, "fires"},
      {day, fond, {"NITE"}, "night"},
      {even, "", {}, "fires"},
      {even, "stats = {attack = 2, defense = 1}", {}, "stats"},
      {even, "stats = {attack = 2}, level = 19", {}, "level"},
      {"method = 9", "", {}, "unknown method"},
      {"method = 9", "", moon, "forced"},
      {"", "", {}, "empty"},
  };
  // The gates come before the method: a link refuses level and stone rows as "linked", and force
  // refuses even an unknown method as "forced". A stone ignores the stopping item, which the
  // level, trade and friendship rows obey. For a stat row the level is looked at before the stats,
  // so a monster that fails both is told "level".
  for (const auto& each : CASES)
    EXPECT_EQ(verdict(each.row, each.monster, each.context), each.verdict) << each.row << " / " << each.monster;
}

TEST_F(Gen2Evolution, AModsMethodComesFirstAndOursAnswersWhenItFails) {
  mods.lua(R"(data.gen2EvolutionMethods = {
    RAIN = {requiresLink = true, check = function(row, mon, c) return c.link and mon.level == row.level, 'dry' end},
    EVOLVE_LEVEL = {check = error}, BROKEN = {check = error}})");
  // `requiresLink` lets the row past the link gate, which would have said "linked".
  EXPECT_EQ(verdict("method = 'RAIN', level = 20", "", {.link = true}), "fires");
  // The check runs without a link too, and its second result becomes the reason.
  EXPECT_EQ(verdict("method = 'RAIN'"), "dry");
  // The mod's check throws, so the built-in method answers: level 20 is below 21. BROKEN has no
  // built-in one to fall back on.
  EXPECT_EQ(verdict("method = 'EVOLVE_LEVEL', level = 21"), "level");
  EXPECT_EQ(verdict("method = 'BROKEN'"), "unknown method");
}

TEST_F(Gen2Evolution, TheFirstRowThatFiresIsPlannedForThoseWhoAreEligible) {
  mods.lua(R"(data.kirvane.WOLF.evolutions = {{method = 'EVOLVE_TRADE', item = 'BELL', into = 'EEL'},
                                              {method = 'EVOLVE_TRADE', into = 'SEAL'}})");
  // The first and third hold the item and match the first row. The second fails it and falls
  // through to the plain trade, so the order of the rows matters.
  for (const char* held : {"item = 'BELL'", "", "item = 'BELL'"}) join(changed(make("WOLF"), held));
  const auto planned = [&](const std::optional<std::set<int>>& eligible) {
    std::string told;
    for (const auto& entry : Evolution::plan(data, save.party(), eligible, {.link = true}))
      told += std::to_string(entry.index) + entry.into + (entry.consumesHeldItem ? "! " : " ");
    return told;
  };
  EXPECT_EQ(planned({}), "1EEL! 2SEAL 3EEL! ");
  EXPECT_EQ(planned(std::set{2}), "2SEAL ");
  // The hook's `true` fires the row for the third member without using up its item, so its mark is
  // gone. The others call `next` with nonsense and still get the right answer, so the arguments
  // passed on are not relied on.
  wrap("evolution.check", "function(next, _, mon) return mon == save.party[3] or next(1, 2, 3, 4) end");
  EXPECT_EQ(planned({}), "1EEL! 2SEAL 3EEL ");
}

TEST_F(Gen2Evolution, MakesANewRecordThatKeepsAllButWhatTheSpeciesGives) {
  listen("kirvane.evolved");
  const Monster old =
      changed(make("PUP", 20), R"(hp = 20, experience = 8100, shiny = true, status = 'burn', voskrus = 49,
    item = 'BELL', nickname = 'Rex', statExp = {hp = 6400}, otId = 9, traded = true, caughtLevel = 3, caughtTime = 2,
    extra = {demo = 1}, happiness = 3)");
  // The text is kept because a monster refers to a shared table. The expected record is parsed
  // from it, so that changing it cannot touch the old one.
  const std::string before = spelled(old);
  const Monster evolved = Evolution::apply(data, old, row("method = 'EVOLVE_TRADE'"));
  EXPECT_EQ(spelled(old), before);
  // HP grows by as much as its maximum: that goes from 50 to 64, so 20 becomes 34. The own
  // nickname, the status and the held item stay.
  EXPECT_EQ(spelled(evolved), spelled(changed(Monster(literal(before)), R"(species = 'DOG', name = 'Dog', hp = 34,
    types = {'NORMAL', 'DARK'}, maxHp = 64,
    stats = {hp = 64, attack = 35, defense = 35, speed = 35, specialAttack = 39, specialDefense = 43})")));
  EXPECT_EQ(each(heard, "fromSpecies"_n) + each(heard, "via"_n), "PUPEVOLVE_TRADE");

  // A nickname equal to the old species' name does not count as one and is dropped. The item goes
  // because this row asks for it. This also changes `old` itself, so it has to come after the
  // comparisons above.
  const Monster plain =
      Evolution::apply(data, changed(old, "nickname = 'Pup'"), row("method = 'EVOLVE_TRADE', item = 'BELL'"));
  EXPECT_EQ(plain.nickname(), std::nullopt);
  EXPECT_EQ(plain.item(), std::nullopt);
  EXPECT_TRUE(Evolution::apply(data, old, row("into = 'GONE'")).absent());
  // Level 16 teaches G, A, G and H. The monster already knows A, and G is named once.
  EXPECT_THAT(Evolution::learnedOnEvolve(data, "DOG", 16, evolved), testing::ElementsAre("G", "H"));
  EXPECT_EQ(Evolution::flashFrames(), 144);
}

}  // namespace
}  // namespace kirvane::gen2
