-- The host's mod "harder" changes BUMP: no battle, and a trade only of those who don't know it.
local drive = require("lib.drive")
local link = require("lib.link")
local road = require("lib.road")

return drive.script(function(game)
  link.begin(game, { { "NIBBIN", 5, "BUMP" }, { link.isHost and "KINDLET" or "RIPPLIN", 12, "GROWL" } })
  local screen = link.meet("battle")
  drive.capture("notice")
  drive.expect(table.concat(screen.noticeLines, "|"),
    "Your games differ.|" .. (link.isHost and "You have:" or "HOST has:") .. "| HARDER 1.0.0|Link battle needs|the same mods.")
  link.tell("read by " .. link.side)
  link.hear("read by " .. (link.isHost and "guest" or "host"))
  drive.press("a")
  drive.expect(link.leave(screen), "", "what follows the notice")

  screen = link.meet("trade")
  drive.press("a")
  link.awaitTrade(screen, "picking")
  for _, button in ipairs({ "a", "right", "a", "b" }) do drive.press(button) end
  drive.expect(screen:tradeStage(), "picking", "the trade after a pick of the first")
  link.offer(screen, 2)
  drive.press("a")
  link.leave(screen)
  drive.expect(road.team(), link.isHost and "NIBBIN 5, RIPPLIN 12" or "NIBBIN 5, KINDLET 12", "the party")
end)
