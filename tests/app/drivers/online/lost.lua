-- The server breaks off: the player is told so, and can only leave.
local drive = require("lib.drive")
local online = require("lib.online")

return drive.script(function(game)
  online.awaitFailure()
  drive.capture("connection-lost")
  drive.press("down")  -- past the report, where there is an address for one
  drive.press("a")
  for _ = 1, 600 do drive.wait() end
  error("the game goes on")
end)
