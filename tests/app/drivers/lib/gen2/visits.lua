-- What the drivers of the second generation's side places share: answers for `road.talk`, and checks.
local drive = require("lib.drive")
local road = require("lib.gen2.road")
local visits = {}

function visits.expectHeard(said, words)
  if not said:find(words, 1, true) then error(("%q is not among: %s"):format(words, said), 2) end
end

-- An answer: the screen that comes next must be this one. Its picture is taken, and `leave` or B must close it.
function visits.screen(id, picture, leave)
  return function(screen)
    drive.expect(screen.screenId, "Gen2" .. id, "the screen")
    drive.wait(30)
    if picture then drive.capture(picture) end
    if leave then return leave(screen) end
    drive.waitUntil(function() return drive.screen() ~= screen.screenId end, "the end of " .. id, "b")
  end
end

function visits.presses(...)
  local buttons = { ... }
  return function()
    for _, button in ipairs(buttons) do drive.press(button) end
  end
end

-- An answer: that row of a script's menu, or of another screen with a cursor.
function visits.row(number, picture, id)
  return visits.screen(id or "ScriptMenu", picture, function()
    for _ = 2, number do drive.press("down") end
    drive.press("a")
  end)
end

-- An answer: on the keyboard, so many of its first letter.
function visits.name(letters, picture)
  return visits.screen("NamingScreen", picture, function()
    for _ = 1, letters do drive.press("a") end
    visits.presses("start", "a")()
  end)
end

-- Takes the picture of a screen that comes up by itself during `play`, which is then left as `road` leaves it.
function visits.passing(id, picture, after, play)
  id = "Gen2" .. id
  road.screens[id] = function()
    road.screens[id] = nil
    drive.wait(after)
    drive.capture(picture)
  end
  local said = play()
  assert(not road.screens[id], id .. " has not come up")
  return said
end

-- Lays each piece of the ruins' puzzle where it belongs. The cursor cannot enter the middle of the lowest row.
function visits.solvePuzzle(puzzle)
  local x, y = 0, 0
  local function useCell(cell)
    local function toRow(row)
      for _ = 1, math.abs(row - y) do drive.press(row > y and "down" or "up") end
      y = row
    end
    toRow(math.min(y, 4))
    for _ = 1, math.abs(cell % 6 - x) do drive.press(cell % 6 > x and "right" or "left") end
    x = cell % 6
    toRow(math.floor(cell / 6))
    drive.press("a")
  end
  for cell = 0, 35 do
    local piece, inside = puzzle.cells[cell + 1], cell % 6 % 5 ~= 0 and math.floor(cell / 6) % 5 ~= 0
    if piece > 0 and not inside then
      useCell(cell)
      useCell(math.ceil(piece / 4) * 6 + (piece - 1) % 4 + 1)
    end
  end
  drive.waitUntil(function() return drive.screen() ~= puzzle.screenId end, "the end of the puzzle", "a")
end

function visits.allowWild(game, allowed)
  game.world.vm:start({ { op = allowed and "wildon" or "wildoff" } })
  road.settle()
end

-- A made-up game in which no wild monster gets in the way.
function visits.begin(game, made)
  road.begin(game)
  road.pretend(made)
  visits.allowWild(game, false)
end

-- One leg after another. Every answer that they give must have been asked for.
function visits.play(game, legs)
  function road.pressA(...)
    local answers = { ... }
    drive.press("a")
    local said = road.settle(answers)
    assert(#answers == 0, ("%d answers are left over after: %s"):format(#answers, said))
    return said
  end
  for _, leg in ipairs(legs) do leg(game) end
end

return visits
