-- arguments: --game=orvo
-- The second generation's first morning by the buttons: down the stairs, a starter, over the seam and to be healed.
local drive = require("lib.drive")
local road = require("lib.gen2.road")

local function expectHeard(said, words) assert(said:find(words, 1, true), ("%q is not among: %s"):format(words, said)) end

return drive.script(function(game)
  road.begin(game)
  drive.capture("bedroom")
  road.go("PLAYERS_HOUSE_1F", "FERNWICK_TOWN")
  expectHeard(road.press("FERNWICK_TOWN", 15, 10), "FERNWICK TOWN")
  road.goTo("FERNWICK_TOWN", 16, 8)
  road.step("right")
  drive.expect(drive.where(), "FERNWICK_TOWN 16 8", "where one without a monster stays")

  road.go("FERRANDS_LAB")
  road.approach("FERRANDS_LAB", road.object("FERRANDS_LAB", { 6, 3 }))
  drive.waitUntil(function() return game.stack:top() and game.stack:top().species end, "the picture", "a")
  drive.capture("starter")
  road.settle({ true, false })
  drive.expect(road.team(), "EMBLAMB 5")

  game.save.repelSteps = 1000
  road.setFlag("EVENT_SAW_LESSON")
  road.go("HERON_WAY")
  drive.capture("heron-way")
  game.save.party[1].hp = 1
  drive.goTo("ARDMOOR_VOSKCENTER", 3, 5)
  road.heal()
  assert(game.save.party[1].hp > 1, "the nurse has not healed")
  road.go("ARDMOOR_CITY")
  drive.capture("ardmoor")
end)
