-- As lib/online.lua, for the second generation: tests/app/Online2Test.cpp starts the scripts of drivers/online/gen2.
-- Signs and scenes stand on no stack, so that their texts can't be read here: whoever wants to pass them taps A until
-- something that the server does afterwards has come.
local drive = require("lib.drive")
local menus = require("lib.menus")
local shared = require("lib.online")

local online = { await = shared.await, awaitFailure = shared.awaitFailure, standStill = shared.standStill }
local SECONDS_BEFORE_ANOTHER_TRY = 3
local game

function online.isFree() return game.world and game.world.map and not game.stack:top() end

function online.arrive(place)
  online.await(function() return online.isFree() and drive.where() == place end, place)
end

-- Presses the button at whatever is on the stack, until the map is left.
function online.leave(button)
  while game.stack:top() do
    drive.press(button or "b")
    assert(drive.screen() ~= "OnlineFailureMenu", "the session is over")
  end
  online.await(online.isFree, "the map")
end

function online.begin(running, place)
  game = running
  if place then online.arrive(place) end
end

-- A cell for each direction.
function online.walk(...)
  for _, way in ipairs({ ... }) do
    online.await(function() return online.isFree() and not game.world.player.moving end, "the map")
    local from = drive.where()
    drive.press(way, 12)
    online.await(function() return drive.where() ~= from end, "the end of a step " .. way)
  end
end

-- Whatever the player looks at, until it brings that screen, or any. The game takes no press while an answer is due.
function online.use(screen, picture)
  local last = 0
  online.await(function()
    if os.time() - last >= SECONDS_BEFORE_ANOTHER_TRY and online.isFree() then
      last = os.time()
      drive.press("a")
    end
    if screen then return drive.screen() == screen end
    return not online.isFree()
  end, screen or "an answer")
  if picture then drive.capture(picture) end
  return game.stack:top()
end

-- The text of a sign or a scene, of which a picture may be taken, until the server has gone on.
function online.read(hasGoneOn, what, picture)
  drive.press("a")
  local pressed = 0
  online.await(function()
    if hasGoneOn() then return true end
    drive.wait(60)
    pressed = pressed + 1
    if picture and pressed == 20 then drive.capture(picture) end
    if pressed % 20 == 0 then drive.press("a") end
  end, what)
end

-- The text of the box on top, or "".
local function told()
  local top = game.stack:top()
  return top and top.isTextBox and menus.textOf(top):gsub("%s+", " ") or ""
end

-- Taps A until a box has those words.
function online.untilTold(words, picture)
  online.await(function() return told():find(words, 1, true) end, words, "a")
  if picture then
    drive.wait(120)
    drive.capture(picture)
  end
end

-- Whether the server has changed something since a menu was opened, which must be opened anew then.
function online.isTooLate() return told():lower():find("reopen") end

-- Each once the server and the screen have had time for the one before.
function online.press(...)
  for _, button in ipairs({ ... }) do
    drive.wait(90)
    os.execute("sleep 0.02")
    drive.wait(90)
    if online.isTooLate() then return end
    drive.press(button, 2)
  end
end

-- The row with that id.
function online.pick(menu, id)
  local cursor, ids = menu.index and menu or menu.list, {}
  for row, item in ipairs(menu.items) do ids[row], ids[item.id] = item.id, row end
  assert(ids[id], ("there is no %s among %s"):format(id, table.concat(ids, " ")))
  drive.waitUntil(function() return cursor.index == ids[id] end, id, "down")
  drive.press("a")
end

-- From wherever the menus or a text stand.
function online.start(row)
  online.await(function()
    if drive.screen() == "Gen2StartMenu" then return true end
    drive.press(game.stack:top() and "b" or "start")
  end, "START")
  online.pick(game.stack:top(), row)
end

-- What that member of the party shall do.
function online.party(position, action)
  online.start("kirvane")
  local party = drive.waitForScreen("Gen2PartyMenu")
  drive.waitUntil(function() return party.index == position end, "a member", "down")
  drive.press("a")
  online.pick(party.submenu, action)
end

-- What the server has made of it, which is told in a box. The rest of it is read, and the menus are left.
function online.hear(picture)
  online.await(function() return game.stack:top() and game.stack:top().isTextBox end, "an answer")
  drive.wait(120)
  if picture then drive.capture(picture) end
  local isToBeAskedAgain = online.isTooLate() or told():find("ry again", 1, true)
  online.leave()
  return not isToBeAskedAgain
end

-- What is asked for in a menu, as often as it takes.
function online.change(ask, picture)
  repeat ask() until online.hear(picture)
end

-- In a battle, once all its texts have been read: B passes them, and chooses nothing in the menu.
function online.order(...)
  online.await(function() return game.stack:top() and game.stack:top().isBattle end, "a battle")
  for _ = 1, 30 do
    drive.wait(20)
    drive.press("b")
    os.execute("sleep 0.005")
  end
  for _, button in ipairs({ ... }) do
    drive.wait(4)
    drive.press(button, 2)
  end
end

function online.leaveBattle()
  online.await(function() return not (game.stack:top() and game.stack:top().isBattle) end, "the battle's end", "b")
end

return online
