-- What driver scripts share. Every script in the folder above is a test: it fails by raising.
--
--   -- paces: normal, repeated
--   local drive = require("lib.drive")
--   return drive.script(function(game)
--     drive.newGame()
--     drive.press("start")
--     drive.waitForScreen("StartMenu")
--     drive.capture("start-menu")
--   end)
--
-- The first line names the paces that the tests run it at; without one it is `repeated`.
--   normal     one update for each drawn frame: slow, and the only one at which a picture is of the very moment
--   repeated   --speed 200: still one look for each logic step, but one drawn frame for 200
--   forwarded  the player's own fast-forward: one look for each 200 logic steps
-- A line "-- arguments: --game=corsel --silent" gives the game those: another edition, or no sound for a long run.
-- A line "-- complaints: MOD" expects the log to complain of that mod, which otherwise fails the run.
-- To look at its pictures: tools/drive SCRIPT FOLDER. LUCK=7 gives it other luck than usual.
local drive = {}
local game, time

local SOURCE, PATIENCE = "driver", 6000

-- Each function is one run of the game; all share one save folder.
function drive.script(...)
  local sessions, current = { ... }, tonumber(os.getenv("DRIVE_SESSION")) or 1
  return function(running, itsTime, luck)
    game, time = running, itsTime
    if os.getenv("LUCK") then luck(tonumber(os.getenv("LUCK"))) end
    if os.getenv("DRIVE_PACE") == "forwarded" then game.speedOverride = 200 end
    sessions[current](game)
    if sessions[current + 1] then print("another session follows") end
  end
end

-- The time that the second generation's rules see. Each run begins on a Monday at noon, and only this moves it.
function drive.passTime(by)
  time.set(time.now() + (((by.days or 0) * 24 + (by.hours or 0)) * 60 + (by.minutes or 0)) * 60)
  return time.now()
end

-- The first generation's is a screen, and the second's lies under an empty stack.
function drive.world() return game.overworld or game.world end

-- The top screen's id; "Overworld" for the map, "unnamed" for one that has none.
function drive.screen()
  local top = game.stack:top()
  if not top then return game.world and "Overworld" end
  return top == game.overworld and "Overworld" or top.screenId or "unnamed"
end

-- "MAP_ID x y"
function drive.where()
  local world = drive.world()
  return world and world.map and ("%s %d %d"):format(world.map.id, world.player.cellX, world.player.cellY)
end

function drive.expect(got, wanted, what)
  if got ~= wanted then error(("%s is %s, not %s"):format(what or "it", tostring(got), tostring(wanted)), 2) end
end

function drive.wait(updates)
  for _ = 1, updates or 1 do coroutine.yield() end
end

function drive.hold(...)
  for _, button in ipairs({ ... }) do
    game.input:sourcePress(button, SOURCE)
  end
end

function drive.release(...)
  for _, button in ipairs({ ... }) do game.input:sourceRelease(button, SOURCE) end
end

-- Held for so many updates. Without any it is a tap, which is one press at every pace.
function drive.press(button, updates)
  drive.hold(button)
  drive.wait(updates or 0)
  drive.release(button)
  drive.wait()
end

-- A key of the keyboard, such as "f1".
function drive.key(key)
  game:keypressed(key)
  game:keyreleased(key)
  drive.wait()
end

-- With a button, it is tapped meanwhile.
function drive.waitUntil(holds, what, button)
  for _ = 1, PATIENCE do
    if holds() then return end
    if button then drive.press(button) else drive.wait() end
  end
  error(("waited in vain for %s, on %s at %s"):format(what or "it", drive.screen(), drive.where()), 2)
end

function drive.waitForScreen(id, button)
  drive.waitUntil(function() return drive.screen() == id end, id, button)
  return game.stack:top()
end

function drive.isFree()
  local world = game.overworld
  if not world then return game.world and not game.stack:top() and game.world:acceptsMenuInput() end
  return game.stack:top() == world and #world.scriptMoves + #world.pendingScripts == 0
    and not (world.transitioning or world.player.moving or world.emote or world.healAnim or world.engaging
      or world.cutAnim or world.dustAnim or world.fishPose or world.flyAnim or world.flyArrive or world.teleportOut
      or world.runner:isRunning())
end

function drive.waitUntilFree(button)
  drive.waitUntil(drive.isFree, "the player to be free", button)
end

-- Without a graphics card, the smallest window is drawn many times as fast. It stores the options.
function drive.shrinkWindow()
  game.save.options.faithfulRes = 1
  game:applyOptions()
  game:writeOptions()
end

-- Straight into the bedroom, without the speech.
function drive.newGame()
  game:startNewGame({ intro = false })
  drive.waitUntilFree()
end

function drive.goTo(map, x, y, facing)
  local world = drive.world()
  local warp = world.startWarpTo or world.warpToMapId
  warp(world, map, x, y, facing)
  drive.waitUntilFree()
end

-- One cell for each direction. Whatever scene the last step begins is the caller's.
function drive.walk(...)
  for _, way in ipairs({ ... }) do
    drive.waitUntilFree()
    local from = drive.where()
    drive.waitUntil(function() return drive.world().player.moving or drive.where() ~= from end, "a step " .. way, way)
    drive.waitUntil(function() return not drive.world().player.moving end, "the end of a step")
  end
end

-- A, B, START and SELECT, until the game gives in.
function drive.softReset()
  drive.hold("a", "b", "start", "select")
  drive.waitUntil(function() return not game.input:isDown("select") end, "the soft reset")
  drive.release("a", "b", "start", "select")
end

-- For a long run at the normal pace: without a graphics card nearly all of its time would go into drawing.
function drive.drawOnlyEvery(frames)
  local draw, count = game.draw, 0
  function game:draw()
    count = count + 1
    if count % frames == 0 or self.capturePath then draw(self) end
  end
end

-- Shows `look` every screen on the stack after each update.
function drive.watchScreens(look)
  local wait = drive.wait
  function drive.wait(updates)
    for _ = 1, updates or 1 do
      wait()
      for _, screen in ipairs(game.stack.states) do look(screen) end
    end
  end
end

-- For a session that opens many screens. It fails as well if one that has left the stack is still held in the end.
function drive.keepsNoScreen(session)
  return function(running)
    local screens, ballast = setmetatable({}, { __mode = "k" }), {}
    drive.watchScreens(function(screen) screens[screen] = screen.screenId or "unnamed" end)
    session(running)
    -- The engine lets go of what it has used when the heap has grown since the last frame, and compiled code when it is
    -- flushed. What a screen has held itself goes a round later.
    for round = 1, 6 do
      ballast[round] = ("-"):rep(1e6 + round)
      drive.wait(200)
      jit.flush()
      collectgarbage()
    end
    for _, screen in ipairs(game.stack.states) do screens[screen] = nil end
    for _, name in pairs(screens) do error(name .. " is still held, though it has left the stack") end
  end
end

-- Writes the next drawn frame to NAME.png in the folder of pictures.
function drive.capture(name)
  game.capturePath = (os.getenv("DRIVE_PICTURES") or ".") .. "/" .. name .. ".png"
  drive.waitUntil(function() return not game.capturePath end, "a drawn frame")
end

return drive
