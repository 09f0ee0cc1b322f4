-- arguments: --silent
-- A monster is left at the day care over a walk, a save and a Continue, and comes back grown.
local drive = require("lib.drive")
local road = require("lib.road")

return drive.script(function(game)
  road.begin(game)
  road.pretend({ at = { "DAY_CARE", 2, 6 }, party = { { "KINDLET", 12 }, { "NIBBIN", 2 } }, money = 1000 })
  road.talk("DAY_CARE_KEEPER", true, 2)
  drive.expect(road.team(), "KINDLET 12", "the party")
  for _ = 1, 12 do road.step("left", "right") end
  road.rest()
  assert(road.talk("DAY_CARE_KEEPER", true):find("NIBBIN has shot up"))
  drive.expect(road.team(), "KINDLET 12, NIBBIN 3", "the party")
  drive.expect(game.save.money, 800, "the money")
end)
