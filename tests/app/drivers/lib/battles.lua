-- Fights battles with nothing but the buttons.
local drive = require("lib.drive")
local battles = {}

local COMMANDS = { FIGHT = 1, PARTY = 2, ITEM = 3, RUN = 4 }
local MOST_TURNS = 200

function battles.current(game)
  for _, screen in ipairs(game.stack.states) do
    if screen.isBattle then return screen end
  end
end

function battles.await(game, button)
  drive.waitUntil(function() return battles.current(game) end, "a battle", button)
  return battles.current(game)
end

local function asks(game, battle) return game.stack:top() == battle and battle.phase == "menu" end

function battles.command(game, name)
  local battle, wanted = battles.current(game), COMMANDS[name]
  drive.waitUntil(function() return asks(game, battle) end, "the battle's menu", "b")
  drive.press(wanted > 2 and "down" or "up")
  drive.press(wanted % 2 == 0 and "right" or "left")
  drive.expect(battle.menuIndex, wanted, "the command")
  drive.press("a")
end

-- The one with the most power, of those that have PP; a `liked` one before all others.
local function bestMove(game, battler, liked)
  local best, most = 1, -1
  for row, slot in ipairs(battler.curMoves) do
    local power = slot.id == liked and math.huge or game.data.moves[slot.id].power
    if slot.pp > 0 and row ~= battler.disabledSlot and power > most then best, most = row, power end
  end
  return best
end

function battles.attack(game, liked)
  local battle = battles.current(game)
  battles.command(game, "FIGHT")
  if battle.phase ~= "moveSelect" then return end
  local row = bestMove(game, battle.player, liked)
  drive.waitUntil(function() return battle.moveIndex == row end, "a move", "down")
  drive.press("a")
end

local function isLearning(game)
  for _, screen in ipairs(game.stack.states) do
    if screen.screenId == "MoveLearnMenu" then return true end
  end
end

-- Attacks until the battle is gone, or until `stop` holds. It sends out whoever still stands, gives up no move for a new
-- one, says NO to all else, and lets an evolution be.
function battles.fight(game, liked, stop)
  local battle = battles.current(game)
  local function isOver() return not battles.current(game) or stop and stop() end
  local function readOn()
    local top = game.stack:top()
    if isOver() or asks(game, battle) then return true end
    if top.forceSwitch then
      drive.press((top.party or game.save.party)[top.index].hp > 0 and "a" or "down")
    elseif top.labels and (battle.player.mon.hp <= 0 or isLearning(game)) then
      drive.press("a")
    elseif top.screenId ~= "EvolutionState" then
      drive.press("b")
    end
  end
  for _ = 1, MOST_TURNS do
    drive.waitUntil(readOn, "the end of a turn")
    if isOver() then return battle.result end
    battles.attack(game, liked)
  end
  error("the battle does not end")
end

return battles
