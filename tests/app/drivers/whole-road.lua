-- arguments: --silent
-- From a new game to the credits, by the buttons alone. STARTER chooses the partner, and UNTIL the last leg.
local drive = require("lib.drive")
local road = require("lib.road")

local LEGS = { "home", "cape" }

return drive.script(function(game)
  road.begin(game)
  local starter = game.save.version ~= "corsel" and (os.getenv("STARTER") or "KINDLET") or nil
  for _, leg in ipairs(LEGS) do
    require("legs." .. leg)(game, starter)
    if leg == os.getenv("UNTIL") then return end
  end
end)
