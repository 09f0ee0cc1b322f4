-- From the league's gate to the credits, and on from there at home.
local boulders = require("lib.boulders")
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.road")

local MOST_RUNS = 8

local function climb()
  boulders.avoidHoles()
  road.go("BADGE_ROAD")
  boulders.push("VICTORY_ROAD_1F", 10, 14, "right", 6)
  boulders.push("VICTORY_ROAD_1F", 17, 15, "up", 1)
  road.clear("VICTORY_ROAD_1F")
  boulders.push("VICTORY_ROAD_2F", 5, 12, "left", 3)
  boulders.push("VICTORY_ROAD_2F", 1, 11, "down", 4)
  boulders.push("VICTORY_ROAD_3F", 8, 3, "left", 4)
  boulders.push("VICTORY_ROAD_3F", 3, 2, "down", 2)
  road.clear("VICTORY_ROAD_3F")
  boulders.push("VICTORY_ROAD_3F", 19, 15, "right", 3)
  road.step("right")
  boulders.push("VICTORY_ROAD_2F", 11, 16, "left", 1)
end

-- False after a loss, which ends in the lobby.
local function run()
  local losses = road.losses
  local function isOver() return road.losses > losses and drive.isFree() or drive.screen() == "HallOfFame" end
  for _, member in ipairs({ "ISMELDES_ROOM_ISMELDE", "BRUGORS_ROOM_BRUGOR", "OMBRINES_ROOM_OMBRINE" }) do
    road.talk(member)
    if isOver() then return false end
    road.patchUpAll()
  end
  road.go("DRAYVENS_ROOM")
  road.goTo("DRAYVENS_ROOM", 6, 3)
  road.step("up")
  if isOver() then return false end
  road.patchUpAll()
  road.travel(function(ground) return ground.id == "CHAMPIONS_ROOM" end, "the champion", nil, isOver)
  return road.losses == losses
end

return function(game)
  climb()
  road.arrive("VALDRA_PLATEAU")
  for attempt = 1, MOST_RUNS + 1 do
    assert(attempt <= MOST_RUNS, "the league is too strong for " .. road.team())
    road.shop()
    if run() then break end
  end
  drive.waitForScreen("Credits", "a")
  drive.waitForScreen(game.data.field.boot.screens.splash, "a")
  menus.continue(game)
  road.settle()
  drive.expect(drive.where(), "WISKET_TOWN 5 6", "the champion's place")
  assert(road.flag("EVENT_CHAMPION_TULM_BEATEN"), "the champion is not known as one")
end
