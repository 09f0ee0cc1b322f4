-- Makes lib.gen2.road play with some sense: it catches what the road needs, uses potions, changes monsters and learns the
-- better moves. Beside that it gives the errands of a long game: teaching, shopping, flying, saving.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.gen2.road")
local tactics = require("lib.tactics")
local ways = require("lib.gen2.ways")

-- `lostTo` has the classes of `loseOnceTo` that have had their way.
local player = { fights = 0, lostTo = {} }
local game, turns, feared, thrown = nil, setmetatable({}, { __mode = "k" }), {}, {}

local attack = road.takeTurn

-- Even a lost fight teaches something, so after enough tries whoever began weak or unlucky gets through.
local MOST_TRIES, MOST_STROLLS, CAN_LOSE = 100, 3000, 1

local function positionOf(mon)
  for position, member in ipairs(game.save.party) do
    if member == mon then return position end
  end
end

local function pickMember(position) road.pickMember(drive.waitForScreen("Gen2PartyMenu"), position) end

-- Battles ---------------------------------------------------------------------------------------------------------------

-- The first fight with each party of these trainers is thrown.
function player.loseOnceTo(classes) feared = classes end

local function throwIfFeared(screen)
  local battle = screen.battle
  local trainer = battle.trainer or {}
  for _, class in ipairs(feared) do
    if trainer.classId == class and (thrown[trainer.memberId] or battle) == battle then
      -- The loss takes half of it.
      if not thrown[trainer.memberId] and battle.battleType ~= CAN_LOSE then game.save.player.money = game.save.player.money * 2 end
      thrown[trainer.memberId], player.lostTo[class] = battle, true
      road.throwFight(screen)
      return true
    end
  end
end

local function takeTurn(screen)
  if throwIfFeared(screen) then return end
  local battle = screen.battle
  local own, foe = battle.player, battle.enemy
  if not turns[battle] then player.fights = player.fights + 1 end
  turns[battle] = (turns[battle] or 0) + 1
  local row, damage = tactics.bestMove(game, own, foe)
  local _, threat = tactics.bestMove(game, foe, own)
  local potion, amount = tactics.potionFor(game, own)
  local other, prospects = tactics.bestMember(game, foe)
  if os.getenv("SHOW_TURNS") then
    print(("  %s %d (%d/%d, %s %d) against %s %d (%d, %d)"):format(own.species, own.level, own.hp, own.stats.hp,
      own.moves[row].id, damage, foe.species, foe.level, foe.hp, threat))
  end
  if potion and own.hp <= threat * 1.3 and damage < foe.hp and math.min(amount, own.stats.hp - own.hp) > threat * 1.5 then
    road.command(screen, "item")
    road.pickFromPack(potion)
    return pickMember(positionOf(own))
  elseif battle.wild and tactics.ball(game) and turns[battle] < 8 and foe.level < 30 and tactics.wants(game, foe)
    and (damage * 1.5 > foe.hp or foe.hp < foe.stats.hp / 2) then
    road.command(screen, "item")
    return road.pickFromPack(tactics.ball(game))
  elseif battle.wild and damage * 8 < foe.hp and turns[battle] < 12 then
    return road.command(screen, "run")
  elseif other ~= positionOf(own) and prospects > 1.5 and tactics.prospects(game, own, foe) < 0.5 and turns[battle] % 3 == 1 then
    road.command(screen, "party")
    pickMember(other)
    return drive.press("a")
  end
  if battle.wild and turns[battle] < 20 and game.save.player.money < 500 and tactics.knows(foe, "LOOSE_CHANGE")
    and own.hp > own.stats.hp / 2 then
    return attack(screen, tactics.mildMove(game, own, foe)) -- it shall throw some more coins first
  end
  attack(screen)
end

local function forget(list, heard)
  local name, move = nil, nil
  for _, text in ipairs(heard) do name = text:match("make room for (.*)%?$") or name end
  for id, def in pairs(game.data.moves) do
    if type(def) == "table" and def.name == name then move = id end
  end
  local row = tactics.rowToForget(game, list.mon, assert(move, "no move is being learnt"))
  if row then drive.waitUntil(function() return list.index == row end, "a move", "down") end
  drive.press(row and "a" or "b")
end

function player.begin(running)
  game = running
  road.begin(game)
  tactics.neededMoves = { "CUT", "FLASH", "STRENGTH", "FLY", "SURF", "WHIRLPOOL", "WATERFALL" }
  road.takeTurn, road.screens.Gen2MoveDeleter = takeTurn, forget
end

-- The pack and the party ------------------------------------------------------------------------------------------------

local function openFromStart(label)
  drive.waitForScreen("Gen2StartMenu", "start")
  menus.choose(game, label)
end

function player.use(item, ...)
  openFromStart("PACK")
  road.pickFromPack(item)
  return road.settle({ ... })
end

-- In place of what it holds.
function player.give(item, position)
  openFromStart("PACK")
  road.pickFromPack(item, "GIVE")
  road.settle({ position, true })
  drive.expect(game.save.party[position].item, item, "what is held")
end

