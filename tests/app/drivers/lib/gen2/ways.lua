-- Finds the shortest way across a second-generation world, from what the dataset and the save tell. It knows walls, rails,
-- water, ledges, ice and all that pushes, warps, what the field moves open, and who stands where; nothing of scripts.
local search = require("lib.search")
local ways = {}
local keyOf, STEPS = search.keyOf, search.STEPS

-- Collision bytes, as in src/core/gen2/WorldNumbers.h. Four in a row stand for the four directions.
local FLOOR, SOLID, GRASS, LONG_GRASS, ICE, PUSH, WATER, WHIRLPOOL, WATERFALL, CURRENT = 0, 1, 0x10, 0x11, 0x12, 0x14, 0x20, 0x21, 0x22, 0x24
local LEDGE, RAIL, SAPLING, COUNTER, STAIRS, DOOR, CAVE_MOUTH, MAT, PANEL = 0x30, 0x34, 0x40, 0x50, 0x70, 0x71, 0x72, 0x74, 0x7C
local BY_NUMBER = { [0] = "down", "up", "left", "right" }
local OPPOSITE = { down = "up", up = "down", left = "right", right = "left" }
local STROLLERS = { [2] = true, [4] = true, [5] = true, [0x24] = true }
local BIG, ROCK, BACK, LONGEST_RIDE = 0x15, 0x18, 0xFF, 200

local function among(kind, first) return BY_NUMBER[kind - first] end
local function isWater(kind) return kind >= WATER and kind <= CURRENT + 3 end
local function isWarp(kind) return kind >= STAIRS and kind <= PANEL end
local function isLand(kind) return kind == FLOOR or kind >= GRASS and kind <= PUSH + 3 or among(kind, RAIL) or isWarp(kind) end

-- One map, as it is just now. Of another than the loaded one it doesn't know what callbacks would change.
local Ground = {}
Ground.__index = Ground

function ways.isThere(game, object)
  local always = not object.hours or object.hours[1] < 0 and object.hours[2] < 0
  return always and not (object.eventFlag and game.world.events:get(object.eventFlag))
end

local function groundOf(game, id)
  local def, loaded = game.data.gen2Maps[id], game.world.map.id == id
  local ground = setmetatable({
    id = id, def = def, width = def.width * 2, height = def.height * 2, blocks = (loaded and game.world.map or def).blocks,
    collision = game.data.gen2Tilesets[def.tileset].collision, warps = {}, taken = {},
  }, Ground)
  for number, warp in ipairs(def.warps) do ground.warps[keyOf(warp.x, warp.y)] = number end
  local function take(object, x, y)
    local reach = object.movement == BIG and 1 or 0
    for dx = 0, reach do
      for dy = 0, reach do ground.taken[keyOf(x + dx, y + dy)] = object.movement == ROCK and "ROCK_SMASH" or "a miracle" end
    end
  end
  for _, npc in ipairs(loaded and game.world.npcs or {}) do
    if not npc.passable then take(npc.def, npc.cellX, npc.cellY) end
  end
  for _, object in ipairs(loaded and {} or def.objects) do
    if not STROLLERS[object.movement] and ways.isThere(game, object) then take(object, object.x, object.y) end
  end
  return ground
end

function Ground:has(x, y) return x >= 0 and y >= 0 and x < self.width and y < self.height end

function Ground:kind(x, y)
  local block = self:has(x, y) and self.blocks[math.floor(y / 2) * self.def.width + math.floor(x / 2) + 1] or 0
  return block > 0 and self.collision[block + 1][y % 2 * 2 + x % 2 + 1] or SOLID
end

function Ground:isCounter(x, y) return self:kind(x, y) == COUNTER end
function Ground:isGrass(x, y) return self:kind(x, y) == GRASS or self:kind(x, y) == LONG_GRASS end

local Rules = {}
Rules.__index = Rules

function Rules:ground(id)
  if id and not self.grounds[id] and self.game.data.gen2Maps[id] then self.grounds[id] = groundOf(self.game, id) end
  return self.grounds[id]
