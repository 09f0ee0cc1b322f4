-- What the champion has passed by. One of the party spends that time in the day care.
local boulders = require("lib.boulders")
local drive = require("lib.drive")
local road = require("lib.road")
local tactics = require("lib.tactics")

local SIGHTS = {
  "DRIP_HOLLOW", "SORVALE_SCHOOL", "FERN_ROAD_TRADE_HOUSE", "BRACKWELL_MUSEUM", "MERROW_CITY", "MERROW_CAVE_B1F",
  "POWER_PLANT", "DUNE_GATE_2F", "PIER_ROAD_ROD_HOUSE", "NAME_RATERS_HOUSE", "COPYCATS_HOUSE_2F", "STELLICO_10F",
  "TESSOCH_ROOF_HOUSE", "TESSOCH_PRIZE_ROOM", "MEADOW_HIDDEN_HOUSE", "FENMARK_ROD_HOUSE", "WAVREL_B4F",
  "EMBERHOLM_LAB_FOSSIL_ROOM",
}

-- The youngest that the road can do without.
local function boarder(party)
  local youngest
  for position, mon in ipairs(party) do
    if not tactics.knowsAFieldMove(mon) and (not youngest or mon.level < party[youngest].level) then youngest = position end
  end
  return youngest
end

return function(game)
  boulders.avoidHoles()
  road.go("DAY_CARE") -- fights on the way change the party's order
  local position = boarder(game.save.party)
  local species, experience = game.save.party[position].species, game.save.party[position].exp
  road.talk("DAY_CARE_KEEPER", true, position)
  road.rest()
  for _, id in ipairs(SIGHTS) do
    road.clear(id)
    road.heal()
  end
  road.talk("DAY_CARE_KEEPER", true)
  local fetched = game.save.party[#game.save.party]
  drive.expect(fetched.species, species, "the boarder")
  assert(fetched.exp > experience, "the boarder has learnt nothing")
  road.shop()
end
