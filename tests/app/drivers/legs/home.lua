-- From the bedroom over the first badge to the far side of the mountain.
local drive = require("lib.drive")
local road = require("lib.road")

local function chooseAPartner(starter)
  road.trigger("WISKET_TOWN", 11, starter and 1 or 0, "EVENT_STARTERS_OFFERED")
  drive.expect(drive.where(), "TOBRINS_LAB 5 3")
  if starter then road.talk("LAB_" .. starter .. "_BALL", true) else road.talk("LAB_ONLY_BALL") end
  road.trigger("TOBRINS_LAB", 5, 6, "EVENT_LAB_BATTLE_FOUGHT")
  road.go("WISKET_TOWN")
  road.rest()
end

-- One ball lies there before the professor gives any.
local function catchSomething(game)
  road.clear("WEST_ROAD")
  road.stroll("WEST_ROAD", function() return #game.save.party > 1 or not road.has("GREAT_BALL") end)
  road.heal()
end

local function runTheErrand(game)
  road.talk("CRESS_LANE_SAMPLER")
  road.clear("CRESS_LANE")
  road.arrive("SORVALE_CITY")
  road.go("SORVALE_MART")
  if road.isHard then catchSomething(game) end
  road.beat("LAB_TOBRIN", "EVENT_HAS_VOSKDEX")
  road.inAnyOrder(function() road.beat("TULMS_HOUSE_SISTER_SITTING", "EVENT_MAP_GIVEN") end,
    function() road.talk("OXAS_HOUSE_MOTHER") end)
  road.shop()
end

-- Without a starter it is the third edition.
return function(game, starter)
  drive.newGame()
  chooseAPartner(starter)
  runTheErrand(game)
  road.inAnyOrder(function() road.clear("FERN_ROAD") road.heal() end,
    function() road.trigger("WEST_ROAD", 29, 5, "EVENT_WEST_ROAD_EARLY_DUEL_WON") road.heal() end)
  road.clear("THRUMWOOD")
  road.arrive("BRACKWELL_CITY")
  road.shop()
  road.goTo("BRACKWELL_CITY", 11, 18)
  road.clear("BRACKWELL_GYM")
  road.heal()
  road.beat("BRACKWELL_GYM_ROWDEN", "EVENT_ROWDEN_BEATEN")
  road.heal()
  road.shop()
  road.clear("SCREE_ROAD")
  road.heal()
  road.clear("CORRIE_CAVE")
  road.clear("CORRIE_DEEPS")
  road.heal()
  local fossil = road.isHard and "FROND_FOSSIL" or "SHELL_FOSSIL"
  road.beat("CORRIE_" .. fossil, "EVENT_" .. fossil .. "_TAKEN", true)
  road.goTo("CORRIE_DEEPS", 3, 12)
end
