-- Walks by the buttons alone, in both generations. `walker.equip` gives these functions to a road, which has `settle`,
-- `team`, `losses` and `avoided` of its own. Its rules are:
--   find(isGoal, refused)       the steps to a goal: see search.lua
--   take(step, answers, stop)   one of them, and whatever it begins
--   cellOf(id, thing)           where a thing of that map is now, and who it is if it lives
local drive = require("lib.drive")
local search = require("lib.search")
local walker = {}

local MOST_PLANS = 150

function walker.equip(road, rules)
  local avoided = road.avoided

  function road.face(way)
    drive.wait(2) -- out of a stride there is no turning on the spot
    drive.waitUntil(function() return drive.world().player.facing == way end, "a turn", way)
  end

  -- False when the way is shut. It may begin a scene, which is the caller's.
  function road.stride(way)
    local from, player = drive.where(), drive.world().player
    for _ = 1, 24 do
      drive.press(way)
      if drive.where() ~= from or not drive.isFree() then
        drive.waitUntil(function() return not player.moving or drive.screen() ~= "Overworld" end, "the end of a step")
        return true
      end
    end
    return false
  end

  -- Cells "MAP x y" that no way may enter from now on; with `false`, again.
  function road.avoid(cells, keepOff)
    for _, cell in ipairs(cells) do avoided[cell] = keepOff ~= false or nil end
  end

  -- Gives what `isGoal` says of the cell where it ends. A cell that has turned the player back twice is walked around.
  function road.travel(isGoal, what, answers, stop)
    local refused, setbacks = setmetatable({}, { __index = avoided }), {}
    for _ = 1, MOST_PLANS do
      local steps, found = rules.find(isGoal, refused)
      if steps and #steps == 0 then return found end
      if not steps then
        refused = setmetatable({}, { __index = avoided })
        drive.wait(40) -- someone may be strolling in the way
      end
      for _, step in ipairs(steps or {}) do
        local losses = road.losses
        rules.take(step, answers, stop)
        if stop and stop() then return end
        if drive.where() ~= ("%s %d %d"):format(step.map, step.x, step.y) then
          local cell = losses == road.losses and step.entered
          if cell then setbacks[cell] = (setbacks[cell] or 0) + 1 end
          if cell and setbacks[cell] >= 2 then refused[cell] = true end
          break
        end
      end
    end
    error(("there is no way from %s to %s, with %s"):format(drive.where(), what, road.team()))
  end

  function road.go(...)
    for _, id in ipairs({ ... }) do
      road.travel(function(ground) return ground.id == id end, id)
    end
  end

  -- What is asked on the way gets these answers.
  function road.goTo(id, x, y, ...)
    road.travel(function(ground, atX, atY) return ground.id == id and atX == x and atY == y end, id .. " " .. x .. " " .. y, { ... })
  end

  -- One cell each way, and whatever follows: into a hole, against a boulder, onto a guard's cell.
  function road.step(...)
    for _, way in ipairs({ ... }) do
      assert(road.stride(way), ("the way %s is shut at %s"):format(way, drive.where()))
      road.settle()
    end
  end

  -- Up to a person, a sign or a cell {x, y} of a map, and turns to it. `way` asks for one side.
  function road.approach(id, thing, way)
    local what = thing.name or thing.text or thing.sprite or thing.x .. " " .. thing.y
    for _ = 1, MOST_PLANS do
      local found = road.travel(function(ground, x, y)
        local facing = ground.id == id and search.facing(ground, x, y, rules.cellOf(id, thing))
        return (not way or facing == way) and facing
      end, what)
      local x, y, npc = rules.cellOf(id, thing)
      if not (npc and npc.moving) then road.face(found) end
      local nowX, nowY = rules.cellOf(id, thing)
      if drive.isFree() and not (npc and npc.moving) and nowX == x and nowY == y then return end
      drive.wait(8)
      road.settle()
    end
    error(what .. " never stands still")
  end

  -- Gives what was said.
  function road.pressA(...)
    drive.press("a")
    return road.settle({ ... })
  end
end

return walker
