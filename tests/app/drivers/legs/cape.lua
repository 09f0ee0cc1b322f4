-- From the far side of the mountain to the pier: the bridge, the inventor, the ship, and the second and third badges.
local road = require("lib.road")

-- As the gym's people advise: every other bin for the first switch, then one beside it.
local function openTheDoubleDoor()
  local function search(can) road.press("DUNHAVEN_GYM", 1 + 2 * math.floor(can / 3), 7 + 2 * (can % 3)) end
  local can = 0
  while not road.flag("EVENT_DUNHAVEN_SECOND_LOCK_OPEN") do
    search(can)
    if road.flag("EVENT_DUNHAVEN_FIRST_LOCK_OPEN") then search(can < 12 and can + 3 or can - 3) end
    can = (can + 2) % 16
  end
end

local function beyondTheBridge()
  road.trigger("MERROW_CITY", 20, 6, "EVENT_MERROW_TULM_BEATEN")
  road.heal()
  road.trigger("BRIDGE_ROAD", 10, 15, "EVENT_BRIDGE_PRIZE_GIVEN")
  road.beat("BRIDGE_ROAD_RECRUITER", "EVENT_BRIDGE_ROAD_RECRUITER_BEATEN")
  road.heal()
  road.clear("BRIDGE_ROAD")
  road.clear("CAPE_ROAD")
  road.talk("TAVISH_MONSTER", true)
  road.press("TAVISHS_HOUSE", 1, 4)
  road.talk("TAVISH_RESTORED")
  road.heal()
  road.shop()
end

local function secondGym()
  road.clear("MERROW_GYM")
  road.heal()
  road.beat("MERROW_GYM_MARISSE", "EVENT_MARISSE_BEATEN")
  road.heal()
end

local function capeCity()
  road.arrive("MERROW_CITY")
  road.shop()
  road.clear("BROOK_ROAD")
  road.heal()
  road.inAnyOrder(beyondTheBridge, secondGym)
  road.trigger("MERROW_CITY", 30, 7, "EVENT_MERROW_THIEF_BEATEN")
end

local function harbourCity()
  road.clear("OSTMERE_NORTH_ROAD")
  road.clear("OSTMERE_SOUTH_ROAD")
  road.arrive("DUNHAVEN_CITY")
  road.shop()
  road.recruit("CUT", "OSTMERE_SOUTH_ROAD")
  road.talk("FAN_CLUB_CHAIRMAN", true)
  road.clear("SS_CORVELLE_CABINS")
  road.clear("SS_CORVELLE_B1F_CABINS")
  road.heal()
  road.trigger("SS_CORVELLE_2F", 36, 8, "EVENT_SS_CORVELLE_TULM_BEATEN")
  road.talk("SS_CORVELLE_CAPTAIN")
  road.teach("HM_CUT")
  road.go("DUNHAVEN_CITY")
  assert(road.flag("EVENT_SHIP_HAS_SAILED"), "the ship is still there")
  road.talk("BIKE_SHOP_CLERK") -- a long way back, but the cycling road will want it
  road.heal()
  road.clear("DUNHAVEN_GYM")
  openTheDoubleDoor()
  road.patchUp(0.9)
  road.beat("DUNHAVEN_GYM_VOLLEN", "EVENT_VOLLEN_BEATEN")
  road.heal()
  road.shop()
end

return function()
  capeCity()
  harbourCity()
  road.clear("DUNE_ROAD")
  road.go("DUNE_GATE_1F")
end
