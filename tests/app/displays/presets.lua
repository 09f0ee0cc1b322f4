-- With an archive to download; see DisplaysTest.cpp.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")

local function graphics(game)
  menus.start()
  menus.choose(game, "OPTION")
  return menus.choose(game, "GRAPHICS")
end

local function expectSlots(game, main, secondary)
  local page = graphics(game)
  drive.expect(menus.pointAt(page, "SHADER FX").value(game), main)
  drive.expect(menus.pointAt(page, "SHADER FX 2").value(game), secondary)
  drive.expect(game.save.options.shaderfx, "lcd3x.slangp")
  drive.expect(game.save.options.shaderfxParams["lcd3x.slangp"].GAPS, 0.4)
  game.capturePath = "shown.png"
  drive.waitUntil(function() return not game.capturePath end, "a drawn frame")
end

local function begin(game)
  game.save.options.faithfulRes, game.save.options.performance = 3, "high"
  game:applyOptions()
  game:writeOptions()
  drive.newGame()
end

local function showTownAndBattle(game)
  drive.goTo("WISKET_TOWN", 5, 6, "down")
  drive.capture("grid-town")
  game.overworld:queueScript({ { "give_kirvane", "KINDLET", 9 }, { "start_battle", "wild", "PECKIT", 3 } })
  local battle = battles.await(game, "b")
  drive.waitUntil(function() return battle.phase == "menu" end, "the commands", "b")
  drive.capture("grid-battle")
  drive.newGame()
end

return drive.script(function(game)
  begin(game)
  graphics(game)
  local picker = menus.choose(game, "SHADER FX")
  menus.choose(game, "DOWNLOAD SHADERS")
  repeat drive.wait() until #picker.items > 2
  drive.expect(menus.pointAt(picker, "lcd3x").right, "CONVERT")
  drive.press("a")
  drive.press("select")
  drive.press("right")
  drive.press("b")
  drive.press("a")
  drive.newGame()
  showTownAndBattle(game)

  graphics(game)
  menus.choose(game, "SHADER FX 2")
  menus.choose(game, "lcd3x")
  drive.newGame()
  expectSlots(game, "lcd3x", "lcd3x")
end, function(game)
  begin(game)
  expectSlots(game, "lcd3x", "lcd3x")
end, function(game)
  begin(game)
  expectSlots(game, "OFF", "OFF")
end)
