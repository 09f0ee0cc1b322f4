-- What `road` knows nothing of: boulders, and the holes that they go into.
local road = require("lib.road")

local boulders = {}

local HOLES = {
  "WAVREL_1F 17 6", "WAVREL_1F 24 6", "WAVREL_B1F 18 6", "WAVREL_B1F 23 6", "WAVREL_B2F 19 6", "WAVREL_B2F 22 6",
  "WAVREL_B3F 3 16", "WAVREL_B3F 6 16", "VICTORY_ROAD_3F 23 15",
}

function boulders.avoidHoles() road.avoid(HOLES) end

-- Unless the flag is set already. Each push is {x, y, way, cells}: from this cell, until the boulder has gone so far.
function boulders.push(id, flag, ...)
  if road.flag(flag) then return end
  for at, push in ipairs({ ... }) do
    local x, y, way, cells = unpack(push)
    road.goTo(id, x, y)
    if at == 1 then road.useMove("STRENGTH") end
    for _ = 1, 2 * cells - 1 do road.step(way) end
  end
  assert(road.flag(flag), "the boulder misses " .. flag)
end

return boulders
