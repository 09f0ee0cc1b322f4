-- From the company city through the big city, past the second sleeper and down the cycling road to the safari city.
local road = require("lib.road")

return function(game)
  road.go("OSTMERE_WEST_ROAD", "TESSOCH_CITY")
  road.heal()
  road.goTo("MEADOW_ROAD", 12, 8)
  road.use("VOSK_FLUTE")
  road.go("MEADOW_GATE_1F", "CYCLING_ROAD")
  assert(game.save.onBike and game.save.forcedBike, "the cycling road is walked")
  road.clear("CYCLING_ROAD")
  road.go("CYCLING_GATE_1F", "FENMARK_CITY")
  road.heal()
end
