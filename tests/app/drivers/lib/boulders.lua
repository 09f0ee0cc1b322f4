-- What `road` knows nothing of: boulders, and the holes that they go into.
local drive = require("lib.drive")
local road = require("lib.road")

local boulders = {}

local HOLES = {
  "WAVREL_1F 17 6", "WAVREL_1F 24 6", "WAVREL_B1F 18 6", "WAVREL_B1F 23 6", "WAVREL_B2F 19 6", "WAVREL_B2F 22 6",
  "WAVREL_B3F 3 16", "WAVREL_B3F 6 16", "VICTORY_ROAD_3F 23 15",
}

function boulders.avoidHoles() road.avoid(HOLES) end

-- From this cell, following the boulder until it has gone so far.
function boulders.push(id, x, y, way, cells)
  road.goTo(id, x, y)
  road.useMove("STRENGTH")
  for _ = 1, cells do road.step(way, way) end
end

return boulders
