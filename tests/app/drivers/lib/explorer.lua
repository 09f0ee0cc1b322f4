-- Starts a new game, visits every map between home and the first city, and goes back to where it began. It knows no route:
-- only the map it stands on. It taps instead of holding, so it plays the same however many steps pass between two looks.
-- Gives the set of the maps it has seen. On each new one it calls `lookAround`, if there is one, with a function that
-- walks up to a person, a sign or a cell {x, y} and faces it, across a counter if need be.
local WAYS = { up = { 0, -1 }, down = { 0, 1 }, left = { -1, 0 }, right = { 1, 0 } }
local SIDES = { north = "up", south = "down", west = "left", east = "right" }
local ERRANDS_DONE = { "EVENT_HAS_PARTNER", "EVENT_LAB_BATTLE_FOUGHT", "EVENT_PARCEL_DELIVERED", "EVENT_HAS_VOSKDEX" }
local TOO_FAR = { WEST_ROAD = true, FERN_ROAD = true, SORVALE_GYM = true, WISKET_SOUND = true }
local TAPS_FOR_A_STEP, TRIES_FOR_AN_EXIT = 6, 40

return function(game, lookAround)
  game:startNewGame({ intro = false })
  local ow = game.overworld
  for _, flag in ipairs(ERRANDS_DONE) do game.save.flags[flag] = true end

  local function tap(button)
    game.input:sourcePress(button, "explorer")
    game.input:sourceRelease(button, "explorer")
    coroutine.yield()
  end

  local function idle()
    return game.stack:top() == ow and not (ow.transitioning or ow.player.moving or ow.emote or ow.runner:isRunning())
      and #ow.scriptMoves + #ow.pendingScripts == 0
  end

  local function settle()
    while not idle() do tap("b") end
  end

  local function where() return ow.map.id .. " " .. ow.player.cellX .. " " .. ow.player.cellY end

  local function step(way)
    local before = where()
    for _ = 1, TAPS_FOR_A_STEP do
      tap(way)
      settle()
      if where() ~= before then return true end
    end
    return false
  end

  -- The ways to the nearest cell that is a goal, around people and other warps.
  local function plan(isGoal)
    local map, seen = ow.map, {}
    local function key(x, y) return x .. " " .. y end
    for _, entity in ipairs(ow.entities) do seen[key(entity.cellX, entity.cellY)] = true end
    local queue = { { x = ow.player.cellX, y = ow.player.cellY } }
    for _, from in ipairs(queue) do
      for _, way in ipairs({ "up", "down", "left", "right" }) do
        local to = { x = from.x + WAYS[way][1], y = from.y + WAYS[way][2], way = way, from = from }
        if isGoal(to) then
          local ways = {}
          repeat
            table.insert(ways, 1, to.way)
            to = to.from
          until not to.way
          return ways
        end
        if not seen[key(to.x, to.y)] and map:isWalkableCell(to.x, to.y) then
          seen[key(to.x, to.y)] = true
          if not (map:warpAtCell(to.x, to.y) and map:isWarpTileCell(to.x, to.y)) then table.insert(queue, to) end
        end
      end
    end
  end

  -- Each has the map it leads to, and tells the last step that takes it.
  local function exitsHere()
    local map, exits = ow.map, {}
    for _, warp in ipairs(map.def.warps) do
      local isMat = not map:isWarpTileCell(warp.x, warp.y)
      table.insert(exits, {
        to = warp.destMap == "LAST_MAP" and ow.lastOutdoor.id or warp.destMap,
        isGoal = function(cell)
          local on = isMat and cell.from or cell
          return on.x == warp.x and on.y == warp.y and isMat ~= ow.map:inBounds(cell.x, cell.y)
        end,
      })
    end
    for _, side in ipairs({ "north", "south", "west", "east" }) do
      if map.def.connections[side] then
        local refused = {}
        table.insert(exits, {
          to = map.def.connections[side].map,
          refused = refused,
          isGoal = function(cell)
            return cell.way == SIDES[side] and not ow.map:inBounds(cell.x, cell.y)
              and not refused[map.id .. " " .. cell.from.x .. " " .. cell.from.y]
          end,
        })
      end
    end
    return exits
  end

  local function take(exit)
    local from = ow.map.id
    for _ = 1, TRIES_FOR_AN_EXIT do
      local ways = plan(exit.isGoal)
      for at, way in ipairs(ways or {}) do
        local moved = step(way)
        if ow.map.id ~= from then return end
        if not moved and at == #ways and exit.refused then exit.refused[where()] = true end
        if not moved then break end
      end
      for _ = 1, ways and 0 or 60 do coroutine.yield() end -- someone stands in the way
    end
    exit.shut = true
  end

  local function approach(thing)
    local function isFaced(cell)
      local x, y, dx, dy = thing.cellX or thing.x, thing.cellY or thing.y, unpack(WAYS[cell.way])
      return cell.x == x and cell.y == y or ow.map:isCounterCell(cell.x, cell.y) and cell.x + dx == x and cell.y + dy == y
    end
    for _ = 1, TRIES_FOR_AN_EXIT do
      local ways = plan(isFaced)
      if ways and #ways == 1 and not thing.moving then
        ow.player.facing = ways[1]
        return true
      end
      for at = 1, ways and #ways - 1 or 0 do
        if not step(ways[at]) then break end
      end
      for _ = 1, (thing.moving or not ways) and 40 or 0 do coroutine.yield() end
    end
    return false
  end

  local exitsOf = {}
  -- The exit of this map that lies on the shortest known way to a wanted one.
  local function exitToward(isWanted)
    if lookAround and not exitsOf[ow.map.id] then lookAround(approach) end
    exitsOf[ow.map.id] = exitsOf[ow.map.id] or exitsHere()
    local queue, seen = { { id = ow.map.id } }, { [ow.map.id] = true }
    for _, reached in ipairs(queue) do
      for _, exit in ipairs(exitsOf[reached.id] or {}) do
        if not exit.shut and not TOO_FAR[exit.to] and not seen[exit.to] then
          if isWanted(exit.to) then return reached.first or exit end
          seen[exit.to] = true
          table.insert(queue, { id = exit.to, first = reached.first or exit })
        end
      end
    end
  end

  local function travel(isWanted)
    for exit in exitToward, isWanted do take(exit) end
  end

  settle()
  local home = ow.map.id
  travel(function(id) return not exitsOf[id] end)
  travel(function(id) return id == home end)
  assert(ow.map.id == home, "no way home from " .. where())
  return exitsOf
end
