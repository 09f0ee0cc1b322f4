-- From the pier through the haunted town to the big city, its hideout and its gym; then up the tower, and past the sleeper.
local drive = require("lib.drive")
local road = require("lib.road")

local function ride(panel, floor, map)
  road.talk(panel, floor)
  road.step("down", "left", "down", "down")
  road.go(map)
end

-- Whoever loses down there wakes in the city, and needs the lift again.
local function beatTheBoss()
  for _ = 1, 12 do
    local losses = road.losses
    ride("TEXT_HIDEOUT_ELEVATOR_PANEL", "B4F", "HIDEOUT_B4F")
    road.travel(function(ground, x, y) return ground.id == "HIDEOUT_B4F" and x == 25 and y == 4 end, "the boss", nil,
      function() return road.losses > losses and drive.isFree() end)
    if road.losses == losses then
      road.patchUp(0.8)
      road.talk("HIDEOUT_MORDECK")
    end
    if road.flag("EVENT_HIDEOUT_MORDECK_BEATEN") then return end
  end
  error("the boss of the hideout is too strong for " .. road.team())
end

return function(game)
  road.clear("PIER_ROAD")
  road.go("PIER_GATE_1F")
  road.arrive("GLOAMWICK_TOWN")
  road.shop()
  road.clear("OSTMERE_EAST_ROAD")
  road.go("SUBWAY")
  road.clear("OSTMERE_WEST_ROAD")
  road.arrive("TESSOCH_CITY")

  road.go("TESSOCH_STORE_1F")
  road.shop("STORE_SUPPLIES_CLERK")
  road.talk("TEXT_STORE_VENDING_MACHINE_1", game.data.items.FRESH_WATER.name .. " ¥200")
  assert(road.has("FRESH_WATER"), "the machine gave no drink")

  road.go("TESSOCH_GAME_HALL")
  while not game.save.defeatedTrainers.TESSOCH_GAME_HALL_obj_11 do road.talk("GAME_HALL_POSTER_GUARD") end
  road.talk("TEXT_GAME_HALL_POSTER")
  for _, floor in ipairs({ "HIDEOUT_B1F", "HIDEOUT_B2F", "HIDEOUT_B3F" }) do road.clear(floor) end
  road.beat(game.save.version == "corsel" and "HIDEOUT_KEY_KEEPER" or "HIDEOUT_KEY_GRUNT", "EVENT_ELEVATOR_KEY_DROPPED")
  road.talk("HIDEOUT_KEY_BALL")
  road.heal()
  beatTheBoss()
  road.talk("HIDEOUT_LENS_BALL")
  ride("TEXT_HIDEOUT_ELEVATOR_PANEL", "B1F", "HIDEOUT_B1F")
  road.heal()

  road.clear("TESSOCH_GYM")
  road.heal()
  road.beat("TESSOCH_GYM_IVERNE", "EVENT_IVERNE_BEATEN")
  road.heal()

  road.goTo("OSTMERE_WEST_ROAD", 14, 8)
  road.go("OSTMERE_CITY", "OSTMERE_EAST_ROAD", "GLOAMWICK_TOWN")
  road.heal()
  road.shop()
  road.trigger("GLOAMWICK_TOWER_2F", 14, 6, "EVENT_TOWER_TULM_BEATEN")
  for floor = 3, 5 do road.clear("GLOAMWICK_TOWER_" .. floor .. "F") end
  road.goTo("GLOAMWICK_TOWER_5F", 10, 8)
  road.clear("GLOAMWICK_TOWER_6F")
  road.trigger("GLOAMWICK_TOWER_6F", 10, 16, "EVENT_TOWER_GHOST_CALMED")
  road.beat("TOWER_CARETAKER", "EVENT_CARETAKER_RESCUED")
  road.talk("CARETAKER_AT_HOME")
  road.arrive("GLOAMWICK_TOWN")

  road.goTo("PIER_ROAD", 10, 21)
  road.use("VOSK_FLUTE")
  road.clear("PIER_ROAD")
  road.goTo("PIER_ROAD", 10, 33)
  road.go("MARSH_GATE_1F")
end
