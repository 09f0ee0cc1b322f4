-- arguments: --game=belmire --silent
-- A mod begins another game as the credits of this one end, and while somebody offers a trade.
local drive = require("lib.drive")
local mods = require("lib.mods")
local road = require("lib.gen2.road")

local function expectAnother(game, event)
  drive.waitUntil(function() return not game.beginsAt end, event, "a")
  drive.wait(60)
  assert(drive.isFree() and #game.save.party == 0, drive.screen() .. " follows " .. event)
end

return drive.script(function()
  mods.write("again", '"name": "Again", "games": ["gen2"]', [[
    local mod = ...
    for _, event in ipairs({ "script.ended", "screen.popped" }) do
      mod.events:on(event, function()
        if mod.game.beginsAt ~= event then return end
        mod.game.beginsAt = nil
        mod.game:startNewGame({ intro = false })
      end)
    end
  ]])
end, function(game)
  road.begin(game)
  road.pretend({ party = { { "FERNYX", 30 } } })
  assert(game:writeSave())
  game.beginsAt = "script.ended"
  game.world.vm:start({ { op = "halloffame" } })
  expectAnother(game, game.beginsAt)

  road.pretend({ at = { "MERRICK_VOSKCENTER", 5, 5 }, party = { { "FERNYX", 30 } } })
  road.approach("MERRICK_VOSKCENTER", road.object("MERRICK_VOSKCENTER", 3))
  drive.press("a")
  game.beginsAt = "screen.popped"
  expectAnother(game, game.beginsAt)
end)
