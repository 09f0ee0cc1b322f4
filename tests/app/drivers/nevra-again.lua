-- arguments: --game=belmire --silent
-- A mod begins another game as the credits of this one end, and while somebody offers a trade.
local beginner = require("lib.beginner")
local drive = require("lib.drive")
local road = require("lib.gen2.road")

return drive.script(beginner.install, function(game)
  road.begin(game)
  road.pretend({ party = { { "FERNYX", 30 } } })
  assert(game:writeSave())
  beginner.check(game, "script.ended", function() game.world.vm:start({ { op = "halloffame" } }) end)

  road.pretend({ at = { "MERRICK_VOSKCENTER", 5, 5 }, party = { { "FERNYX", 30 } } })
  road.approach("MERRICK_VOSKCENTER", road.object("MERRICK_VOSKCENTER", 3))
  drive.press("a")
  beginner.check(game, "screen.popped", function() end)
end)
