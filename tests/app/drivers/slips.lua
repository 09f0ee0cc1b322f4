-- complaints: slips
-- What a mod's menu rows, texts, lists and pages raise costs the player nothing, and his save is whole.
local drive = require("lib.drive")
local menus = require("lib.menus")
local slips = require("lib.slips")

return drive.script(slips.install, function(game)
  drive.newGame()
  slips.make(game, "StartMenu")
  menus.save(game)
  drive.waitUntilFree("a")
end, function(game)
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(drive.where(), "OXAS_ATTIC 3 6")
end)
