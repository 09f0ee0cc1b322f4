-- A mod that begins another game in the midst of a scene, which then has nothing of the old one.
local drive = require("lib.drive")
local mods = require("lib.mods")
local beginner = {}

function beginner.install()
  mods.write("beginner", '"name": "Beginner", "games": ["gen1", "gen2"]', [[
    local mod = ...
    for _, event in ipairs({ "script.ended", "screen.popped", "battle.exp_gained" }) do
      mod.events:on(event, function()
        if mod.game.beginsAt ~= event then return end
        mod.game.beginsAt = nil
        mod.game:startNewGame({ intro = false })
      end)
    end
  ]])
end

-- The scene that leads to the event is set going by `play`, and goes on by presses of A.
function beginner.check(game, event, play)
  game.beginsAt = event
  play()
  drive.waitUntil(function() return not game.beginsAt end, event, "a")
  drive.wait(60)
  assert(drive.isFree() and #game.save.party == 0, drive.screen() .. " follows " .. event)
  drive.expect(game.save.player.money or game.save.money, 3000, "the money after " .. event)
end

return beginner
