-- Over the marsh to the safari city: the park's two finds, and the fifth badge.
local road = require("lib.road")

return function()
  road.clear("MARSH_ROAD")
  road.arrive("FENMARK_CITY")
  road.shop()
  for _, move in ipairs({ "SURF", "STRENGTH" }) do road.recruit(move, "MARSH_ROAD") end
  road.go("PARK_GATE")
  road.goTo("PARK_GATE", 3, 3)
  road.travel(function(ground) return ground.id == "PARK_CENTER" end, "the park", { true })
  road.talk("PARK_EAST_BALL")
  road.talk("PARK_WEST_TEETH")
  road.beat("PARK_SECRET_RANGER", "EVENT_GOT_HM_SURF")
  road.travel(function(ground) return ground.id == "FENMARK_CITY" end, "the way out", { true })
  road.beat("WARDEN", "EVENT_GOT_HM_STRENGTH")
  road.teach("HM_SURF")
  road.teach("HM_STRENGTH")
  road.clear("FENMARK_GYM")
  road.beat("FENMARK_GYM_NOXLEY", "EVENT_NOXLEY_BEATEN")
  road.heal()
  road.shop()
end
