-- paces: repeated, forwarded
-- From the bedroom to every map of the practice world, and back. At the normal pace it passes too, in over a minute.
local drive = require("lib.drive")
local explore = require("lib.explorer")

return drive.script(function(game)
  local visited = explore(game)
  for id in pairs(game.data.maps) do assert(visited[id], id .. " was never reached") end
  drive.expect(game.overworld.map.id, "OXAS_ATTIC")
end)
