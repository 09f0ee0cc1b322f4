-- From the league's gate to the credits, and on from there at home.
local boulders = require("lib.boulders")
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.road")

local function climb()
  boulders.avoidHoles()
  road.clear("BADGE_ROAD")
  boulders.push("VICTORY_ROAD_1F", "EVENT_VICTORY_ROAD_1F_SWITCH", { 10, 14, "right", 6 }, { 17, 15, "up", 1 })
  road.clear("VICTORY_ROAD_1F")
  boulders.push("VICTORY_ROAD_2F", "EVENT_VICTORY_ROAD_2F_SWITCH_1", { 5, 12, "left", 3 }, { 1, 11, "down", 4 })
  road.patchUpAll()
  boulders.push("VICTORY_ROAD_3F", "EVENT_VICTORY_ROAD_3F_SWITCH", { 8, 3, "left", 4 }, { 3, 2, "down", 2 })
  boulders.push("VICTORY_ROAD_3F", "EVENT_VICTORY_ROAD_BOULDER_FELL", { 19, 15, "right", 3 })
  road.step("right", "right")
  boulders.push("VICTORY_ROAD_2F", "EVENT_VICTORY_ROAD_2F_SWITCH_2", { 11, 16, "left", 1 })
  road.go("VALDRA_PLATEAU")
end

local function fightTheFive()
  local losses = road.losses
  for _, member in ipairs({ "ISMELDES_ROOM_ISMELDE", "BRUGORS_ROOM_BRUGOR", "OMBRINES_ROOM_OMBRINE" }) do
    road.talk(member)
    road.patchUpAll()
  end
  road.go("DRAYVENS_ROOM") -- only then is its door as this run finds it
  road.goTo("DRAYVENS_ROOM", 6, 3)
  road.step("up")
  road.patchUpAll()
  road.travel(function(ground) return ground.id == "CHAMPIONS_ROOM" end, "the champion", nil,
    function() return road.losses > losses or drive.screen() == "HallOfFame" end)
  assert(road.losses == losses, "the run is lost")
end

return function(game)
  road.trigger("WEST_ROAD", 29, 5, "EVENT_WEST_ROAD_LATE_DUEL_WON")
  road.heal()
  road.persist(climb)
  road.arrive("VALDRA_PLATEAU")
  road.shop()
  road.persist(fightTheFive)
  drive.waitForScreen("Credits", "a")
  drive.waitForScreen("IntroMovie", "a")
  menus.continue(game)
  road.settle()
  drive.expect(drive.where(), "WISKET_TOWN 5 6", "the champion's place")
  assert(road.flag("EVENT_CHAMPION_TULM_BEATEN"), "the champion is not known as one")
  for _, place in ipairs({ "CORRIE", "HIDEOUT", "TOWER", "STELLICO" }) do
    drive.expect(road.flag("EVENT_" .. place .. "_DUO_BEATEN") or false, game.save.version == "corsel", "the duo at " .. place)
  end
end
