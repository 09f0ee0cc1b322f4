#pragma once
#include "support/Gen2WorldTest.h"
#include "world/gen2/fights/Encounters.h"

namespace kirvane::gen2 {

// A world whose battles are over at once, as `outcome` says, after `meanwhile(setting)`. The map WILD has NIBBIN of
// level 3 in its grass, FINNOCK of level 9 in its water, and every die shows `luck`.
class StandInBattles : public Gen2WorldTest {
 protected:
  StandInBattles() {
    game.lua(R"(outcome, met = 'win', {}
      local function at(once) return function(_, setting) return {update = function() once(setting) end} end end
      game.data.screens = {
        Gen2BattleTransition = at(function(setting) setting.onDone() end),
        Gen2BattleState = at(function(setting)
          battle = setting.battle
          table.insert(met, battle.trainer and battle.trainer.classId or battle.enemy.species .. ' ' .. battle.enemy.level)
          if outcome == 'lose' then for _, monster in ipairs(battle.party) do monster.hp = 0 end end
          if meanwhile then meanwhile(setting) end
          setting.onDone(outcome)
        end)}
      local function all(count, species, level)
        local slots = {} for at = 1, count do slots[at] = {species = species, level = level} end return slots
      end
      local tables = game.data.gen2Encounters
      tables.grass.WILD = {rates = {DAY = 100}, slots = {DAY = all(7, 'NIBBIN', 3), NITE = all(7, 'PECKIT', 4)}}
      tables.water.WILD = {rate = 100, slots = all(3, 'FINNOCK', 9)})");
  }

  void beginWild(const std::vector<std::string>& plan, const std::string& fields = "", Cell cell = {}) {
    addMap("WILD", plan, fields);
    begin("WILD", cell, Direction::right);
    world->encounters().dice = Dice([this](int count) { return std::min(luck, count - 1); });
  }
  std::string met() { return game.lua("local all = table.concat(met, ', ') met = {} return all").text(); }

  int luck = 0;
  Monster lead = addToParty("DOELET", 5);
};

}  // namespace kirvane::gen2
