-- A game that stands still for some seconds in a crowded place.
local drive = require("lib.drive")
local online = require("lib.online")

return drive.script(function(game)
  online.begin(game, "WISKET_TOWN 12 13")
  online.standStill(5)
  online.walk("down")
end)
