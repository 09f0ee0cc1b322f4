-- arguments: --game=belmire
-- What another-game.lua shows of the first generation, for all that saves in the second.
local drive = require("lib.drive")
local menus = require("lib.menus")
local replacing = require("lib.replacing")
local road = require("lib.gen2.road")

local function numberOf(game, special)
  for at, name in pairs(game.world.vm.specialOrder) do
    if name == special then return at - 1 end
  end
end

local WAYS = {
  { "save", function(game)
    drive.waitForScreen("Gen2StartMenu", "start")
    menus.choose(game, "SAVE")
    menus.answer(game, true)
  end },
  { "f1", function() drive.key("f1") end },
  { "tower", function(game) game.world.vm:start({ { op = "special", id = numberOf(game, "TryQuickSave") } }) end },
  { "hall-of-fame", function(game) game.world.vm:start({ { op = "halloffame" } }) end, ending = "Gen2TitleState" },
  { "credits", function(game) game.world.vm:start({ { op = "credits" } }) end, ending = "Gen2TitleState" },
}

return drive.script(function(game)
  road.begin(game)
  replacing.check(game, WAYS, function(money)
    road.pretend({ at = { "FERNWICK_TOWN", 13, 6 }, party = { { "FERNYX", 30 } }, money = money })
  end)
end)
