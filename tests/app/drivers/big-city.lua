-- arguments: --game=corsel
-- A ride in the store's lift with the follower, the mansion's roof house, and the diploma with its print.
local drive = require("lib.drive")
local road = require("lib.road")

return drive.script(function(game)
  road.begin(game)
  road.pretend({ at = { "TESSOCH_CITY", 6, 9 }, party = { { "BRAMBLIT", 25 } },
    flags = { "EVENT_HAS_PARTNER", "EVENT_PARTNER_IS_BRAMBLIT", "EVENT_LAB_BATTLE_FOUGHT" } })
  road.talk("TEXT_STORE_ELEVATOR_PANEL", "5F")
  road.step("down", "left", "down", "down")
  drive.expect(drive.where(), "TESSOCH_STORE_5F 1 1", "the end of the ride")

  road.talk("ROOF_HOUSE_NUBBET")
  drive.expect(road.team(), "BRAMBLIT 25, NUBBET 25", "the party with the gift")
  assert(road.press("TESSOCH_ROOF_HOUSE", 3, 0, "TRADES", "STOP READING"):find("exciting"), "the board is not read")

  for kind = 1, 150 do game.save.voskdex.owned["KIND" .. kind] = true end
  road.approach("TESSOCH_MANSION_3F", { x = 1, y = 4 })
  drive.waitForScreen("Diploma", "a")
  drive.capture("diploma")
  assert(road.settle():find("print it"), "the designer does not send the player on")
  assert(road.talk("MANSION_ARTIST", true):find("prints/"), "the diploma is not printed")
end)
