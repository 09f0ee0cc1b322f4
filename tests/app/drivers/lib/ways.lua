-- Finds the shortest way across the whole world, from what the dataset and the save tell. It knows walls, water, ledges,
-- saplings, arrows, doors and who stands where, and nothing of scripts.
local search = require("lib.search")
local ways = { STEPS = search.STEPS, ORDER = search.ORDER, facing = search.facing }
local keyOf = search.keyOf

local function setOf(list)
  local set = {}
  for _, value in ipairs(list or {}) do set[value] = true end
  return set
end

-- One map, as it is just now.
local Ground = {}
Ground.__index = Ground

local function groundOf(game, id)
  local def, field = game.data.maps[id], game.data.field
  local tileset = game.data.tilesets[def.tileset]
  local ground = setmetatable({
    id = id, def = def, width = def.width * 2, height = def.height * 2, blocks = tileset.blocks,
    floor = setOf(tileset.walkable), counter = setOf(tileset.counterTiles), doors = setOf(tileset.warpTiles),
    water = setOf(field.waterTiles[def.tileset]), trees = field.trees[def.tileset] or {},
    outdoors = setOf(field.outsideTilesets)[def.tileset], ledge = {}, warps = {}, arrows = {}, taken = {},
  }, Ground)
  for _, ledge in ipairs(field.ledges) do
    if ledge.tileset == def.tileset then ground.ledge[ledge.ledgeTile] = true end
  end
  for _, warp in ipairs(def.warps) do ground.warps[keyOf(warp.x, warp.y)] = warp end
  for _, arrow in ipairs((field.spinners or {})[id] or {}) do ground.arrows[keyOf(arrow.x, arrow.y)] = arrow end
  if id == game.overworld.map.id then
    for _, npc in ipairs(game.overworld.npcs) do
      if npc.def and not npc.passable then ground.taken[keyOf(npc.cellX, npc.cellY)] = true end
    end
  else
    for _, object in ipairs(def.objects) do
      if object.movement == "STAY" and ways.isThere(game, id, object) then ground.taken[keyOf(object.x, object.y)] = true end
    end
  end
  return ground
end

function ways.isThere(game, mapId, object)
  local toggle = ((game.save.objectToggles or {})[mapId] or {})[object.name]
  if (game.save.itemsTaken or {})[mapId .. "_obj_" .. object.index] then return false end
  return toggle or toggle == nil and not object.hidden
end

function Ground:has(x, y) return x >= 0 and y >= 0 and x < self.width and y < self.height end
function Ground:block(x, y) return self.def.blocks[math.floor(y / 2) * self.def.width + math.floor(x / 2) + 1] end

function Ground:tile(x, y)
  return self:has(x, y) and self.blocks[self:block(x, y) + 1][(y % 2 * 2 + 1) * 4 + x % 2 * 2 + 1]
end

function Ground:isCounter(x, y) return self.counter[self:tile(x, y)] end

function Ground:hasTree(x, y)
  for _, tree in ipairs(self:has(x, y) and self.trees or {}) do
    if tree.block == self:block(x, y) and tree.x == x % 2 and tree.y == y % 2 then return true end
  end
end

local Search = {}
Search.__index = Search

function Search:ground(id)
  if not self.grounds[id] and self.game.data.maps[id] then self.grounds[id] = groundOf(self.game, id) end
  return self.grounds[id]
end

function Search:through(warp, from)
  local street = from.ground.outdoors and from.ground.id or from.street
  local ground = self:ground(warp.destMap == "LAST_MAP" and street or warp.destMap)
  local there = ground and ground.def.warps[warp.destWarp]
  return there and { ground = ground, x = there.x, y = there.y, street = street }
end

local function ride(ground, x, y)
  local ridden = {}
  while ground.arrows[keyOf(x, y)] and not ridden[keyOf(x, y)] do
    ridden[keyOf(x, y)] = true
    for _, move in ipairs(ground.arrows[keyOf(x, y)].moves) do
      x, y = x + ways.STEPS[move.dir][1] * (move.cells or 1), y + ways.STEPS[move.dir][2] * (move.cells or 1)
    end
  end
  return x, y
end

-- Where one press leads, and the field move that it needs first.
function Search:step(from, way)
  local ground, dx, dy = from.ground, unpack(ways.STEPS[way])
  local x, y, needs = from.x + dx, from.y + dy, nil
  if not ground:has(x, y) then
    local mat = not ground.doors[ground:tile(from.x, from.y)] and ground.warps[keyOf(from.x, from.y)]
    if mat then return self:through(mat, from) end
    ground, x, y = search.overTheEdge(self, ground, x, y, way)
  end
  if way == "down" and ground.ledge[ground:tile(x, y)] then y = y + 1 end
  local tile = ground:tile(x, y)
  if not tile or ground.taken[keyOf(x, y)] or self.refused[ground.id .. " " .. x .. " " .. y] then return end
  if ground.water[tile] then
    needs = not from.ground.water[from.ground:tile(from.x, from.y)] and "SURF" or nil
  elseif not ground.floor[tile] then
    needs = ground:hasTree(x, y) and "CUT" or "a miracle"
  end
  if needs and not self.can[needs] then return end
  local to = { ground = ground, street = from.street }
  to.x, to.y = ride(ground, x, y)
  local door = ground.doors[tile] and ground.warps[keyOf(x, y)]
  if door then to = self:through(door, to) end
  if to then to.needs, to.entered = needs, ground.id .. " " .. x .. " " .. y end
  return to
end

-- The steps {way, needs, entered, map, x, y} to the nearest cell of which `isGoal(ground, x, y)` holds, and what it
-- answered there. `can` is the set of usable field moves, `refused` that of the cells "MAP x y" to keep off.
function ways.find(game, isGoal, can, refused)
  local world = game.overworld
  local rules = setmetatable({ game = game, grounds = {}, can = can or {}, refused = refused or {} }, Search)
  local start = { ground = rules:ground(world.map.id), x = world.player.cellX, y = world.player.cellY,
    street = (world.lastOutdoor or {}).id }
  return search.shortest(rules, start, isGoal)
end

return ways
