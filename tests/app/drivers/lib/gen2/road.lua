-- Plays the second generation the way a player does, by the buttons alone: finds the way, talks, answers, fights whoever
-- stands in it. All of walker.lua is here too: go, goTo, step, face, approach, pressA, travel, avoid.
--
--   -- arguments: --game=orvo
--   road.begin(game)                                  -- a driven game stands in the bedroom at once
--   road.go("FERRANDS_LAB")                           -- across maps
--   road.talk("FERRANDS_LAB", "SPRITE_FERRAND", true) -- by sprite, by index or by {x, y} of the map's source
--   road.press("ARDMOOR_CITY", 4, 6)                  -- a sign or a cell, from below
--
-- Answers are taken in their order: true or false for a question, a number for a member of the party, a text for the row
-- of a menu that has `items`, and a function for any other screen, which is handed that and must leave it. Without one a
-- question gets NO, unless it comes again, and a screen gets B.
-- `road.screens[id]` steers every screen of an id. `road.rings` has the names of all who have called.
--
-- The way leads over water and through saplings, rocks, whirlpools and up falls once the party knows the move. It knows
-- nothing of boulders, guards and flight.
local drive = require("lib.drive")
local menus = require("lib.menus")
local search = require("lib.search")
local tactics = require("lib.tactics")
local walker = require("lib.walker")
local ways = require("lib.gen2.ways")

local road = { losses = 0, rings = {}, avoided = {}, screens = {} }
local game

local MOST_PRESSES, MOST_ROWS = 30000, 20

function road.begin(running)
  game = running
  jit.off() -- compiling the search for ways costs more than it saves
  game.options.textSpeed, game.options.battleScene = "FAST", false
  game:persistOptions()
  drive.drawOnlyEvery(20)
end

-- A flag of the story ("EVENT_...") or of the engine ("ENGINE_...").
function road.flag(name)
  local world = game.world
  if name:find("^ENGINE_") then return world.vm.getEngineFlagFn(assert(world.flagNames.engineFlags[name], name)) end
  return world.events:get(assert(world.flagNames.events[name], name))
end

function road.setFlag(name, on)
  local world = game.world
  if name:find("^ENGINE_") then return world.vm.setEngineFlagFn(assert(world.flagNames.engineFlags[name], name), on ~= false) end
  world.events:set(assert(world.flagNames.events[name], name), on ~= false)
  world.vm.onFlagsChanged()
end

function road.has(item) return game.save.inventory[item] end

function road.team()
  local members = {}
  for at, mon in ipairs(game.save.party) do members[at] = mon.species .. " " .. mon.level end
  return table.concat(members, ", ")
end

-- The position of the first in the party who knows it.
function road.knower(move)
  for position, mon in ipairs(game.save.party) do
    for _, known in ipairs(mon.isEgg and {} or mon.moves) do
      if known.id == move then return position end
    end
  end
end

-- Texts and battles -----------------------------------------------------------------------------------------------------

local function battleScreen()
  for _, screen in ipairs(game.stack.states) do
    if screen.screenId == "Gen2BattleState" then return screen end
  end
end

function road.pickMember(party, position)
  drive.waitUntil(function() return party.index == position end, "a member", "down")
  drive.press("a")
end

-- Once the pack is on top. The action is USE unless another is named.
function road.pickFromPack(item, action)
  local pack = drive.waitForScreen("Gen2PackMenu")
  drive.waitUntil(function()
    drive.wait() -- it tells of a pocket once it has rested there
    return pack.pocket == game.data.items[item].pocket
  end, "the pocket of " .. item, "right")
  for _ = 1, MOST_ROWS do
    if pack.item ~= item then drive.press("up") end
  end
  drive.waitUntil(function() return pack.item == item end, item, "down")
  drive.press("a")
  menus.choose(game, action or "USE")
end

-- One turn, from the menu of four: the move that should hurt most. A driver with other plans replaces this.
function road.takeTurn(screen, row)
  road.command(screen, "fight")
  if screen.phase ~= "moves" then return end
  row = row or tactics.bestMove(game, screen.battle.player, screen.battle.enemy)
  drive.waitUntil(function() return screen.moveIndex == row end, "a move", "down")
  drive.press("a")
end

function road.command(screen, row)
  local ways = { fight = { "up", "left" }, party = { "up", "right" }, item = { "down", "left" }, run = { "down", "right" } }
  for _, way in ipairs(ways[row]) do drive.press(way) end
  drive.press("a")
end

local function answer(box, yes)
  if box.index ~= (yes and 1 or 2) then drive.press("up") end
  drive.press("a")
  drive.waitUntil(function() return game.stack:top() ~= box end, "the answer")
end

-- A turn after which the fight is lost, or soon will be: without PP the struggle's recoil does the rest.
function road.throwFight(screen)
  local battle = screen.battle
  for _, mon in ipairs(battle.party) do mon.hp = mon == battle.player and 1 or 0 end
  for _, move in ipairs(battle.player.moves) do move.pp = 0 end
  battle.player.stats.attack, battle.enemy.hp = 1, battle.enemy.stats.hp
  road.command(screen, "fight")
end

-- YES only to going on with another monster, and to the questions of a lesson: no nickname, and no change between foes.
local function reactInBattle(screen, top, heard)
  if top == screen then return screen.phase == "menu" and (road.takeTurn(screen) or true) or drive.press("b") end
  if top.labels then
    local mustGoOn = screen.battle.player.hp <= 0 and screen.battle.enemy.hp > 0
    return answer(top, mustGoOn or (heard.last or ""):find("learn") ~= nil)
  end
  local best = top.screenId == "Gen2PartyMenu" and tactics.bestMember(game, screen.battle.enemy)
  if best then road.pickMember(top, best) else drive.press("b") end
