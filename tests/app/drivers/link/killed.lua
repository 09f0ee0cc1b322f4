-- The guest's process ends while the host waits for the last word of a trade.
local drive = require("lib.drive")
local link = require("lib.link")

return drive.script(function(game)
  link.begin(game, { { link.isHost and "KINDLET" or "RIPPLIN", 12 } })
  local before, screen = link.belongings(), link.meet("trade")
  function game:writeSave() error("half a trade is saved") end
  link.offer(screen, 1)
  if not link.isHost then return link.hear("confirmed") and link.die() end
  drive.press("a")
  link.tell("confirmed")
  local said = link.leave(screen)
  assert(said:find("The link was broken.", 1, true), said)
  drive.expect(link.belongings(), before, "the save")
end)
