-- Puts the player before someone or something, without the walk there.
local drive = require("lib.drive")
local places = {}

local WAYS = { { "up", 0, -1 }, { "left", -1, 0 }, { "right", 1, 0 }, { "down", 0, 1 } }

-- Beside a place {x, y} of the map, or across the counter from it, and looking at it.
function places.standBefore(game, mapId, place)
  drive.goTo(mapId, place.x, place.y)
  local map = game.overworld.map
  for _, reach in ipairs({ 2, 1 }) do
    for _, way in ipairs(WAYS) do
      local facing, dx, dy = unpack(way)
      local x, y = place.x - reach * dx, place.y - reach * dy
      if map:isWalkableCell(x, y) and (reach == 1 or map:isCounterCell(x + dx, y + dy)) then
        return drive.goTo(mapId, x, y, facing)
      end
    end
  end
  error("nobody can stand before that in " .. mapId)
end

local function objectOf(game, mapId, name)
  for _, object in ipairs(game.data.maps[mapId].objects) do
    if object.name == mapId .. "_" .. name then return object end
  end
  error(mapId .. " has no " .. name)
end

function places.meet(game, mapId, name)
  places.standBefore(game, mapId, objectOf(game, mapId, name))
end

function places.goToComputer(game, mapId)
  places.standBefore(game, mapId, game.data.field.hiddenExtras.pcTiles[mapId][1])
end

return places
