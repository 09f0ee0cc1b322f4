-- arguments: --game=corsel
-- The singer's song sends the follower to sleep. It stays where it lies, until the flute is played beside it.
local drive = require("lib.drive")
local road = require("lib.road")

return drive.script(function(game)
  local function followerAfter(...)
    road.step(...)
    drive.wait(20)
    return game.overworld.follower.cellX .. " " .. game.overworld.follower.cellY
  end

  road.begin(game)
  road.pretend({ at = { "BRACKWELL_VOSKCENTER", 6, 4 }, party = { { "BRAMBLIT", 12 } }, items = { VOSK_FLUTE = 1 },
    flags = { "EVENT_HAS_PARTNER", "EVENT_PARTNER_IS_BRAMBLIT", "EVENT_LAB_BATTLE_FOUGHT" } })
  drive.expect(followerAfter("left", "left"), "5 4", "the follower's place")
  road.face("up")
  road.pressA()
  drive.expect(followerAfter("left", "left"), "5 4", "the sleeper's place")
  road.use("VOSK_FLUTE")
  drive.expect(followerAfter("left", "right", "right", "right"), "5 4", "its place after a tune from afar")

  road.face("right")
  drive.press("a")
  drive.waitUntil(function() return game.overworld.emote end, "the sleeper's answer")
  drive.capture("asleep")
  road.settle()
  road.use("VOSK_FLUTE")
  drive.expect(followerAfter("left", "left"), "3 4", "its place once it is awake")
end)
