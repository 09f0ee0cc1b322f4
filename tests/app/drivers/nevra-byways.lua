-- arguments: --game=orvo --silent
-- The side places along the road: ruins, Tuskwell's houses, the day care, and what lies on the way to the city.
local drive = require("lib.drive")
local road = require("lib.gen2.road")
local visits = require("lib.gen2.visits")
local expectHeard, screen, row, presses = visits.expectHeard, visits.screen, visits.row, visits.presses

local function last(game) return game.save.party[#game.save.party] end

local function nextDay()
  drive.passTime({ days = 1 })
  drive.wait(2)
end

local function ruins(game)
  drive.goTo("ALDER_WAY", 2, 8)
  road.go("GLYPHID_RUINS")
  road.press("GLYPHID_RUINS", 1, 1, screen("GlyphidPuzzle"))
  assert(not road.flag("ENGINE_FIRST_LETTERS"), "giving up has solved it")
  expectHeard(road.press("GLYPHID_RUINS", 1, 1, screen("GlyphidPuzzle", "puzzle", visits.solvePuzzle)), "coughs under the floor")
  drive.capture("ruins")
  game.world.vm.giveVoskFn("GLYPHID", 5)
  road.talk("GLYPHID_RUINS", 1)
  assert(road.flag("ENGINE_GLYPHID_DEX"), "the catalogue has no page for letters")
  road.talk("GLYPHID_RUINS", 2, screen("GlyphidPrinter", "stamps"))
  table.remove(game.save.party)
end

local function tuskwell(game)
  drive.goTo("TUSKWELL_TOWN", 23, 7)
  road.talk("PEMMICKS_HOUSE", 2)
  road.talk("PEMMICKS_HOUSE", 1, row(1, "nuttels"))
  road.talk("TUSKWELL_HOUSE", 1, true)
  drive.expect(last(game).nickname, "PEBBS")
  nextDay()
  expectHeard(road.talk("TUSKWELL_HOUSE", 1, true, #game.save.party), "smells of distance")
  road.talk("TUSKWELL_HOUSE", 2, true)
  drive.expect(last(game).item, "FERN_MAIL")
  road.talk("PEMMICKS_HOUSE", 1)
  drive.expect(road.has("FRIEND_BALL"), 1)
end

local function dayCare(game)
  road.talk("DAY_CARE", 1, true, 2)
  road.talk("DAY_CARE", 2, true, 2)
  drive.expect(road.team(), "TARNWARD 100, BUBBIT 10, PECKIT 10")
  expectHeard(road.talk("PARK_WAY", 2), "MIMZEL")
  drive.capture("yard")
  for _ = 1, 100 do
    if road.flag("ENGINE_DAY_CARE_MAN_HAS_EGG") then break end
    game.save.dayCare.stepsToEgg = 1
    road.goTo("PARK_WAY", game.world.player.cellX == 10 and 11 or 10, 10)
  end
  expectHeard(road.talk("DAY_CARE", 2), "out by the fence")
  road.talk("PARK_WAY", 1, true)
  assert(last(game).isEgg, "there is no egg")
  last(game).eggSteps, game.save.stepCount = 1, 126
  visits.passing("EggHatchAnim", "hatching", 200, function() road.goTo("PARK_WAY", 10, 12) end)
  drive.expect(last(game).species .. tostring(not last(game).isEgg), "NIBBINtrue")
end

local function oddTreeAndLetter(game)
  expectHeard(road.talk("PARK_WAY", { 15, 12 }), "very still")
  road.talk("PARK_WAY", { 12, 14 })
  road.approach("PARK_WAY", road.object("PARK_WAY", { 15, 12 }))
  game:openStartMenuItem("pack")
  road.pickFromPack("WATERING_BOTTLE")
  expectHeard(road.settle({ true }), "sneezed")
  assert(road.flag("EVENT_ODD_TREE_GONE"), "the tree is still there")
  expectHeard(road.talk("MERRICK_GATE", 1, true, 1), "has no letter")
  road.talk("MERRICK_GATE", 1, true, 3)
  drive.expect(road.team(), "TARNWARD 100, BUBBIT 10, NIBBIN 5")
  visits.passing("TradeAnim", "trade", 200, function() return road.talk("MERRICK_VOSKCENTER", 3, true, 2) end)
  drive.expect(last(game).nickname, "BURR")
end

local function sleeper(game)
  road.goTo("PARK_WAY", 34, 10)
  road.face("up")
  drive.capture("sleeper")
  expectHeard(road.pressA(), "snoring")
  game:openStartMenuItem("dozirive")
  screen("Dozirive", nil, function()
    presses("right", "up", "up", "up")()
    drive.capture("flute-hour")
    drive.press("b")
  end)(drive.waitForScreen("Gen2Dozirive"))
  road.settle()
  expectHeard(road.pressA(), "woke up")
  road.talk("PARK_WAY", { 34, 4 })
  assert(road.has("EXP_SHARE"), "what lay behind him is not in the pack")
end

-- Catches until there are two to choose between, and then gives up at the gate.
local function park(game)
  drive.goTo("PARK_GATE", 4, 6)
  for _ = 1, 3 do
    if road.talk("PARK_GATE", "SPRITE_OFFICER"):find("On other days") then nextDay() end
  end
  local fight, members = road.takeTurn, #game.save.party
  road.pressA(true)
  function road.takeTurn(battle)
    battle.battle.enemy.hp, game.save.bugContest.balls = 1, 20
    road.command(battle, "item")
  end
  visits.allowWild(game, true)
  visits.passing("ContestMenu", "two-catches", 30, function()
    for step = 1, 2000 do
      if road.screens.Gen2ContestMenu then road.goTo("NATIONAL_PARK", 6 + step % 2, 17) end
    end
  end)
  road.takeTurn = fight
  visits.allowWild(game, false)
  road.goTo("NATIONAL_PARK", 12, 19)
  road.stride("down")
  expectHeard(road.settle({ true }), "the winner of")
  drive.expect(#game.save.party, members + 1, "the party with the catch")
end

local function guru(game)
  drive.goTo("SALTREACH_LAKE", 23, 30)
  game.world.vm.giveVoskFn("FINNOCK", 10)
  expectHeard(road.talk("FISH_GURUS_HOUSE", 1, #game.save.party), "A record!")
  local record = game.save.fennockRecord
  expectHeard(road.press("FISH_GURUS_HOUSE", 5, 0), ("%d'%d"):format(record.feet, record.inches))
  road.approach("FISH_GURUS_HOUSE", { x = 5, y = 0 }, "up")
  drive.press("a")
  drive.capture("record")
  road.settle()
end

return drive.script(function(game)
  visits.begin(game, {
    party = { { "TARNWARD", 100 }, { "MIMZEL", 10 }, { "NIBBIN", 10 }, { "BUBBIT", 10 } },
    flags = { "ENGINE_DOZIRIVE", "ENGINE_RADIO_CARD", "ENGINE_FAR_RADIO_CARD", "EVENT_BEAT_HOB", "EVENT_BEAT_COLM" },
  })
  visits.play(game, { ruins, tuskwell, dayCare, oddTreeAndLetter, sleeper, park, guru })
end)
