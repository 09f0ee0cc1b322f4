-- Whoever says the last YES to a trade resets the game at that moment, or loads it. Afterwards each monster exists once.
local drive = require("lib.drive")
local link = require("lib.link")
local road = require("lib.road")

local OWN, OTHER = "KINDLET 12", "RIPPLIN 12"
if not link.isHost then OWN, OTHER = OTHER, OWN end

return drive.script(function(game)
  link.begin(game, { { OWN:match("%a+"), 12 } })
  local screen = link.meet("trade")
  link.offer(screen, 1)
  if link.isHost then
    drive.press("a")
    drive.wait(60) -- until it is on its way
    link.tell("confirmed")
    link.leave(screen)
    return link.tell("team", road.team())
  end
  link.hear("confirmed")
  drive.press("a")
  if os.getenv("LINK_LOADS") then
    drive.key("f2")
    drive.waitUntilFree("b")
    assert(game:writeSave(), "it has loaded an older game than the trade has stored")
  else
    drive.softReset()
    drive.expect(drive.screen(), "TitleState")
  end
  link.continue(game)
  drive.expect(road.team(), link.hear("team") == OWN and OTHER or OWN, "the saved party")
end)
