-- paces: normal, repeated, forwarded
-- From the bedroom to every map as far as the first city, and back.
local drive = require("lib.drive")
local explore = require("lib.explorer")

return drive.script(function(game)
  if os.getenv("DRIVE_PACE") == "normal" then drive.drawOnlyEvery(50) end
  local visited = explore(game)
  for _, id in ipairs({ "TULMS_HOUSE", "TOBRINS_LAB", "SORVALE_VOSKCENTER", "SORVALE_MART", "SORVALE_SCHOOL" }) do
    assert(visited[id], id .. " was never reached")
  end
  drive.expect(game.overworld.map.id, "OXAS_ATTIC")
end)
