-- arguments: --game=orvo
-- A game that is saved on the water goes on there, by its own clock; and the day after, the fruit has grown again.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.gen2.road")

local function pickFruit(game)
  local function held()
    local count = 0
    for _, amount in pairs(game.save.inventory) do count = count + amount end
    return count
  end
  local before = held()
  drive.goTo("ARDMOOR_CITY", 17, 5, "up")
  road.pressA()
  return held() > before
end

local function standing(game)
  local world, all = game.world, {}
  for _, npc in ipairs(world.npcs) do all[#all + 1] = npc.id end
  for map, scene in pairs(world.mapScenes) do all[#all + 1] = map .. "=" .. scene end
  table.sort(all)
  return ("%s %s %s %d %s"):format(drive.where(), world.player.facing, world.playerState, world:hour(), table.concat(all, " "))
end

local function continue(game)
  road.begin(game)
  game:showMainMenu()
  drive.waitUntil(function() return game.world end, "the saved game", "a")
  road.settle()
end

return drive.script(function(game)
  road.begin(game)
  road.pretend({ party = { { "PONDRIL", 40, "SURF" } }, flags = { "ENGINE_HONEYBADGE" } })
  assert(pickFruit(game) and not pickFruit(game), "a tree bears once a day")
  game.save.repelSteps = 100
  game.world.mapScenes.HERON_WAY = 2
  drive.goTo("SALTREACH_LAKE", 17, 24, "up")

  drive.waitForScreen("Gen2StartMenu", "start")
  menus.choose(game, "KIRVANE")
  drive.waitUntil(function() return game.stack:top().submenu and game.stack:top().submenu ~= true end, "its moves", "a")
  drive.press("a")
  road.settle()
  road.goTo("SALTREACH_LAKE", 16, 23)
  drive.expect(game.world.playerState, "surf")
  drive.capture("afloat")

  game.save.asItStood = standing(game)
  drive.waitForScreen("Gen2StartMenu", "start")
  menus.choose(game, "SAVE")
  assert(road.settle({ true }):find("saved"), "the game was not saved")
end, function(game)
  continue(game)
  drive.expect(standing(game), game.save.asItStood, "the world")
  drive.expect(game.save.repelSteps, 99, "what is left of the repel")
  assert(not pickFruit(game), "the fruit is back on the same day")
end, function(game)
  drive.passTime({ days = 1, hours = 9 })
  continue(game)
  drive.expect(game.world:hour(), 19, "the hour")
  drive.capture("evening")
  assert(pickFruit(game), "the fruit is not back")
end)
