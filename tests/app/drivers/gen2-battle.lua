-- arguments: --game=belmire --silent
-- The battle screen in the real window: the wipe over the map, its surround, and then buttons at random.
local drive = require("lib.drive")
local road = require("lib.gen2.road")

return drive.script(function(game)
  local function meet(species, level)
    assert(game.world.vm:start({ { op = "loadwildmon", species = game.data.kirvane[species].index, level = level }, { op = "startbattle" },
                                 { op = "reloadmapafterbattle" }, { op = "end" } }))
    return drive.waitForScreen("Gen2BattleTransition")
  end
  local function monsters()
    local count = #game.save.party
    for _, box in pairs(game.save.boxes or {}) do count = count + #box end
    return count
  end

  road.begin(game)
  game.options.battleScene = true
  road.pretend({
    at = { "HERON_WAY", 9, 9 },
    party = { { "FERNYX", 16, "FLY", "SCARECROW", "METRONOME", "RELAY" }, { "MIMZEL", 12 }, { "TARNLET", 15 } },
    items = { POTION = 3, ETHER = 1, REVIVE = 1, X_SPEED = 1, GREAT_BALL = 6 },
  })

  meet("GUSTREL", 6)
  drive.wait(95)
  drive.capture("wipe")
  drive.waitUntil(function() return game.stack:top() and game.stack:top().phase == "menu" end, "the menu")
  drive.capture("menu")
  game.options.battleBg = "black"
  drive.press("a")
  drive.capture("moves-in-black")
  drive.press("b")
  drive.shrinkWindow()

  local buttons, luck = { "a", "a", "a", "b", "up", "down", "left", "right", "select" }, 1
  for round = 1, 4 do
    local before = monsters()
    if round > 1 then meet("PECKIT", 4 * round) end
    for _ = 1, 20000 do
      if not game.world.battleActive then break end
      luck = luck * 16807 % 2147483647
      drive.press(buttons[luck % #buttons + 1])
    end
    assert(not game.world.battleActive, "the battle hangs on " .. tostring(drive.screen()))
    road.settle()
    assert(monsters() >= before, "a monster is lost")
    for _, mon in ipairs(game.save.party) do assert(not mon.volatile, mon.species .. " keeps something of the battle") end
    drive.expect(game.save.party[2].species, "MIMZEL", "the mimic")
  end
end)
