-- For games that a server runs: tests/app/OnlineTest.cpp starts the scripts of drivers/online, and plays the server.
-- The game runs far ahead of the server's answers, so whatever needs one is waited for by `online.await`.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")

local online = {}
local FAILURE = "OnlineFailureMenu"
local SECONDS_AT_MOST, SECONDS_BEFORE_ANOTHER_TRY = 60, 3
local game

-- With a button, it is tapped meanwhile.
function online.await(holds, what, button)
  local deadline, steps = os.time() + SECONDS_AT_MOST, 0
  while not holds() do
    if button then drive.press(button) else drive.wait() end
    steps = steps + 1
    if steps % 200 == 0 then
      os.execute("sleep 0.01")
      if os.time() > deadline or drive.screen() == FAILURE then
        error(("waited in vain for %s, on %s at %s"):format(what, drive.screen(), drive.where()), 2)
      end
    end
  end
end

function online.isFree() return game.overworld and game.stack:top() == game.overworld end

-- Until the server has put the player there: "MAP_ID x y".
function online.arrive(place)
  online.await(function() return online.isFree() and drive.where() == place end, place)
end

-- No ticket is left where another process, or a mod, could read it.
local function expectNoTicket()
  local environment = assert(io.open("/proc/self/environ")):read("*a")
  assert(not environment:find("-of-the-tests", 1, true), "a ticket is left in the environment")
end

function online.begin(running, place)
  game = running
  online.arrive(place)
  expectNoTicket()
end

-- The whole process, as when the machine is busy with something else.
function online.standStill(seconds)
  os.execute(("(sleep %d; kill -CONT $PPID) & kill -STOP $PPID"):format(seconds))
end

function online.awaitFailure()
  local deadline = os.time() + SECONDS_AT_MOST
  while drive.screen() ~= FAILURE do
    drive.wait()
    assert(os.time() <= deadline, "the game stays online")
  end
end

-- A cell for each direction, or as far as a door leads.
function online.walk(...)
  for _, way in ipairs({ ... }) do
    online.await(online.isFree, "the map")
    local from = drive.where()
    drive.hold(way)
    online.await(function() return game.overworld.player.authorityVisualMoving or drive.where() ~= from end, "a step " .. way)
    drive.wait(12)
    drive.release(way)
    online.await(function() return drive.where() ~= from end, "the end of a step " .. way)
  end
end

-- Whoever or whatever the player looks at. What the server says to it is on top afterwards.
function online.talk()
  online.await(online.isFree, "the map")
  local last = 0
  online.await(function()
    if not online.isFree() then return true end
    if os.time() - last >= SECONDS_BEFORE_ANOTHER_TRY then  -- the game takes no press while an answer is due
      last = os.time()
      drive.press("a")
    end
    return not online.isFree()
  end, "an answer")
end

-- The next text that comes up, which is the wanted one if that is given.
function online.read(wanted, picture)
  online.await(function() return game.stack:top().isTextBox end, wanted or "a text")
  if picture then drive.capture(picture) end
  local text = menus.read(game):gsub("%s+", " ")
  if wanted then drive.expect(text, wanted, "the text") end
  return text
end

-- Two that the server says in one breath: either may be read first.
function online.readBoth(one, other)
  local said = { online.read(), online.read() }
  if said[1] ~= one then said[1], said[2] = said[2], said[1] end
  drive.expect(table.concat(said, " "), one .. " " .. other, "the texts")
  online.await(online.isFree, "the map", "b")
end

function online.awaitScreen()
  online.await(function() return not online.isFree() end, "the server's word")
end

-- A tap of B on the map, for which the server's script waits where nothing else is to be answered.
function online.nod()
  online.await(online.isFree, "the map")
  drive.press("b", 2)
end

-- In a battle's list, by its place. The server's next boundary has been shown afterwards.
function online.command(...)
  local battle = battles.current(game)
  for _, row in ipairs({ ... }) do
    online.await(function() return game.stack:top() == battle and battle.phase == "onlineMenu" end, "the battle's menu")
    for _ = 2, row do drive.press("down") end
    drive.press("a")
  end
  online.await(function() return battle.phase ~= "onlineMenu" end, "the server's answer")
  online.await(function() return battle.phase == "onlineMenu" end, "the end of the turn")
end

function online.awaitBattle()
  online.await(function() return battles.current(game) end, "a battle")
  online.await(function() return battles.current(game).phase == "onlineMenu" end, "the battle's menu")
  return battles.current(game)
end

function online.leaveBattle()
  online.await(function() return not battles.current(game) end, "the battle's end", "a")
  online.await(online.isFree, "the map", "b")
end

return online
