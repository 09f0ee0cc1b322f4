/*
 * Checks how a monster's evolution is chosen and carried out. The fixture builds a small dataset
 * in Lua, a save, and a bare game over both. pendingFor says which species a trigger leads to, and
 * apply rewrites the monster and the save's catalogue in place. Hooks and method tables set during
 * a test stay in force for its later questions.
 */
#include "kirvane/Evolution.h"

#include <gtest/gtest.h>

#include "core/Game.h"
#include "kirvane/Kirvane.h"
#include "support/Lua.h"
#include "support/TestMods.h"

namespace kirvane {
namespace {

class Evolving : public testing::Test {
 protected:
  // Nothing but the records.
  struct PlainGame : Game {
    PlainGame(const Table& data, const Table& save) : Game(type()) {
      face().set("data"_n, data);
      face().set("save"_n, save);
    }
    // Static, because the constructor hands it to Game before a PlainGame exists.
    static const ObjectClass& type() {
      static thread_local const ObjectClass shown{};
      return shown;
    }
    int generation() const override { return 1; }
    void startNewGame(const Table&) override {}
    void returnToTitle() override {}
    bool writeSave() override { return true; }
    bool writeOptions() override { return true; }
    void applyOptions() override {}
    void restartWithMods() override {}
  };

  // The order of the rows matters: levels 16 and 18 both fit a monster at level 20, and GONE has
  // no record here. data and save are declared above game and mon, which are initialised from
  // them.
  Table data = Table(Function::compile(R"(
    local function species(base, evolutions)
      return {name = 'ANY', types = {'NORMAL'}, growthRate = 'MEDIUM_FAST', evolutions = evolutions,
              baseStats = {hp = base, attack = base, defense = base, speed = base, special = base}}
    end
    return {kirvane = {
      KINDLET = species(40, {{method = 'TRADE', species = 'QUIB'}, {method = 'LEVEL', level = 9, species = 'GONE'},
                             {method = 'LEVEL', level = 16, species = 'KINDLORN'}, {method = 'LEVEL', level = 18, species = 'SHADREL'}}),
      KINDLORN = species(80), SHADREL = species(60), QUIB = species(20)}})",
                                       "=data")({})[0]);
  Table save = literal("{voskdex = {seen = {}, owned = {}}}");
  TestMods mods;
  PlainGame game{data, save};
  Monster mon = Kirvane::make(data, "KINDLET", 15);
};

TEST_F(Evolving, GoesByTheFirstRowThatFiresAndThatNoModRefuses) {
  const auto into = [&](const Table& trigger) { return Evolution::pendingFor(game, mon, trigger).species(); };
  // At level 15 the row for level 9 is met, but its species is unknown, so the answer is empty.
  EXPECT_EQ(into(Evolution::levelUp()), "");
  mon.level(20);
  EXPECT_EQ(into(Evolution::levelUp()), "KINDLORN");
  EXPECT_EQ(into(literal("{kind = 'trade'}")), "QUIB");
  EXPECT_EQ(into({}), "");

  // Refuses the row of level 16 and passes the others on, so the search reaches level 18.
  mods.hooks->wrap("evolution.check", mods.lua("return function(next, game, mon, row, trigger) return row.level ~= 16 "
                                               "and next(game, mon, row, trigger) end"));
  EXPECT_EQ(into(Evolution::levelUp()), "SHADREL");
  // A check that raises must not disturb the answer.
  data.set("evolution_methods"_n, mods.lua("return {LEVEL = {check = error}}"));
  EXPECT_EQ(into(Evolution::levelUp()), "SHADREL");
}

TEST_F(Evolving, KeepsTheWoundsMarksTheCatalogueAndDropsTheTypesThatABatteryFileGave) {
  mon.set("typeBytes"_n, Table::list({20, 20}));
  // Ten points of damage must still be missing after the maximum has risen.
  mon.hp(mon.maxHp() - 10);
  const int before = mon.maxHp();
  Evolution::apply(game, mon, "KINDLORN", "LEVEL");
  EXPECT_TRUE(mon.get("typeBytes"_n).absent());
  EXPECT_TRUE(mon.maxHp() > before && mon.hp() == mon.maxHp() - 10);
  EXPECT_EQ(spelled(save), spelled(literal("{voskdex = {seen = {KINDLORN = true}, owned = {KINDLORN = true}}}")));
  EXPECT_THROW(Evolution::apply(game, mon, "GONE"), Error);
}

}  // namespace
}  // namespace kirvane
