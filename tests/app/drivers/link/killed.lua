-- The guest's process ends between the two YES of a trade: after his own when he is LINK_FIRST, or else before it.
local drive = require("lib.drive")
local link = require("lib.link")

return drive.script(function(game)
  link.begin(game, { { link.isHost and "KINDLET" or "RIPPLIN", 12 } })
  local before, screen = link.belongings(), link.meet("trade")
  function game:writeSave()
    drive.expect(link.belongings(), before, "what is saved")
    return true
  end
  link.offer(screen, 1)
  local isFirst = link.side == os.getenv("LINK_FIRST")
  if not isFirst then link.hear("confirmed") end
  if link.isHost or isFirst then drive.press("a") end
  drive.wait(300) -- until it is on its way, and the friend would have traded
  link.tell(isFirst and "confirmed" or "waiting")
  if not link.isHost then return link.die() end
  local said = link.leave(screen)
  assert(said:find("The link was broken.", 1, true), said)
  drive.expect(link.belongings(), before, "the save")
end)
