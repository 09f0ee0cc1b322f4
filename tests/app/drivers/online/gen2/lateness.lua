-- A shop that puts the player off until they give up, and a nurse who heals when she is asked again.
local drive = require("lib.drive")
local online = require("lib.gen2.online")

return drive.script(function(game)
  online.begin(game, "ARDMOOR_MART 3 2")
  online.use(nil)
  online.press("a", "a", "a", "a")
  online.untilTold("Try again?", "shop-puts-off")
  online.press("b")
  online.leave()

  online.arrive("ARDMOOR_VOSKCENTER 3 3")
  online.use(nil)
  online.press("a")
  online.untilTold("Try again?", "nurse-puts-off")
  online.press("a")
  online.untilTold("fully healed.")
  online.leave()
  online.await(function() -- until the server has heard that the counter is left, nobody walks
    drive.press("down", 12)
    return drive.where() ~= "ARDMOOR_VOSKCENTER 3 3"
  end, "a step down")
end)
