-- Two games for one slot: an old one that is stored there, and a new one that would take its place.
local drive = require("lib.drive")
local menus = require("lib.menus")
local replacing = {}

local OLD, NEW = 11111, 22222
local game, newGame

local function money() return game.save.player.money or game.save.money end

local function expectStored(amount, what)
  drive.key("f2")
  drive.waitUntilFree()
  drive.expect(money(), amount, "the stored game " .. what)
end

function replacing.expectOld() expectStored(OLD, "after the way out") end

function replacing.begin()
  newGame(OLD)
  drive.key("f1")
  if not drive.isFree() then menus.answer(game, true) end -- it is the third one
  drive.waitUntilFree("b")
  newGame(NEW)
end

-- Each way is {name, to the question, ending = the screen that a save there leads to}.
function replacing.check(running, ways, begin)
  game, newGame = running, begin
  for _, way in ipairs(ways) do
    local name, ask = unpack(way)
    for _, agreed in ipairs({ false, true }) do
      replacing.begin()
      ask(game)
      menus.answer(game, agreed, not agreed and name)
      if agreed and way.ending then
        drive.waitForScreen(way.ending, "a")
      else
        drive.waitUntilFree("b")
        drive.expect(game:writeSave(), agreed, "a later save, after " .. name) -- such as that of a trade
      end
      expectStored(agreed and NEW or OLD, "after " .. name)
    end
  end
end

return replacing
