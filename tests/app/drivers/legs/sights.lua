-- What the champion has passed by.
local boulders = require("lib.boulders")
local road = require("lib.road")

local SIGHTS = {
  "DRIP_HOLLOW", "SORVALE_SCHOOL", "FERN_ROAD_TRADE_HOUSE", "BRACKWELL_MUSEUM", "MERROW_CITY", "MERROW_CAVE_B1F",
  "POWER_PLANT", "DAY_CARE", "DUNE_GATE_2F", "PIER_ROAD_ROD_HOUSE", "NAME_RATERS_HOUSE", "COPYCATS_HOUSE_2F", "STELLICO_10F", "TESSOCH_ROOF_HOUSE",
  "TESSOCH_PRIZE_ROOM", "MEADOW_HIDDEN_HOUSE", "FENMARK_ROD_HOUSE", "WAVREL_B4F", "EMBERHOLM_LAB_FOSSIL_ROOM",
}

return function()
  boulders.avoidHoles()
  for _, id in ipairs(SIGHTS) do
    road.clear(id)
    road.heal()
  end
  road.shop()
end