end

local function react(top, answers, heard)
  if top.isTextBox and heard.box ~= top then
    heard.box, heard.last = top, menus.textOf(top)
    heard[#heard + 1] = heard.last
    local caller = heard.last:match("^RING!…RING!… (%u+)")
    if caller then road.rings[caller] = true end
  end
  local battle, due = battleScreen(), type(answers[1])
  if battle and battle.battle.outcome == "lose" and heard.lost ~= battle then
    heard.lost, road.losses = battle, road.losses + 1
    print(("lost to %s %d in %s with %s"):format(battle.battle.enemy.species, battle.battle.enemy.level, game.world.map.id, road.team()))
  end
  if road.screens[top.screenId] then
    road.screens[top.screenId](top, heard)
  elseif top.screenId == "Gen2EvolutionAnim" or not top.update then
    drive.press("a")
  elseif battle then
    reactInBattle(battle, top, heard)
  elseif top.labels then
    local question = heard.last or ""
    if due == "boolean" then answer(top, table.remove(answers, 1)) else answer(top, heard[question]) end
    heard[question] = true
  elseif top.screenId == "Gen2PartyMenu" and due == "number" then
    road.pickMember(top, table.remove(answers, 1))
  elseif top.items and due == "string" then
    menus.choose(game, table.remove(answers, 1))
  elseif top.screenId and due == "function" then
    table.remove(answers, 1)(top)
  elseif top.screenId == "Gen2NamingScreen" then
    drive.press("start")
    drive.press("a")
  else
    drive.press(top.screenId == "Gen2InitClock" and "a" or "b")
  end
end

-- Reads on, answers and fights until the player is free, or until `stop` holds. Gives all that its text boxes said.
function road.settle(answers, stop)
  local heard = {}
  for _ = 1, MOST_PRESSES do
    if (stop or drive.isFree)() then return table.concat(heard, " ") end
    local top = game.stack:top()
    if top then react(top, answers or {}, heard) else drive.wait() end
  end
  drive.capture("stuck")
  error(("the player does not come free, on %s at %s, after: %s"):format(drive.screen(), drive.where(), heard.last))
end

-- Walking and talking ---------------------------------------------------------------------------------------------------

local function usableMoves()
  local can = {}
  for _, move in ipairs({ "CUT", "SURF", "WHIRLPOOL", "WATERFALL", "ROCK_SMASH" }) do can[move] = road.knower(move) end
  return can
end

-- Whatever is in the way offers its move to one who asks it. Two of them take the step as well.
local function take(step, answers, stop)
  if step.needs then
    road.face(step.way)
    road.pressA(true)
    if step.needs == "SURF" or step.needs == "WATERFALL" then return end
  end
  if road.stride(step.way) then road.settle(answers, stop and function() return stop() or drive.isFree() end) end
end

local function cellOf(id, thing)
  for _, npc in ipairs(game.world.map.id == id and game.world.npcs or {}) do
    if npc.def == thing then return npc.cellX, npc.cellY, npc end
  end
  return thing.x, thing.y
end

walker.equip(road, {
  find = function(isGoal, refused) return ways.find(game, isGoal, usableMoves(), refused) end,
  take = take,
  cellOf = cellOf,
})

-- An object of a map: by its index, by the cell {x, y} that its source names, or the first with a sprite who is there.
function road.object(id, which)
  local absent
  for _, object in ipairs(assert(game.data.gen2Maps[id], id).objects) do
    if object.index == which or object.sprite == which or type(which) == "table" and object.x == which[1] and object.y == which[2] then
      if ways.isThere(game, object) then return object end
      absent = absent or object
    end
  end
  return assert(absent, ("%s has no object %s"):format(id, type(which) == "table" and table.concat(which, " ") or which))
end

function road.isWithinReach(id, object)
  local function isBeside(ground, x, y) return ground.id == id and search.facing(ground, x, y, cellOf(id, object)) end
  local steps = ways.find(game, isBeside, usableMoves(), road.avoided)
  return steps and #steps < 120
end

-- Both give what was said.
function road.talk(id, which, ...)
  road.go(id)
  road.approach(id, road.object(id, which))
  return road.pressA(...)
end

function road.press(id, x, y, ...)
  road.approach(id, { x = x, y = y }, "up")
  return road.pressA(...)
end

-- At the nearest nurse.
function road.heal()
  local function nurseOf(ground)
    for _, object in ipairs(ground.def.objects) do
      if object.sprite == "SPRITE_NURSE" then return ground.id end
    end
  end
  road.talk(road.travel(nurseOf, "a nurse"), "SPRITE_NURSE", true)
end

-- A made-up game, for a driver that begins in the middle:
-- { at = {map, x, y}, party = {{species, level, move...}...}, items = {id = count}, flags = {...}, money = 9000, coins = 50 }
function road.pretend(made)
  drive.newGame()
  local vm, player = game.world.vm, game.save.player
  for _, member in ipairs(made.party or {}) do
    local mon = assert(vm.giveVoskFn(member[1], member[2]), member[1])
    for row = 3, #member do
      local pp = game.data.moves[member[row]].pp
      mon.moves[row - 2] = { id = member[row], pp = pp, maxPp = pp }
    end
  end
  for item, count in pairs(made.items or {}) do assert(vm.giveItemFn(item, count), item) end
  for _, flag in ipairs(made.flags or {}) do road.setFlag(flag) end
  player.money, player.coins = made.money or player.money, made.coins or player.coins
  if made.at then game.world:warpToMapId(unpack(made.at)) end
  return road.settle()
end

return road
