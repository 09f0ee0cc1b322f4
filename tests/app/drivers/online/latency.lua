-- The player is seen to set out at once, stands a cell further while the server is silent, and goes back when refused.
-- Each tap of B lets the server answer.
local drive = require("lib.drive")
local online = require("lib.online")

return drive.script(function(game)
  online.begin(game, "WISKET_TOWN 9 8")
  local player = game.overworld.player
  local function ahead() return player.py - player.cellY * 16 end

  drive.hold("down")
  drive.wait(3)
  assert(ahead() > 0 and ahead() < 16, "the player waits for the server")
  for _ = 1, 120 do
    drive.wait()
    assert(ahead() <= 16, "the player runs ahead")
  end
  drive.expect(ahead(), 16, "the lead")
  drive.press("b", 2)
  drive.wait(20)
  drive.release("down")
  online.arrive("WISKET_TOWN 9 9")
  online.await(function() return ahead() == 0 end, "the player to arrive")

  drive.hold("up")
  drive.wait(20)
  drive.expect(ahead(), -16, "the lead")
  drive.press("b", 2)
  online.await(function() return ahead() == 0 end, "the player to be back")
  drive.release("up")
  online.walk("down")
end)
