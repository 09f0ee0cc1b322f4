-- The attendant turns away whoever has no monster, and no way out of her screen leaves the game linked.
local drive = require("lib.drive")
local places = require("lib.places")
local road = require("lib.road")

return drive.script(function(game)
  road.begin(game)
  drive.newGame()
  places.meet(game, "SORVALE_VOSKCENTER", "LINKER")
  drive.capture("counter")
  assert(road.pressA():find("Come back with one!", 1, true), "she puts through a player without monsters")

  road.pretend({ at = { "SORVALE_VOSKCENTER", 8, 3, "up" }, party = { { "KINDLET", 5 } } })
  assert(game:writeSave())
  game.speedOverride = 4
  for _, leave in ipairs({ function() drive.press("b") end, function() drive.key("f2") end, drive.softReset }) do
    drive.waitUntilFree()
    drive.waitForScreen("LinkState", "a")
    drive.expect(game:logicSpeed(), 1, "the speed")
    leave()
    assert(drive.screen() ~= "LinkState" and not game.linkSession, "the game is still linked")
  end
end)
