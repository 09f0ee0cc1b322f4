-- A game that stands still for some seconds in a crowded place.
local drive = require("lib.drive")
local online = require("lib.gen2.online")

return drive.script(function(game)
  online.begin(game, "FERNWICK_TOWN 12 8")
  online.standStill(5)
  online.walk("right")
end)
