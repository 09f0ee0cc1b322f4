-- The company's tower, the dojo and the sixth badge.
local road = require("lib.road")

return function()
  road.arrive("OSTMERE_CITY")
  road.shop()
  for _, floor in ipairs({ 2, 3, 4, 5 }) do road.clear("STELLICO_" .. floor .. "F") end
  if not road.has("DOOR_CARD") then road.talk("STELLICO_5F_CARD") end
  road.heal()
  road.approach("STELLICO_3F", { x = 2, y = 6 }, "down")
  road.pressA()
  road.trigger("STELLICO_7F", 3, 3, "EVENT_STELLICO_DUEL_WON")
  road.talk("STELLICO_7F_KEEPER")
  road.talk("STELLICO_9F_NURSE")
  road.trigger("STELLICO_11F", 6, 13, "EVENT_COMPANY_MORDECK_BEATEN")
  road.beat("STELLICO_PRESIDENT", "EVENT_PRESIDENTS_BALL_GIVEN")
  road.heal()
  road.clear("OSTMERE_DOJO")
  road.trigger("OSTMERE_DOJO", 4, 3, "EVENT_DOJO_MASTER_BEATEN")
  road.beat("DOJO_CLOGGAN_BALL", "EVENT_GOT_CLOGGAN", true)
  road.heal()
  road.clear("OSTMERE_GYM")
  road.beat("OSTMERE_GYM_SEREVA", "EVENT_SEREVA_BEATEN")
  road.heal()
  road.shop()
end
