-- A shop that answers only when it is asked again, and a nurse who does when the player has left.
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
  reads("Try again?", "shop-unanswered")
  online.press("a")
  reads("Purchase complete.")
  online.leave()

  online.arrive("ARDMOOR_VOSKCENTER 3 3")
  online.use(nil)
  online.press("a")
  reads("Try again?", "nurse-unanswered")
  online.press("b")
  reads("fully healed.", "healed-later", "b")
  online.leave()
  online.walk("down")
end)
