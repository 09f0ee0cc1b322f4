-- Two players trade, one monster evolves, and both find their new parties when they continue.
local drive = require("lib.drive")
local link = require("lib.link")
local road = require("lib.road")

local BEFORE = link.isHost and { { "KINDLET", 12 }, { "COBBIN", 14 } } or { { "RIPPLIN", 9 }, { "NIBBIN", 4 } }
local AFTER = link.isHost and "KINDLET 12, RIPPLIN 9" or "COBBARD 14, NIBBIN 4"

return drive.script(function(game)
  link.begin(game, BEFORE)
  local screen = link.meet("trade")
  link.offer(screen, link.isHost and 2 or 1)
  drive.press("a")
  local said = link.leave(screen)
  assert(said:find("Trade completed!", 1, true), said)
  drive.expect(road.team(), AFTER, "the party")
end, function(game)
  link.continue(game)
  drive.expect(road.team(), AFTER, "the saved party")
  local received = game.save.party[link.isHost and 2 or 1]
  assert(received.traded and game.save.voskdex.owned[received.species], "it has not come as a traded one")
end)