local function canLearn(move)
  local pupils = {}
  for position, mon in ipairs(game.save.party) do
    if tactics.canLearn(game, mon, move) and (#mon.moves < 4 or tactics.rowToForget(game, mon, move)) then
      pupils[#pupils + 1] = position
    end
  end
  return pupils
end

-- To the nearest shop, and back to a town that only a flight may lead to.
local function restock(id)
  player.shop(true)
  if not road.knower("FLY") or game.data.gen2Maps[id].environment ~= "TOWN" then return end
  road.travel(function(ground) return ground.def.environment == "TOWN" end, "the open air")
  if game.world.map.id ~= id then player.fly(id) end
end

-- Up and down this map's grass, until someone in the party could learn the move.
function player.recruit(move, id)
  for _ = 1, MOST_STROLLS do
    if road.knower(move) or canLearn(move)[1] then return end
    if not tactics.ball(game) then restock(id) end
    if not player.patchUp() then road.heal() end
    local from = drive.where()
    road.travel(function(ground, x, y)
      return ground.id == id and ground:isGrass(x, y) and ("%s %d %d"):format(id, x, y) ~= from
    end, "the grass")
  end
  error(("nothing that can learn %s is caught on %s"):format(move, id))
end

-- A good move goes to the first who can learn it, a mere tool to the last.
function player.teach(item)
  local move = game.data.items[item].teaches
  local pupils = canLearn(move)
  if road.knower(move) or not pupils[1] and not item:find("^HM_") then return end
  assert(pupils[1], ("none of %s can learn %s"):format(road.team(), move))
  player.use(item, pupils[game.data.moves[move].power >= 60 and 1 or #pupils], true)
  assert(road.knower(move) or not item:find("^HM_"), move .. " was not learnt")
end

-- From the party menu. What it asks gets the answers.
function player.useMove(move, ...)
  openFromStart("KIRVANE")
  pickMember(assert(road.knower(move), "nobody knows " .. move))
  menus.pointAt(game.stack:top().submenu, game.data.moves[move].name)
  drive.press("a")
  return road.settle({ ... })
end

-- The map opens at the town where one stands.
function player.fly(town)
  player.useMove("FLY", function(map)
    local rows = {}
    for row, place in ipairs(map.fly) do rows[game.world.landmarks.spawns[place.spawn].map] = row end
    for _ = 1, (assert(rows[town], "one can't fly to " .. town) - rows[game.world.map.id]) % #map.fly do drive.press("right") end
    drive.press("a")
  end)
  drive.expect(game.world.map.id, town, "where the flight ends")
end

-- Tells whether the leader is fit to go on.
function player.patchUp()
  local mon = game.save.party[1]
  if mon.hp == 0 and road.has("REVIVE") then player.use("REVIVE", 1) end
  local isPoisoned = mon.status == "poison" or mon.status == "toxic"
  if mon.hp > 0 and isPoisoned and road.has("ANTIDOTE") then player.use("ANTIDOTE", 1) end
  while mon.hp > 0 and mon.hp < mon.stats.hp * 0.6 and tactics.potionFor(game, mon) do
    player.use(tactics.potionFor(game, mon), 1)
  end
  return mon.hp >= mon.stats.hp * 0.4 and tactics.ppLeft(game, mon) > 0.15
end

-- Errands ---------------------------------------------------------------------------------------------------------------

local function buy(shelf, wishes)
  for _, wish in ipairs(wishes) do
    local row, entry
    for choice = #wish, 2, -1 do
      for position, offered in ipairs(shelf.items) do
        if offered.item == wish[choice] then row, entry = position, offered end
      end
    end
    local count = row and math.min(wish[1] - (road.has(entry.item) or 0), math.floor(game.save.player.money / entry.price)) or 0
    if count > 0 then
      drive.waitUntil(function() return shelf.index == row end, entry.item, (shelf.index or 1) < row and "down" or "up")
      drive.waitUntil(function() return game.stack:top().qty end, "the count", "a")
      drive.waitUntil(function() return game.stack:top().qty == count end, "the count", "up")
      drive.press("a")
      road.settle({ true }, function() return game.stack:top() == shelf end)
    end
  end
end

-- At the nearest shop: of each kind, the best that it has.
function player.shop(needsBalls)
  local id = road.travel(function(ground) return ground.id:find("_MART$") and ground.id end, "a shop")
  road.approach(id, road.object(id, "SPRITE_CLERK"))
  drive.press("a")
  road.settle({ "BUY" }, function() return game.stack:top() and game.stack:top().shop end)
  buy(game.stack:top(), {
    { (needsBalls or #game.save.party < 4) and 4 or 0, "GREAT_BALL", "VOSK_BALL" },
    { 8, "HYPER_POTION", "SUPER_POTION", "POTION" },
    { 2, "ANTIDOTE" },
    { 2, "REVIVE" },
  })
  road.settle()
end

-- Talks to somebody until a flag is set. After a lost fight it shops and comes back.
function player.beat(id, who, flag)
  for _ = 1, MOST_TRIES do
    if not player.patchUp() then road.heal() end
    road.talk(id, who)
    if road.flag(flag) then return end
    player.shop()
  end
  error(("%s is too hard for %s"):format(flag, road.team()))
end

-- To a map, or until a screen opens, from where `prepare` leaves the player. A lost fight begins it all anew.
function player.persist(id, prepare, screen)
  for _ = 1, MOST_TRIES do
    prepare()
    local losses = road.losses
    local function isOver() return drive.screen() == screen or road.losses > losses and drive.isFree() end
    road.travel(function(ground) return ground.id == id end, id, nil, isOver)
    if road.losses == losses then return end
  end
  error(("the way to %s is too hard for %s"):format(id, road.team()))
end

-- Every trainer of the map who can be reached, and every ball that lies there.
function player.clear(id)
  road.go(id)
  for _, object in ipairs(game.data.gen2Maps[id].objects) do
    local function isDue()
      return ways.isThere(game, object) and (object.type == 1 or object.trainer and not game.world.events:get(object.trainer.event))
    end
    if isDue() and road.isWithinReach(id, object) then
      road.talk(id, object.index)
      if not player.patchUp() then
        road.heal()
        road.go(id)
      end
    end
  end
end

function player.report()
  print(("%-7s %-18s ¥%-6d %3d fights, %d lost  %s"):format(game.save.version, game.world.map.id, game.save.player.money, player.fights, road.losses, road.team()))
end

return player
