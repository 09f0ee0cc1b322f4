-- arguments: --game=orvo --silent
-- What cuts across the second generation's story: a roamer, keys that end a battle, a contest that is given up or slept
-- through, calls in both directions, and a finger on the pad.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.gen2.road")
local expectHeard = require("lib.gen2.visits").expectHeard

local PIP = 5 -- among the contacts

local function roamer(game)
  for at, name in pairs(game.world.vm.specialOrder) do
    if name == "InitRoamMons" then game.world.vm:start({ { op = "special", id = at - 1 } }) end
  end
  road.settle()
  drive.goTo("NATIONAL_PARK", 6, 17)
  local slot, grass, fight = game.save.roamers[1], game.data.gen2Encounters.grass, road.takeTurn
  grass.NATIONAL_PARK = { rates = { DAY = 255 }, slots = {} } -- nobody else is met
  function road.takeTurn(screen)
    screen.battle.enemy.hp = 17
    drive.capture("roamer")
    road.command(screen, "fight")
    drive.press("a")
  end
  slot.map = "NATIONAL_PARK"
  for step = 1, 300 do
    if slot.hp ~= 17 then road.goTo("NATIONAL_PARK", 6 + step % 2, 17) end
  end
  road.takeTurn = fight
  drive.expect(slot.hp, 17, "the HP with which it has fled")
end

local function keysInABattle(game)
  drive.key("f1")
  local before = drive.where() .. game.save.player.name
  for _, case in ipairs({ { "startbattle" }, { "startbattle", reset = true }, { "catchtutorial" } }) do
    game.world.vm:start({ { op = "loadwildmon", args = { "NIBBIN", 2 } }, { op = case[1], args = { 3 } } })
    drive.waitForScreen("Gen2BattleState")
    drive.wait(200)
    if case.reset then drive.softReset() end
    drive.key("f2")
    drive.waitUntilFree()
    drive.expect(drive.where() .. game.save.player.name, before)
    assert(not game.autoInput:isActive(), "the lesson's buttons go on")
  end
end

local function enterTheContest()
  for _ = 1, 4 do
    road.talk("PARK_GATE", "SPRITE_OFFICER", true, true)
    if drive.where():find("NATIONAL_PARK") then return end
    drive.passTime({ days = 1 })
    drive.wait(2)
  end
  error("no day has a contest")
end

local function contest(game)
  local team = road.team()
  drive.goTo("PARK_GATE", 4, 6)
  enterTheContest()
  drive.press("start")
  drive.capture("contest")
  menus.choose(game, "RETIRE")
  expectHeard(road.settle({ true }), "the winner of")
  drive.expect(road.team(), team)

  enterTheContest()
  drive.key("f1")
  drive.passTime({ hours = -1 })
  drive.wait(60)
  assert(drive.isFree() and drive.where():find("NATIONAL_PARK"), "a clock that is set back ends the contest")
  drive.passTime({ hours = 2 })
  drive.key("f2")
  expectHeard(road.settle(), "Time is up")
  drive.expect(road.team(), team)
end

local function calls(game)
  game.world.vm.addCellFn(PIP)
  drive.goTo("ARDMOOR_CITY", 5, 12)
  drive.press("start")
  menus.choose(game, "GEAR")
  local card = drive.waitForScreen("Gen2Dozirive")
  for _, button in ipairs({ "right", "a", "a" }) do drive.press(button) end
  drive.waitUntil(function() return game.stack:top() ~= card end, "an answer")
  expectHeard(road.settle({}, function() return game.stack:top() == card and not game.world.vm:running() end), "PIP")
  drive.waitUntilFree("b")

  for step = 1, 40 do
    drive.passTime({ minutes = 21 })
    drive.walk(step % 2 == 1 and "left" or "right")
    if not drive.isFree() then return expectHeard(road.settle(), "RING!") end
  end
  error("nobody rings")
end

local function touch(game)
  local pad = game.touchControls
  pad.active = true -- as on a phone
  assert(pad:ensureImages())
  local start = pad:layout().start
  game:touchpressed("finger", start.cx, start.cy)
  drive.wait(2)
  game:touchreleased("finger", start.cx, start.cy)
  drive.expect(drive.screen(), "Gen2StartMenu")
  game.options.touchControls.skin = "tidepool"
  game:applyOptions()
  drive.capture("skin")
end

return drive.script(function(game)
  road.begin(game)
  road.pretend({ party = { { "FERNYX", 50 }, { "PECKIT", 28 } }, flags = { "ENGINE_DOZIRIVE", "ENGINE_PHONE_CARD" } })
  for _, leg in ipairs({ roamer, keysInABattle, contest, calls, touch }) do leg(game) end
end)
