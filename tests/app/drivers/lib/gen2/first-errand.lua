-- What every player meets of the cartridge's scripts, in either dialect: a starter and its nickname, the lesson, a trainer
-- who sees the player, a shop, a call, the bank, and the contest with its scenes that warp and walk on.
local drive = require("lib.drive")
local road = require("lib.gen2.road")
local visits = require("lib.gen2.visits")
local expectHeard, screen, presses = visits.expectHeard, visits.screen, visits.presses

local function starter(game)
  road.talk("FERRANDS_LAB", { 7, 3 }, true, true, visits.name(3, "nickname"))
  drive.expect(road.team(), "TARNLET 5")
  drive.expect(game.save.party[1].nickname, "AAA")
  road.go("FERNWICK_TOWN")
  drive.expect(road.has("VOSK_BALL"), 5)
end

local function lesson(game)
  local name = game.save.player.name
  road.go("HERON_WAY")
  local pictured
  function road.screens.Gen2BattleState(battle)
    if battle.phase == "menu" and not pictured then pictured = drive.capture("lesson") or true end
    drive.wait()
  end
  expectHeard(road.talk("HERON_WAY", { 6, 14 }, true), "That one knows me")
  road.screens.Gen2BattleState = nil
  assert(pictured, "the lesson has had no battle")
  drive.expect(game.save.player.name, name)
  drive.expect(road.team() .. " " .. road.has("VOSK_BALL"), "TARNLET 5 5", "what the lesson leaves")
end

local function trainer(game)
  local party = game.save.party
  game.world.vm.giveVoskFn("TARNWARD", 60)
  party[1], party[2] = party[2], party[1]
  drive.goTo("HERON_WAY", 19, 9)
  road.stride("right")
  drive.waitUntil(function() return game.stack:top() end, "the trainer's words")
  drive.wait(60)
  drive.capture("seen")
  local money = game.save.player.money
  expectHeard(road.settle({ true }), "Our eyes met")
  assert(game.save.player.money > money, "the trainer has not paid")
  assert(road.flag("EVENT_BEAT_PIP"), "the trainer is not beaten")
end

-- He rings of himself, and then wants another battle.
local function call(game)
  road.goTo("FERNWICK_TOWN", 10, 8)
  local said = ""
  for _ = 1, 60 do
    drive.passTime({ minutes = 21 })
    road.stride(game.world.player.cellX == 10 and "left" or "right")
    if not drive.isFree() then
      drive.waitUntil(function() return game.stack:top() and game.stack:top().isTextBox end, "the caller's words")
      drive.wait(60)
      drive.capture("call")
      said = road.settle()
      break
    end
  end
  expectHeard(said, "It's PIP!")
  expectHeard(road.talk("HERON_WAY", { 20, 6 }), "Now look!")
  assert(not road.flag("EVENT_PIP_REMATCH"), "the rematch is still to come")
end

local function shop(game)
  drive.goTo("ARDMOOR_MART", 3, 5)
  local money = game.save.player.money
  local potions = road.has("POTION") or 0
  road.approach("ARDMOOR_MART", road.object("ARDMOOR_MART", "SPRITE_CLERK"))
  drive.press("a")
  road.settle({ "BUY" }, function() return game.stack:top() and game.stack:top().shop end)
  drive.press("down")
  drive.waitUntil(function() return game.stack:top().qty end, "the count", "a")
  drive.press("up")
  drive.capture("shop")
  expectHeard(road.pressA(true), "¥320")
  drive.expect(road.has("POTION") - potions, 2)
  drive.expect(money - game.save.player.money, 320)
end

local function bank(game)
  road.setFlag("EVENT_FERRAND_THANKED")
  drive.goTo("PLAYERS_HOUSE_1F", 6, 5)
  road.talk("PLAYERS_HOUSE_1F", "SPRITE_MOTHER", false, true)
  local money = game.save.player.money
  road.talk("PLAYERS_HOUSE_1F", "SPRITE_MOTHER", false, true, visits.row(2), screen("BankOfMom", nil, function()
    presses("left", "up", "up")()
    drive.capture("bank")
    drive.press("a")
  end))
  drive.expect(game.save.mom.savedMoney, 20)
  drive.expect(game.save.player.money, money - 20)
end

local function contest(game)
  drive.goTo("PARK_GATE", 4, 6)
  for _ = 1, 3 do
    if road.talk("PARK_GATE", "SPRITE_OFFICER"):find("On other days") then drive.passTime({ days = 1 }) end
  end
  expectHeard(road.pressA(true), "PARK BALLS")
  drive.expect(drive.where(), "NATIONAL_PARK 12 19")
  drive.expect(#game.save.party, 1)
  road.goTo("NATIONAL_PARK", 12, 15)
  drive.capture("contest")
  road.goTo("NATIONAL_PARK", 12, 19)
  road.step("down")
  drive.expect(drive.where(), "NATIONAL_PARK 12 19", "where one is who has not finished")
  drive.passTime({ minutes = 21 })
  drive.waitUntil(function() return not drive.isFree() end, "the bell")
  expectHeard(road.settle(), "the winner of")
  drive.expect(drive.where(), "PARK_GATE 3 2")
  drive.expect(#game.save.party, 2)
  assert(road.has("BERRY"), "there is no consolation")
  drive.capture("after-the-contest")
end

return function(game)
  road.begin(game)
  road.go("FERRANDS_LAB")
  visits.allowWild(game, false)
  visits.play(game, { starter, lesson, trainer, call, shop, bank, contest })
end
