/*
 * Sets up one battle that the rule tests share. The constructor loads the type chart and calls
 * reset, which builds both battlers and the battle from data and hands all of them to the Lua side
 * as globals. A test then changes them with a piece of Lua, loads the dice and calls the rules.
 * The data table is not rebuilt by reset, so what a setup writes into it lasts until the test
 * ends.
 */
#pragma once
#include <gmock/gmock.h>

#include "kirvane/rules/BattleBasics.h"
#include "kirvane/rules/TypeChart.h"
#include "support/LoadedDice.h"
#include "support/Lua.h"
#include "support/TestMods.h"

namespace kirvane {

// Two plain monsters of level 50 with 160 HP and 100 in every stat: `a` is the player's, `b` the enemy's. Mod code sees
// them, their `battle` and its `data` under these names.
class RulesTest : public testing::Test {
 protected:
  RulesTest() {
    TypeChart::load(data);
    reset();
  }

  // Fresh battlers, and then this done to them.
  void reset(const std::string& setUp = "", const std::vector<int>& draws = {}) {
    const auto battler = [&](const char* name, bool isPlayer) {
      Monster mon(
          literal("{species = 'PLAIN', level = 50, hp = 160, moves = {{id = 'POKE', pp = 5}, {id = 'JAB', pp = "
                  "5}}, stats = {hp = 160, attack = 100, defense = 100, speed = 100, special = 100}}"));
      mon.nickname(name);
      return Battler::make(data, mon, isPlayer);
    };
    a = battler("ANN", true);
    b = battler("BOB", false);
    battle = BattleBasics(Table::make({{"data"_n, data}, {"rng"_n, rng}, {"player"_n, a}, {"enemy"_n, b}}));
    mods.globals = Table::make({{"a"_n, a}, {"b"_n, b}, {"battle"_n, battle}, {"data"_n, data}});
    // Names that are not in this small table are looked up in the usual Lua globals, so setups can
    // still call functions such as ipairs or error.
    mods.globals.meta(Table::make({{"__index"_n, globalNames()}}));
    mods.lua(setUp);
    // Loaded after the setup has run, so the draws are there for the steps of the test.
    dice.load(draws);
  }

  void wrap(const char* hook, const std::string& body) {
    // Takes the earlier wrap away first, so a second call in one test replaces the body and does
    // not nest it.
    mods.hooks->removeOwner("mod");
    mods.hooks->wrap(hook, mods.lua("return function(next, ctx) " + body + " end"), {}, "mod");
  }

  Table data = literal(R"({
    moves = {POKE = {name = 'Poke'}},
    kirvane = {PLAIN = {name = 'Plain', types = {'NORMAL'}, growthRate = 'MEDIUM_FAST', baseExp = 100, catchRate = 45,
                        baseStats = {hp = 100, attack = 80, defense = 80, speed = 100, special = 80},
                        learnset = {{level = 11, move = 'A'}, {level = 11, move = 'B'}, {level = 13, move = 'C'}}}},
    type_chart = {matchups = {
      {attacker = 'FIRE', defender = 'GRASS', multiplier = 20}, {attacker = 'FIRE', defender = 'WATER', multiplier = 5},
      {attacker = 'FIRE', defender = 'ROCK', multiplier = 5}, {attacker = 'FIRE', defender = 'ICE', multiplier = 20},
      {attacker = 'NORMAL', defender = 'GHOST', multiplier = 0}}}})");
  TestMods mods;
  LoadedDice dice;
  // Made from dice, so it has to be declared after it: members are initialised in the order of
  // declaration.
  Rng rng = dice.rng();
  Ruleset faithful{Ruleset::allIn({}).get(Value(Ruleset::FAITHFUL))},
      modern{Ruleset::allIn({}).get(Value(Ruleset::MODERN))};
  Battler a, b;
  BattleBasics battle;
};

}  // namespace kirvane
