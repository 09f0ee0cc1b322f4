-- Plays the way a player does, by the buttons alone: finds the way, fights whoever stands in it, catches, heals, shops.
--
--   road.go("FERN_ROAD", "BRACKWELL_CITY")      -- through these maps; a lost fight is walked to and tried again
--   road.heal()                                 -- at the nearest nurse
--   road.talk("BRACKWELL_MUSEUM_CLERK", true)   -- an object's name or a sign's text; then answers: true, false or a row
--   road.beat("BRACKWELL_GYM_ROWDEN", "EVENT_ROWDEN_BEATEN")
--
-- The way goes over water and through saplings once the party can. It knows nothing of holes, guards and boulders: name
-- the cells on the way with `road.goTo`, or keep it off some with `road.avoid`. SHOW_TURNS=1 prints every turn.
-- One partner does the fighting. With TRAINED=3 the three strongest share it, and whoever is behind goes first.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")
local tactics = require("lib.tactics")
local walker = require("lib.walker")
local ways = require("lib.ways")

-- With `isHard`, the first fight of each that a scene or a talk begins is thrown, and steps are taken in another order.
local road = { losses = 0, heard = {}, avoided = {}, thrown = {}, isHard = os.getenv("HARD_WAY") ~= nil }
local game, avoided, thrown, finished, lossesAllowed = nil, road.avoided, road.thrown, nil, math.huge

local trained, barred = 1, {}
-- Even a lost fight teaches something, so after enough tries whoever began weak or unlucky gets through.
local MOST_TRIES, MOST_PRESSES, MOST_STROLLS = 100, 30000, 2000

-- The fighting is shared by so many, unless TRAINED says otherwise.
function road.begin(running, fighting)
  game = running
  trained = tonumber(os.getenv("TRAINED") or fighting or 1)
  jit.off() -- compiling the search for ways costs more than it saves
  drive.shrinkWindow()
  game.save.options.textSpeed, game.save.options.animations = 1, false
  game:writeOptions()
  drive.drawOnlyEvery(20)
end

function road.flag(name) return game.save.flags[name] end
function road.has(item) return game.save.inventory[item] end