end

function Rules:beside(at, way)
  local ground, x, y = at.ground, at.x + STEPS[way][1], at.y + STEPS[way][2]
  if not ground:has(x, y) then ground, x, y = search.overTheEdge(self, ground, x, y, way) end
  return { ground = ground, x = x, y = y, kind = ground:kind(x, y), back = at.back }
end

function Rules:through(at)
  local number = at.ground.warps[keyOf(at.x, at.y)]
  local warp = at.ground.def.warps[number]
  local to = warp and (warp.destWarp == BACK and (at.back or {}) or { map = warp.destMap, warp = warp.destWarp })
  local ground = to and self:ground(to.map)
  local there = ground and ground.def.warps[to.warp]
  if not there then return end
  local back = there.destWarp == BACK and { map = at.ground.id, warp = number } or at.back
  return { ground = ground, x = there.x, y = there.y, kind = ground:kind(there.x, there.y), back = back }
end

-- What it takes to go from one cell to the next: false for nothing, else a field move or what nobody has.
local function obstacle(from, to, way)
  if among(from.kind, RAIL) == way or among(to.kind, RAIL) == OPPOSITE[way] then return "a miracle" end
  local taken = to.ground.taken[keyOf(to.x, to.y)]
  if taken or isLand(to.kind) then return taken or false end
  if not isWater(to.kind) then return to.kind == SAPLING and "CUT" or "a miracle" end
  if not isWater(from.kind) then return to.kind ~= WHIRLPOOL and to.kind ~= WATERFALL and "SURF" or "a miracle" end
  if to.kind == WATERFALL and way ~= "down" then return way == "up" and "WATERFALL" or "a miracle" end
  return to.kind == WHIRLPOOL and "WHIRLPOOL"
end

-- Where the ground lets go of one who has come onto a cell: by a step, or without a way out of a warp.
function Rules:ride(at, way)
  local stepped = way ~= nil
  for _ = 1, LONGEST_RIDE do
    local beyond = stepped and isWarp(at.kind) and not among(at.kind, MAT) and self:through(at)
    if beyond then at, way, stepped = beyond, nil, false end
    local down = at.kind == WATERFALL or at.kind == DOOR or at.kind == CAVE_MOUTH
    way = down and "down" or at.kind == ICE and way or among(at.kind, PUSH) or among(at.kind, CURRENT)
    local to = way and self:beside(at, way)
    if not to or obstacle(at, to, way) then return at end
    at, stepped = to, true
  end
end

-- Where one press leads, and the field move that it needs first.
function Rules:step(from, way)
  local to = among(from.kind, MAT) == way and self:through(from)
  if to then return self:ride(to) end
  to = self:beside(from, way)
  local entered = to.ground.id .. " " .. to.x .. " " .. to.y
  if among(to.kind, LEDGE) == way and not isWater(from.kind) then to = self:beside(to, way) end
  local needs = obstacle(from, to, way) or nil
  if self.refused[entered] or needs and not self.can[needs] then return end
  while needs == "WATERFALL" and to.kind == WATERFALL do to = self:beside(to, way) end
  if needs == "CUT" or needs == "WHIRLPOOL" then to.kind = needs == "CUT" and FLOOR or WATER end
  to = self:ride(to, way)
  if to then to.needs, to.entered = needs, entered end
  return to
end

-- The steps {way, needs, entered, map, x, y} to the nearest cell of which `isGoal(ground, x, y)` holds, and what it
-- answered there. `can` is the set of usable field moves, `refused` that of the cells "MAP x y" to keep off.
function ways.find(game, isGoal, can, refused)
  local world = game.world
  local rules = setmetatable({ game = game, grounds = {}, can = can or {}, refused = refused or {} }, Rules)
  local ground, x, y = rules:ground(world.map.id), world.player.cellX, world.player.cellY
  return search.shortest(rules, { ground = ground, x = x, y = y, kind = ground:kind(x, y), back = world.backupWarp }, isGoal)
end

return ways
