-- The search for a way, for both generations. Their rules have `ground(id)`, which gives a map with `id`, `def`, `width`,
-- `height` and `isCounter(x, y)`, and `step(from, way)`, which tells where one press leads: {ground, x, y}, or nothing.
local search = {}

search.STEPS = { up = { 0, -1 }, down = { 0, 1 }, left = { -1, 0 }, right = { 1, 0 } }
search.ORDER = { "up", "down", "left", "right" }
local SIDES = { up = "north", down = "south", left = "west", right = "east" }

local function keyOf(x, y) return y * 1024 + x end
search.keyOf = keyOf

function search.overTheEdge(rules, ground, x, y, way)
  local seam = (ground.def.connections or {})[SIDES[way]]
  local other = seam and rules:ground(seam.mapId or seam.map)
  if not other then return ground, x, y end
  if way == "up" or way == "down" then return other, x - seam.offset * 2, way == "up" and other.height - 1 or 0 end
  return other, way == "left" and other.width - 1 or 0, y - seam.offset * 2
end

function search.shortest(rules, start, isGoal)
  local queue, seen = { start }, { [start.ground] = { [keyOf(start.x, start.y)] = true } }
  for _, at in ipairs(queue) do
    local answer = isGoal(at.ground, at.x, at.y)
    if answer then
      local steps = {}
      while at.from do
        at.map = at.ground.id
        table.insert(steps, 1, at)
        at = at.from
      end
      return steps, answer
    end
    for _, way in ipairs(search.ORDER) do
      local to = rules:step(at, way)
      if to then
        seen[to.ground] = seen[to.ground] or {}
        if not seen[to.ground][keyOf(to.x, to.y)] then
          seen[to.ground][keyOf(to.x, to.y)], to.way, to.from = true, way, at
          queue[#queue + 1] = to
        end
      end
    end
  end
end

-- The way to look from one cell to talk to another, across a counter if need be.
function search.facing(ground, x, y, toX, toY)
  for _, way in ipairs(search.ORDER) do
    local dx, dy = unpack(search.STEPS[way])
    local reach = ground:isCounter(x + dx, y + dy) and x + 2 * dx == toX and y + 2 * dy == toY and 2 or 1
    if x + reach * dx == toX and y + reach * dy == toY then return way end
  end
end

return search
