-- paces: normal, repeated, forwarded
-- From the bedroom to every map of the practice world that needs no field move, and back.
local drive = require("lib.drive")
local explore = require("lib.explorer")

return drive.script(function(game)
  if os.getenv("DRIVE_PACE") == "normal" then drive.drawOnlyEvery(50) end
  local visited = explore(game)
  local behindTrees = { DRIP_HOLLOW = true }
  for id in pairs(game.data.maps) do assert(visited[id] or behindTrees[id], id .. " was never reached") end
  drive.expect(game.overworld.map.id, "OXAS_ATTIC")
end)
