-- Whatever is pressed before the game begins, and wherever a soft reset strikes, there is a way on to the bedroom.
local drive = require("lib.drive")
local menus = require("lib.menus")

local BUTTONS = { "a", "a", "a", "b", "b", "start", "select", "up", "down", "left", "right" }

-- The same presses at every run; every fourth time two at once.
local seed = 1
local function random(count)
  seed = seed * 16807 % 2147483647
  return seed % count + 1
end

local function mash(steps)
  for _ = 1, steps do
    local buttons = { BUTTONS[random(#BUTTONS)], random(4) == 1 and BUTTONS[random(#BUTTONS)] or nil }
    drive.hold(unpack(buttons))
    drive.release(unpack(buttons))
    drive.wait()
  end
end

local function resetAndExpectTheTitle(game)
  drive.softReset()
  drive.expect(drive.screen() .. " " .. #game.stack.states, "TitleState 1")
end

local function newGame(game)
  menus.title(game)
  return menus.choose(game, "NEW GAME")
end

return drive.script(function(game)
  mash(250)
  resetAndExpectTheTitle(game)

  for step = 1, 11 do
    local speech = newGame(game)
    drive.waitUntil(function() mash(1) return speech.step >= step end, "step " .. step .. " of the speech")
    mash(random(20))
    resetAndExpectTheTitle(game)
  end

  newGame(game)
  drive.waitUntil(function() mash(1) return drive.screen() == "Overworld" end, "the bedroom")
  drive.expect(#game.stack.states, 1, "the number of screens")
  assert(game.save.player.name ~= "" and game.save.player.rival ~= "", "somebody has no name")

  -- A capture that is cut short lets go of the keyboard.
  menus.start()
  menus.choose(game, "OPTION")
  menus.choose(game, "CONTROLS")
  menus.choose(game, "UP")
  resetAndExpectTheTitle(game)
  for _ = 1, 2 do drive.key("z") end
  drive.waitUntil(function() return game.stack:top().items end, "the title's menu")

  -- Nor does the next game's START menu remember this one's.
  menus.choose(game, "NEW GAME")
  drive.waitUntil(function() mash(1) return drive.screen() == "Overworld" end, "the bedroom")
  drive.expect(menus.start().index, 1, "the row that the menu opens on")
end)