local function bag()
  local items = {}
  for id in pairs(game.save.inventory) do
    if not id:find("BADGE$") then items[#items + 1] = id end
  end
  table.sort(items)
  return items
end

function road.team()
  local members = {}
  for at, mon in ipairs(game.save.party) do members[at] = mon.species .. " " .. mon.level end
  return table.concat(members, ", ")
end

-- Texts and battles -----------------------------------------------------------------------------------------------------

local function onStack(screenId)
  for _, screen in ipairs(game.stack.states) do
    if screen.screenId == screenId then return screen end
  end
end

local function answer(box, yes)
  if box.index ~= (yes and 1 or 2) then drive.press("up") end
  drive.press("a")
  drive.waitUntil(function() return game.stack:top() ~= box end, "the answer")
end

local function learn(lesson, top)
  local row = tactics.rowToForget(game, lesson.mon, lesson.newMoveId)
  if top == lesson then return drive.press(not row and "b" or lesson.index == row and "a" or "down") end
  -- Who wants no lesson says NO to it, and YES to giving it up.
  lesson.declined = lesson.declined or top
  answer(top, row or lesson.declined ~= top)
end

local function useInBattle(item, position)
  battles.command(game, "ITEM")
  drive.waitForScreen("BagMenu")
  menus.pickItem(game, item)
  if position then menus.pickMember(position) end
end

local function sendOut(position)
  local party = menus.pickMember(position)
  if game.stack:top() == party then drive.press("a") end
end

local function positionOf(mon)
  for position, member in ipairs(game.save.party) do
    if member == mon then return position end
  end
end

-- Not by the grass, nor by someone who has seen the player.
local function isStaged(battle)
  local origin = battle.checkpointOrigin or {}
  if origin.kind ~= "trainer_encounter" then return origin.kind ~= "wild_encounter" end
  local def = game.data.maps[origin.map]
  local headers = game.data.trainer_headers[def.label] or {}
  for _, object in ipairs(def.objects) do
    if origin.npcId == origin.map .. "_obj_" .. object.index then return ((headers[object.index] or {}).range or 0) == 0 end
  end
end

local function throwTheFirst(battle)
  local party = ("%s %s %s"):format(game.overworld.map.id, battle.oppClass, battle.partyIndex)
  if not road.isHard or (thrown[party] or battle) ~= battle or not isStaged(battle) then return end
  thrown[party], road.moneyBefore = battle, game.save.money
  for _, mon in ipairs(game.save.party) do mon.hp = mon == battle.player.mon and 1 or 0 end
  for _, move in ipairs(battle.player.curMoves) do move.pp = 0 end -- the struggle's recoil does the rest
  return true
end

local function takeTurn(battle, turn)
  if throwTheFirst(battle) then return battles.command(game, "FIGHT") end
  local own, foe = battle.player.mon, battle.enemy.mon
  if battle.safari or battle.ghost then return battles.command(game, "RUN") end
  local row, damage = tactics.bestMove(game, own, foe, battle.player.curMoves, battle.player.disabledSlot)
  local _, threat = tactics.bestMove(game, foe, own)
  local potion, amount = tactics.potionFor(game, own)
  local other, prospects = tactics.bestMember(game, foe)
  if os.getenv("SHOW_TURNS") then
    print(("  %s %d (%d/%d, %s %d) against %s %d (%d, %d)"):format(own.species, own.level, own.hp, own.stats.hp,
      own.moves[row].id, damage, foe.species, foe.level, foe.hp, threat))
  end
  local isWild = battle.kind == "wild"
  local isLow = own.hp <= threat * 1.3 and damage < foe.hp * 1.2 or own.hp < own.stats.hp / 3 and amount and amount >= 200
  -- One who gets nowhere is let fall: potions would only draw a lost fight out.
  if potion and isLow and damage > 0 and turn < 40 and math.min(amount, own.stats.hp - own.hp) > threat * 1.5 then
    return useInBattle(potion, positionOf(own))
  elseif isWild and not battle.noCatch and tactics.ball(game) and turn < 8 and tactics.wants(game, foe)
    and (damage * 1.5 > foe.hp or foe.hp < foe.stats.hp / 2) then
    return useInBattle(tactics.ball(game))
  elseif isWild and not battle.noCatch and damage * 8 < foe.hp and turn < 12 then
    return battles.command(game, "RUN")
  elseif other ~= positionOf(own) and prospects > 1.5 and tactics.prospects(game, own, foe) < 0.5 and turn % 3 == 1 then
    battles.command(game, "PARTY")
    return sendOut(other)
  end
  if isWild and turn < 20 and game.save.money < 500 and tactics.knows(foe, "PIGGY_BANK") and own.hp > own.stats.hp / 2 then
    row = tactics.mildMove(game, own, foe, battle.player.curMoves) or row -- it shall throw some more coins first
  end
  battles.command(game, "FIGHT")
  if battle.phase ~= "moveSelect" then return end
  drive.waitUntil(function() return battle.moveIndex == row end, "a move", "down")
  drive.press("a")
end

-- YES only to going on with another monster: no nickname, and no change between a trainer's monsters.
local function answerInBattle(battle, box)
  local foe, own = battle.enemy.mon, battle.player.mon
  answer(box, own.hp <= 0 and foe.hp > 0 and not battle.result)
end

-- Scenes walk people through anything, so a map that has changed under one shows only here.
local function expectNobodyInAWall()
  local map = game.overworld.map
  for _, move in ipairs(game.overworld.scriptMoves or {}) do
    local x, y = move.entity.targetX, move.entity.targetY
    if x and not (map:isWalkableCell(x, y) or map:isWaterCell(x, y)) then
      error(("a scene walks into %s %d %d"):format(map.id, x, y))
    end
  end
end

local function react(top, answers, turns)
  expectNobodyInAWall()
  local battle, lesson = battles.current(game), onStack("MoveLearnMenu")
  if top.isTextBox and road.heard.box ~= top then road.heard = { box = top, text = (road.heard.text or "") .. " " .. menus.textOf(top) } end
  if lesson and (top == lesson or top.labels) then
    learn(lesson, top)
  elseif battle and top == battle and battle.phase == "menu" and not battle.demo then
    drive.wait() -- for one who has fainted or can't stop, the menu goes again at once
    turns[battle] = (turns[battle] or 0) + 1
    if game.stack:top() == battle and battle.phase == "menu" then takeTurn(battle, turns[battle]) end
  elseif battle and top.forceSwitch then
    sendOut(tactics.bestMember(game, battle.enemy.mon))
  elseif battle and top.labels then
    answerInBattle(battle, top)
  elseif top.labels then
    answer(top, table.remove(answers, 1) == true)
  elseif top.screenId == "PartyMenu" and type(answers[1]) == "number" then
    menus.pickMember(table.remove(answers, 1))
  elseif top.items and type(answers[1]) == "string" then
    menus.choose(game, table.remove(answers, 1))
  elseif top == game.overworld or top.screenId == "EvolutionState" then
    drive.wait()
  else
    drive.press("b")
  end
  if battle and battle.result and finished ~= battle then
    finished = battle
    local isLost = battle.result == "lose"
    if isLost then road.losses = road.losses + 1 end
    if isLost or battle.kind ~= "wild" and isStaged(battle) then
      print(("%s %s %d in %s with %s"):format(isLost and "lost to" or "beat", battle.enemy.mon.species, battle.enemy.mon.level,
        game.overworld.map.id, road.team()))
    end
  end
end

-- Reads on, answers and fights until the player is free, or until `stop` holds. A question beyond the answers gets NO,
-- and a menu is closed. Gives all that its text boxes said.
function road.settle(answers, stop)
  local turns = {}
  answers, road.heard = answers or {}, {}
  for _ = 1, MOST_PRESSES do
    if road.moneyBefore and drive.isFree() then game.save.money, road.moneyBefore = road.moneyBefore, nil end
    if stop and stop() or not stop and drive.isFree() then return road.heard.text or "" end
    react(game.stack:top(), answers, turns)
  end
  drive.capture("stuck")
  error(("the player does not come free, on %s at %s, after: %s"):format(drive.screen(), drive.where(), (road.heard.text or ""):sub(-300)))
end

-- The bag and the party --------------------------------------------------------------------------------------------------

-- On a member, where it needs one.
function road.use(item, position)
  menus.useItem(game, item)
  return road.settle(game.data.items[item].machine and { true, position } or { position })
end

local function toss(item)
  menus.start()
  menus.choose(game, "ITEM")
  menus.pickItem(game, item)
  menus.choose(game, "TOSS")
  drive.press("down")
  drive.press("a")
  road.settle({ true })
end

-- The cheapest things go, until a gift and a find would fit.
local function makeRoom()
  while #bag() > 18 do
    local cheapest, least = nil, math.huge
    for _, item in ipairs(bag()) do
      local def = game.data.items[item]
      local worth = (item:find("ELIXER") and 5000 or def.price) * road.has(item)
      if not def.keyItem and not item:find("^HM_") and worth < least then cheapest, least = item, worth end
    end
    toss(cheapest)
  end
end

local function knower(move)
  for position, mon in ipairs(game.save.party) do
    if tactics.knows(mon, move) then return position end
  end
end

-- A field move goes to the last who can learn it, unless it is a good one; any other to the first who gains by it.
function road.teach(item)
  local move, pupil = game.data.items[item].machine.move, nil
  local isTool = game.data.items[item].machine.kind == "HM"
  for position, mon in ipairs(game.save.party) do
    local gains = #mon.moves < 4 or tactics.rowToForget(game, mon, move)
    if tactics.canLearn(game, mon, move) and gains and not tactics.knows(mon, move) then
      pupil = isTool and game.data.moves[move].power < 60 and position or pupil or position
    end
  end
  assert(pupil or not isTool or knower(move), ("none of %s can learn %s"):format(road.team(), move))
  if pupil then road.use(item, pupil) end
end

function road.useMove(move)
  menus.start()
  menus.choose(game, "KIRVANE")
  local party = menus.pickMember(assert(knower(move), "nobody knows " .. move))
  drive.waitUntil(function() return party.subItems[party.subIndex].label == game.data.moves[move].name end, move, "down")
  drive.press("a")
  return road.settle()
end

-- The positions of those who do the fighting, the youngest first. Who brings another type is worth more.
local function fighters()
  local chosen, types = {}, {}
  local function worth(mon)
    local total = 0
    for _, stat in pairs(mon.stats) do total = total + stat end
    for _, kind in ipairs(game.data.kirvane[mon.species].types) do total = types[kind] and total * 0.8 or total end
    return total
  end
  for _ = 1, trained == 1 and 0 or math.min(trained, #game.save.party) do
    local best, most = nil, 0
    for position, mon in ipairs(game.save.party) do
      if not chosen[position] and worth(mon) > most then best, most = position, worth(mon) end
    end
    chosen[best] = true
    for _, kind in ipairs(game.data.kirvane[game.save.party[best].species].types) do types[kind] = true end
  end
  local positions = trained == 1 and { 1 } or {}
  for position in pairs(chosen) do positions[#positions + 1] = position end
  table.sort(positions, function(one, other)
    local first, second = game.save.party[one].level, game.save.party[other].level
    return first < second or first == second and one < other
  end)
  return positions
end

local function letTheYoungestLead()
  for _, position in ipairs(fighters()) do
    local mon, first = game.save.party[position], game.save.party[1]
    if position == 1 or mon.level == first.level then return end
    if mon.hp > 0 then
      menus.start()
      menus.choose(game, "KIRVANE")
      local party = menus.pickMember(position)
      drive.waitUntil(function() return party.subItems[party.subIndex].label == "SWITCH" end, "SWITCH", "down")
      drive.press("a")
      menus.pickMember(1)
      road.settle()
      return drive.expect(game.save.party[1], mon, "the first")
    end
  end
end

-- Potions and cures, for those who do the fighting or for one.
function road.patchUp(share, position)
  if not position then
    for _, fighter in ipairs(fighters()) do road.patchUp(share, fighter) end
    return letTheYoungestLead()
  end
  local mon = game.save.party[position]
  if not mon then return end
  if mon.hp == 0 and road.has("REVIVE") then road.use("REVIVE", position) end
  local cure = mon.status == "PSN" and road.has("ANTIDOTE") and "ANTIDOTE" or road.has("FULL_HEAL") and "FULL_HEAL"
  if mon.hp > 0 and mon.status and cure then road.use(cure, position) end
  while mon.hp > 0 and mon.hp < mon.stats.hp * share and tactics.potionFor(game, mon) do
    road.use(tactics.potionFor(game, mon), position)
  end
  local pep = road.has("MAX_ELIXER") and "MAX_ELIXER" or road.has("ELIXER") and "ELIXER"
  if pep and position == 1 and mon.hp > 0 and tactics.ppLeft(game, mon) < share - 0.1 then road.use(pep, position) end
end

function road.patchUpAll()
  for position in ipairs(game.save.party) do road.patchUp(0.7, position) end
end

-- Walking ----------------------------------------------------------------------------------------------------------------

local function usableMoves()
  local can = {}
  for _, move in ipairs({ "CUT", "SURF" }) do
    can[move] = knower(move) and road.has(game.data.constants.hmBadges[move]) and not game.save.forcedBike
  end
  return can
end

local function take(step, answers, stop)
  if step.needs then
    road.face(step.way)
    road.useMove(step.needs)
  end
  if step.needs ~= "SURF" and not road.stride(step.way) then return end
  if not drive.isFree() then
    road.settle(answers, stop and function() return stop() or drive.isFree() end)
    if not (stop and stop()) then road.patchUp(0.4) end
  end
end

-- Towards a cell that begins a scene, again and again, until that has set the flag.
function road.trigger(id, x, y, flag, ...)
  for _ = 1, MOST_TRIES do
    local losses = road.losses
    local function hasLost() return trained > 1 and road.losses > losses end
    road.travel(function(ground, atX, atY) return ground.id == id and atX == x and atY == y end, flag, { ... },
      function() return (road.flag(flag) or hasLost()) and drive.isFree() end)
    if road.flag(flag) then return end
    if hasLost() then road.train() end
    road.travel(function(ground, atX, atY) return ground.id == id and math.abs(atX - x) + math.abs(atY - y) == 1 end, flag)
  end
  error(flag .. " is never set, with " .. road.team())
end

-- People -----------------------------------------------------------------------------------------------------------------

local function locate(name)
  for id, def in pairs(game.data.maps) do
    for _, things in ipairs({ def.objects, def.signs }) do
      for _, thing in ipairs(things) do
        if thing.name == name or not thing.name and thing.text == name then return id, thing end
      end
    end
  end
  error("there is no " .. name)
end

local function cellOf(id, thing)
  local npc = thing.index and game.overworld.map.id == id and game.overworld:npcByIndex(thing.index)
  if npc then return npc.cellX, npc.cellY, npc end
  return thing.x, thing.y
end

walker.equip(road, {
  find = function(isGoal, refused)
    assert(road.losses <= lossesAllowed, "a fight is lost")
    return ways.find(game, isGoal, usableMoves(), refused)
  end,
  take = take,
  cellOf = cellOf,
})

function road.talk(name, ...)
  makeRoom()
  road.approach(locate(name))
  return road.pressA(...)
end

-- Something without a name, from below.
function road.press(id, x, y, ...)
  road.approach(id, { x = x, y = y }, "up")
  return road.pressA(...)
end

-- Whether a guard turns them back on the way. The place is then left out by who asks for the nearest.
local function isBarred(place, go, ...)
  local isOpen, why = pcall(go, ...)
  if not isOpen and not tostring(why):find("there is no way from") then error(why, 0) end
  barred[place] = not isOpen
  return not isOpen
end

-- In the nearest grass that is worth the while and that nobody keeps them from, until the youngest has grown.
function road.train()
  local function youngest() return game.save.party[fighters()[1]].level end
  local level = youngest()
  local _, id = ways.find(game, function(ground, x, y)
    local wild = (game.data.encounters[ground.id] or {}).grass
    local isWorthIt = wild and not barred[ground.id] and wild.slots[1].level * 1.5 > level and wild.slots[1].level < level + 8
    return isWorthIt and ground:tile(x, y) == game.data.tilesets[game.data.maps[ground.id].tileset].grassTile and ground.id
  end, usableMoves(), avoided)
  if not id then return end
  if isBarred(id, road.go, id) then return road.train() end
  road.stroll(id, function()
    local first = game.save.party[1]
    if first.hp < first.stats.hp / 2 or tactics.ppLeft(game, first) < 0.4 then road.heal() end
    return youngest() > level
  end)
  road.heal()
  road.shop()
end

-- Talks until the flag is set: a lost fight is tried again.
function road.beat(name, flag, ...)
  local losses = road.losses
  for _ = 1, MOST_TRIES do
    if road.flag(flag) then return end
    if trained > 1 and road.losses > losses then road.train() end
    losses = road.losses
    local id, thing = locate(name)
    road.travel(function(ground, x, y) return ground.id == id and ways.facing(ground, x, y, cellOf(id, thing)) end, name)
    road.patchUp(0.8)
    if not road.flag(flag) then road.talk(name, ...) end
  end
  assert(road.flag(flag), ("%s is too strong for %s"):format(name, road.team()))
end

local function roleOf(def, object)
  return (game.data.text_pointers[def.label] or {})[object.text] or {}
end

local function nearest(isWanted, what)
  local wanted = {}
  for id, def in pairs(game.data.maps) do
    for _, object in ipairs(def.objects) do
      if isWanted(roleOf(def, object), object) then wanted[id] = wanted[id] or object end
    end
  end
  for _ = 1, MOST_TRIES do
    local _, object = ways.find(game, function(ground) return wanted[ground.id] end, usableMoves(), avoided)
    if object then return object end
    drive.wait(40) -- someone may be strolling in the way
  end
  error("there is no way to " .. what .. " from " .. drive.where())
end

-- The computer beside the nurse takes whoever neither fights nor opens the road.
local function boxTheWeak()
  local id, kept = game.overworld.map.id, {}
  for _, position in ipairs(fighters()) do kept[position] = true end
  for _, move in ipairs(tactics.neededMoves) do
    local opener = knower(move)
    for position, mon in ipairs(game.save.party) do
      if not knower(move) and tactics.canLearn(game, mon, move) and not kept[opener or 0] then opener = position end
    end
    kept[opener or 1] = true
  end
  for position = #game.save.party, 1, -1 do
    if not kept[position] then
      local mon = game.save.party[position]
      road.approach(id, game.data.field.hiddenExtras.pcTiles[id][1], "up")
      drive.waitUntil(function() return game.stack:top().items end, "the computer's menu", "a")
      menus.choose(game, "KIRVANE BOXES")
      menus.choose(game, "DEPOSIT <KR><VN>")
      if not game.stack:top().items then return road.settle() end -- the box is full
      menus.choose(game, ("%s :L%d"):format(mon.nickname or game.data.kirvane[mon.species].name, mon.level))
      menus.choose(game, "DEPOSIT")
      road.settle()
    end
  end
end

function road.heal()
  local nurse = nearest(function(role, object) return role.nurse and not barred[object.name] end, "a nurse").name
  if isBarred(nurse, road.talk, nurse, true) then return road.heal() end
  if trained > 1 then boxTheWeak() end
  for _, mon in ipairs(game.save.party) do drive.expect(mon.hp, mon.stats.hp, "the HP of " .. mon.species) end
end

-- Every trainer of the map who can be reached, and every ball that lies there.
function road.clear(id)
  road.go(id)
  for _, object in ipairs(game.data.maps[id].objects) do
    local function isDue()
      local header = object.trainerClass and (game.data.trainer_headers[game.data.maps[id].label] or {})[object.index]
      if not ways.isThere(game, id, object) then return false end
      return object.item and #bag() < 17 or header and (header.range or 0) > 0 and not road.flag(header.event)
    end
    local function isBeside(ground, x, y) return ground.id == id and ways.facing(ground, x, y, cellOf(id, object)) end
    for _ = 1, MOST_TRIES do
      local steps = isDue() and ways.find(game, isBeside, usableMoves(), avoided)
      if not steps or #steps > 200 and game.overworld.map.id == id then break end
      road.travel(isBeside, object.name, nil, function() return not isDue() and drive.isFree() end)
      if isDue() then road.talk(object.name) end
      road.patchUp(0.5)
    end
  end
end

-- Steps that the map leaves to the player. The hard way begins with the last.
function road.inAnyOrder(...)
  local steps = { ... }
  for at = 1, #steps do steps[road.isHard and #steps + 1 - at or at]() end
end

-- Up and down this map's grass.
function road.stroll(id, isOver)
  for _ = 1, MOST_STROLLS do
    if isOver() then return end
    local from, grass = drive.where(), game.data.tilesets[game.data.maps[id].tileset].grassTile
    road.travel(function(ground, x, y)
      return ground.id == id and ground:tile(x, y) == grass and ("%s %d %d"):format(id, x, y) ~= from
    end, "the grass")
  end
  error("the grass of " .. id .. " does not have it")
end

-- Until someone in the party can learn the move.
function road.recruit(move, id)
  road.stroll(id, function()
    for _, mon in ipairs(game.save.party) do
      if tactics.canLearn(game, mon, move) then return true end
    end
    if not tactics.ball(game) then road.shop() end
  end)
end

-- For a way that a lost fight undoes: it is begun anew, after a visit to the shop.
function road.persist(play)
  for _ = 1, MOST_TRIES do
    local losses = road.losses
    lossesAllowed = losses
    local finished, why = pcall(play)
    lossesAllowed = math.huge
    if finished then return end
    if losses == road.losses then error(why, 0) end
    road.settle()
    road.shop()
  end
  error("the way is too hard for " .. road.team())
end

-- Shops ------------------------------------------------------------------------------------------------------------------

local function deal(entry, item, count)
  menus.choose(game, entry)
  menus.pickItem(game, item)
  local box = game.stack:top()
  drive.waitUntil(function() return box.qty == math.min(count, box.max) end, "the count", "up")
  drive.press("a")
  answer(game.stack:top(), true)
  drive.waitForScreen("ShopMenu", "b")
end

local POTIONS, CURES = { "FULL_RESTORE", "HYPER_POTION", "SUPER_POTION", "POTION" }, { "FULL_HEAL", "ANTIDOTE" }

-- Of each kind of supplies, the best of which it has a few, and whatever is better.
local function isWorthKeeping(item)
  for _, kind in ipairs({ POTIONS, CURES, tactics.BALLS, { "REVIVE" }, { "MAX_ELIXER" }, { "FRESH_WATER" } }) do
    for _, supply in ipairs(kind) do
      if supply == item then return true end
      if (road.has(supply) or 0) > 1 then break end
    end
  end
  return game.data.items[item].keyItem or game.data.items[item].price == 0
end

-- At the nearest shop, or at this clerk: sells what it will never use, and fills up on the best that it can pay for.
function road.shop(clerk)
  for _, item in ipairs(bag()) do
    if (game.data.items[item].machine or {}).kind == "TM" then road.teach(item) end
    while item == "RARE_CANDY" and road.has(item) do road.use(item, 1) end
  end
  local id, object = locate(clerk or nearest(function(role) return role.mart end, "a shop").name)
  local stock, wishes = {}, {}
  for _, item in ipairs(roleOf(game.data.maps[id], object).mart) do stock[item] = true end
  local function wishFor(count, ...)
    for _, item in ipairs({ ... }) do
      if stock[item] then return table.insert(wishes, { item, count }) end
    end
  end
  if #game.save.party < 6 then wishFor(5, unpack(tactics.BALLS)) end
  wishFor(5, "HYPER_POTION", unpack(POTIONS)) -- heals nearly as much as what costs twice as much
  wishFor(2, unpack(CURES))
  wishFor(4, "MAX_ELIXER")
  wishFor(3, "REVIVE")
  wishFor(15, "HYPER_POTION", unpack(POTIONS))
  road.approach(id, object)
  drive.waitForScreen("ShopMenu", "a")
  for _, item in ipairs(bag()) do
    if not isWorthKeeping(item) then deal("SELL", item, road.has(item)) end
  end
  for _, wish in ipairs(wishes) do
    local item, count = unpack(wish)
    local spare = game.save.money - (game.save.party[1].level > 15 and 1000 or 100) -- for tickets and drinks
    count = math.min(count - (road.has(item) or 0), math.floor(spare / game.data.items[item].price))
    if count > 0 and (road.has(item) or #bag() < 18) then deal("BUY", item, count) end
  end
  road.settle()
end

-- Saves ------------------------------------------------------------------------------------------------------------------

function road.save()
  menus.save(game)
  road.settle({ true })
end

function road.continue()
  drive.softReset()
  menus.continue(game)
  road.settle()
end

-- Saves, switches off and goes on: all must be as it was.
function road.rest()
  local before = drive.where() .. road.team() .. game.save.money
  road.save()
  road.continue()
  drive.expect(drive.where() .. road.team() .. game.save.money, before, "the game after a rest")
  print(("%-20s ¥%-6d %d lost  %s"):format(game.overworld.map.id, game.save.money, road.losses, road.team()))
end

-- What every visitor to a town does first.
function road.arrive(town)
  road.go(town)
  road.heal()
  road.go(town)
  road.rest()
end

-- A made-up game, for a driver that begins in the middle:
-- { at = {map, x, y}, party = {{species, level, move...}...}, items = {id = count}, flags = {...}, money = 9000 }
function road.pretend(made)
  drive.newGame()
  local rows = {}
  for _, member in ipairs(made.party or {}) do rows[#rows + 1] = { "give_kirvane", member[1], member[2], true } end
  for _, flag in ipairs(made.flags or {}) do rows[#rows + 1] = { "set_flag", flag } end
  game.overworld:queueScript(rows)
  road.settle()
  for position, member in ipairs(made.party or {}) do
    for row = 3, #member do game.save.party[position].moves[row - 2] = { id = member[row], pp = game.data.moves[member[row]].pp } end
  end
  for item, count in pairs(made.items or {}) do game.save.inventory[item] = count end
  game.save.money = made.money or game.save.money
  game.overworld:startWarpTo(unpack(made.at))
  road.settle()
end

return road
