-- The README's pictures, made anew by: tools/drive docs/pictures.lua docs
local battles = require("lib.battles")
local drive = require("lib.drive")

local function twiceTheHandheldsSize(game)
  game.save.options.faithfulRes = 2
  game:applyOptions()
  game:writeOptions()
end

return drive.script(function(game)
  twiceTheHandheldsSize(game)
  drive.waitForScreen("TitleState", "b")
  drive.wait(120)
  drive.capture("title")

  drive.newGame()
  game.overworld:queueScript({ { "give_kirvane", "RIPPLIN", 12, true } })
  drive.waitUntilFree("b")
  drive.goTo("WISKET_TOWN", 5, 6, "down")
  drive.capture("town")
  local plain = game.save.options.colors
  game.save.options.colors = "oxapp"
  game:applyOptions()
  drive.capture("town-advanced")
  game.save.options.colors = plain
  game:applyOptions()

  drive.goTo("CRESS_LANE", 5, 16, "up")
  drive.walk("up")
  local battle = battles.await(game, "a")
  drive.waitUntil(function() return battle.phase == "menu" end, "the first choice", "b")
  drive.capture("battle")
end)
