-- The server takes a champion home, who only reads what it says.
local drive = require("lib.drive")
local menus = require("lib.menus")
local online = require("lib.gen2.online")

return drive.script(function(game)
  online.begin(game, "HALL_OF_FAME 4 4")
  local function isHome() return game.stack:top() and menus.textOf(game.stack:top()):find("Returned safely") end
  online.await(isHome, "home", "b")
  online.hear("home")
  online.walk("down")
end)
