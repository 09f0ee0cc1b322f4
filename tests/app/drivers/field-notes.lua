-- The sample diary: two notes written on the letter grid, the game saved, and both found again after a restart.
local drive = require("lib.drive")
local menus = require("lib.menus")
local mods = require("lib.mods")

local function openDiary(game)
  menus.start()
  return menus.choose(game, "NOTES")
end

-- The grid's cursor begins on A, and its first row runs on from there.
local function writeNote(game, letters)
  local diary = openDiary(game)
  local grid = menus.choose(game, "NEW NOTE..")
  for letter in letters:gmatch(".") do
    drive.waitUntil(function() return grid.col == letter:byte() - 64 end, letter, "right")
    drive.press("a")
  end
  drive.press("start")
  drive.expect(game.stack:top(), diary, "the screen after the grid")
  drive.waitUntilFree("b")
end

return drive.script(function()
  mods.install("field-notes")
end, function(game)
  drive.newGame()
  writeNote(game, "BED")
  for _, species in ipairs({ "RIPPLIN", "PECKIT", "QUIB", "TOADDLE" }) do
    game.overworld:queueScript({ { "give_kirvane", species, 12 } })
    drive.waitUntilFree("b")
  end
  drive.goTo("WISKET_TOWN", 8, 15, "down")
  writeNote(game, "BEACH")
  menus.save(game)
  drive.waitUntilFree("a")
end, function(game)
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(menus.labels(openDiary(game)), "NEW NOTE.., BEACH, BED")
  drive.capture("diary")
  menus.choose(game, "BEACH")
  drive.capture("page")
  drive.waitUntilFree("b")

  drive.key("f10")
  for _, button in ipairs({ "a", "down", "a", "a" }) do drive.press(button) end
  drive.waitUntilFree("b")
  drive.expect(menus.labels(openDiary(game)), "NEW NOTE.., BED, BEACH")
  drive.newGame()
  drive.expect(menus.labels(openDiary(game)), "NEW NOTE..", "another playthrough's diary")
end)
