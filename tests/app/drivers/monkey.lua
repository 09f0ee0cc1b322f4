-- arguments: --silent
-- Presses buttons at random behind any door of the world. Whatever it has done, reading on and fighting leads back to a
-- player who stands on ground and can walk. MONKEY_STEPS and MONKEY_SEED make a longer run, or another.
local drive = require("lib.drive")
local road = require("lib.road")

local STEPS, ROUND = tonumber(os.getenv("MONKEY_STEPS")) or 20000, 1000
local WAYS = { up = { 0, -1 }, down = { 0, 1 }, left = { -1, 0 }, right = { 1, 0 } }
local BUTTONS = { "up", "down", "left", "right", "up", "down", "left", "right", "a", "a", "a", "b", "b", "start" }
local LEAD_TO_THE_CREDITS = { DRAYVENS_ROOM = true, CHAMPIONS_ROOM = true, HALL_OF_FAME = true }

local seed = tonumber(os.getenv("MONKEY_SEED")) or 1
local function below(count)
  seed = seed * 16807 % 2147483647
  return seed % count
end

local function mash(game)
  local held = {}
  for _ = 1, ROUND do
    if below(8) == 0 then
      local button = BUTTONS[below(#BUTTONS) + 1]
      -- What lies behind the START menu has tests of its own, and would rebind the buttons or end the game.
      if button ~= "a" or drive.screen() ~= "StartMenu" then
        drive.hold(button)
        held[button] = WAYS[button] and below(60) or below(4)
      end
    end
    drive.wait()
    for button, left in pairs(held) do
      held[button] = left > 0 and left - 1 or nil
      if left == 0 then drive.release(button) end
    end
  end
  drive.release(unpack(BUTTONS))
end

local function carries(world, x, y)
  return world.map:isWalkableCell(x, y) or world.player.surfing and world.map:isWaterCell(x, y)
end

local function standsWell(world) return carries(world, world.player.cellX, world.player.cellY) end

local function hasAWayOn(world)
  for _, way in pairs(WAYS) do
    local x, y = world.player.cellX + way[1], world.player.cellY + way[2]
    local npc = world:npcAtCell(x, y)
    if carries(world, x, y) and (not npc or npc.passable) then return true end
  end
end

local function expectAFreePlayer(world)
  road.settle()
  local x, y = world.player.cellX, world.player.cellY
  assert(standsWell(world), "off the ground at " .. drive.where())
  assert(world.player.px == 16 * x and world.player.py == 16 * y, "between two cells at " .. drive.where())
  for _, npc in ipairs(world.npcs) do
    assert(not npc.frozen and (npc.passable or npc.cellX ~= x or npc.cellY ~= y), npc.id .. " is stuck at " .. drive.where())
  end
  assert(hasAWayOn(world), "trapped at " .. drive.where())
end

return drive.script(function(game)
  local world, doors = game.overworld, {}
  for id, def in pairs(game.data.maps) do
    for index, warp in ipairs(LEAD_TO_THE_CREDITS[id] and {} or def.warps) do
      table.insert(doors, { id = id, index = index, x = warp.x, y = warp.y })
    end
  end
  table.sort(doors, function(a, b) return a.id .. a.index < b.id .. b.index end)
  road.begin(game)
  road.pretend({ at = { "WISKET_TOWN", 5, 6 }, party = { { "KINDLUME", 70 }, { "RIPPLEMERE", 70 } } })
  for _ = 1, STEPS / ROUND do
    local door = doors[below(#doors) + 1]
    world:startWarpTo(door.id, door.x, door.y)
    road.settle()
    if standsWell(world) then -- some doors lie in the water
      mash(game)
      expectAFreePlayer(world)
    end
  end
end)
