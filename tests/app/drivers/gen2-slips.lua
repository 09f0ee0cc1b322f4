-- arguments: --game=orvo --silent
-- complaints: slips
-- The same in the second generation.
local drive = require("lib.drive")
local slips = require("lib.slips")

return drive.script(slips.install, function(game)
  drive.waitUntilFree("a")
  slips.make(game, "Gen2StartMenu")
  drive.key("f1")
  drive.waitUntilFree("a")
end)
