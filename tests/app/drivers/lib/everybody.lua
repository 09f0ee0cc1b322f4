-- Presses A at everyone and everything on every map, from each free side, and always from the game as it is now. Where
-- there is a question it answers YES once and NO once, and a battle is won once and lost once, without being fought.
-- Each must answer, show lines and no labels, end, and leave the player able to walk on. It cheats, and leaves a game that
-- must not be saved.
local drive = require("lib.drive")
local road = require("lib.road")
local ways = require("lib.ways")

local function copyOf(value)
  if type(value) ~= "table" then return value end
  local copy = {}
  for key, member in pairs(value) do copy[key] = copyOf(member) end
  return copy
end

return function(game)
  local world, kept = game.overworld, copyOf(game.save)
  local agrees, hadAChoice, talks = true, false, 0

  local pushBattle = rawget(world, "pushBattle")
  function world:pushBattle(battle)
    hadAChoice = true
    game.stack:push({ update = function()
      game.stack:pop()
      battle.onFinish(agrees and "win" or "lose")
    end })
  end

  local function hearOut(what)
    local answers = { agrees, agrees, agrees, agrees }
    local said = road.settle(answers, function()
      if drive.screen() == "NamingScreen" then drive.press("start") end
      if drive.screen() == "NamingScreen" or drive.screen() == "PartyMenu" and agrees then drive.press("a") end
      if #(game.stack:top().labels or {}) > 2 then drive.press("b") end -- no question, but a menu to browse
      return drive.isFree()
    end)
    hadAChoice = hadAChoice or #answers < 4
    assert(not said:find("_%u%w+Text") and not said:find("[{}]"), what .. " says: " .. said)
    for _, npc in ipairs(world.npcs) do assert(not npc.frozen, what .. " leaves " .. npc.id .. " standing") end
    return said
  end

  local function isGround(x, y) return world.map:isWalkableCell(x, y) or world.map:isWaterCell(x, y) end

  local function isOpen(x, y)
    local npc = world:npcAtCell(x, y)
    return isGround(x, y) and not (npc and not npc.passable)
  end

  local function canWalkOn()
    local x, y = world.player.cellX, world.player.cellY
    for _, step in pairs(ways.STEPS) do
      if isGround(x, y) and isOpen(x + step[1], y + step[2]) then return true end
    end
  end

  -- The map's own entry scripts run first. False when they take the player elsewhere.
  local function enter(id)
    for key in pairs(game.save) do game.save[key] = key == "options" and game.save.options or nil end
    for key, value in pairs(kept) do game.save[key] = game.save[key] or copyOf(value) end
    local door = game.data.maps[id].warps[1] or { x = 0, y = 0 }
    -- Nobody gets to talk to an unbeaten champion: coming in begins his scene, and that ends in the credits.
    if id == "CHAMPIONS_ROOM" then game.save.flags.EVENT_CHAMPION_BEATEN_THIS_RUN = true end
    world:setMap(id, door.x, door.y, "up")
    if not drive.isFree() then hearOut("the way into " .. id) end
    return world.map.id == id
  end

  local function stand(x, y, way)
    local player = world.player
    player.cellX, player.cellY, player.px, player.py, player.facing = x, y, x * 16, y * 16, way
    player.surfing = not world.map:isWalkableCell(x, y)
  end

  -- Who or what must answer from here, by name. Whether anything else does is found out by trying.
  local function nameAhead(x, y, step)
    local aheadX, aheadY = x + step[1], y + step[2]
    local npc = world:npcAtCell(aheadX, aheadY)
      or world.map:isCounterCell(aheadX, aheadY) and world:npcAtCell(aheadX + step[1], aheadY + step[2])
    if npc then return not npc.passable and npc.def.name end
    for _, hidden in ipairs(game.data.field.hiddenItems[world.map.id] or {}) do
      if hidden.x == aheadX and hidden.y == aheadY then return "the hidden " .. hidden.item end
    end
    return (world.map:signAtCell(aheadX, aheadY) or {}).text
  end

  -- Binoculars show nothing from the side, a find may be gone, and the beaten champion has said it all.
  local function mayBeSilent(name, way)
    return not name or name:find("^TEXT_") and way ~= "up" or name:find("^the hidden") or name == "CHAMPIONS_ROOM_TULM"
  end

  local function try(id, x, y, way)
    local step = ways.STEPS[way]
    local name = nameAhead(x, y, step)
    if not name and isOpen(x + step[1], y + step[2]) then return end
    for _, answer in ipairs({ true, false }) do
      local what = ("%s, facing %s from %s %d %d"):format(name or "something", way, id, x, y)
      agrees, hadAChoice = answer, false
      stand(x, y, way)
      local wasFree = canWalkOn()
      if name then drive.press("a") elseif not world:interact() then return end
      assert(not drive.isFree() or mayBeSilent(name, way), what .. " gives no answer")
      hearOut(what)
      assert(canWalkOn() or not wasFree, what .. " shuts the player in at " .. drive.where())
      local again = hadAChoice
      talks, agrees = talks + 1, true
      enter(id)
      if not again then return end
    end
  end

  local ids = {}
  for id in pairs(game.data.maps) do ids[#ids + 1] = id end
  table.sort(ids)
  for _, id in ipairs(ids) do
    for cell = 0, enter(id) and world.map.widthCells * world.map.heightCells - 1 or -1 do
      local x, y = cell % world.map.widthCells, math.floor(cell / world.map.widthCells)
      for _, way in ipairs(ways.ORDER) do
        if isOpen(x, y) then try(id, x, y, way) end
      end
    end
  end
  world.pushBattle = pushBattle
  print(("%d talks on %d maps"):format(talks, #ids))
end
