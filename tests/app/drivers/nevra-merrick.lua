-- arguments: --game=orvo --silent
-- A day in the big city: each screen that it has is opened by play, and left.
local drive = require("lib.drive")
local road = require("lib.gen2.road")
local visits = require("lib.gen2.visits")
local expectHeard, screen, row, presses = visits.expectHeard, visits.screen, visits.row, visits.presses

local function store(game)
  road.go("MERRICK_DEPT_STORE_1F")
  expectHeard(road.talk("MERRICK_DEPT_STORE_1F", 1, screen("ScriptMenu", "directory", presses("down", "right", "a"))), "Dolls")
  road.go("MERRICK_DEPT_STORE_ELEVATOR")
  visits.passing("ElevatorMenu", "lift", 0, function() return road.press("MERRICK_DEPT_STORE_ELEVATOR", 3, 0, "6F") end)
  road.goTo("MERRICK_DEPT_STORE_ELEVATOR", 1, 3)
  road.step("down")
  drive.expect(drive.where(), "MERRICK_DEPT_STORE_6F 2 1")

  local money = game.save.player.money
  road.press("MERRICK_DEPT_STORE_6F", 6, 1, row(3, "drinks"))
  drive.expect(road.has("LEMONADE"), 1)
  road.talk("MERRICK_DEPT_STORE_4F", 2, row(2, "dolls"))
  assert(road.flag("EVENT_OWNS_DOLL_7"), "the doll is not on its way")
  drive.expect(money - game.save.player.money, 350 + 1200)
  road.talk("MERRICK_DEPT_STORE_3F", 3, true)
  assert(road.has("BICYCLE"), "there is no bicycle")
  for _, clerk in ipairs({ 1, 2 }) do
    visits.passing("MartMenu", "cellar-" .. clerk, 0, function() return road.talk("MERRICK_DEPT_STORE_B1F", clerk) end)
    road.talk("MERRICK_DEPT_STORE_B1F", 3)
  end
  assert(road.has("HEAVY_CRATE") and road.has("LIGHT_CRATE"), "the porter has kept a crate")
end

local function games(game)
  local corner = "MERRICK_GAME_CORNER"
  expectHeard(road.talk(corner, 1), "You'll need a COIN CASE")
  road.talk(corner, 2)
  road.talk(corner, 1, row(2, "coins"))
  drive.expect(game.save.player.coins, 520)
  road.press(corner, 3, 6, screen("SlotMachine", "reels"))
  road.press(corner, 11, 6, screen("CardFlip", "cards"))
  local coins = game.save.player.coins
  road.press(corner, 11, 0, row(1, "prizes"), true, false)
  drive.expect(coins - game.save.player.coins, 150)
  assert(game.save.voskdex.caught.DOELET, "the prize is not in the catalogue")
end

local function radio()
  expectHeard(road.talk("MERRICK_RADIO_TOWER", 1), "LUCKY NUMBER is")
  road.talk("MERRICK_RADIO_TOWER", 2, true, true, false, false)
  assert(road.flag("ENGINE_RADIO_CARD"), "the quiz is not won")
  road.press("MERRICK_RADIO_TOWER_2F", 3, 0, screen("MapRadio", "loudspeaker"))
end

local function salonAndHouse(game)
  local lead = game.save.party[1]
  local happiness, moves = lead.happiness, #lead.moves
  road.talk("MERRICK_SALON", 2, true, 1)
  assert(lead.happiness > happiness, "the cut has not pleased")
  expectHeard(road.talk("MERRICK_SALON", 1), "One cut a day")
  road.talk("MERRICK_SALON", 3, true, 1, screen("PhotoStudio", "portrait"))

  road.talk("MERRICK_HOUSE", 1, true, 1, true, visits.name(2))
  drive.expect(lead.nickname, "GUSTRELAA")
  road.talk("MERRICK_HOUSE", 2, true, 1, row(2, "deleter", "MoveDeleter"), true)
  drive.expect(#lead.moves, moves - 1)
  road.press("MERRICK_HOUSE", 5, 0, function(map)
    assert(map.townMap, "the wall has more than a map")
    return screen("Dozirive", "wall-map")(map)
  end)
end

local function train(game)
  visits.passing("MagnetTrainRide", "ride", 100, function() return road.talk("MERRICK_STATION", 1, true) end)
  drive.expect(drive.where(), "TESSOCH_STATION 7 6")
  drive.capture("far-station")
  expectHeard(road.talk("TESSOCH_STATION", "SPRITE_TOBRIN"), "KIRVANE owned")
  for at = 1, 20 do game.save.voskdex.caught["KIND_" .. at] = true end
  road.talk("TESSOCH_STATION", "SPRITE_SCIENTIST", screen("Diploma", "diploma"))
  road.talk("TESSOCH_STATION", "SPRITE_GENTLEMAN")
  assert(road.flag("ENGINE_FAR_RADIO_CARD"), "the flute is still out of reach")
  road.talk("TESSOCH_STATION", 1, true)
  drive.expect(drive.where(), "MERRICK_STATION 7 6")
end

return drive.script(function(game)
  visits.begin(game, { at = { "MERRICK_GATE", 4, 3 }, party = { { "GUSTREL", 30 } }, money = 30000, flags = { "ENGINE_DOZIRIVE" } })
  road.goTo("MERRICK_CITY", 15, 9)
  drive.capture("merrick")
  visits.play(game, { store, games, radio, salonAndHouse, train })
end)
