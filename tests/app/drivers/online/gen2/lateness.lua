-- A shop that puts the player off until they give up, and a nurse who heals when she is asked again.
local drive = require("lib.drive")
local online = require("lib.gen2.online")

return drive.script(function(game)
  local function reads(words, picture, button)
    online.await(function()
      local top = game.stack:top()
      return top and top.isTextBox and table.concat(top:visibleText(), " "):find(words, 1, true)
    end, words, button or "a")
    if picture then drive.capture(picture) end
  end

  online.begin(game, "ARDMOOR_MART 3 2")
  online.use(nil)
  online.press("a", "a", "a", "a")
  reads("Try again?", "shop-puts-off")
  online.press("b")
  online.leave()

  online.arrive("ARDMOOR_VOSKCENTER 3 3")
  online.use(nil)
  online.press("a")
  reads("Try again?", "nurse-puts-off")
  online.press("a")
  reads("fully healed.")
  online.leave()
  online.await(function() -- until the server has heard that the counter is left, nobody walks
    drive.press("down", 12)
    return drive.where() ~= "ARDMOOR_VOSKCENTER 3 3"
  end, "a step down")
end)
