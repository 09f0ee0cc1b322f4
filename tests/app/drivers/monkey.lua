-- Presses buttons at random in the first towns. Whatever it has done, B leads back to a player who stands on
-- ground and can walk. MONKEY_STEPS and MONKEY_SEED make a longer run, or another.
local drive = require("lib.drive")

local STEPS, ROUND = tonumber(os.getenv("MONKEY_STEPS")) or 20000, 1000
local WAYS = { up = { 0, -1 }, down = { 0, 1 }, left = { -1, 0 }, right = { 1, 0 } }
local BUTTONS = { "up", "down", "left", "right", "up", "down", "left", "right", "a", "a", "a", "b", "b", "start" }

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

local function expectAFreePlayer(world)
  drive.waitUntilFree("b")
  local x, y, exits = world.player.cellX, world.player.cellY, 0
  assert(world.map:isWalkableCell(x, y), "off the ground at " .. drive.where())
  assert(world.player.px == 16 * x and world.player.py == 16 * y, "between two cells at " .. drive.where())
  for _, npc in ipairs(world.npcs) do
    assert(not npc.frozen and (npc.cellX ~= x or npc.cellY ~= y), npc.id .. " is stuck at " .. drive.where())
  end
  for _, way in pairs(WAYS) do
    local nextX, nextY = x + way[1], y + way[2]
    if world.map:isWalkableCell(nextX, nextY) and not world:npcAtCell(nextX, nextY) then exits = exits + 1 end
  end
  assert(exits > 0, "trapped at " .. drive.where())
end

return drive.script(function(game)
  local world, doors = game.overworld, {}
  for _, id in ipairs({ "WISKET_TOWN", "OXAS_HOUSE", "TULMS_HOUSE", "TOBRINS_LAB", "SORVALE_VOSKCENTER", "SORVALE_MART",
    "SORVALE_SCHOOL", "BRACKWELL_CITY", "BRACKWELL_GYM", "BRACKWELL_MUSEUM", "DRIP_HOLLOW" }) do
    for index, warp in ipairs(game.data.maps[id].warps) do table.insert(doors, { id = id, index = index, x = warp.x, y = warp.y }) end
  end
  table.sort(doors, function(a, b) return a.id .. a.index < b.id .. b.index end)
  drive.newGame()
  for _ = 1, STEPS / ROUND do
    -- By itself it would hardly leave the house.
    if below(2) == 0 then
      local door = doors[below(#doors) + 1]
      world:startWarpTo(door.id, door.x, door.y)
    end
    mash(game)
    expectAFreePlayer(world)
  end
end)
