-- paces: normal, repeated, forwarded
-- With nothing but the buttons: a new game, a save, a soft reset that gives up what came after it, and the next run.
local drive = require("lib.drive")
local menus = require("lib.menus")

local function continue(game)
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(drive.where(), "OXAS_ATTIC 4 6")
end

return drive.script(function(game)
  game.save.options.textSpeed = 1
  drive.shrinkWindow()
  drive.expect(drive.screen(), "IntroMovie")
  menus.title(game)
  menus.choose(game, "NEW GAME")
  for _ = 1, 2 do
    drive.waitUntil(function() return game.stack:top().items end, "the names", "b")
    drive.press("down")
    drive.press("a")
  end
  drive.waitUntilFree("b")
  drive.walk("right")
  menus.save(game)
  drive.waitUntilFree("b")

  drive.walk("up")
  drive.softReset()
  drive.expect(drive.screen(), "TitleState")
  drive.expect(#game.stack.states, 1, "the number of screens")
  drive.key("f1") -- what was given up stays given up
  continue(game)
end, continue)
