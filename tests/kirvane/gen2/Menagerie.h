/*
 * Gives the tests of this folder a small world that C++ and Lua share: species, moves and items, a
 * save, and a list of events. The constructor puts the same tables into the mods' globals, so a
 * change made in a mod's source is seen by the C++ side and the other way round. A test usually
 * makes monsters, calls `listen` or `wrap` before the action, and then compares the results as
 * text. Googletest builds a new fixture for each test, so nothing carries over from one to the
 * next.
 */
#pragma once
#include <gmock/gmock.h>

#include "kirvane/gen2/Mon.h"
#include "support/Lua.h"
#include "support/Rolls.h"
#include "support/TestMods.h"

namespace kirvane::gen2 {

// A few species with round numbers, an empty save, and mods' buses. Source sees `data`, `save`, `Mon` and `heard`.
struct Menagerie : testing::Test {
  // Runs after the members below are built, which the globals need. Replacing one of these members
  // later would leave Lua with the old table, so change them in place.
  Menagerie() {
    mods.globals.set("data"_n, data);
    mods.globals.set("save"_n, save);
    mods.globals.set("Mon"_n, Mon::face());
    mods.globals.set("heard"_n, heard);
  }

  // `species` fills in the table it is given and returns it: 64 experience, two egg steps, cubic
  // growth and an even gender ratio unless told otherwise. Special attack and defense are 10 and
  // 20 above the base, so that a mix-up shows. `learns` is read in order and keeps repeats: '16G
  // 16A 16G' makes three lessons.
  Table data = Table(Function::compile(R"(
    local function species(index, base, more)
      more.index, more.baseExp, more.growthRate, more.eggSteps = index, 64, more.growthRate or 'CUBE', 2
      more.baseStats = {hp = base, attack = base, defense = base, speed = base, specialAttack = base + 10,
                        specialDefense = base + 20}
      more.genderRatio, more.eggGroups = more.genderRatio or 127, more.eggGroups or {'FUR', 'FUR'}
      local lessons = {}
      for level, move in (more.learns or ''):gmatch('(%d+)(%u)') do
        lessons[#lessons + 1] = {level = tonumber(level), move = move}
      end
      more.levelMoves = lessons
      return more
    end
    return {
      kirvane = {
        growthRates = {CUBE = {}, BENT = {numerator = 6, denominator = 5, squared = -15, linear = 100, constant = 140}},
        PUP = species(1, 50, {name = 'Pup', types = {'NORMAL', 'NORMAL'}, learns = '1A 1B 5C 9D 13E 17A', eggMoves = {'X'},
                              tmhm = {'Y', 'Z'}, evolutions = {{method = 'EVOLVE_LEVEL', level = 16, into = 'DOG'}}}),
        DOG = species(2, 75, {name = 'Dog', types = {'NORMAL', 'DARK'}, learns = '1A 15F 16G 16A 16G 16H',
                              evolutions = {{method = 'EVOLVE_ITEM', item = 'MOON_STONE', into = 'WOLF'}}}),
        WOLF = species(3, 100, {}),
        EEL = species(4, 50, {eggGroups = {'FIN', 'EGG_NONE'}, growthRate = 'BENT'}),
        SEAL = species(5, 50, {eggGroups = {'FIN', 'FUR'}}),
        MOTH = species(6, 50, {eggGroups = {'EGG_NONE', 'WING'}}),
        ROCK = species(7, 50, {genderRatio = 255}),
        GLYPHID = species(8, 50, {genderRatio = 255, eggGroupsRaw = 255, spriteFront = 'a', spriteBack = 'a-back',
                                  letters = {B = {spriteFront = 'b'}}}),
        MIMZEL = species(9, 50, {genderRatio = 255, eggGroups = {'OWN', 'OWN'}}),
        DOELET = species(10, 50, {genderRatio = 254}), BUCKLET = species(11, 50, {genderRatio = 0}),
        ZIPPET = species(12, 50, {}),
      },
      moves = {A = {pp = 40, name = 'Aim'}, B = {pp = 10}, C = {pp = 15}, X = {pp = 5}, SKETCH = {pp = 1}},
      items = {BERRY = {index = 3, heldEffect = 'HELD_BERRY', heldParameter = 10}, BELL = {heldEffect = 'RING'}, ROD = {}},
    })",
                                       "=data")({})[0]);
  Save save{
      literal("{version = 'orvo', player = {name = 'WREN', id = 7, money = 3000, gender = 'female'}, party = {}}")};
  Table heard = Table::make();
  TestMods mods;

  // DVs as the cartridge writes them: attack, defense, speed, special. Below 0x7F00 most species are female.
  Monster make(const std::string& species, int level = 5, int dvs = 0x0000) {
    // The high byte holds attack and defense, the low one speed and special, four bits each:
    // 0x6642 is 6, 6, 4 and 2.
    return Mon::make(data, species, level, {.dvs = Mon::dvsOfBytes(dvs >> 8, dvs)});
  }
  // What comes back is the party's own record, so later changes to it are changes to the save.
  Monster join(const Monster& monster) {
    save.party().append(monster);
    return monster;
  }
  // Writes into the record that was passed, not into a copy. Stats are not worked out again, and a
  // table replaces the old one whole: `stats = {attack = 2}` leaves no defense.
  static Monster changed(Monster monster, const std::string& fields) {
    for (const auto& [key, value] : literal("{" + fields + "}").entries()) monster.set(key, value);
    return monster;
  }

  // One field of each record of a list, side by side.
  static std::string each(const Table& list, const Name& field) {
    // Lists count from 1, and a space stands only between values, so the result can be compared
    // with a plain string.
    std::string told;
    for (int at = 1; at <= list.length(); at++) told += (at > 1 ? " " : "") + spelled(list.table(at).get(field));
    return told;
  }
  // Call it before the action, as earlier events are lost. Events of several names go into the
  // same list, in the order they are told.
  void listen(const char* event) {
    mods.events->on(event, mods.lua("return function(told) heard[#heard + 1] = told end"));
  }
  // The Lua function gets `next` as its first argument and decides itself whether to call it.
  void wrap(const char* hook, const std::string& function) { mods.hooks->wrap(hook, mods.lua("return " + function)); }

  // Source, and the list of what it returns.
  void expect(std::initializer_list<std::pair<std::string, std::string>> cases) {
    // The call sits inside braces to catch several results at once. A nil at the end vanishes from
    // such a list, so a case that returns only nil is compared with an empty one. Globals set by
    // one source are still there for the next in the same test.
    for (const auto& [source, given] : cases)
      EXPECT_EQ(spelled(mods.lua("return {(function() " + source + " end)()}")), spelled(literal("{" + given + "}")))
          << source;
  }
};

}  // namespace kirvane::gen2
