-- arguments: --game=belmire
-- The README's pictures of the second game, made anew by: tools/drive docs/nevra-pictures.lua docs
local drive = require("lib.drive")
local road = require("lib.gen2.road")

return drive.script(function(game)
  road.begin(game)
  road.pretend({ at = { "TUSKWELL_TOWN", 15, 8, "down" }, party = { { "TARNOTTER", 17, "SURF" } }, flags = { "ENGINE_HONEYBADGE" } })
  drive.capture("nevra-town")

  drive.goTo("TUSKWELL_GYM", 5, 2, "up")
  drive.press("a")
  road.settle({}, function() return drive.screen() == "Gen2BattleState" and game.stack:top().phase == "menu" end)
  drive.capture("nevra-battle")
  road.settle()

  drive.passTime({ hours = 10 })
  game.save.repelSteps = 100
  drive.goTo("SALTREACH_LAKE", 18, 9, "left")
  road.goTo("SALTREACH_LAKE", 15, 10)
  drive.capture("nevra-lake")
end)
