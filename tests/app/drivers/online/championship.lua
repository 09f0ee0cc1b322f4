-- The last battle, the hall of fame and the credits; only then does the server take the champion home.
local drive = require("lib.drive")
local online = require("lib.online")

return drive.script(function(game)
  online.begin(game, "CHAMPIONS_ROOM 4 4")
  online.nod()
  online.awaitBattle()
  online.command(1, 2)
  drive.capture("champion")
  local shown, pictures = nil, 0
  online.await(function()
    local top = game.stack:top()
    if top ~= shown and not online.isFree() then
      shown, pictures = top, pictures + 1
      drive.wait(200)
      drive.capture("ceremony-" .. pictures)
    end
    return drive.where() == "WISKET_TOWN 5 6" and online.isFree()
  end, "the way home", "a")
  online.walk("down")
end)
